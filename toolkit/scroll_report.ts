/**
 * What the page tells of a scroller. Lengths are pixels along its way; the offset counts from where the content starts.
 * While the phone is busy reports are skipped, but never a start or an end.
 */
export type ScrollReport = {
  /** It has started or come to rest; or a person pulls it beyond its end. */
  change?: 'start' | 'end' | 'beyond'
  offset: number
  window: number
  /** The largest offset. */
  extent: number
  /** Pixels a second while it glides, else 0. */
  velocity: number
  /** Whether it moves by a person's doing, also while it still glides. */
  isByUser: boolean
  /** Whether that began with a finger, or a mouse that drags. */
  isDrag: boolean
  /** The newest command that this takes into account. */
  command: number
}

/** A place to go to: by its offset, or in a pager by its page. */
export type ScrollTarget = { offset?: number; page?: number }
