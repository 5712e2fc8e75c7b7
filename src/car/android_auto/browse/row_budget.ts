import type { BrowseChild } from './browse_child.ts'

// The way to the car may cut the tail of an answer that is too long, so its length is estimated before it is sent.

const maxBytes = 196_608
const bytesOfEmptyRow = 880

/** In a list that nobody has cut into pieces. */
export const maxFlatRows = 100

/** More than these never fit. */
export const maxRows = Math.floor(maxBytes / bytesOfEmptyRow)

function bytesOf({ mediaId, title, subtitle = '', artworkUri = '' }: BrowseChild): number {
  return bytesOfEmptyRow + 2 * (mediaId.length + title.length + subtitle.length + artworkUri.length)
}

/** As many of the rows, from the first on, as the car is sure to get. */
export function fittingRows(rows: readonly BrowseChild[]): readonly BrowseChild[] {
  let room = maxBytes
  const end = rows.findIndex(row => (room -= bytesOf(row)) < 0)
  return end < 0 ? rows : rows.slice(0, end)
}
