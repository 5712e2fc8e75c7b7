/*
 * Checks a focus from choice to query: that it survives storage, that its values are recognised
 * and labelled, and that each choice changes just the expected fields for the server. The helpers
 * at the top build small focuses from tuples. Query tests compare against the criteria without a
 * focus, so that expectations name only what a choice adds or changes.
 */
import { beforeAll, expect, test } from 'vitest'
import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import {
  booleanOption,
  canBeExcluded,
  dayRangeOptions,
  type Filterable,
  filterables,
  isSameValue,
  labelOf,
  limitsOf,
  mostPlayedOptions,
  type RangeFilterType,
  ratingOptions,
  shownCountOf,
} from './filterable.ts'
import { type FocusCategory, FocusFilterValues, hasSameIdentity } from './focus_filter_values.ts'
import { AlbumQueryInfo } from './focus_query_info.ts'
import { HistogramGenre, HistogramNumber, HistogramPerformer } from './histogram_items.ts'
import { type FocusedBrowserKind, queryCriteria } from './query_criteria.ts'

// Labels are compared in English, and the options that keep their first texts must not be made
// before this has run.
beforeAll(() => {
  S.load(new Locale('en'))
})

/**
 * Parsing fills in the `type` that the pairs leave out.
 */
const numbers = (...pairs: [value: number, count: number][]) =>
  pairs.map(([value, count]) => HistogramNumber.parse({ value, count }))
/**
 * The years are out of order on purpose of the limits test: the lowest is in the middle and the
 * highest at the end.
 */
const range = (type: RangeFilterType, selectedMin?: number, selectedMax?: number): Filterable => ({
  type,
  histogram: numbers([1990, 1], [1975, 1], [2003, 1]),
  selectedMin,
  selectedMax,
  valueType: 'rangeFilterOption',
})
const [jazz, rock] = filterables(
  ['Jazz', 'Rock'].map(name => HistogramGenre.parse({ count: 3, value: { name } })),
)
/**
 * The index is one less than the stars: `stars[2]` stands for three stars and up.
 */
const stars = ratingOptions(numbers([6, 2], [5, 7], [10, 1]))

type Choice = [FocusCategory, Filterable, 'excluded'?]
/**
 * A missing third element becomes false. Modes stay empty, so each category counts as `and` unless
 * a test sets one.
 */
const focusOf = (...choices: Choice[]): FocusFilterValues => ({
  filters: choices.map(([category, value, excluded]) => ({ category, value, excluded: !!excluded })),
  criteriaModes: {},
})

test('a stored focus comes back as it was', () => {
  // It has no `type`, as the schema supplies `performer` itself.
  const person = { count: 1, value: { id: 'p', name: 'Ada' } }
  const focus: FocusFilterValues = {
    ...focusOf(
      ['genres', jazz!],
      ['performers', filterables([HistogramPerformer.parse(person)])[0]!, 'excluded'],
      ['releaseDate', range('releaseYear', 1990)],
      ['rating', stars[2]!],
      ['rating', booleanOption('picks', 4)],
      ['mostPlayed', mostPlayedOptions()[0]!],
      ['releaseDate', { label: '90s', startYear: 1990, endYear: 1999, valueType: 'releasedDateOption' }],
    ),
    criteriaModes: { genres: 'or' },
  }
  const text = toJsonText(FocusFilterValues, focus)
  // `toEqual` treats a missing field and an undefined one alike, so optional fields may come back
  // either way.
  expect(fromJsonText(FocusFilterValues, text)).toEqual(focus)
  // In the stored text `or` is the number 1. The empty objects stand for the other six filters,
  // because `toMatchObject` wants arrays of equal length.
  expect(JSON.parse(text)).toMatchObject({
    criteriaModes: { genres: 1 },
    filters: [{ value: { type: 'genre', valueType: 'histogramGenre' } }, {}, {}, {}, {}, {}, {}],
  })
  // One unknown `valueType` makes the whole focus unreadable, not just its own filter.
  const unknown = text.replace('mostPlayedOption', 'leastPlayedOption')
  expect(() => fromJsonText(FocusFilterValues, unknown)).toThrow()
})

test('a count with a value that this version does not know counts as failed', () => {
  // `codec` is not the `type` that the schema knows, and must do no harm. Only the second value is
  // unknown.
  const format = ['Flac', 'Format of tomorrow'].map(value => ({ type: 'codec', value, count: 1 }))
  const read = (entries: object[]) => AlbumQueryInfo.safeParse({ format: entries }).success
  // The first entry alone is read. Together with the unknown format, the entire answer fails.
  expect([read(format.slice(0, 1)), read(format)]).toEqual([true, false])
})

test('a value is recognised when its count has changed', () => {
  const again = filterables([HistogramGenre.parse({ count: 9, value: { name: 'Jazz' } })])[0]!
  // The count went from 3 to 9, but a genre is known by its name.
  expect([isSameValue(jazz!, again), isSameValue(jazz!, rock!)]).toEqual([true, false])
  expect(isSameValue(booleanOption('live', 120), booleanOption('live', 80))).toBe(true)
  // Setting a bound makes another value of the same range.
  expect(isSameValue(range('releaseYear'), range('releaseYear', 1990))).toBe(false)
  expect(isSameValue(dayRangeOptions()[0]!, { ...dayRangeOptions()[0]!, label: 'Tag' })).toBe(false)
  // The same genre, once asked for and once excluded, still counts as one choice.
  const [kept, excluded] = focusOf(['genres', jazz!], ['genres', again, 'excluded']).filters
  expect(hasSameIdentity(kept!, excluded!)).toBe(true)
})

test('what a value reads and counts', () => {
  expect(
    [range('releaseYear', 2000, 2000), range('releaseYear', 1990, 1999), range('albumCount', 3)].map(labelOf),
  ).toEqual(['Release date: 2000', 'Release date: 1990 - 1999', 'Album count: 3+'])
  // An upper bound alone gets a sign in front, and a range without bounds shows just its title.
  expect([range('lossyBitRate', undefined, 320), range('trackCount')].map(labelOf)).toEqual([
    'Restrict lossy files to bitrate: ≤320',
    'Track count',
  ])
  // Three stars take in the values 6 and 10, with counts 2 and 1, and leave out 5. Picks hide
  // their count even when they have one.
  expect([stars[2]!, booleanOption('picks', 3), booleanOption('live', 3)].map(shownCountOf)).toEqual([
    3,
    undefined,
    3,
  ])
  expect([booleanOption('hidden'), range('trackCount'), range('releaseYear')].map(canBeExcluded)).toEqual([
    false,
    false,
    true,
  ])
  // The helper's return type is the whole union, so the cast is needed to pass it as a range.
  expect(limitsOf(range('releaseYear') as never)).toEqual({ lowest: 1975, highest: 2003 })
})

/**
 * The first of January as packed in a date: 1 × 256 + 1.
 */
const january = 257
/**
 * The last of December: 12 × 256 + 31.
 */
const december = 3103

// Each row has a title, a browser, the choices and the fields that should differ. An empty object
// means that the choice leaves the query as it was, as with picks among tracks, which are looked
// for under `other` and not under `rating`.
test.each<[string, FocusedBrowserKind, Choice[], object]>([
  ['a rating and all above', 'album', [['rating', stars[3]!]], { requireRatings: [8, 9, 10] }],
  [
    'years',
    'album',
    [['releaseDate', range('releaseYear', 1990, 1999), 'excluded']],
    { minDate: 1990 * 65536 + january, maxDate: 1999 * 65536 + december, invertDateRange: true },
  ],
  [
    'half a range',
    'track',
    [['releaseDate', range('releaseYear', 1990)]],
    { minDate: 1990 * 65536 + january },
  ],
  [
    'ranges that nobody can exclude',
    'artist',
    [['inspector', range('albumCount', 2, 5), 'excluded']],
    { minAlbumCount: 2, maxAlbumCount: 5 },
  ],
  [
    'the first of several',
    'album',
    [25, 100].map(topN => ['mostPlayed', { label: `${topN}`, topN, valueType: 'mostPlayedOption' }]),
    { requireInTheMostPlayedN: 25 },
  ],
  [
    'days',
    'track',
    [['playedInTheLast', { label: 'Week', days: 7, valueType: 'dayRangeOption' }]],
    { requirePlayedInLastNDays: 7 },
  ],
  ['picks among albums', 'album', [['rating', booleanOption('picks')]], { requireIsPick: true }],
  ['picks among tracks', 'track', [['other', booleanOption('picks'), 'excluded']], { excludeIsPick: true }],
  ['picks in another category', 'track', [['rating', booleanOption('picks')]], {}],
  ['what has no opposite', 'album', [['inspector', booleanOption('hidden'), 'excluded']], {}],
])('the server is asked for %s', (_, kind, choices, expected) => {
  const everything = queryCriteria(kind)
  const asked = Object.entries(queryCriteria(kind, focusOf(...choices)))
  // Every call builds new arrays, so values are compared by their JSON text and not by reference.
  const changed = asked.filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(everything[key]))
  // List entries are cut down to their values, to keep the expectations short.
  const plain = changed.map(([key, value]) => [
    key,
    Array.isArray(value) ? value.map(item => item.value) : value,
  ])
  expect(Object.fromEntries(plain)).toEqual(expected)
})

test('without a focus the server hears of every list, and of values as they are counted', () => {
  const everything = queryCriteria('album')
  // One zero for each of the five lists with a mode, as `and` is sent as 0.
  expect(Object.values(everything).filter(value => value === 0)).toHaveLength(5)
  // Thirteen criteria give a `require…` and an `exclude…` list each.
  expect(Object.values(everything).filter(Array.isArray)).toHaveLength(26)
  // 5 modes and 26 lists make 31, which proves that no flag or limit is sent without a focus.
  expect(Object.keys(everything)).toHaveLength(31)
  // Servers expect these in every question about people and works.
  const besides = { requireFavorite: false, requireTagIds: [] }
  expect(queryCriteria('artist')).toMatchObject(besides)
  expect(queryCriteria('composer')).toMatchObject({ ...besides, requireIsClassicalComposer: false })
  expect(queryCriteria('composition')).toMatchObject({ ...besides, requireHasClassicalComposer: false })
  // Labels have a mode here but no chosen value, and the mode is sent all the same.
  const focus = { ...focusOf(['genres', jazz!]), criteriaModes: { genres: 'or', labels: 'or' } as const }
  expect(queryCriteria('album', focus)).toMatchObject({
    genresMode: 1,
    labelsMode: 1,
    requireGenres: [{ type: 'genre', customLabel: null, count: 3, value: { name: 'Jazz' } }],
  })
  // `valueType` is for storage alone and must not reach the server.
  expect(JSON.stringify(queryCriteria('album', focus))).not.toContain('valueType')
})
