import type { S } from '#src/l10n/s.ts'
import type { OrderAlbumsByDate } from '#src/preferences/album_date_order.ts'
import type { AlbumLite } from '#src/records/album_records.ts'
import type { TrackMetadata } from '#src/records/metadata.ts'
import { albumShownReleaseDate, DateStringDisplayFormatter } from './date_string_display_formatter.ts'
import { GeneralDisplayFormatters } from './general_display_formatters.ts'

export interface RecordingFact {
  /** As automation calls it. */
  name: string
  label: string
  /** None while it isn't known yet. */
  value?: string | undefined
}

/** Of the album: the date that the user wants albums to be sorted by, or else the other one. */
function releaseDateOf({ originalReleaseDate, releaseDate }: AlbumLite, wanted: OrderAlbumsByDate) {
  const packed = albumShownReleaseDate(originalReleaseDate, releaseDate, wanted)
  return packed && DateStringDisplayFormatter.fromPackedNumericDateString(packed).dateString()
}

function performanceDateOf({ performanceStartDate, performanceEndDate }: TrackMetadata): string | undefined {
  const dates = new Set([performanceStartDate, performanceEndDate].filter(date => date !== undefined))
  return [...dates]
    .map(date => DateStringDisplayFormatter.fromPackedNumericDateString(date).toShortDayMonthYearString())
    .filter(Boolean)
    .join(' - ')
}

function placeAndTime(s: S, track: TrackMetadata): RecordingFact | undefined {
  const [date, place] = [performanceDateOf(track), track.performanceLocation]
  if (!date && !place) return undefined
  const value = GeneralDisplayFormatters.delimitedStringList([date, place].filter(text => text) as string[])
  return { name: 'performed', label: date ? s.performed : s.performedAt, value }
}

/** Of several tracks, the title is that of the work that they are parts of. */
export const recordingTitle = ([first, ...others]: readonly TrackMetadata[]): string | undefined =>
  (others.length > 0 && first?.composition?.title) || first?.title

/** What there is to say about a recording, whose tracks are in order; none of them is there yet while it is loaded. */
export function recordingFacts(
  s: S,
  tracks: readonly TrackMetadata[],
  wantedDate: OrderAlbumsByDate,
): RecordingFact[] {
  const [first] = tracks
  if (!first) {
    return [
      { name: 'release_date', label: s.releaseDate },
      { name: 'performed_by', label: s.performedBy },
      { name: 'appears_on', label: s.appearsOn },
    ]
  }
  const credits = tracks.flatMap(track => track.credits)
  const namesOf = (...types: string[]) => {
    const artists = credits.filter(({ type }) => types.includes(type)).map(({ artist }) => artist)
    const names = new Map(artists.toReversed().map(({ artistId, name }) => [artistId, name]))
    const ids = new Set(artists.map(({ artistId }) => artistId))
    return GeneralDisplayFormatters.delimitedStringList([...ids].map(id => names.get(id)!))
  }
  const ensemble = namesOf('Ensemble')
  const performers = namesOf('Performer', 'MainPerformer')
  const { album } = first
  const facts: (RecordingFact | undefined)[] = [
    { name: 'release_date', label: s.releaseDate, value: releaseDateOf(album, wantedDate) },
    { name: 'performed_by', label: s.performedBy, value: ensemble || performers || album.albumArtist },
    { name: 'appears_on', label: s.appearsOn, value: album.title },
    { name: 'conducted_by', label: s.conductedBy, value: namesOf('Conductor') },
    { name: 'composed_by', label: s.composedBy, value: namesOf('Composer') },
    { name: 'featuring', label: s.featuring, value: ensemble && performers },
    placeAndTime(s, first),
  ]
  return facts.filter(fact => fact !== undefined && Boolean(fact.value)) as RecordingFact[]
}
