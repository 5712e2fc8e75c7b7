import { clock } from '#common/clock.ts'
import { type Curve, easeIn, easeOut } from '../curves.ts'
import type { ScreenTree } from '../tree/screen_tree.ts'

/** How far something that comes and goes has come with that. */
export type TransitionStatus = 'dismissed' | 'forward' | 'completed' | 'reverse'

/** How something looks while it isn't there yet, or any more; what is left out stays as it is. */
export interface AwayLook {
  opacity?: number
  /** Pixels, or a part of its own size. */
  translateX?: number | `${number}%`
  translateY?: number | `${number}%`
  scale?: number
}

/** How something comes and goes. The page carries it out; the phone hears of its end. */
export type Transition = {
  away: AwayLook
  /** In milliseconds. */
  duration: number
  leaveDuration?: number
  curve?: Curve
  /** Along its own way too: with the same curve, leaving looks like coming played towards the other side. */
  leaveCurve?: Curve
}

export const fade: Transition = { away: { opacity: 0 }, duration: 200, curve: easeOut, leaveCurve: easeIn }

export const riseFromBelow: Transition = {
  away: { translateY: '100%' },
  duration: 250,
  leaveDuration: 200,
  curve: [0.2, 0.8, 0.2, 1],
  leaveCurve: easeIn,
}

/** Takes no time. */
export const atOnce: Transition = { away: {}, duration: 0 }

/** How much longer than it should a page may take before the phone goes on without it. */
const patience = 1000

/**
 * Calls `end` once: when the function that this answers is called, as the page tells that it has moved something all
 * the way, or as soon as nobody sees that any more.
 */
export function untilMoved(tree: ScreenTree | undefined, time: number, end: () => void): () => void {
  let isOver = false
  const finish = () => {
    if (isOver) return
    isOver = true
    timer?.cancel()
    tree?.isConnected.removeListener(finishUnseen)
    tree?.window.removeListener(finishUnseen)
    end()
  }
  const finishUnseen = () => {
    if (!tree?.isConnected.value || tree.window.value?.visible === false) finish()
  }
  const timer = time > 0 ? clock.after(time + patience, finish) : undefined
  tree?.isConnected.addListener(finishUnseen)
  tree?.window.addListener(finishUnseen)
  if (timer) finishUnseen()
  else finish()
  return finish
}

/** What an element that comes and goes is given. */
export interface TransitionProps {
  transition: Transition
  status: TransitionStatus
  onMoved: (direction: 'forward' | 'reverse') => void
}

export const timeOf = (
  { duration, leaveDuration = duration }: Transition,
  direction: 'forward' | 'reverse',
) => (direction === 'forward' ? duration : leaveDuration)
