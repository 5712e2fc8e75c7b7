import type { CarChunk } from './car_lists.ts'

export interface ChunkLabels {
  /** The date of an item, to tell those apart that have the same key. */
  dateAt?(position: number): string
  nameAt?(position: number): string
  nameSortKey?(name: string): string
}

/**
 * Cuts a list that is sorted by name into parts with labels. No part and no level of parts is longer than the threshold.
 * None when the whole list isn't.
 */
export function chunkCarLibrary(
  _count: number,
  _threshold: number,
  _keyAt: (position: number) => string,
  _labels: ChunkLabels = {},
): CarChunk[] | undefined {
  throw new Error('chunkCarLibrary is being written')
}
