import { type ReactNode, useEffect, useRef, useState } from 'react'
import { clock } from '#common/clock.ts'
import { easeInOut } from '#toolkit/curves.ts'
import type { Motion } from '#toolkit/motion.ts'
import { Moving } from '#toolkit/views/moving.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'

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
