import type { Curve } from './curves.ts'
import type { Style } from './views/style.ts'

/**
 * How an element goes over to a new style: from what is seen now, with all properties that both styles name. When it
 * first appears it stands still, unless it comes from another style.
 */
export type Motion = {
  /** In milliseconds. */
  duration: number
  curve?: Curve
  delay?: number
  from?: Style
  /**
   * Elements farther down take longer to appear: the time is multiplied by 1 + the element's top as a part of the
   * window's height, to this power.
   */
  slowing?: number
}

/** Takes the `progress` of an element's style from 0 to 1, again and again. */
export type Loop = {
  /** Of one round, in milliseconds. */
  duration: number
  curve?: Curve
  /** So many equal steps make a round, and each has the curve. */
  steps?: number
  /** Every second round goes back. */
  alternates?: boolean
  /** After so many of them the style's own `progress` holds again; without end unless told otherwise. */
  rounds?: number
  /** Rests where it is while this is false. */
  isRunning?: boolean
}

/** Takes the `progress` of an element's style from 0 to 1 while a scroller goes from one place to another. */
export type ScrollProgress = {
  /** The `id` of its handle. */
  by: number
  /** Pixels, or pages where `inPages` is set. `from` is 0 unless told otherwise, and may be the larger one. */
  from?: number
  to: number
  inPages?: boolean
  /** The progress while the handle has no scroller; 0 unless told otherwise. */
  without?: number
}
