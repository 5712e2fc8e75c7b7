/*
 * Defines one stored shape for all filter values, and makes, compares, labels and counts them.
 * Counted values enter through `filterables`, the others through the option makers, and
 * `valueType` then decides how each is handled. `identityOf` is what recognises a value in a newer
 * answer or a stored focus, so a change there changes which choices still match. Labels are read
 * from `S.current`, so a locale must be loaded before any text is asked for.
 */
import * as z from 'zod'
import { orNone, wholeNumber } from '#common/json_records.ts'
import { S } from '#src/l10n/s.ts'
import { albumTypeName } from '../album_type.ts'
import { fileFormatName } from '../file_format.ts'
import {
  HistogramAlbumType,
  HistogramFileFormat,
  HistogramGenre,
  HistogramImageSize,
  HistogramLocation,
  HistogramNumber,
  HistogramPerformer,
  HistogramString,
} from './histogram_items.ts'

// The values by which a library browser can be narrowed: those that the server counts, and options of our own.

/** Properties that an item has or hasn't, and the message that names each. */
const booleanTitles = {
  picks: 'picks',
  mqa: 'mqa',
  live: 'liveAlbums',
  bootleg: 'bootlegAlbums',
  compilation: 'compilationAlbums',
  hasLyrics: 'hasLyrics',
  downloadable: 'downloadable',
  banned: 'bannedInLibrary',
  identified: 'identified',
  corrupt: 'corrupt',
  duplicates: 'duplicates',
  hidden: 'hidden',
  available: 'available',
  multipleAudioFormats: 'multipleAudioFormats',
  contiguousTracks: 'contiguousTracks',
  hasDate: 'hasDate',
  hasGenres: 'hasGenres',
  hasMainImage: 'hasCover',
  hasBackCover: 'hasBackCover',
  hasAdditionalImages: 'hasAdditionalImages',
  hasLinerNotes: 'hasLinerNotes',
  hasPdf: 'hasPdf',
} as const
/**
 * These keys are stored with a focus and named by the query criteria, while the messages are only
 * for display. Renaming a key makes the schema refuse a focus stored with the old one.
 */
export type BooleanFilterType = keyof typeof booleanTitles

/**
 * As above, the keys are stored and the messages are not. They may differ: `mediaCount` is titled
 * by `discCount`, and `performanceCount` by `recordingCount`.
 */
const rangeTitles = {
  trackCount: 'trackCount',
  mediaCount: 'discCount',
  releaseYear: 'releaseDate',
  lossyBitRate: 'restrictLossyFilesToBitrate',
  albumCount: 'albumCount',
  performanceCount: 'recordingCount',
} as const
export type RangeFilterType = keyof typeof rangeTitles

/**
 * `Object.keys` is typed as plain strings. The cast brings the table's own keys back, so that the
 * enum infers them as a union.
 */
const keysOf = <Key extends string>(table: Record<Key, string>) => z.enum(Object.keys(table) as Key[])

// `valueType` tells the kinds apart where they are stored, and comes last there.

const BooleanFilterOption = z.object({
  type: keysOf(booleanTitles),
  count: orNone(wholeNumber),
  valueType: z.literal('booleanFilterOption'),
})

/**
 * The label is stored beside the number, and both take part in the identity.
 */
const DayRangeOption = z.object({
  label: z.string(),
  days: wholeNumber,
  valueType: z.literal('dayRangeOption'),
})
export type DayRangeOption = z.infer<typeof DayRangeOption>

const MostPlayedOption = z.object({
  label: z.string(),
  topN: wholeNumber,
  valueType: z.literal('mostPlayedOption'),
})
export type MostPlayedOption = z.infer<typeof MostPlayedOption>

/** Only a focus that was stored long ago has it. */
const ReleasedDateOption = z.object({
  label: z.string(),
  startYear: wholeNumber,
  endYear: wholeNumber,
  valueType: z.literal('releasedDateOption'),
})

/**
 * With neither bound set it is an untouched range. The histogram stays with it, so that `limitsOf`
 * needs nothing else.
 */
const RangeFilterOption = z.object({
  type: keysOf(rangeTitles),
  /** How the library's items are spread over it. */
  histogram: z.array(HistogramNumber),
  selectedMin: orNone(wholeNumber),
  selectedMax: orNone(wholeNumber),
  valueType: z.literal('rangeFilterOption'),
})
export type RangeFilterOption = z.infer<typeof RangeFilterOption>

/**
 * `displayRating` is in stars, but the histogram's values are in half stars: four stars mean a
 * value of 8 or more.
 */
const RatingFilterOption = z.object({
  /** Two steps for each star. */
  rawHistogram: z.array(HistogramNumber),
  /** The least number of stars. */
  displayRating: wholeNumber,
  valueType: z.literal('ratingFilterOption'),
})

/**
 * The schema is picked by `valueType` alone, since `type` is missing from some kinds and means
 * different things in others. An unknown `valueType` therefore fails the whole parse. `extend`
 * appends the field, which keeps it last in the stored JSON.
 */
export const Filterable = z.discriminatedUnion('valueType', [
  HistogramNumber.extend({ valueType: z.literal('histogramNumber') }),
  HistogramString.extend({ valueType: z.literal('histogramString') }),
  HistogramGenre.extend({ valueType: z.literal('histogramGenre') }),
  HistogramPerformer.extend({ valueType: z.literal('histogramPerformer') }),
  HistogramAlbumType.extend({ valueType: z.literal('histogramAlbumType') }),
  HistogramLocation.extend({ valueType: z.literal('histogramLocation') }),
  HistogramFileFormat.extend({ valueType: z.literal('histogramFileFormat') }),
  HistogramImageSize.extend({ valueType: z.literal('histogramImageSize') }),
  BooleanFilterOption,
  ReleasedDateOption,
  DayRangeOption,
  MostPlayedOption,
  RangeFilterOption,
  RatingFilterOption,
])
export type Filterable = z.infer<typeof Filterable>
export type FilterableType = Filterable['valueType']
/**
 * Narrows the union to one kind: with `dayRangeOption` it leaves the shape that has `days`.
 */
export type FilterableOf<Type extends FilterableType> = Extract<Filterable, { valueType: Type }>

// — Making them —

type HistogramItem =
  | HistogramNumber
  | HistogramString
  | HistogramGenre
  | HistogramPerformer
  | HistogramAlbumType
  | HistogramLocation
  | HistogramFileFormat
  | HistogramImageSize

/**
 * The `satisfies` clause makes a new kind of histogram item a type error until it has an entry
 * here.
 */
const histogramTypes = {
  num: 'histogramNumber',
  string: 'histogramString',
  genre: 'histogramGenre',
  performer: 'histogramPerformer',
  albumType: 'histogramAlbumType',
  location: 'histogramLocation',
  fileFormat: 'histogramFileFormat',
  imageSize: 'histogramImageSize',
} as const satisfies Record<HistogramItem['type'], FilterableType>

/** What the server has counted, to choose from. */
export const filterables = (items: readonly HistogramItem[]): Filterable[] =>
  items.map(item => ({ ...item, valueType: histogramTypes[item.type] }) as Filterable)

/**
 * Without a count the option still works, and simply shows none.
 */
export const booleanOption = (type: BooleanFilterType, count?: number): Filterable => ({
  type,
  count,
  valueType: 'booleanFilterOption',
})

/** None where nothing is spread over it. */
export const rangeOptions = (
  type: RangeFilterType,
  histogram: readonly HistogramNumber[],
): RangeFilterOption[] =>
  histogram.length === 0 ? [] : [{ type, histogram: [...histogram], valueType: 'rangeFilterOption' }]

/**
 * There are five options even when the histogram is empty. Each has its own array, but the items
 * in the arrays are shared.
 */
export const ratingOptions = (rawHistogram: readonly HistogramNumber[]): Filterable[] =>
  [1, 2, 3, 4, 5].map(displayRating => ({
    rawHistogram: [...rawHistogram],
    displayRating,
    valueType: 'ratingFilterOption',
  }))

/** Its texts are in the language of its first use, and stay so: what is stored is recognised by them. */
function once<T>(make: () => T): () => T {
  // All callers get the same object, so nobody may change it. A `make` that gives null or
  // undefined would run again at each call.
  let made: T | undefined
  return () => (made ??= make())
}

/**
 * The locale must be loaded before the first call, because its labels are kept from then on.
 */
export const dayRangeOptions = once((): DayRangeOption[] => {
  const s = S.current
  // The days are what the server is sent, so even the range for all time is a number: 7300, or 20
  // times 365.
  const ranges: [string, number][] = [
    [s.dayRangeDay, 1],
    [s.dayRangeWeek, 7],
    [s.dayRangeMonth, 31],
    [s.dayRangeThreeMonths, 93],
    [s.dayRangeSixMonths, 182],
    [s.dayRangeYear, 365],
    [s.dayRangeAllTime, 7300],
  ]
  return ranges.map(([label, days]) => ({ label, days, valueType: 'dayRangeOption' }))
})

/**
 * `as const` keeps each number a literal type, so that the key, such as `mostPlayedTop25`, is
 * checked against the messages.
 */
export const mostPlayedOptions = once((): MostPlayedOption[] =>
  ([25, 50, 100, 250, 500, 1000] as const).map(topN => ({
    label: S.current[`mostPlayedTop${topN}`],
    topN,
    valueType: 'mostPlayedOption',
  })),
)

// — What they are —

/** Tells the values of one type apart. Counts and labels change from answer to answer, and play no part. */
export function identityOf(value: Filterable): string | number {
  // Results are comparable only within one `valueType`: a rating of 5 and a counted number 5 both
  // give 5.
  switch (value.valueType) {
    case 'histogramGenre':
      return value.value.name
    case 'histogramPerformer':
    case 'histogramLocation':
      // Two people or places with the same name stay apart by their ids.
      return `${value.value.id} ${value.value.name}`
    case 'booleanFilterOption':
      return value.type
    case 'dayRangeOption':
      // The label counts here, so seven days labelled in another language are another value.
      return `${value.days} ${value.label}`
    case 'mostPlayedOption':
      return `${value.topN} ${value.label}`
    case 'releasedDateOption':
      return `${value.startYear} ${value.endYear} ${value.label}`
    // The bounds belong to the identity: a release year from 1990 on is not the same value as the
    // untouched range. The histogram adds its values but not its counts. In the JSON array a
    // missing bound becomes null and so keeps its position.
    case 'rangeFilterOption': {
      const values = value.histogram.map(({ value }) => value)
      return JSON.stringify([value.type, value.selectedMin, value.selectedMax, values])
    }
    case 'ratingFilterOption':
      return value.displayRating
    // What remains are histogram items whose value is a plain number or string.
    default:
      return value.value
  }
}

/** Tells the values of one list apart. */
export const keyOfValue = (value: Filterable): string => `${value.valueType} ${identityOf(value)}`

/**
 * The kinds are compared first, because identities of different kinds can coincide.
 */
export const isSameValue = (one: Filterable, other: Filterable): boolean =>
  one.valueType === other.valueType && identityOf(one) === identityOf(other)

/** Stars take the place of a rating's text. */
export function labelOf(value: Filterable): string {
  const s = S.current
  // Only histogram items can have the field, hence the `in` test. It comes before all other names.
  if ('customLabel' in value && value.customLabel !== undefined) return value.customLabel
  switch (value.valueType) {
    case 'histogramNumber':
    case 'histogramString':
      return `${value.value}`
    case 'histogramGenre':
      return value.value.localizedName ?? value.value.name
    case 'histogramPerformer':
    case 'histogramLocation':
      return value.value.name
    case 'histogramAlbumType':
      return albumTypeName(value.value)
    case 'histogramFileFormat':
      return fileFormatName(value.value)
    case 'histogramImageSize':
      // `small` leads to the message `smallCover`.
      return s[`${value.value}Cover`]
    case 'booleanFilterOption':
      return s[booleanTitles[value.type]]
    case 'rangeFilterOption':
      return rangeLabel(s[rangeTitles[value.type]], value)
    case 'ratingFilterOption':
      return ''
    // Day ranges, most played and released dates show the label they were stored with, whatever
    // the current language.
    default:
      return value.label
  }
}

/**
 * A bound of 0 is still a bound, as only undefined counts as missing. For an album count, 3 and
 * none give "3+", none and 3 give "≤3", 3 and 3 give "3", and 2 and 5 give "2 - 5", each after the
 * title.
 */
function rangeLabel(title: string, { selectedMin: min, selectedMax: max }: RangeFilterOption): string {
  if (min === undefined) return max === undefined ? title : `${title}: ≤${max}`
  if (max === undefined) return `${title}: ${min}+`
  return min === max ? `${title}: ${min}` : `${title}: ${min} - ${max}`
}

/** How many items have it, where that is worth showing. */
export function shownCountOf(value: Filterable): number | undefined {
  switch (value.valueType) {
    case 'histogramImageSize':
      return undefined
    case 'booleanFilterOption':
      return value.type === 'picks' ? undefined : value.count
    case 'ratingFilterOption':
      // Sums all items rated at least so high. With counts of 2 at 6, 7 at 5 and 1 at 10, three
      // stars need 6 or more and show 3.
      return value.rawHistogram
        .filter(item => Math.trunc(item.value) >= 2 * value.displayRating)
        .reduce((sum, { count }) => sum + count, 0)
    default:
      // Day ranges, most played, released dates and ranges have no count of their own.
      return 'count' in value ? value.count : undefined
  }
}

/** Whether a person may ask for all items without it. */
export function canBeExcluded(value: Filterable): boolean {
  // This agrees with the query criteria: release years are the only range sent with an inversion,
  // and hidden and duplicates are sent only as required.
  if (value.valueType === 'rangeFilterOption') return value.type === 'releaseYear'
  return value.valueType !== 'booleanFilterOption' || !['hidden', 'duplicates'].includes(value.type)
}

/** The least and the greatest value that any item has. */
export function limitsOf({ histogram }: RangeFilterOption): { lowest: number; highest: number } {
  // Fractions are cut off, so both limits are whole numbers.
  const values = histogram.map(({ value }) => Math.trunc(value))
  // The reduction below starts from the first value and so needs at least one.
  if (values.length === 0) return { lowest: 0, highest: 0 }
  return values.reduce(
    ({ lowest, highest }, value) => ({
      lowest: Math.min(lowest, value),
      highest: Math.max(highest, value),
    }),
    { lowest: values[0]!, highest: values[0]! },
  )
}
