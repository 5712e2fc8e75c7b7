import { type Curve, easeIn, easeOut } from './curves.ts'

/** How far something that comes and goes has come with that. */
export type TransitionStatus = 'dismissed' | 'forward' | 'completed' | 'reverse'

/** How something looks while it isn't there yet, or any more; what is left out stays as it is. */
export interface AwayLook {
  opacity?: number
  /** Pixels, or a part of its own size. */
  translateX?: number | `${number}%`
  translateY?: number | `${number}%`
  scale?: number
  /** In pixels. */
  blur?: number
  /** As `blur`, but only sideways. */
  blurX?: number
  /** What the style of its content is worked out from; see `Between`. */
  progress?: number
}

/** How something comes and goes. The page carries it out; the phone hears of its end. */
export type Transition = {
  away: AwayLook
  /** Where it goes to, if that isn't where it came from. */
  leaveAway?: AwayLook
  /** In milliseconds. */
  duration: number
  leaveDuration?: number
  curve?: Curve
  /** From its place to where it goes; the same as `curve` unless told otherwise. */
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
