/** How high a draggable sheet stands. */
export type SheetExtent = {
  /** Of the room that it has. */
  fraction: number
  /** In pixels. */
  height: number
  /** A person or a jump has moved it, so that it doesn't follow its first size any more. */
  isMoved: boolean
}
