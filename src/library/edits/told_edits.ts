import type { Store } from '#platform/object_store/store.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { LastToldEdit } from '#src/database/tokens.ts'

const onlyRow = 1

const lastToldId = (store: Store): number => store.box(LastToldEdit).get(onlyRow)?.editId ?? 0

/** Whether the server may know of an edit that still waits: it was told, and no answer came. */
export const mayBeTold = ({ id }: PendingMutation, store: Store): boolean => id <= lastToldId(store)

/** To be called before the server is told of them, oldest first. */
export function noteTold(edits: readonly PendingMutation[], store: Store): void {
  const editId = edits.at(-1)?.id ?? 0
  if (editId > lastToldId(store)) store.box(LastToldEdit).put(new LastToldEdit({ id: onlyRow, editId }))
}
