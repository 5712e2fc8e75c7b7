/*
 * Describes artist data as zod schemas, each paired with a type of the same name inferred from it.
 * Most extend `ArtistId`, so that they carry the artist's identity along with what they add.
 */
import * as z from 'zod'
import { orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { ArtistId } from './object_id.ts'
import { Review } from './text_records.ts'

/** An artist as credited or listed. */
export const ArtistLite = ArtistId.extend({
  name: z.string(),
  avatarUri: orNone(z.string()),
  photoUri: orNone(z.string()),
  composerPopularity: orNone(z.number()),
  artistPopularity: orNone(z.number()),
  isClassicalComposer: orNone(z.boolean()),
  /** There is a name, but no page about the artist. */
  isNameOnly: orElse(z.boolean(), () => false),
})
export type ArtistLite = z.infer<typeof ArtistLite>

/**
 * A list that is absent stays distinct from an empty one, so check for none before iterating.
 */
export const ArtistWithExtras = ArtistId.extend({
  biography: orNone(Review),
  albumIds: orNone(z.array(z.string())),
  touchstones: orNone(z.array(z.string())),
  trackIds: orNone(z.array(z.string())),
})
export type ArtistWithExtras = z.infer<typeof ArtistWithExtras>

export const ArtistWithMinutesPlayed = ArtistId.extend({ minutesPlayed: wholeNumber })
export type ArtistWithMinutesPlayed = z.infer<typeof ArtistWithMinutesPlayed>

/**
 * `type` is an open string: an unfamiliar relationship still parses.
 */
export const ArtistRelationship = ArtistId.extend({ type: z.string() })
export type ArtistRelationship = z.infer<typeof ArtistRelationship>

/** A page about the artist elsewhere; the type names the site. */
export const Reference = z.object({ type: z.string(), url: z.string() })
export type Reference = z.infer<typeof Reference>

/**
 * `refs` has no fallback: an empty list passes, but a missing one, or a single entry without
 * `url`, fails the whole parse.
 */
export const AroundTheWeb = z.object({ refs: z.array(Reference) })
export type AroundTheWeb = z.infer<typeof AroundTheWeb>
