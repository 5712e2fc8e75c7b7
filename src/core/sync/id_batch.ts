/**
 * Ids for a task. Their bytes are shared, not copied: the task runner reports its whole queue to the main thread at each
 * step, and there may be a hundred thousand ids in it.
 */
export type IdBatch = Uint8Array<SharedArrayBuffer>

export function idBatchOf(ids: readonly string[]): IdBatch {
  const text = Buffer.from(ids.join('\n'))
  const batch = new Uint8Array(new SharedArrayBuffer(text.length))
  batch.set(text)
  return batch
}

export const idsOf = (batch: IdBatch): string[] => Buffer.from(batch).toString().split('\n')
