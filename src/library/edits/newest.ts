import type { PendingMutation } from '#src/database/pending_mutation.ts'
import type { PlaylistItem, TagItem } from '#src/records/collection_items.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'

type Edits = readonly PendingMutation[]

/** What the edits of one object, oldest first, come to. Each is undefined when no edit is about it. */
export const Newest = {
  value: <Field extends 'name' | 'newProfileId' | 'focusFilterBlob'>(edits: Edits, field: Field) =>
    edits.findLast(edit => edit[field] !== undefined)?.[field],

  /** Item edits carry the whole list. */
  items: <Item extends PlaylistItem | TagItem>(edits: Edits) =>
    edits.findLast(({ items }) => items !== undefined)?.items as Item[] | undefined,

  ofType: (edits: Edits, type: MutationType) => edits.findLast(({ mutationType }) => mutationType === type),
}
