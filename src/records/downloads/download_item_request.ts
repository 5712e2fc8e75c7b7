import * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { ObjectId } from '../object_id.ts'

/** Asks for an album or a playlist to be downloaded. */
export const DownloadItemRequest = z.object({
  item: ObjectId,
  /** "manual" or "smart". */
  requestContext: orNone(z.string()),
  /** Also when the item waits already, or has failed before. */
  overwriteExisting: z.boolean(),
})
export type DownloadItemRequest = z.infer<typeof DownloadItemRequest>
