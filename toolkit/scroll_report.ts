/**
 * What the page tells of a scroller: that it starts, where it is, and that it rests. Lengths are pixels along its way; the
 * offset counts from where the content starts. While the phone is busy reports are skipped, but never a start or an end.
 */
export type ScrollReport = {
  /** A person pulls it beyond its end. */
  isBeyond?: boolean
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

/** Where it stands at first, and the newest command that this takes into account. */
export type ScrollStart = ScrollTarget & { command?: number }
