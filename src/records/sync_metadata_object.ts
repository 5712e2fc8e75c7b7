import * as z from 'zod'

/** Names a library object to the synchronisation. */
export const SyncMetadataObject = z.object({ objectType: z.string(), objectId: z.string() })
export type SyncMetadataObject = z.infer<typeof SyncMetadataObject>
