import * as z from 'zod'
import { orNone, wholeNumber } from '#common/json_records.ts'
import { namedThing } from './named_thing.ts'

/** Something that was played, searched for or added. It has a text or one object; a track may come with its album. */
export const Recent = z.object({
  recentId: z.string(),
  /** ISO 8601. */
  time: z.string(),
  /** "play", "radio", "search", "long_nav" or "add_to_library". */
  type: z.string(),
  /** None: it belongs to every profile. */
  profileId: orNone(z.string()),
  count: wholeNumber,
  ...namedThing,
  /** What was searched for. */
  text: orNone(z.string()),
})
export type Recent = z.infer<typeof Recent>
