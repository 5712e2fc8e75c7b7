/*
 * Turns the credits of a track, or those common to all tracks of an album, into styled runs of
 * text. Performers, place and date share the first heading; the other roles follow in a fixed
 * order. A role gives a heading in the secondary colour and then a run with the names, and a line
 * break goes before each heading but the first.
 */
import type { StyleRunSpec } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { S } from '#src/l10n/s.ts'
import type { TrackInfo } from '#src/library/album_listing/track_info.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'

/** What it says of one track, and what of all tracks of an album. */
type Wording = readonly [ofOne: string, ofAll: string]

/**
 * Picks the heading by what is known: date and place, place alone, date alone, or performers
 * alone. `hasPerformers` chooses the variant that leads up to names. `isAlsoPerformedBy` counts
 * only when neither date nor place is known.
 */
function performanceWording(
  s: S,
  { location, isAlsoPerformedBy }: Pick<TrackInfo, 'location' | 'isAlsoPerformedBy'>,
  date: string | undefined,
  hasPerformers: boolean,
): Wording | undefined {
  if (date !== undefined && location !== undefined)
    return hasPerformers
      ? [s.performedDateAtLocationBy(date, location), s.allTracksPerformedDateAtLocationBy(date, location)]
      : [s.performedDateAtLocation(date, location), s.allTracksPerformedDateAtLocation(date, location)]
  if (location !== undefined)
    return hasPerformers
      ? [s.performedAtLocationBy(location), s.allTracksPerformedAtLocationBy(location)]
      : [s.performedAtLocation(location), s.allTracksPerformedAtLocation(location)]
  if (date !== undefined)
    return hasPerformers
      ? [s.performedDateBy(date), s.allTracksPerformedDateBy(date)]
      : [s.performedDate(date), s.allTracksPerformedDate(date)]
  if (!hasPerformers) return undefined
  return isAlsoPerformedBy
    ? [s.alsoPerformedBy, s.allTracksAlsoPerformedBy]
    : [s.performedBy, s.allTracksPerformedBy]
}

const textThemeId = textThemeIds.body('bodyText3')

/** Says who has made and played the music, where and when, each in a line of its own; empty when nobody is named. */
export function trackInfoRuns(
  s: S,
  info: TrackInfo,
  { date = info.date, isOfAllTracks = false }: { date?: string | undefined; isOfAllTracks?: boolean } = {},
): StyleRunSpec[] {
  const runs: StyleRunSpec[] = []
  const add = ([ofOne, ofAll]: Wording, artists: readonly ArtistLite[]) => {
    const isFirst = runs.length === 0
    // Only the first heading speaks of all tracks; later ones use the short form, as in "All
    // tracks performed by A" followed by "Composed by B".
    const heading = isFirst && isOfAllTracks ? ofAll.trimEnd() : ofOne
    const names = artists.map(({ name }) => name).join(', ')
    // Names in another script begin at their other end: the blank before them belongs to the heading.
    const text = `${isFirst ? '' : '\n'}${heading}${names && ' '}`
    runs.push({ text, textThemeId, colorId: colorIds.secondaryText })
    if (names) runs.push({ text: names, textThemeId })
  }
  const { ensembles, mainPerformers } = info
  // With both kinds present, ensembles take the first line and main performers the "featuring"
  // line. Otherwise whichever list has names goes into the first line.
  const hasBoth = ensembles.length > 0 && mainPerformers.length > 0
  const performance = performanceWording(s, info, date, ensembles.length + mainPerformers.length > 0)
  // With a date or place but no performers the list is empty, and the heading stands alone: "All
  // tracks performed 1959".
  if (performance) add(performance, hasBoth ? ensembles : [...ensembles, ...mainPerformers])
  // Both wordings are equal because this line is never the first: performers exist here, so a
  // performance line precedes it.
  if (hasBoth) add([s.featuring, s.featuring], mainPerformers)
  const others: [Wording, readonly ArtistLite[]][] = [
    [[s.conductedBy, s.allTracksConductedBy], info.conductors],
    [[s.composedBy, s.allTracksComposedBy], info.composers],
    [[s.arrangedBy, s.allTracksArrangedBy], info.arrangers],
    [[s.librettoBy, s.allTracksLibrettoBy], info.librettists],
    [[s.lyricsBy, s.allTracksLyricsBy], info.lyricists],
  ]
  for (const [wording, artists] of others) if (artists.length > 0) add(wording, artists)
  return runs
}
