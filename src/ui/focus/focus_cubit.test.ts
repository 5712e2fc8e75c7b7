/*
 * Tests the focus from the cubit down to the repository, with only the browser and the server API
 * replaced. Each call to the API is put into an array together with a function that answers it, so
 * a test decides when and in which order answers arrive, and settle lets the pending work run in
 * between. The index in asked or searches is the order of asking; open already answers asked[0],
 * so what a test asks itself begins at asked[1].
 */
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import {
  booleanOption,
  type Filterable,
  filterables,
  labelOf,
  mostPlayedOptions,
  rangeOptions,
  ratingOptions,
} from '#src/records/focus/filterable.ts'
import type { FilterItem, FocusCategory, FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import { AlbumQueryInfo } from '#src/records/focus/focus_query_info.ts'
import { HistogramGenre, HistogramNumber, HistogramString } from '#src/records/focus/histogram_items.ts'
import { API } from '#src/server_api/api.ts'
import { chosenFirst, FocusCubit, isSelected } from './focus_cubit.ts'
import { type FocusedBrowser, FocusRepository } from './focus_repository.ts'
import { type GenreSortOption, genreRows } from './genre_tree.ts'
import { RangeFields } from './range_filter_view.tsx'

givenTestApp()

/** Each question waits until a test answers it. */
const asked: { focus: FocusFilterValues; answer: (answer: object) => void }[] = []
const searches: { text: string; answer: (answer: object) => void }[] = []

class TestBrowser implements FocusedBrowser {
  readonly kind = 'album'
  isOffline = false
  requireIsFavorite = false
  requireIsDownloaded = false
  tagFilter = []
  /**
   * Written by the code under test; undefined means that nothing has been stored so far.
   */
  storedFocus: FocusFilterValues | undefined
  /**
   * Puts the focus into the criteria, which is how it reaches the API below and can be checked in
   * asked.
   */
  async criteriaOf(focus: FocusFilterValues) {
    return { focus }
  }
}

let browser: TestBrowser
beforeEach(() => {
  S.load(new Locale('en'))
  // Emptied in place, because the API functions and the tests hold on to these same arrays.
  asked.length = 0
  searches.length = 0
  browser = new TestBrowser()
  // Registered anew before each test, ahead of any cubit that could ask for it.
  di.registerSingleton(API, {
    getAlbumBrowserFocusData: ({ focus }: { focus: FocusFilterValues }) =>
      new Promise(answer => asked.push({ focus, answer })),
    getAlbumBrowserFocusLabels: (_: object, text: string) =>
      new Promise(answer => searches.push({ text, answer })),
  } as never)
})

const info = (json: object) => AlbumQueryInfo.parse(json)
/**
 * The shape of a successful answer; a failed one has an error in place of data.
 */
const found = (totalCount: number, more: object = {}) => ({ data: info({ totalCount, ...more }) })
/**
 * Goes through the same parser and conversion as server data, so the value is like one that is
 * really offered.
 */
const genre = (name: string, count = 1) => filterables([HistogramGenre.parse({ count, value: { name } })])[0]!
const choice = (category: FocusCategory, value: Filterable, excluded = false): FilterItem => ({
  category,
  value,
  excluded,
})
/**
 * The labels in the order of the filters, with a minus before an excluded one: "-Jazz".
 */
const chosen = ({ state }: FocusCubit) =>
  state.focusFilter.filters.map(({ value, excluded }) => `${excluded ? '-' : ''}${labelOf(value)}`)

/**
 * The cubit starts with a count of 9 and the first answer says 10, so a test can tell which of the
 * two it sees. Offline there is no question, hence the optional call.
 */
async function open(stored?: FocusFilterValues) {
  const cubit = new FocusCubit(new FocusRepository(browser), info({ totalCount: 9 }), stored)
  await settle()
  asked[0]?.answer(found(10))
  await settle()
  return cubit
}

test('only the answer to the newest focus counts', async () => {
  const cubit = await open()
  expect([cubit.state.queryInfo.totalCount, cubit.state.isQueryLoading]).toEqual([10, false])
  const jazz = choice('genres', genre('Jazz'))
  cubit.toggleFilter(jazz)
  // The second toggle takes Jazz away again. Both ask: asked[1] with Jazz, asked[2] without it.
  cubit.toggleFilter(jazz)
  await settle()
  asked[2]!.answer(found(8))
  await settle()
  // The older question is answered last. Its 3 must not replace the 8 of the newer one.
  asked[1]!.answer(found(3))
  await settle()
  expect([cubit.state.queryInfo.totalCount, chosen(cubit)]).toEqual([8, []])
  cubit.toggleFilter(jazz)
  await settle()
  // A failed answer ends the loading and leaves the last known count of 8 in place.
  asked[3]!.answer({ error: 'too late' })
  await settle()
  expect([cubit.state.queryInfo.totalCount, cubit.state.isQueryLoading]).toEqual([8, false])
})

test('what is chosen for good is stored at once, whatever the server says and when', async () => {
  const cubit = await open()
  // While a snapshot is held, choices are tried out: they are asked about but not stored.
  cubit.saveSnapshot()
  cubit.toggleFilter(choice('genres', genre('Jazz')))
  await settle()
  expect(browser.storedFocus).toBeUndefined()
  // Applies what was tried. The filter is stored although asked[1] has no answer yet.
  cubit.discardSnapshot()
  expect(browser.storedFocus?.filters).toHaveLength(1)
  cubit.close()
  // Another browser has been opened with a focus of its own.
  const other = { filters: [choice('genres', genre('Folk'))], criteriaModes: {} }
  // The late answer below belongs to the closed cubit. toBe compares identity, so even an equal
  // copy written back would fail.
  browser.storedFocus = other
  asked[1]!.answer(found(3))
  await settle()
  expect(browser.storedFocus).toBe(other)
})

test('categories take one value or many; what an item has or has not goes beside them', async () => {
  const cubit = await open()
  // The third and fourth rating option, two values of which a category takes one.
  const [three, four] = ratingOptions([]).slice(2)
  const [top25, top50] = mostPlayedOptions()
  const picks = booleanOption('picks', 3)
  // Picks stands between the two ratings on purpose: the fourth replaces the third, but Picks,
  // which is no rating, stays. The label of a rating is empty, hence the '' below.
  for (const value of [three!, picks, four!]) cubit.toggleFilter(choice('rating', value))
  for (const value of [top25!, top50!]) cubit.toggleFilter(choice('mostPlayed', value))
  for (const name of ['Jazz', 'Rock']) cubit.toggleFilter(choice('genres', genre(name)))
  expect(chosen(cubit)).toEqual(['Picks', '', 'Top 50 played', 'Jazz', 'Rock'])
  // Changes the filter where it stands: Jazz is still the last but one.
  cubit.toggleExcluded(choice('genres', genre('Jazz')))
  expect(chosen(cubit).at(-2)).toBe('-Jazz')
  expect(isSelected(cubit.state, genre('Jazz'), 'genres')).toBe(true)
  // As it is offered: without the exclusion.
  cubit.toggleFilter(choice('genres', genre('Jazz')))
  // Set after Jazz has gone, and reported beside the filters, not within them.
  cubit.setCriteriaMode('genres', 'or')
  expect([chosen(cubit).at(-1), cubit.state.focusFilter.criteriaModes]).toEqual(['Rock', { genres: 'or' }])
  const offered = [genre('Folk', 4), genre('Rock', 2)]
  // Rock was chosen with a count of 1 and is offered with 2. It is still recognised, and the
  // offered value with its new count is what comes back.
  expect(chosenFirst(cubit.state, 'genres', offered)).toEqual([genre('Rock', 2), genre('Folk', 4)])
  // Takes the criteria modes away together with the filters.
  cubit.clearFilters()
  expect(cubit.state.focusFilter).toEqual({ filters: [], criteriaModes: {} })
})

test('what was tried and not applied leaves no trace', async () => {
  const stored = { filters: [choice('genres', genre('Jazz'))], criteriaModes: {} }
  const cubit = await open(stored)
  cubit.saveSnapshot()
  cubit.toggleFilter(choice('genres', genre('Rock')))
  await settle()
  asked[1]!.answer(found(2))
  await settle()
  // Left unanswered, so that its answer can come in after the restore.
  cubit.toggleFilter(choice('genres', genre('Folk')))
  await settle()
  // Brings back the stored focus and the count of 10 that belonged to it, and asks again, as
  // asked[3], for a fresh one.
  cubit.restoreSnapshot()
  await settle()
  expect([chosen(cubit), asked[3]!.focus]).toEqual([['Jazz'], stored])
  // The answer about Folk, which is no longer chosen: the count stays 10 until asked[3] is
  // answered with 11.
  asked[2]!.answer(found(1))
  await settle()
  expect(cubit.state.queryInfo.totalCount).toBe(10)
  asked[3]!.answer(found(11))
  await settle()
  expect([cubit.state.queryInfo.totalCount, cubit.state.isQueryLoading]).toEqual([11, false])
  // Nor would it, had the phone been switched off meanwhile.
  expect(browser.storedFocus).toBeUndefined()
  // The library has grown while nothing was tried.
  cubit.saveSnapshot()
  // Asks again without any choice. Restoring then has no filter to take back and must keep the new
  // count of 12, not return to 11.
  cubit.fetchQueryInfo()
  await settle()
  asked[4]!.answer(found(12))
  await settle()
  cubit.restoreSnapshot()
  expect(cubit.state.queryInfo.totalCount).toBe(12)
  // There is nothing to take back any more.
  cubit.clearFilters()
  // The snapshot was used up by the restore before, so the cleared filters stay cleared and Jazz
  // does not return.
  cubit.restoreSnapshot()
  expect(chosen(cubit)).toEqual([])
})

test('without a server nothing is asked at first', async () => {
  // Has to be set before open, as the cubit asks on its own when it starts. The 9 is the count it
  // was created with.
  browser.isOffline = true
  const cubit = await open()
  expect([asked.length, cubit.state.isQueryLoading, cubit.state.queryInfo.totalCount]).toEqual([0, false, 9])
})

test('the newest search of a category counts, also when it is the same with other counts', async () => {
  const cubit = await open()
  const label = (count: number) => HistogramString.parse({ value: 'Harbour', count })
  cubit.searchCategoryItems('labels', 'h')
  cubit.searchCategoryItems('labels', 'ha')
  await settle()
  expect(searches.map(({ text }) => text)).toEqual(['h', 'ha'])
  // The newer search is answered first; the empty result for "h" comes after it and must not
  // replace the 3.
  searches[1]!.answer({ data: [label(3)] })
  searches[0]!.answer({ data: [] })
  await settle()
  const counts = () => cubit.categorySearch.state.results?.map(value => 'count' in value && value.count)
  expect(counts()).toEqual([3])
  // The same text is not taken for a repetition: it is sent as searches[2] and brings the count
  // down to 2.
  cubit.searchCategoryItems('labels', 'ha')
  await settle()
  searches[2]!.answer({ data: [label(2)] })
  await settle()
  expect(counts()).toEqual([2])
  cubit.searchCategoryItems('labels', 'har')
  // Cleared while "har" is still awaited. The failure that follows must not show up in the emptied
  // state.
  cubit.clearCategorySearch()
  await settle()
  searches[3]!.answer({ error: 'gone' })
  await settle()
  expect(cubit.categorySearch.state).toEqual({})
  // No fourth index is added to searches: for genres the result is there, empty, without a
  // question to the server.
  cubit.searchCategoryItems('genres', 'jazz')
  await settle()
  expect([searches.length, cubit.categorySearch.state]).toEqual([4, { results: [] }])
})

test('what albums can be narrowed by follows the answer', () => {
  // No cubit is needed here, since the offered values are built from the query info alone.
  const repository = new FocusRepository(browser)
  const offered = (category: FocusCategory, json: object) =>
    repository.buildCategoryItems(category, info(json)).map(labelOf)
  expect(repository.supportedCategories.slice(0, 3)).toEqual(['genres', 'releaseDate', 'performers'])
  expect(offered('other', { isMqaCount: 5 })).toEqual(['MQA'])
  expect(offered('other', {})).toEqual([])
  expect(offered('releaseDate', {})).toEqual([])
  expect(offered('rating', {}).at(-1)).toBe('Picks')
  expect(offered('inspector', {})[0]).toBe('Downloadable')
  // The same two numbers serve as sample rates and as bit rates. As sample rates each becomes an
  // option of its own, 96,000 as "96 kHz" and 2,822,400 as "DSD64"; as bit rates they are together
  // one option, a range.
  const rates = [96_000, 2_822_400].map(value => ({ value, count: 1 }))
  expect(offered('sampleRate', { sampleRate: rates, lossyBitRate: rates })).toEqual([
    '96 kHz',
    'DSD64',
    'Restrict lossy files to bitrate',
  ])
  expect(offered('bitDepth', { bitDepth: [{ value: 64, count: 1 }] })).toEqual(['64bit Float'])
})

test('a range is typed digit by digit, and the whole of it is no filter', async () => {
  const cubit = await open()
  // The lowest and highest year of the library, and so the ends of the whole range.
  const histogram = [1975, 2023].map(value => HistogramNumber.parse({ value, count: 1 }))
  const [years] = rangeOptions('releaseYear', histogram)
  // Each call makes new fields from the cubit, as if the view were opened again.
  const fields = () => new RangeFields(cubit, 'releaseDate', years!)
  const range = fields()
  const type = (min: string, max: string) => {
    range.min.text = min
    range.max.text = max
    return range.canBeSet
  }
  // In turn: the whole range, which would filter nothing; 19, a year half typed and below 1975; an
  // empty end; and two years in the wrong order, which are accepted.
  expect([type('1975', '2023'), type('19', '2023'), type('', '2000'), type('2010', '2000')]).toEqual([
    false,
    false,
    false,
    true,
  ])
  // Puts the ends in order: 2010 and 2000 become 2000 to 2010, in the fields as well as in the
  // filter.
  range.set()
  expect([range.min.text, range.max.text, chosen(cubit)]).toEqual([
    '2000',
    '2010',
    ['Release date: 2000 - 2010'],
  ])
  type('1990', '2010')
  range.set()
  // The second range has replaced the first, and newly made fields start from the chosen 1990, not
  // from 1975.
  expect([chosen(cubit), fields().min.text]).toEqual([['Release date: 1990 - 2010'], '1990'])
  type('1975', '2023')
  // Setting the whole range removes the filter that was there.
  range.set()
  expect(chosen(cubit)).toEqual([])
})

test('genres stand below their own, also one that is called like its parent', async () => {
  const below = (name: string, parent?: string) => ({
    count: 1,
    value: { name, ...(parent && { parentGenre: { name: parent } }) },
  })
  const genres = [
    below('Rock'),
    below('Blues'),
    below('ambient'),
    below('Rock', 'Rock'),
    below('Indie', 'Rock'),
  ]
  // Made directly and not by open, as the genres come with the first info and no answer is
  // awaited.
  const cubit = new FocusCubit(new FocusRepository(browser), info({ genres }))
  cubit.toggleFilter(choice('genres', genre('Indie')))
  const rows = (...args: [GenreSortOption, string[]]) =>
    genreRows(cubit.state, args[0], new Set(args[1])).map(
      ({ value, depth }) => '-'.repeat(depth) + labelOf(value),
    )
  // With nothing expanded the two genres below Rock are missing. The order puts capitals first, so
  // "ambient" comes after "Rock".
  expect(rows('alphabetically', [])).toEqual(['Blues', 'Rock', 'ambient'])
  // The top level keeps the order of the info. Expanding Rock shows its two genres with one dash
  // each, for depth 1.
  expect(rows('byLibrary', ['Rock'])).toEqual(['Rock', '-Indie', '-Rock', 'Blues', 'ambient'])
  // Both are chosen together, and a list without levels has them once.
  const offered = cubit.state.itemsByCategory.get('genres')!
  expect(chosenFirst(cubit.state, 'genres', offered).map(labelOf)).toEqual([
    'Indie',
    'Rock',
    'Blues',
    'ambient',
  ])
})
