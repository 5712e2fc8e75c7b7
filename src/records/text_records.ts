import * as z from 'zod'
import { orNone } from '#common/json_records.ts'

/** One text about an album, artist or composition, in one language. */
export const LocalizedTextBlob = z.object({
  language: z.string(),
  /** Who provided it. */
  source: z.string(),
  text: z.string(),
  author: orNone(z.string()),
  sourceUrl: orNone(z.string()),
  sourceTitle: orNone(z.string()),
})
export type LocalizedTextBlob = z.infer<typeof LocalizedTextBlob>

export const Review = z.object({ text: orNone(z.string()), author: orNone(z.string()) })
export type Review = z.infer<typeof Review>

export const Lyrics = z.object({
  text: z.string(),
  author: orNone(z.string()),
  publisher: orNone(z.string()),
})
export type Lyrics = z.infer<typeof Lyrics>

/** Lyrics with the time of each line, in the LRC format. */
export const LRC = z.object({
  lrcText: z.string(),
  author: orNone(z.string()),
  publisher: orNone(z.string()),
})
export type LRC = z.infer<typeof LRC>
