import * as z from 'zod'
import { jsonObject, orElse, orNone } from '#common/json_records.ts'
import { ArtistLite } from './artist_records.ts'
import { CompositionId, TrackId } from './object_id.ts'

/** The composition that a track performs. Its dates are packed. */
export const CompositionLite = CompositionId.extend({
  title: z.string(),
  composers: z.array(ArtistLite),
  compositionStartDate: orNone(z.string()),
  compositionEndDate: orNone(z.string()),
})
export type CompositionLite = z.infer<typeof CompositionLite>

/** What somebody did, such as "Vocal". */
export const CreditRole = z.object({ name: z.string(), localizedName: orNone(z.string()) })
export type CreditRole = z.infer<typeof CreditRole>

/** The server may also give a role's name alone. */
export const GivenRole = z.codec(z.unknown(), CreditRole, {
  decode: role => (typeof role === 'string' ? { name: role } : role) as CreditRole,
  encode: role => role,
})

const credit = z.object({
  role: GivenRole,
  /** As the server names it: "MainPerformer", "Composer", "Ensemble" … */
  type: z.string(),
  artist: ArtistLite,
})

/** A role in the user's language comes under a key of its own. */
export const TrackCredit = z.codec(jsonObject, credit, {
  decode: ({ localizedRole, role, type, artist }) => ({ role: localizedRole ?? role, type, artist }) as never,
  encode: json => json,
})
export type TrackCredit = z.infer<typeof TrackCredit>

/** One row of a list that goes by compositions. */
export const TrackListingRow = TrackId.extend({
  credits: z.array(TrackCredit),
  isCompositionInteresting: z.boolean(),
  sectionName: orNone(z.string()),
  partName: orNone(z.string()),
  isTrackHidden: orElse(z.boolean(), () => false),
})
export type TrackListingRow = z.infer<typeof TrackListingRow>
