import * as z from 'zod'
import { orNone } from '#common/json_records.ts'

/** A user profile, as the server describes it. */
export const ProfileJson = z.object({ profileId: z.string(), name: z.string(), imageUri: orNone(z.string()) })
export type ProfileJson = z.infer<typeof ProfileJson>
