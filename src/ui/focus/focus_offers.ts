import { bitsToString, sampleRateToString } from '#src/library/audio_formats.ts'
import {
  type BooleanFilterType,
  booleanOption,
  dayRangeOptions,
  type Filterable,
  filterables,
  mostPlayedOptions,
  rangeOptions,
  ratingOptions,
} from '#src/records/focus/filterable.ts'
import type { FocusCategory } from '#src/records/focus/focus_filter_values.ts'
import type {
  AlbumQueryInfo,
  ArtistQueryInfo,
  ComposerQueryInfo,
  CompositionQueryInfo,
  TrackQueryInfo,
} from '#src/records/focus/focus_query_info.ts'
import type { HistogramNumber } from '#src/records/focus/histogram_items.ts'
import type { FocusedBrowserKind } from '#src/records/focus/query_criteria.ts'

// What can be chosen in each browser, by what the server has answered. The categories are shown in this order.

export type Offers<Info> = Partial<Record<FocusCategory, (info: Info) => Filterable[]>>

const counted = (options: [type: BooleanFilterType, count: number][]) =>
  options.flatMap(([type, count]) => (count > 0 ? [booleanOption(type, count)] : []))

/** The server doesn't count these. */
const uncounted = (...types: BooleanFilterType[]) => types.map(type => booleanOption(type))

const labelled = (items: readonly HistogramNumber[], labelOf: (value: number) => string) =>
  filterables(items.map(item => ({ ...item, customLabel: labelOf(Math.trunc(item.value)) })))

const sampleRates = ({ sampleRate, lossyBitRate }: AlbumQueryInfo | TrackQueryInfo) => [
  ...labelled(sampleRate, rate => sampleRateToString(rate)),
  ...rangeOptions('lossyBitRate', lossyBitRate),
]

const album: Offers<AlbumQueryInfo> = {
  genres: info => filterables(info.genres),
  releaseDate: info => rangeOptions('releaseYear', info.years),
  performers: info => filterables(info.performers),
  composers: info => filterables(info.composers),
  production: info => filterables(info.production),
  mostPlayed: mostPlayedOptions,
  playedInTheLast: dayRangeOptions,
  addedInTheLast: dayRangeOptions,
  rating: info => [...ratingOptions(info.rating), booleanOption('picks', info.isPickCount)],
  albumType: info => filterables(info.albumType),
  other: info =>
    counted([
      ['mqa', info.isMqaCount],
      ['live', info.isLiveCount],
      ['bootleg', info.isBootlegCount],
      ['compilation', info.isCompilationCount],
    ]),
  labels: info => filterables(info.labels),
  storageLocations: info => filterables(info.storageLocations),
  inspector: info => [
    ...rangeOptions('trackCount', info.trackCount),
    ...rangeOptions('mediaCount', info.mediaCount),
    ...uncounted('downloadable', 'banned', 'identified', 'corrupt', 'duplicates', 'hidden'),
    ...uncounted('multipleAudioFormats', 'contiguousTracks', 'hasGenres', 'hasMainImage', 'hasDate'),
    ...filterables(info.mainImageSizes),
    booleanOption('hasBackCover', info.hasBackCoverCount),
    booleanOption('hasLinerNotes', info.hasLinerNotesCount),
    booleanOption('hasPdf', info.hasPdfCount),
    booleanOption('hasAdditionalImages', info.hasAdditionalImagesCount),
  ],
  format: info => filterables(info.format),
  sampleRate: sampleRates,
  bitDepth: info => labelled(info.bitDepth, bitsToString),
  channelLayout: info => filterables(info.channelLayout),
}

const artist: Offers<ArtistQueryInfo> = {
  countries: info => filterables(info.countries),
  genres: info => filterables(info.allGenres),
  performerType: info => filterables(info.types),
  storageLocations: info => filterables(info.locations),
  inspector: info => [...rangeOptions('albumCount', info.albumCount), ...uncounted('hasGenres', 'banned')],
}

const composer: Offers<ComposerQueryInfo> = {
  periods: info => filterables(info.periods),
  genres: info => filterables(info.allGenres),
  countries: info => filterables(info.countries),
  birthPlaces: info => filterables(info.birthPlaces),
  deathPlaces: info => filterables(info.deathPlaces),
  storageLocations: info => filterables(info.locations),
  inspector: () => uncounted('banned'),
}

const composition: Offers<CompositionQueryInfo> = {
  instrumentations: info => filterables(info.instrumentations),
  forms: info => filterables(info.forms),
  periods: info => filterables(info.periods),
  composers: info => filterables(info.composers),
  storageLocations: info => filterables(info.locations),
  inspector: info => [...rangeOptions('performanceCount', info.performanceCount), ...uncounted('banned')],
}

const track: Offers<TrackQueryInfo> = {
  genres: info => filterables(info.allGenres),
  releaseDate: info => rangeOptions('releaseYear', info.years),
  performers: info => filterables(info.performers),
  composers: info => filterables(info.composers),
  production: info => filterables(info.production),
  playedInTheLast: dayRangeOptions,
  addedInTheLast: dayRangeOptions,
  other: info =>
    counted([
      ['mqa', info.isMqaCount],
      ['live', info.isLiveCount],
      ['picks', info.isPickCount],
      ['hasLyrics', info.hasLyricsCount],
    ]),
  storageLocations: info => filterables(info.locations),
  inspector: () => uncounted('downloadable', 'banned', 'identified', 'corrupt', 'hidden', 'available'),
  format: info => filterables(info.fileFormat),
  sampleRate: sampleRates,
  bitDepth: info => labelled(info.bitsPerSample, bitsToString),
  channelLayout: info => filterables(info.channelLayout),
}

export const focusOffers: Record<FocusedBrowserKind, Offers<never>> = {
  album,
  artist,
  composer,
  composition,
  track,
}
