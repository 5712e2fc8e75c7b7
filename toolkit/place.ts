import type { Rect } from './protocol.ts'

/** Where an element is at one moment. Lengths are pixels in the window, after all transforms. */
export type Place = {
  box: Rect
  /** What scrollers and other clips around it, and the window, leave of its box; absent where that is nothing. */
  seen?: Rect
  /** It isn't painted, or it or something around it is transparent. */
  isHidden: boolean
  /** Touches on what is seen go to something that lies above it. */
  isCovered: boolean
  /** Scrollers only. */
  scroll?: ScrollPlace
}

export type ScrollPlace = {
  /** Where the content goes on: to the left where one writes from right to left. */
  way: 'down' | 'right' | 'left'
  offset: number
  /** The largest offset. */
  extent: number
  isMoving: boolean
}
