import { uniqueBy } from '#common/unique_by.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import type { TrackMetadata } from '#src/records/metadata.ts'
import type { TrackCredit } from '#src/records/track_records.ts'

type Credited = Pick<TrackMetadata, 'credits'>
type TrackOnAlbum = Pick<TrackMetadata, 'credits' | 'album'>

const artistIdOf = ({ artistId }: ArtistLite) => artistId

const artistsOf = ({ credits }: Credited, test: (credit: TrackCredit) => boolean): ArtistLite[] =>
  credits.filter(test).map(({ artist }) => artist)

/** Who a track is by, the best known first. */
export function artistSummary(track: TrackOnAlbum): ArtistLite[] {
  const { mainArtists, isClassical, isComposerRelevant } = track.album
  const types = new Set(['MainPerformer'])
  if (isClassical) types.add('Conductor').add('Ensemble')
  if (isComposerRelevant) types.add('Composer')
  const artists = uniqueBy([...artistsOf(track, ({ type }) => types.has(type)), ...mainArtists], artistIdOf)
  const score = ({ artistPopularity = 0, composerPopularity = 0 }: ArtistLite) =>
    Math.round(Math.max(artistPopularity, composerPopularity) * 1000)
  artists.sort((a, b) => score(b) - score(a))
  const real = artists.filter(({ isNameOnly }) => !isNameOnly)
  return real.length > 0 ? real : artists
}

export const artistSummaryString = (track: TrackOnAlbum): string =>
  artistSummary(track)
    .map(({ name }) => name)
    .join(', ') || track.album.albumArtist

export const mainPerformers = (track: Credited): ArtistLite[] =>
  uniqueBy(
    artistsOf(track, ({ type }) => type === 'MainPerformer'),
    artistIdOf,
  )

export const composers = (track: Credited): ArtistLite[] =>
  artistsOf(track, ({ type, role }) => type === 'Composer' && role.name === 'Composer')

/** "Symphony: Allegro" of "Symphony: Symphony: Allegro", as some servers call a movement. */
export function titleWithWorkOnce({ title }: Pick<TrackMetadata, 'title'>): string {
  const segments = title.split(': ')
  const last = segments.lastIndexOf(segments[0]!)
  return segments[0] && last > 0 ? segments.slice(last).join(': ') : title
}
