import * as z from 'zod'
import { isoTime } from '#common/iso_time.ts'
import { orElse } from '#common/json_records.ts'
import { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { ListenLaterStatus } from '#src/records/listen_later_status.ts'

const WrittenItem = z.object({
  objectId: z.string(),
  /** A newer server has kinds that this version doesn't know, and leaves out of its lists. */
  objectType: z.string(),
  profileId: z.string(),
  timestamp: isoTime,
  status: orElse(ListenLaterStatus, () => 'listenLater' as const),
})

/** An entry of a listen-later list, as the server describes it. */
export const ListenLaterJson = z.codec(WrittenItem, z.instanceof(ListenLaterItem), {
  decode: fields => new ListenLaterItem(fields),
  encode: item => item,
})

/** Which entry it is, whatever its state. */
export const ObjectIdProfile = z.object({
  objectType: z.string(),
  objectId: z.string(),
  profileId: z.string(),
})
export type ObjectIdProfile = z.infer<typeof ObjectIdProfile>
