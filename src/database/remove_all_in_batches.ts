import type { Box } from '#platform/object_store/box.ts'

const batchSize = 10_000

/** Empties a box that may hold very much, so that others can write in between. Gives the size of each batch. */
export function removeAllInBatches<T extends object>(box: Box<T>): number[] {
  using query = box.query({}, { limit: batchSize })
  const removed: number[] = []
  for (let ids = query.findIds(); ids.length > 0; ids = query.findIds()) removed.push(box.removeMany(ids))
  return removed
}
