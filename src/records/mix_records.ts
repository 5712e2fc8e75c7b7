/*
 * Describes mixes and the tracks in them. A `Mix` carries an id and a description for display but
 * no tracks; those come as ids in a `MixItem`.
 */
import * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { TrackId } from './object_id.ts'

export const ArtistMixDescription = z.object({
  artistName: z.string(),
  photoUri: orNone(z.string()),
  avatarUri: orNone(z.string()),
  /** The artists it is built around. */
  touchstones: z.array(z.string()),
})
export type ArtistMixDescription = z.infer<typeof ArtistMixDescription>

export const GenreMixDescription = z.object({
  genreName: z.string(),
  imageUris: z.array(z.string()),
  touchstones: z.array(z.string()),
})
export type GenreMixDescription = z.infer<typeof GenreMixDescription>

/** A mix that the server made. */
export const Mix = z.object({
  mixId: z.string(),
  /** "ArtistMix" or "GenreMix": which description it has. */
  descriptionType: z.string(),
  artistMixDescription: orNone(ArtistMixDescription),
  genreMixDescription: orNone(GenreMixDescription),
})
/**
 * `descriptionType` is free text and isn't compared with the descriptions, so both can be
 * undefined whatever it says.
 */
export type Mix = z.infer<typeof Mix>

export const MixItem = z.object({ tracks: z.array(TrackId) })
export type MixItem = z.infer<typeof MixItem>
