import type { Rect } from './protocol.ts'

/** One element in a frame. Lengths are pixels in the window, after all transforms. */
export type BoxReport = {
  id: number
  box: Rect
  /** Its own width, before transforms. */
  width: number
  /** What of the window the elements around it leave for it; the same objects as far as they are the same. */
  clip: number
  /** Its own, not that of what is around it. */
  opacity: number
  /** Whether a touch on it is for it, or for what is behind it. */
  takesTouches: boolean
  isVisible: boolean
  /** Scrollers only. */
  scroll?: { isHorizontal: boolean; offset: number; window: number; extent: number }
}

/** All that is in a frame, at one moment. What covered routes show isn't in it. */
export type FrameReport = {
  window: { width: number; height: number; pixelRatio: number }
  clips: Rect[]
  /** As they are painted, the lowest first. */
  boxes: BoxReport[]
}
