import * as z from 'zod'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { ArtistLite } from './artist_records.ts'
import { AlbumId, TrackId } from './object_id.ts'
import { PerformanceDate } from './performance_date.ts'
import { Review } from './text_records.ts'

export const Venue = z.object({
  name: orNone(z.string()),
  city: orNone(z.string()),
  state: orNone(z.string()),
  country: orNone(z.string()),
})
export type Venue = z.infer<typeof Venue>

/** The live show that an album or a recording was taken from. */
export const ShowData = z.object({
  performanceDate: orNone(PerformanceDate),
  venue: orNone(Venue),
  notes: listOf(z.string()),
})
export type ShowData = z.infer<typeof ShowData>

/** The album of a track. Its dates are packed: "20190704", with "00" for a month or day that isn't known. */
export const AlbumLite = AlbumId.extend({
  title: z.string(),
  albumArtist: z.string(),
  imageUri: orNone(z.string()),
  releaseDate: orNone(z.string()),
  recordingStartDate: orNone(z.string()),
  recordingEndDate: orNone(z.string()),
  originalReleaseDate: orNone(z.string()),
  mainArtists: listOf(ArtistLite),
  isClassical: orElse(z.boolean(), () => false),
  isComposerRelevant: orElse(z.boolean(), () => false),
  showData: orNone(ShowData),
})
export type AlbumLite = z.infer<typeof AlbumLite>

/** An album's technical format. */
export const AlbumFormat = z.object({
  /** Its tracks differ. */
  isMixed: orNone(z.boolean()),
  format: orNone(z.string()),
  /** In Hz, as the MQA one. */
  sampleRate: orNone(wholeNumber),
  bitsPerSample: orNone(wholeNumber),
  channels: orNone(wholeNumber),
  mqaOriginalSampleRate: orNone(wholeNumber),
  lossyBitrate: orNone(wholeNumber),
})
export type AlbumFormat = z.infer<typeof AlbumFormat>

export const AlbumWithExtras = AlbumId.extend({ review: orNone(Review) })
export type AlbumWithExtras = z.infer<typeof AlbumWithExtras>

export const AlbumWithMinutesPlayed = AlbumId.extend({ minutesPlayed: wholeNumber })
export type AlbumWithMinutesPlayed = z.infer<typeof AlbumWithMinutesPlayed>

/** One set of a live show. */
export const LiveShowSet = z.object({
  setName: z.string(),
  trackCount: z.int(),
  lengthSeconds: z.int(),
  tracks: z.array(TrackId),
})
export type LiveShowSet = z.infer<typeof LiveShowSet>
