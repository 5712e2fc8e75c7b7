import { type ReactNode, useEffect, useRef, useState } from 'react'
import { clock } from '#common/clock.ts'
import { type Curve, easeInOut, flipped } from '#toolkit/curves.ts'
import type { Motion } from '#toolkit/motion.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Moving } from '#toolkit/views/moving.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import { Swapper, type SwapperProps } from '#toolkit/views/swapper.tsx'

export type AnimatedTileDismissState = 'normal' | 'dismissed'

export interface AnimatedTileDismissProps {
  dismissState: AnimatedTileDismissState
  /** It has gone all the way. */
  onDismissed?: () => void
  children: ReactNode
}

const quickly: Motion = { duration: 250, curve: easeInOut }

/** Folds its content away, and back. What is dismissed from the start is seen until that changes. */
export function AnimatedTileDismiss({ dismissState, onDismissed, children }: AnimatedTileDismissProps) {
  const first = useRef<AnimatedTileDismissState | undefined>(dismissState)
  if (first.current !== dismissState) first.current = undefined
  const isGone = dismissState === 'dismissed' && !first.current
  return (
    <Moving
      motion={quickly}
      onMoved={() => isGone && onDismissed?.()}
      style={{ progress: isGone ? 0 : 1, opacity: isGone ? 0 : 1 }}
    >
      <Resizing unfolds="height" resizes="none" anchor="center">
        {children}
      </Resizing>
    </Moving>
  )
}

const lateStart: Curve = [0.5, 0, 0, 1]
const smear = {
  away: { opacity: 0, blurX: 30 },
  duration: 250,
  curve: lateStart,
  leaveCurve: flipped(lateStart),
}

/** The old content, which is one with another key, is smeared away sideways, and the new one sharpens out of that. */
export const AnimatedBlurContentSwapper = (props: Pick<SwapperProps, 'children' | 'style'>) => (
  <Swapper {...props} transition={smear} />
)

export interface DelayedWidgetProps {
  children: ReactNode
  /** Shown until then. */
  placeholder?: ReactNode
  /** In milliseconds, since it came or was given another delay. */
  delay: number
}

export function DelayedWidget({ children, placeholder, delay }: DelayedWidgetProps) {
  const [revealed, setRevealed] = useState<number>()
  useEffect(() => {
    if (delay <= 0) return
    const timer = clock.after(delay, () => setRevealed(delay))
    return () => {
      timer.cancel()
      setRevealed(undefined)
    }
  }, [delay])
  return delay <= 0 || revealed === delay ? children : placeholder
}

/** Calls back once, when it has come on the screen. */
export function PostFrameSingleUseCallback({ callback }: { callback: () => void }) {
  const context = useViewContext()
  const first = useRef(callback)
  useEffect(() => context.afterFrame(first.current), [context])
  return null
}
