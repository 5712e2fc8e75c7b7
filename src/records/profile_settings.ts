import * as z from 'zod'
import { orNone } from '#common/json_records.ts'

/** What the server keeps for one profile. */
export const ProfileSettings = z.object({
  profileId: z.string(),
  hasUsedListenLater: z.boolean(),
  listenLaterImageUris: orNone(z.array(z.string())),
})
export type ProfileSettings = z.infer<typeof ProfileSettings>
