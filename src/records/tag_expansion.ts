import * as z from 'zod'
import { listOf } from '#common/json_records.ts'

/** The ids of the objects that a tag covers, by kind, as the server expands it. */
export const TagExpansion = z.object({
  albumIds: listOf(z.string()),
  artistIds: listOf(z.string()),
  composerIds: listOf(z.string()),
  trackIds: listOf(z.string()),
  compositionIds: listOf(z.string()),
})
export type TagExpansion = z.infer<typeof TagExpansion>
