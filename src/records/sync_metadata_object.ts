import * as z from 'zod'
import { ObjectType } from './object_id.ts'

/** Names a library object to the synchronisation. */
export const SyncMetadataObject = z.object({ objectType: ObjectType, objectId: z.string() })
export type SyncMetadataObject = z.infer<typeof SyncMetadataObject>
