/*
 * Translates listen-later entries between the server's JSON and the stored item class, checking
 * the fields on the way in and turning times from text into dates and back.
 */
import * as z from 'zod'
import { orElse } from '#common/json_records.ts'
import { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { ListenLaterStatus } from './listen_later_status.ts'

const time = z.codec(z.string(), z.date(), {
  decode: (text, context) => {
    const date = new Date(text)
    // An unreadable text doesn't make the constructor throw; it gives a date whose time is NaN.
    if (!Number.isNaN(date.getTime())) return date
    context.issues.push({ code: 'custom', message: 'Not a time', input: text })
    return z.NEVER
  },
  encode: date => date.toISOString(),
})

const WrittenItem = z.object({
  objectId: z.string(),
  objectType: z.string(),
  profileId: z.string(),
  timestamp: time,
  status: orElse(ListenLaterStatus, () => 'listenLater' as const),
})

/** An entry of a listen-later list, as the server describes it. */
export const ListenLaterJson = z.codec(WrittenItem, z.instanceof(ListenLaterItem), {
  decode: fields => new ListenLaterItem(fields),
  // The item has the written fields itself, so the object schema can encode it directly.
  encode: item => item,
})

/** Which entry it is, whatever its state. */
export const ObjectIdProfile = z.object({
  objectType: z.string(),
  objectId: z.string(),
  profileId: z.string(),
})
export type ObjectIdProfile = z.infer<typeof ObjectIdProfile>
