import * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { Genre } from '#src/records/genre_records.ts'
import { AlbumMetadata, ArtistMetadata, TrackMetadata } from '#src/records/metadata.ts'
import type { BrowseSettingsJson } from './browse_settings.ts'

export const TarnRadioType = z.enum(['artistRadio', 'albumRadio', 'trackRadio', 'genreRadio', 'playArtist'])
export type TarnRadioType = z.infer<typeof TarnRadioType>

/** Why somebody skips a track of the radio, as the server is told. */
export const TarnRadioRejectFeedback = {
  Dislike: 'dislike',
  NotNow: 'notnow',
  Unrelated: 'unrelated',
  BadForRadio: 'badforradio',
  HolidayMusic: 'holidaymusic',
} as const
export type TarnRadioRejectFeedback = (typeof TarnRadioRejectFeedback)[keyof typeof TarnRadioRejectFeedback]

type SentSettings = BrowseSettingsJson | { toJSON(): BrowseSettingsJson }

export interface TarnRadioSessionNewRequest {
  readonly zoneId: string
  readonly profileId: string
  readonly type: TarnRadioType
  /** The seed. */
  readonly objectId: string
  readonly preplayTrackFromSeed: boolean
  readonly limitToLibrary: boolean
  readonly filterExplicitContent: boolean
  readonly browseSettings: SentSettings
}

export interface TarnRadioNextRequest {
  readonly flushTrackIds: readonly string[]
  readonly itemCount: number
  readonly browseSettings: SentSettings
}

/** What a radio session plays, for display: one of the four, as the server describes it. */
export const TarnRadioDescription = z.object({
  type: z.string(),
  album: orNone(AlbumMetadata),
  track: orNone(TrackMetadata),
  artist: orNone(ArtistMetadata),
  genre: orNone(Genre),
})
export type TarnRadioDescription = z.infer<typeof TarnRadioDescription>

/** One entry of the play queue. */
export const TarnRadioItem = z.object({ tracks: z.array(TrackMetadata) })
export type TarnRadioItem = z.infer<typeof TarnRadioItem>

/** Without an id or items there is no session; the status tells why. */
export const TarnRadioSessionNewResponse = z.object({
  status: z.string(),
  sessionId: orNone(z.string()),
  items: orNone(z.array(TarnRadioItem)),
  supportsFeedback: orNone(z.boolean()),
  description: orNone(TarnRadioDescription),
})
export type TarnRadioSessionNewResponse = z.infer<typeof TarnRadioSessionNewResponse>

/** Without items the session has ended. */
export const TarnRadioNextResponse = z.object({ items: z.array(TarnRadioItem) })
export type TarnRadioNextResponse = z.infer<typeof TarnRadioNextResponse>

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
