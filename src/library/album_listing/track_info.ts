/*
 * Turns a track's credits into the short lists of names shown with it. `trackInfoOf` has
 * `writersOf` sort out who wrote the music and `performersOf` who plays it, then cuts most lists
 * to a few names by score. Both leave out what would be said twice, such as performers who are
 * just the album's main artists. The result stays open to change, because `takeShared` later
 * empties the lists that several tracks share.
 */
import { isEqual } from '#common/equality.ts'
import { uniqueBy } from '#common/unique_by.ts'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import type { TrackMetadata } from '#src/records/metadata.ts'
import type { TrackCredit, TrackListingRow } from '#src/records/track_records.ts'
import { arrangerRoles } from './arranger_roles.ts'

/** Whom the lines under a track name, or those over many. */
export const creditLists = [
  'composers',
  'arrangers',
  'librettists',
  'lyricists',
  'conductors',
  'mainPerformers',
  'ensembles',
] as const
/**
 * Follows the array above, so a name added there also becomes a required field of `TrackInfo` and
 * is compared by `takeShared`.
 */
export type CreditList = (typeof creditLists)[number]

export interface TrackInfo extends Record<CreditList, ArtistLite[]> {
  /** As the page has them. */
  readonly credits: readonly TrackCredit[]
  /** Where and when it was played. */
  location: string | undefined
  /**
   * Text for display, so tracks share a date when the texts are equal.
   */
  date: string | undefined
  /** Others who play are named further up. */
  isAlsoPerformedBy: boolean
  isLive: boolean
}

export interface AlbumFacts {
  readonly mainArtists: readonly ArtistLite[]
  /**
   * Matters only to tracks with a performance id; the others are treated alike on any album.
   */
  readonly isClassical: boolean
  /** Whether its genres care who wrote the music. */
  readonly showComposers: boolean
}

export const artistIdOf = ({ artistId }: ArtistLite): string => artistId
const idsOf = (artists: readonly ArtistLite[]) => new Set(artists.map(artistIdOf))

const artistsOf = (credits: readonly TrackCredit[], test: (credit: TrackCredit) => boolean): ArtistLite[] =>
  uniqueBy(
    credits.filter(test).map(({ artist }) => artist),
    artistIdOf,
  )
const withType =
  (...types: string[]) =>
  ({ type }: TrackCredit) =>
    types.includes(type)
/**
 * Compares by id and keeps the order of `artists`.
 */
const without = (artists: readonly ArtistLite[], ...others: readonly ArtistLite[][]) => {
  const ids = idsOf(others.flat())
  return artists.filter(({ artistId }) => !ids.has(artistId))
}

/**
 * Starts from the composers and picks the other writers from among them, so without
 * `showComposers` all four lists are empty. The order counts: each `takeOut` narrows `composers`
 * for the next, and one who only arranged can't turn up as lyricist afterwards.
 */
function writersOf(credits: readonly TrackCredit[], showComposers: boolean) {
  const isComposer = withType('Composer')
  let composers = showComposers
    ? artistsOf(credits, credit => isComposer(credit) && !credit.artist.isNameOnly)
    : []
  /** Those of the composers who are credited with a role, which they then have instead of or beside composing. */
  const takeOut = (hasRole: (role: string) => boolean, counts: (credit: TrackCredit) => boolean) => {
    // Taken before `composers` is reassigned, so both calls of `among` look at the same people.
    const shown = idsOf(composers)
    const among = (isWanted: boolean) =>
      artistsOf(
        credits,
        credit =>
          counts(credit) && shown.has(credit.artist.artistId) && hasRole(credit.role.name) === isWanted,
      )
    const found = among(true)
    // Keeps those who also have a counted credit in another role. With A as "Composer" and B as
    // "Arranger", B moves to the arrangers and A stays; if A has both roles, A is in both lists.
    if (found.length > 0) composers = among(false)
    return found
  }
  const any = () => true
  // Only credits of type Composer count here, whereas for librettists and lyricists a credit of
  // any type does, even one for playing.
  const arrangers = takeOut(role => arrangerRoles.has(role), isComposer)
  const librettists = takeOut(role => role === 'Librettist', any)
  const lyricists = takeOut(role => role === 'Lyricist', any)
  // One who wrote both words and music is named once, as composer: ids [7] and [7] leave the
  // lyricists empty.
  const wroteBoth = isEqual(composers.map(artistIdOf), lyricists.map(artistIdOf))
  return { composers, arrangers, librettists, lyricists: wroteBoth ? [] : lyricists }
}

/**
 * Names each artist in one list at most: conductors go before ensembles, and ensembles before main
 * performers.
 */
function performersOf(credits: readonly TrackCredit[], isOfPerformance: boolean, album: AlbumFacts) {
  const isClassical = isOfPerformance && album.isClassical
  const conductors = isClassical ? artistsOf(credits, withType('Conductor')) : []
  const ensembles = isClassical ? without(artistsOf(credits, withType('Ensemble')), conductors) : []
  // Outside classical music, ensembles of a performance join the main performers. Without a
  // performance, Ensemble credits are not used at all.
  const types = isOfPerformance && !isClassical ? ['MainPerformer', 'Ensemble'] : ['MainPerformer']
  const mainPerformers = without(artistsOf(credits, withType(...types)), conductors, ensembles)
  // Equal length and nobody left over mean the same people in any order. For an album by A and B,
  // a track by B and A names nobody, but one by A alone names A.
  const isJustTheAlbums =
    ensembles.length === 0 &&
    mainPerformers.length === album.mainArtists.length &&
    without(mainPerformers, [...album.mainArtists]).length === 0
  return { conductors, ensembles, mainPerformers: isJustTheAlbums ? [] : mainPerformers }
}

/** The lowest scores come first, and stay. */
const first = (count: number, artists: readonly ArtistLite[], scoreOf: (artist: ArtistLite) => number) =>
  artists.toSorted((a, b) => scoreOf(a) - scoreOf(b)).slice(0, count)

function readableDate(start: string | undefined, end: string | undefined): string | undefined {
  // The set folds an equal start and end into one date; a missing one is dropped, so either alone
  // is enough.
  const dates = [...new Set([start, end])].filter(date => date !== undefined)
  const texts = dates.map(date =>
    DateStringDisplayFormatter.fromPackedNumericDateString(date).toShortMonthString(),
  )
  return texts.length > 0 ? texts.join(' - ') : undefined
}

/** "Jul 1959", or "Mar 1959 - Apr 1959". */
export const getTrackDate = (
  track: Pick<TrackMetadata, 'performanceStartDate' | 'performanceEndDate'>,
): string | undefined => readableDate(track.performanceStartDate, track.performanceEndDate)

/** When the music was written, likewise. */
export const getCompositionDate = (
  track: Pick<TrackMetadata, 'compositionStartDate' | 'compositionEndDate'>,
): string | undefined => readableDate(track.compositionStartDate, track.compositionEndDate)

/** Whom a track's own line names, of all who are credited. */
export function trackInfoOf(
  album: AlbumFacts,
  track: TrackMetadata,
  { credits }: Pick<TrackListingRow, 'credits'>,
): TrackInfo {
  const { composers, arrangers, librettists, lyricists } = writersOf(credits, album.showComposers)
  const { conductors, ensembles, mainPerformers } = performersOf(
    credits,
    track.performanceId !== undefined,
    album,
  )
  const ofAlbum = idsOf(album.mainArtists)
  const asComposer = ({ composerPopularity = 0 }: ArtistLite) => composerPopularity
  // Since low scores come first, the album's own artists, fixed at 1, stand behind a guest without
  // a known popularity, who has 0. Guests thus get the first of the six places.
  const asPerformer = ({ artistId, artistPopularity = 0 }: ArtistLite) =>
    ofAlbum.has(artistId) ? 1 : artistPopularity
  // Ties keep the order of the credits, as `toSorted` is stable. Ensembles are neither sorted nor
  // cut.
  return {
    credits,
    composers: first(2, composers, asComposer),
    arrangers: first(1, arrangers, asComposer),
    librettists: first(1, librettists, asComposer),
    lyricists: first(1, lyricists, asComposer),
    conductors: first(1, conductors, asPerformer),
    mainPerformers: first(6, mainPerformers, asPerformer),
    ensembles,
    location: track.performanceLocation,
    date: getTrackDate(track),
    isAlsoPerformedBy: false,
    isLive: track.isLive,
  }
}
