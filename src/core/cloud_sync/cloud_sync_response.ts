import * as z from 'zod'
import { jsonObject, listOf } from '#common/json_records.ts'

// What the maker's cloud knows of the user's presets that the phone doesn't.

const text = z.string()

const changesOf = <Entry extends z.ZodType>(entry: Entry) =>
  z.object({ updated: listOf(entry), removed: listOf(text) })

export const CloudSyncResponse = z.object({
  token: text,
  /** Nobody has a use for it. */
  registry: changesOf(z.object({ path: text, value: z.unknown().optional() })),
  dspPreset: changesOf(z.object({ dspPresetId: text, data: jsonObject })),
  equalizerPreset: changesOf(z.object({ equalizerPresetId: text, data: jsonObject })),
})
export type CloudSyncResponse = z.infer<typeof CloudSyncResponse>
