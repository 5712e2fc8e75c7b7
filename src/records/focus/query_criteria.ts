/*
 * Translates a focus into the fields of a server query, by a table that lists the criteria of each
 * browser. `queryCriteria` wraps the focus in `Chosen`, lets each criterion of the browser pick
 * out the filters it knows by category and kind, and merges the fields they return. A criterion
 * returns undefined for a field that should be left out, and the last step removes those. A chosen
 * filter that no criterion of the browser looks for has no effect on the query.
 */
import { type JsonObject, toJson } from '#common/json_records.ts'
import {
  type BooleanFilterType,
  Filterable,
  type FilterableOf,
  type FilterableType,
  type RangeFilterType,
} from './filterable.ts'
import type { CriteriaMode, FocusCategory, FocusFilterValues } from './focus_filter_values.ts'

/*
 * What the server is told of a focus. Its fields are called `require…` and `exclude…`, `min…` and `max…`. Modes and lists
 * are always there, and so is what artists, composers and compositions are required to be besides; anything else only
 * where it narrows something.
 */

/** One thing that can be asked for, as it is found among the chosen filters. */
type Criterion = (chosen: Chosen) => JsonObject

/**
 * Lets criteria search the focus without caring whether there is one: a missing focus acts like
 * one without filters or modes.
 */
class Chosen {
  readonly #focus: FocusFilterValues | undefined

  constructor(focus: FocusFilterValues | undefined) {
    this.#focus = focus
  }

  /**
   * A category without a stored mode counts as `and`.
   */
  mode(category: FocusCategory): CriteriaMode {
    return this.#focus?.criteriaModes[category] ?? 'and'
  }

  /** All values of one type in a category, in the order in which they were chosen. */
  values<Type extends FilterableType>(category: FocusCategory, type: Type, excluded?: boolean) {
    // Leaving out `excluded` gives both the values asked for and the excluded ones. The values are
    // the focus's own objects, not copies, and `releaseDate` depends on that when it compares
    // them.
    return (this.#focus?.filters ?? [])
      .filter(item => item.category === category && item.value.valueType === type)
      .filter(item => excluded === undefined || item.excluded === excluded)
      .map(({ value }) => value as FilterableOf<Type>)
  }

  /**
   * One category can hold ranges of several types, so the type is checked as well. Only the first
   * match counts.
   */
  range(category: FocusCategory, type: RangeFilterType, excluded?: boolean) {
    return this.values(category, 'rangeFilterOption', excluded).find(range => range.type === type)
  }
}

/** `require…` and `exclude…`, each with what `find` gives for it. */
const both = (word: string, find: (excluded: boolean) => unknown): JsonObject => ({
  [`require${word}`]: find(false),
  [`exclude${word}`]: find(true),
})

/**
 * Goes through the schema, so that the JSON has the form in which the server sent the value, and
 * then drops the `valueType` that was added for storage.
 */
function sent(value: Filterable): JsonObject {
  const { valueType, ...json } = toJson(Filterable, value)
  return json
}

/**
 * Both fields are there even when nothing is chosen, as empty arrays.
 */
const lists =
  (word: string, category: FocusCategory, type: FilterableType): Criterion =>
  chosen =>
    both(word, excluded => chosen.values(category, type, excluded).map(sent))

/** An item must match all values of such a list, or any of them. */
const listsWithMode =
  (word: string, category: FocusCategory, type: FilterableType): Criterion =>
  chosen => ({
    [`${category}Mode`]: chosen.mode(category) === 'and' ? 0 : 1,
    ...lists(word, category, type)(chosen),
  })

/**
 * The name of the field comes from `word`, and the place where the filter is kept from `category`:
 * the lossy bit rate is found under `sampleRate`.
 */
const limits =
  (word: string, category: FocusCategory, type: RangeFilterType): Criterion =>
  chosen => {
    // Whether the range is excluded is not asked, as such limits have no opposite. An excluded
    // album count from 2 to 5 is sent as a minimum of 2 and a maximum of 5.
    const range = chosen.range(category, type)
    return { [`min${word}`]: range?.selectedMin, [`max${word}`]: range?.selectedMax }
  }

/**
 * Flags of one category share a `valueType`, so the option's own `type` decides which field it
 * sets.
 */
const flag =
  (word: string, category: FocusCategory, type: BooleanFilterType): Criterion =>
  chosen =>
    both(word, excluded => {
      const options = chosen.values(category, 'booleanFilterOption', excluded)
      // A flag that is not chosen becomes undefined and is left out. It must not be sent as false,
      // since a query without a focus names no flags.
      return options.some(option => option.type === type) || undefined
    })

/** It can't be excluded. */
const requiredFlag =
  (word: string, category: FocusCategory, type: BooleanFilterType): Criterion =>
  chosen => ({ [`require${word}`]: flag(word, category, type)(chosen)[`require${word}`] })

/**
 * Only the first range counts on each side. Choosing 7 days for `Played` gives
 * `requirePlayedInLastNDays: 7`.
 */
const inLastDays =
  (word: string, category: FocusCategory): Criterion =>
  chosen =>
    both(`${word}InLastNDays`, excluded => chosen.values(category, 'dayRangeOption', excluded)[0]?.days)

/**
 * If 25 and 100 are both chosen, in this order, 25 is sent.
 */
const mostPlayed: Criterion = chosen =>
  both('InTheMostPlayedN', excluded => chosen.values('mostPlayed', 'mostPlayedOption', excluded)[0]?.topN)

/** So many stars or more: two steps for each, up to ten. */
const ratings: Criterion = chosen =>
  both('Ratings', excluded => {
    // Without a rating, 6 gives a length of 11 - 12 = -1, which is raised to 0, so the list is
    // there but empty.
    const stars = chosen.values('rating', 'ratingFilterOption', excluded)[0]?.displayRating ?? 6
    // Names every half step from the chosen stars to 10: four stars give 11 - 8 = 3 entries, 8, 9
    // and 10, and five stars give just 10. The entries are written out in the form in which other
    // values are sent, with a count that plays no part in the choice.
    return Array.from({ length: Math.max(0, 11 - 2 * stars) }, (_, step) => ({
      type: 'num',
      customLabel: null,
      count: 0,
      value: 2 * stars + step,
    }))
  })

/** As the server compares dates. */
export const packedDate = (year: number | undefined, month: number, day: number) =>
  year === undefined ? undefined : year * 65536 + month * 256 + day

/**
 * A range of years becomes whole days at both ends: 1990 to 1999 runs from the first of January
 * 1990 to the last of December 1999. A missing bound leaves its field out, so the range stays open
 * on that side.
 */
const releaseDate: Criterion = chosen => {
  // This takes the first range of release years, whether it is asked for or excluded.
  const range = chosen.range('releaseDate', 'releaseYear')
  // If the first range is itself an excluded one, both searches find the same object, and only
  // then is the date range inverted. The comparison is by reference and would fail if `values`
  // made copies.
  const excluded = chosen.range('releaseDate', 'releaseYear', true)
  return {
    minDate: packedDate(range?.selectedMin, 1, 1),
    maxDate: packedDate(range?.selectedMax, 12, 31),
    invertDateRange: (range !== undefined && range === excluded) || undefined,
  }
}

/** What the browser itself requires takes its place. */
const anything =
  (more: JsonObject = {}): Criterion =>
  () => ({ requireFavorite: false, ...more, requireTagIds: [] })

/**
 * The first argument is a part of the server's field name, the others tell where the choice is
 * kept. The same choice can differ between browsers: picks are under `rating` for albums and under
 * `other` for tracks, and corrupt files are `HasCorruptTracks` for albums but `IsCorrupt` for
 * tracks. Modes take their field name from the category instead, as in `genresMode`. `satisfies`
 * checks the entries but keeps the keys, from which the kinds of browsers are derived.
 */
const criteria = {
  album: [
    listsWithMode('Genres', 'genres', 'histogramGenre'),
    listsWithMode('Performers', 'performers', 'histogramPerformer'),
    listsWithMode('Production', 'production', 'histogramPerformer'),
    listsWithMode('Composers', 'composers', 'histogramPerformer'),
    listsWithMode('Labels', 'labels', 'histogramString'),
    ratings,
    lists('SampleRates', 'sampleRate', 'histogramNumber'),
    limits('LossyBitRate', 'sampleRate', 'lossyBitRate'),
    lists('BitsPerSample', 'bitDepth', 'histogramNumber'),
    lists('ChannelLayout', 'channelLayout', 'histogramString'),
    lists('Types', 'albumType', 'histogramAlbumType'),
    lists('Locations', 'storageLocations', 'histogramLocation'),
    lists('Formats', 'format', 'histogramFileFormat'),
    lists('MainImageSizes', 'inspector', 'histogramImageSize'),
    releaseDate,
    mostPlayed,
    inLastDays('Played', 'playedInTheLast'),
    inLastDays('Imported', 'addedInTheLast'),
    flag('IsPick', 'rating', 'picks'),
    flag('IsLive', 'other', 'live'),
    flag('IsBootleg', 'other', 'bootleg'),
    flag('IsCompilation', 'other', 'compilation'),
    flag('IsMqa', 'other', 'mqa'),
    flag('HasBackCover', 'inspector', 'hasBackCover'),
    flag('HasAdditionalImages', 'inspector', 'hasAdditionalImages'),
    flag('HasLinerNotes', 'inspector', 'hasLinerNotes'),
    flag('HasPdf', 'inspector', 'hasPdf'),
    flag('IsDownloadSupported', 'inspector', 'downloadable'),
    flag('IsBanned', 'inspector', 'banned'),
    flag('IsIdentified', 'inspector', 'identified'),
    flag('HasCorruptTracks', 'inspector', 'corrupt'),
    requiredFlag('Duplicates', 'inspector', 'duplicates'),
    flag('HasDate', 'inspector', 'hasDate'),
    flag('HasGenres', 'inspector', 'hasGenres'),
    flag('HasMainImage', 'inspector', 'hasMainImage'),
    requiredFlag('Hidden', 'inspector', 'hidden'),
    flag('MultipleFileFormats', 'inspector', 'multipleAudioFormats'),
    flag('ContiguousTracks', 'inspector', 'contiguousTracks'),
    limits('TrackCount', 'inspector', 'trackCount'),
    limits('MediaCount', 'inspector', 'mediaCount'),
  ],
  artist: [
    listsWithMode('Countries', 'countries', 'histogramString'),
    listsWithMode('Genres', 'genres', 'histogramGenre'),
    lists('Types', 'performerType', 'histogramString'),
    lists('Locations', 'storageLocations', 'histogramLocation'),
    limits('AlbumCount', 'inspector', 'albumCount'),
    flag('HasGenres', 'inspector', 'hasGenres'),
    flag('IsBanned', 'inspector', 'banned'),
    anything(),
  ],
  composer: [
    listsWithMode('Periods', 'periods', 'histogramString'),
    listsWithMode('Genres', 'genres', 'histogramGenre'),
    listsWithMode('Countries', 'countries', 'histogramString'),
    listsWithMode('BirthPlaces', 'birthPlaces', 'histogramString'),
    listsWithMode('DeathPlaces', 'deathPlaces', 'histogramString'),
    lists('Locations', 'storageLocations', 'histogramLocation'),
    flag('IsBanned', 'inspector', 'banned'),
    anything({ requireIsClassicalComposer: false }),
  ],
  composition: [
    listsWithMode('Instrumentations', 'instrumentations', 'histogramString'),
    listsWithMode('Forms', 'forms', 'histogramString'),
    listsWithMode('Periods', 'periods', 'histogramString'),
    listsWithMode('Composers', 'composers', 'histogramPerformer'),
    lists('Locations', 'storageLocations', 'histogramLocation'),
    limits('PerformanceCount', 'inspector', 'performanceCount'),
    flag('IsBanned', 'inspector', 'banned'),
    anything({ requireHasClassicalComposer: false }),
  ],
  track: [
    listsWithMode('Performers', 'performers', 'histogramPerformer'),
    listsWithMode('Production', 'production', 'histogramPerformer'),
    listsWithMode('Composers', 'composers', 'histogramPerformer'),
    listsWithMode('Genres', 'genres', 'histogramGenre'),
    lists('Locations', 'storageLocations', 'histogramLocation'),
    releaseDate,
    inLastDays('Played', 'playedInTheLast'),
    inLastDays('Imported', 'addedInTheLast'),
    lists('SampleRates', 'sampleRate', 'histogramNumber'),
    limits('LossyBitRate', 'sampleRate', 'lossyBitRate'),
    lists('BitsPerSample', 'bitDepth', 'histogramNumber'),
    lists('ChannelLayout', 'channelLayout', 'histogramString'),
    lists('Formats', 'format', 'histogramFileFormat'),
    flag('IsBanned', 'inspector', 'banned'),
    flag('IsPick', 'other', 'picks'),
    flag('HasLyrics', 'other', 'hasLyrics'),
    flag('IsLive', 'other', 'live'),
    flag('IsMqa', 'other', 'mqa'),
    flag('IsDownloadSupported', 'inspector', 'downloadable'),
    flag('IsAvailable', 'inspector', 'available'),
    flag('IsIdentified', 'inspector', 'identified'),
    flag('IsCorrupt', 'inspector', 'corrupt'),
    requiredFlag('Hidden', 'inspector', 'hidden'),
  ],
} satisfies Record<string, Criterion[]>

/** The browsers that can be narrowed by a focus. */
export type FocusedBrowserKind = keyof typeof criteria

/** As JSON. Without a focus, it asks for everything; what a browser requires besides is added to it. */
export function queryCriteria(kind: FocusedBrowserKind, focus?: FocusFilterValues): JsonObject {
  const chosen = new Chosen(focus)
  // Should two criteria of a browser give the same field, the later one in the list would win.
  const fields = criteria[kind].flatMap(criterion => Object.entries(criterion(chosen)))
  // Only undefined is dropped. False, 0 and empty arrays stay, because modes, lists and fields
  // such as `requireFavorite` have to be sent even when they narrow nothing.
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined))
}
