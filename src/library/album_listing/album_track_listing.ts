import { isEqual } from '#common/equality.ts'
import { uniqueBy } from '#common/unique_by.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import type { TrackListingRow } from '#src/records/track_records.ts'
import { nothingShared, takeShared } from './shared_info.ts'
import { type AlbumFacts, artistIdOf, type TrackInfo, trackInfoOf } from './track_info.ts'

/**
 * A track of its own; the header of a performance, of a section within it, and its parts; or the only track of a
 * performance.
 */
export type LineType = 'track' | 'performance' | 'section' | 'multiPart' | 'singlePart'

/** None when there is nothing to add up, or something has no length. */
export function totalLengthSeconds(lengths: readonly (number | undefined)[]): number | undefined {
  if (lengths.length === 0) return undefined
  return lengths.reduce(
    (sum, length) => (sum === undefined || length === undefined ? undefined : sum + length),
    0,
  )
}

/** One line of an album's track list. */
export class TrackLine {
  readonly lineType: LineType
  /** The one that it shows, or that it stands above. */
  readonly track: Track
  readonly row: TrackListingRow
  /** Whom to name under it; section headers name nobody. */
  trackInfo: TrackInfo | undefined
  readonly parts: TrackLine[] = []

  constructor(track: Track, row: TrackListingRow, lineType: LineType, trackInfo?: TrackInfo) {
    this.track = track
    this.row = row
    this.lineType = lineType
    this.trackInfo = trackInfo
    if (lineType === 'singlePart') this.parts.push(this)
  }

  get lengthSeconds(): number | undefined {
    if (this.lineType === 'section') return undefined
    return this.lineType === 'performance'
      ? totalLengthSeconds(this.parts.map(part => part.lengthSeconds))
      : this.track.lengthSeconds
  }
}

const genresWithComposers = ['Classical', 'Vocal', 'Jazz']

export interface AlbumTrackListingOptions {
  readonly album: { readonly mainArtists: readonly ArtistLite[] }
  readonly albumInfo: { readonly localizedGenres: readonly { readonly name: string }[] }
  readonly includeHiddenItems: boolean
  /** Each disc is headed by itself: a work that goes on there is named again. */
  readonly isByDisc?: boolean
  /** One for each track. */
  readonly rows: readonly TrackListingRow[]
  readonly tracks: readonly Track[]
}

const infosOf = (lines: readonly TrackLine[]) => lines.flatMap(({ trackInfo }) => trackInfo ?? [])

/** An album's tracks as lines: performances are gathered, and what many tracks have in common is said once. */
export class AlbumTrackListing {
  readonly lines: readonly TrackLine[]
  /** What all lines have in common. */
  readonly allTrackInfo: TrackInfo

  private constructor(lines: readonly TrackLine[], allTrackInfo: TrackInfo) {
    this.lines = lines
    this.allTrackInfo = allTrackInfo
  }

  static fromTracks({
    album: { mainArtists },
    albumInfo: { localizedGenres },
    includeHiddenItems,
    isByDisc = false,
    rows,
    tracks,
  }: AlbumTrackListingOptions): AlbumTrackListing {
    const genres = localizedGenres.map(({ name }) => name)
    const facts = {
      mainArtists,
      isClassical: genres.includes('Classical'),
      showComposers: genres.some(genre => genresWithComposers.includes(genre)),
    }
    const shown = tracks.flatMap((track, index) => {
      const row = rows[index]!
      return row.isTrackHidden && !includeHiddenItems ? [] : [{ track, row }]
    })
    const lines = linesOf(shown, facts, isByDisc)
    const allTrackInfo = gatherInfo(lines, mainArtists)
    takeOutOfAll(infosOf(lines), uniqueBy([...mainArtists, ...allTrackInfo.mainPerformers], artistIdOf))
    return new AlbumTrackListing(lines, allTrackInfo)
  }
}

interface Shown {
  readonly track: Track
  readonly row: TrackListingRow
}

function linesOf(shown: readonly Shown[], album: AlbumFacts, isByDisc: boolean): TrackLine[] {
  const counts = new Map<string | undefined, number>()
  for (const { track } of shown) {
    const { performanceId } = track.state
    counts.set(performanceId, (counts.get(performanceId) ?? 0) + 1)
  }
  const lines: TrackLine[] = []
  let performance: TrackLine | undefined
  for (const [index, { track, row }] of shown.entries()) {
    const add = (lineType: LineType, info?: TrackInfo) => {
      const line = new TrackLine(track, row, lineType, info)
      lines.push(line)
      return line
    }
    const info = trackInfoOf(album, track.state, row)
    const { performanceId } = track.state
    if (performanceId === undefined) add('track', info)
    else if (counts.get(performanceId) === 1) add('singlePart', info)
    else {
      const previous = shown[index - 1]
      const goesOn =
        previous?.track.state.performanceId === performanceId &&
        !(isByDisc && previous.track.state.mediaNumber !== track.state.mediaNumber)
      if (!performance || !goesOn) performance = add('performance')
      const section = goesOn ? previous.row.sectionName : undefined
      if (row.sectionName !== undefined && row.sectionName !== section) add('section')
      performance.parts.push(add('multiPart', info))
    }
  }
  return lines
}

/** Takes out those who play in every one, and gives them. */
function takeCommonPerformers(infos: readonly TrackInfo[]): ArtistLite[] {
  const candidates = uniqueBy(
    infos.flatMap(({ mainPerformers }) => mainPerformers),
    artistIdOf,
  )
  const plays = (artist: ArtistLite, { mainPerformers }: TrackInfo) =>
    mainPerformers.some(performer => isEqual(performer, artist))
  const common = candidates.filter(artist => infos.every(info => plays(artist, info)))
  takeOutOfAll(infos, common)
  return common
}

/** Of these artists, those who play in all no longer need to be named in each. */
function takeOutOfAll(infos: readonly TrackInfo[], artists: readonly ArtistLite[]): void {
  for (const { artistId } of artists) {
    const isThis = (artist: ArtistLite) => artist.artistId === artistId
    if (!infos.every(({ mainPerformers }) => mainPerformers.some(isThis))) continue
    for (const info of infos) {
      info.mainPerformers = info.mainPerformers.filter(artist => !isThis(artist))
      info.isAlsoPerformedBy = true
    }
  }
}

/** Moves what lines have in common up to their performance or to the album, whose own is given back. */
function gatherInfo(lines: readonly TrackLine[], mainArtists: readonly ArtistLite[]): TrackInfo {
  const { info: all, hasMainPerformers } = lines.length < 2 ? nothingShared() : takeShared(infosOf(lines))
  for (const line of lines) {
    if (line.lineType !== 'performance') continue
    const parts = infosOf(line.parts)
    line.trackInfo = takeShared(parts).info
    line.trackInfo.isLive = parts.every(({ isLive }) => isLive)
    if (line.trackInfo.isLive) for (const part of parts) part.isLive = false
  }
  const infos = infosOf(lines)
  if (!hasMainPerformers) all.mainPerformers = takeCommonPerformers(infos)
  if (all.location === undefined && all.date === undefined) {
    const others = all.mainPerformers.filter(artist => !mainArtists.some(main => isEqual(main, artist)))
    all.isAlsoPerformedBy = others.length < all.mainPerformers.length
    all.mainPerformers = others
  }
  return all
}
