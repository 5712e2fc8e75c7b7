import type { SyncFailureReason } from './sync_cause.ts'

/** As the store, the file system and Windows say it. */
const noSpace = [
  'storage error',
  'could not put',
  'no space left on device',
  'there is not enough space on the disk',
  'database or disk is full',
]
const noMemory = ['Out of Memory', 'Error: out of memory']

/** What the user may do something about, by the text of a failed task. */
export function syncFailureReasonOf(error: string): SyncFailureReason {
  if (noMemory.includes(error)) return 'outOfMemory'
  const text = error.toLowerCase()
  return noSpace.some(words => text.includes(words)) ? 'insufficientStorage' : 'other'
}
