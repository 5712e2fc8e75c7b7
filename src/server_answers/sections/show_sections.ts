import * as z from 'zod'
import { orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { LiveShowSet } from '#src/records/album_records.ts'
import type { ShowsData } from './object_lists.ts'

const zeroIfAbsent = orElse(wholeNumber, () => 0)

/** An artist with recorded concerts. */
export const NugsArtist = z.object({
  nugsArtistId: wholeNumber,
  artistId: z.string(),
  artistName: z.string(),
  numShows: zeroIfAbsent,
  numAlbums: zeroIfAbsent,
})
export type NugsArtist = z.infer<typeof NugsArtist>

export const NugsArtistsData = z.object({ artists: z.array(NugsArtist) })
export type NugsArtistsData = z.infer<typeof NugsArtistsData>

export const NugsDecade = z.object({ decadeText: z.string(), years: z.array(wholeNumber) })
export type NugsDecade = z.infer<typeof NugsDecade>

export const NugsDecadesData = z.object({ decades: z.array(NugsDecade) })
export type NugsDecadesData = z.infer<typeof NugsDecadesData>

/** The artist page shows them as one section. */
export interface LatestAndPopularShowsData {
  readonly latestShows: ShowsData
  readonly popularShows: ShowsData
}

/** The page that has the section: its header leads to the shows of the same artist page, or of another one. */
export type LiveShowOneboxPageType = 'artist' | 'show'

export const ShowInfoData = z.object({
  /** As the server names it. */
  albumId: z.string(),
  lengthSeconds: orElse(wholeNumber, () => 0),
  albumArtistWithLinks: orNone(z.string()),
})
export type ShowInfoData = z.infer<typeof ShowInfoData>

export const LiveShowSetsData = z.object({ sets: z.array(LiveShowSet) })
export type LiveShowSetsData = z.infer<typeof LiveShowSetsData>
