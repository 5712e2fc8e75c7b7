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

const credit = z.object({
  role: CreditRole,
  /** As the server names it: "MainPerformer", "Composer", "Ensemble" … */
  type: z.string(),
  artist: ArtistLite,
})

/** The server gives the role in the user's language under a key of its own, or its name alone. */
export const TrackCredit = z.codec(jsonObject, credit, {
  decode: ({ localizedRole, role, type, artist }) => {
    const given = localizedRole ?? role
    return { role: typeof given === 'string' ? { name: given } : given, type, artist } as never
  },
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
