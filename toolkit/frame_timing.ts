/** What one frame took. All times are milliseconds. */
export type FrameTiming = {
  /** When it began, since 1970. */
  start: number
  /** Until everything in it had its place. */
  build: number
  /** Until it was painted after that. */
  raster: number
  total: number
  /** How late the page came to it. */
  displayWait: number
}

export type FrameTimings = {
  frames: FrameTiming[]
  /** Frames a second of the display; 0 while that isn't known. */
  refreshRate: number
  /** Bytes of all pictures that are shown. */
  pictureCache: number
}
