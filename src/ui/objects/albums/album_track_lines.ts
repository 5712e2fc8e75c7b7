import { di } from '#common/service_locator.ts'
import type { S } from '#src/l10n/s.ts'
import {
  AlbumTrackListing,
  type TrackLine,
  totalLengthSeconds,
} from '#src/library/album_listing/album_track_listing.ts'
import {
  type DiscRulerMode,
  discOf,
  discRulerMode,
  discRuns,
  fromFirstPlayable,
} from '#src/library/album_listing/disc_runs.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { AlbumDisc, AlbumDiscs } from '#src/records/album_discs.ts'
import type { TrackListingRow } from '#src/records/track_records.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import type { ScrollLabelInfo } from '#src/ui/scrolling/scroll_label.ts'

/** What the page of an album knows of it. */
export interface AlbumInfoAndTracks {
  readonly info: AlbumInfoData
  readonly tracks: readonly TrackListingRow[]
}

export interface AlbumTrackListingInput {
  readonly album: Album
  readonly page: AlbumInfoAndTracks
  /** Those of the page that the phone knows. */
  readonly tracks: readonly Track[]
  readonly isByDisc: boolean
}

export function albumTrackListing({
  album,
  page: { info, tracks: rows },
  tracks,
  isByDisc,
}: AlbumTrackListingInput): AlbumTrackListing {
  const known = new Map(tracks.map(track => [track.id, track]))
  const listed = rows.filter(({ trackId }) => known.has(trackId))
  return AlbumTrackListing.fromTracks({
    album: album.state,
    albumInfo: info,
    includeHiddenItems: di.get(PreferencesManager).browseSettings.includeHiddenItems,
    isByDisc,
    rows: listed,
    tracks: listed.map(({ trackId }) => known.get(trackId)!),
  })
}

/** Whether it stands above others and is no track itself. */
export const isHeading = ({ lineType }: TrackLine): boolean =>
  lineType === 'section' || lineType === 'performance'

export const tracksOf = (lines: readonly TrackLine[]): Track[] =>
  lines.filter(line => !isHeading(line)).map(({ track }) => track)

/** What a tap plays: all from there on, unless the first of them can't be played. */
export function playableFrom(lines: readonly TrackLine[], index: number): Track[] {
  const tracks = tracksOf(lines.slice(index))
  return tracks[0]?.isAvailableForPlayback ? tracks : []
}

// — Discs —

/** Lines of one disc that follow each other, and what to say above them. */
export interface DiscSection {
  readonly mediaNumber: number
  readonly disc: AlbumDisc | undefined
  readonly lines: readonly TrackLine[]
  readonly trackCount: number
  readonly lengthSeconds: number | undefined
}

export interface ListedDiscs {
  /** All that there are, to choose from. */
  readonly mediaNumbers: readonly number[]
  /** None: all. */
  readonly selected: number | undefined
  readonly sections: readonly DiscSection[]
  readonly rulerMode: DiscRulerMode
}

export function listedDiscs(
  lines: readonly TrackLine[],
  discs: AlbumDiscs,
  wanted: number | undefined,
): ListedDiscs {
  const runs = discRuns(lines, ({ track }) => track.state.mediaNumber)
  const mediaNumbers = [...new Set(runs.map(({ mediaNumber }) => mediaNumber))].sort((a, b) => a - b)
  const selected = mediaNumbers.find(number => number === wanted)
  const shown = runs.filter(({ mediaNumber }) => selected === undefined || mediaNumber === selected)
  return {
    mediaNumbers,
    selected,
    rulerMode: discRulerMode(
      shown.map(({ mediaNumber }) => mediaNumber),
      discs,
    ),
    sections: shown.map(({ mediaNumber, items }) => {
      const disc = discOf(discs, mediaNumber)
      const tracks = tracksOf(items)
      return {
        mediaNumber,
        disc,
        lines: items,
        // Servers leave them out, too.
        trackCount: disc?.trackCount || tracks.length,
        lengthSeconds: disc?.lengthSeconds || totalLengthSeconds(tracks.map(track => track.lengthSeconds)),
      }
    }),
  }
}

export const playableOnDisc = ({ lines }: DiscSection): Track[] =>
  fromFirstPlayable(tracksOf(lines), track => track.isAvailableForPlayback)

/** What the thumb of the scroll bar says while a disc is in the middle of the screen. */
export function discThumbLabel(
  s: Pick<S, 'discX' | 'discXAndYear'>,
  { mediaNumber, disc }: Pick<DiscSection, 'mediaNumber' | 'disc'>,
  mode: DiscRulerMode,
): ScrollLabelInfo | undefined {
  if (mode === 'none') return undefined
  const year = mode === 'years' ? disc?.year?.toString() : undefined
  const number = s.discX(mediaNumber)
  const numberAndYear = year === undefined ? number : s.discXAndYear(mediaNumber, year)
  return {
    text: disc?.title ?? year ?? number,
    fontSize: 'medium',
    fontType: 'serifHeading',
    card: { subtitle: disc?.title === undefined ? undefined : numberAndYear, image: disc?.imageUri },
  }
}
