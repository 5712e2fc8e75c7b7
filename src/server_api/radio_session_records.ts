import * as z from 'zod'
import { jsonObject, orNone } from '#common/json_records.ts'

export const TarnRadioType = z.enum(['artistRadio', 'albumRadio', 'trackRadio', 'genreRadio', 'playArtist'])
export type TarnRadioType = z.infer<typeof TarnRadioType>

/** What a radio session plays, for display: one of the four, as the server describes it. */
export const TarnRadioDescription = z.object({
  type: z.string(),
  album: orNone(jsonObject),
  track: orNone(jsonObject),
  artist: orNone(jsonObject),
  genre: orNone(jsonObject),
})
export type TarnRadioDescription = z.infer<typeof TarnRadioDescription>

/** That a radio's track was picked, or liked or not, waiting to be sent. */
export const BoolFeedback = z.object({ sessionId: z.string(), trackId: z.string(), value: z.boolean() })
export type BoolFeedback = z.infer<typeof BoolFeedback>

/** Why a radio's track was skipped, waiting to be sent. */
export const StringFeedback = z.object({
  sessionId: z.string(),
  trackId: z.string(),
  feedbackType: z.string(),
})
export type StringFeedback = z.infer<typeof StringFeedback>
