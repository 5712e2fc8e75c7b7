import * as z from 'zod'
import { fromJsonText, orNone, toJsonText } from '#common/json_records.ts'
import { TarnRadioType } from '#src/preferences/radio_session_records.ts'

const trackIds = z.codec(z.array(z.string()), z.set(z.string()), {
  decode: ids => new Set(ids),
  encode: ids => [...ids],
})

/** The wish for a radio once one of these tracks has ended the queue. */
export const ContinueAfter = z.object({
  trackIds,
  type: TarnRadioType,
  /** The seed. */
  objectId: z.string(),
  artistName: orNone(z.string()),
})
export type ContinueAfter = z.infer<typeof ContinueAfter>

export const continueAfterToJson = (wish: ContinueAfter | undefined): string | undefined =>
  wish && toJsonText(ContinueAfter, wish)

/** None for a text that makes no sense. */
export function continueAfterFromJson(text: string | undefined): ContinueAfter | undefined {
  if (text === undefined) return undefined
  try {
    return fromJsonText(ContinueAfter, text)
  } catch {
    return undefined
  }
}
