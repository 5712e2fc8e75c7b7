/*
 * Drives LibraryBrowserPageState with a made-up core, a page server answered by hand and a clock
 * that is moved by hand, and checks which ids are listed after sorting, filtering, focusing and
 * going offline. The setup before a test registers an API whose page calls open `server` and note
 * their criteria in `asked`, while the focus counts note theirs in `counted`. A state begins to
 * load in its constructor, so a test builds it first and then calls `send` to answer; `open` does
 * both for albums. Choices that a state should find stored are written to `preferences` before it
 * is built. Later changes to the core's sets show up once something makes the state rebuild.
 */
import { EMPTY, Subject } from 'rxjs'
import { beforeEach, expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { filterables } from '#src/records/focus/filterable.ts'
import type { FilterItem } from '#src/records/focus/focus_filter_values.ts'
import { HistogramGenre } from '#src/records/focus/histogram_items.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { LibraryBrowserPageState } from './library_browser_page_state.ts'
import { type LibraryBrowserKind, libraryBrowsers } from './library_browsers.ts'

/**
 * Its clock is moved with `app.time.advance`; the timeouts and the seeds of random orders depend
 * on that.
 */
const app = givenTestApp()

/**
 * The sets and flags stay writable, so that a test can change what the phone holds while a state
 * is open.
 */
class TestCore extends TestPageCore {
  override readonly connectivity = Object.assign(new TestPageCore().connectivity, {
    forcedOffline: false,
    forcedOfflineChanges: new Subject<boolean>(),
    showsOfflineContent: false,
  })
  /**
   * Without this flag `wantedFocus` is undefined and no `focusCubit` is made, so the focus tests
   * would have nothing to work with.
   */
  readonly flags = { enableFocus: true }
  readonly store = undefined as never
  readonly objects = { describedIds: () => this.described }
  /**
   * A string is iterated by character: these are the four ids 'a' to 'd', the same that `send`
   * lists.
   */
  described = new Set('abcd')
  favorites = new Set<string>()
  downloaded = new Set<string>()
  readonly favoriteManager = {
    hasFavorites: true,
    // The set is looked up at the time of the call, so a test may replace `favorites` as a whole
    // as well as change it.
    isFavorite: (id: string) => this.favorites.has(id),
    changes: EMPTY,
  }
  /**
   * No album counts as taken out, so the total before filtering stays that of the list sent.
   */
  readonly libraryManager = { changes: EMPTY, hasLeftLibrary: () => false }
  /**
   * A real notifier, because a browser of tracks listens to the download manager itself and not
   * just to the event bus.
   */
  readonly downloadManager = Object.assign(new ChangeNotifier(), {
    hasDownloads: true,
    isDownloaded: (id: string) => this.downloaded.has(id),
    getRequiredDownloadedAlbumIds: async () => [...this.downloaded],
  })
  /**
   * It holds album 'b' alone, so a list narrowed by this tag reads 'b'. Being a notifier, it can
   * also announce its own deletion.
   */
  readonly tag = Object.assign(new ChangeNotifier(), {
    objectId: 'tag',
    items: [{ objectType: 'album', objectId: 'b' }],
    data: {},
  }) as unknown as Tag
  readonly tagManager = {
    // An id other than 'tag' finds nothing, as with a tag that was deleted while still stored in a
    // filter.
    findTag: (id: string) => (id === 'tag' ? this.tag : undefined),
  }
}

let core: TestCore
let server: TestPage
/** The criteria of each request. */
let asked: unknown[]
let counted: unknown[]
let preferences: PreferencesManager
beforeEach(() => {
  S.load(new Locale('en'))
  core = new TestCore()
  server = new TestPage()
  asked = []
  counted = []
  // The state takes its choices from the same manager, so what is written here before it is built
  // counts as stored.
  preferences = di.get(PreferencesManager)
  const getPage = (_: unknown, criteria: unknown) => {
    asked.push(criteria)
    return server.open()
  }
  // An answer with an error is enough, since the tests look at how often and by what criteria it
  // was asked, not at the counts.
  const getLeft = async (criteria: unknown) => {
    counted.push(criteria)
    return { error: 'nobody counts here' }
  }
  di.registerSingleton(API, {
    getAlbumBrowserPage: getPage,
    getComposerBrowserPage: getPage,
    getTrackBrowserPage: getPage,
    getAlbumBrowserFocusData: getLeft,
    getComposerBrowserFocusData: getLeft,
    getTrackBrowserFocusData: getLeft,
  } as never)
})

const [jazz] = filterables([HistogramGenre.parse({ count: 0, value: { name: 'Jazz' } })])
const jazzFilter: FilterItem = { category: 'genres', excluded: false, value: jazz! }

/**
 * The offset is the position at which a label begins: marks('A', 'B') puts 'A' at 0 and 'B' at 1.
 */
const marks = (...texts: string[]) => texts.map((text, offset) => ({ offset, text }))

/** Three albums that the library has in every order, and one without a date. */
async function send(
  kind: LibraryBrowserKind = 'album',
  { isFromCache = false, downloadable = ['a', 'd'] } = {},
) {
  // Work that is under way gets to run first, so that the request is open before parts are sent
  // into it.
  await settle()
  // The descending index is made from the reversed primary list: for b, c, a it reads A, C, B. The
  // fallback ids get no label, having nothing to sort by.
  const sorted = (primarySort: string[], fallbackSort: string[] = []) => ({
    primarySort,
    fallbackSort,
    ascendingIndex: marks(...primarySort.map(id => id.toUpperCase())),
    descendingIndex: marks(...primarySort.toReversed().map(id => id.toUpperCase())),
  })
  // Gives every sort of this kind the plain order a, b, c, d; the entries spelled out below
  // replace some of them.
  const inOneOrder = libraryBrowsers[kind].sorts.map(({ list }) => [
    `items.sorted.${list}`,
    sorted(['a', 'b', 'c', 'd']),
  ])
  // Later keys win, so the spread has to come first. The differing orders let a test tell from the
  // ids alone which list was used.
  const parts: Record<string, unknown> = {
    ...Object.fromEntries(inOneOrder),
    'items.sorted.most_played': sorted(['c', 'b', 'a', 'd']),
    'items.sorted.date': sorted(['b', 'c', 'a'], ['d']),
    'items.sorted.album_title': sorted(['d', 'c', 'b', 'a']),
    'items.sorted.name': sorted(['a', 'b', 'c']),
    'items.sorted.composition_count': sorted(['a', 'b', 'c']),
    'items.filter': { a: ['amber'], b: ['birch'], c: ['cedar', 'amber'] },
    'items.is_download_supported': { albumIds: downloadable },
    'items.is_classical': { artistIds: ['c'] },
    focus_query_info: { totalCount: 4 },
  }
  const partOfPage = ([name, json]: [string, unknown]) =>
    partOf(`page.${kind}browser.${name}`, json, { isFromCache })
  server.send(...Object.entries(parts).map(partOfPage))
  // A stored answer leaves the request open: the state goes on loading until a test ends the
  // response or lets the time run out.
  if (!isFromCache) server.end()
}

/**
 * The constructor sends the request and `send` answers it; the other way round there would be
 * nothing to answer.
 */
async function open(options = {}) {
  const state = new LibraryBrowserPageState(core, 'album', options)
  await send()
  return state
}
const shown = ({ ids }: LibraryBrowserPageState) => ids.join('')

test('a list is sorted as chosen, with what has nothing to sort by at its end, and opens so again', async () => {
  const state = await open()
  expect([shown(state), state.scrollLabelOf(1)?.text]).toEqual(['abcd', 'B'])
  // Ascending, the dates give b, c, a and then d. Turned round, the dated ones become a, c, b,
  // while d, without a date, stays last: 'acbd'.
  state.sortBy('AlbumBrowserSort.date')
  state.sortIsAscending = false
  expect([shown(state), state.scrollLabelOf(0)?.fontType]).toEqual(['acbd', 'body'])
  // A second state reads the sort and direction that the first one stored.
  expect(shown(await open())).toBe('acbd')
  // The sort that holds already changes nothing; another one comes in its own direction.
  state.sortBy('AlbumBrowserSort.date')
  expect(state.sortIsAscending).toBe(false)
  state.sortBy('AlbumBrowserSort.albumTitle')
  expect(state.sortIsAscending).toBe(true)
  // The identifier is checked before anything is stored, so the order by title still holds
  // afterwards.
  expect(() => state.sortBy('AlbumBrowserSort.weight')).toThrow('invalid AlbumBrowserSort')
  expect(shown(state)).toBe('dcba')
  // A stored sort that doesn't exist is no error, unlike one that is asked for: `sort` finds
  // nothing, and the list stays empty.
  preferences.albumBrowserPreferences.sort = 'AlbumBrowserSort.weight'
  expect([shown(await open()), state.hasFilterMatches]).toEqual(['', true])
})

test('a list that breaks off has failed: it is not an empty one', async () => {
  const state = new LibraryBrowserPageState(core, 'composer')
  await settle()
  // Built for its headers alone: with them the broken body below passes for the list of names.
  const part = partOf('page.composerbrowser.items.sorted.name', {})
  server.send(new ResponseFragment({}, { headers: part.entity!.headers, body: Buffer.from('{"pri') }))
  server.end()
  expect([state.hasNothingToShow, state.ids]).toEqual([true, []])
  state.reload()
  await send('composer')
  // Composers open with the classical filter on, and 'c' is the one id sent as classical.
  expect([state.hasNothingToShow, shown(state)]).toEqual([false, 'c'])
})

test('a server that takes long keeps nobody from the stored list', async () => {
  const state = new LibraryBrowserPageState(core, 'album')
  await send('album', { isFromCache: true })
  expect([shown(state), state.isLoading]).toEqual(['abcd', true])
  // By now the wait for the server is over. The load has failed, yet `receptionSynopsis` still
  // reports primary content, because a list is already shown.
  await app.time.advance(120_000)
  expect([shown(state), state.loadFailed, state.primaryContentReceived]).toEqual(['abcd', true, true])
  state.dispose()
})

test('a part without content takes nothing from the stored list', async () => {
  const state = new LibraryBrowserPageState(core, 'album')
  await send('album', { isFromCache: true })
  // No JSON is given, so this part arrives empty; it must not replace the list of the same name
  // that came from the cache.
  server.send(partOf('page.albumbrowser.items.sorted.album_artist'))
  server.end()
  expect([shown(state), state.isLoading]).toEqual(['abcd', false])
  state.dispose()
})

test('a random order stays until another is asked for', async () => {
  const state = await open()
  state.sortBy('AlbumBrowserSort.random')
  const first = shown(state)
  // Sorting the letters shows that the shuffle neither lost nor doubled an id, whatever order it
  // chose.
  expect([...first].sort().join('')).toBe('abcd')
  // The seed is stored, so reopening repeats the order. A random order has no marks, hence no
  // scroll label.
  expect([shown(await open()), state.scrollLabelOf(0)]).toEqual([first, undefined])
  const orders = new Set<string>()
  for (let time = 0; time < 20; time++) {
    // The seed is the current time in whole milliseconds; without moving the clock, every shuffle
    // would come out the same.
    await app.time.advance(1000)
    // Odd rounds ask for the random sort again, even ones try to turn the direction. Both lead to
    // a new seed.
    if (time % 2) state.sortBy('AlbumBrowserSort.random')
    else state.sortIsAscending = false
    orders.add(shown(state))
  }
  // Four ids have 24 orders and shuffles may repeat, so the test asks for just a few different
  // ones among twenty.
  expect(orders.size).toBeGreaterThan(3)
  // The setter reshuffled instead of storing `false`, so the direction is untouched.
  expect(state.sortIsAscending).toBe(true)
})

test('filters go together, and each says when it leaves nothing', async () => {
  core.favorites = new Set(['a', 'b'])
  core.downloaded = new Set(['b'])
  const state = await open()
  expect([state.hasFavoriteItems, state.hasDownloadedItems]).toEqual([true, true])
  // Spaces and case don't count: 'amber' is among the texts of a and c.
  state.textFilter = ' AMBER '
  expect(shown(state)).toBe('ac')
  state.requireIsFavorite = true
  expect(shown(state)).toBe('a')
  // 'cedar' belongs to c, which is no favorite. The text is searched among a and b, finds nothing,
  // and so it is the text filter that reports no matches.
  state.textFilter = 'cedar'
  expect([shown(state), state.hasFilterMatches]).toEqual(['', false])
  state.textFilter = ''
  state.requireIsDownloaded = true
  expect(shown(state)).toBe('b')
  core.favorites.clear()
  core.downloaded.clear()
  // `hasDownloadedItems` is still true from the last rebuild, so this first event merely rebuilds.
  // The list becomes empty and the flag false, which lets the next event drop the filter.
  bus.emit(new Event('downloadable.items.change'))
  await settle()
  expect([shown(state), state.hasCategoryFilterMatches, state.isNotEmpty]).toEqual(['', false, true])
  // Nothing is on the phone any more: that filter goes by itself.
  bus.emit(new Event('downloadable.items.change'))
  await settle()
  // The favorites filter is still on and there are no favorites left, so the categories still
  // match nothing.
  expect([state.requireIsDownloaded, state.hasCategoryFilterMatches]).toEqual([false, false])
  state.clearCategoryFilters()
  expect(shown(state)).toBe('abcd')
  state.tagFilter = [core.tag]
  expect(shown(state)).toBe('b')
  // The phone does all of this by itself.
  expect(asked).toEqual([undefined])
})

test('of an album that is being downloaded, the list of all tracks shows each as soon as it is there', async () => {
  core.downloaded = new Set()
  const state = new LibraryBrowserPageState(core, 'track')
  await send('track')
  core.downloaded.add('a')
  // The filter is off and no download was known, so this one notification rebuilds the list and
  // the filter can be offered.
  core.downloadManager.notifyListeners()
  expect(state.hasDownloadedItems, 'they can be asked for').toBe(true)
  state.requireIsDownloaded = true
  core.downloaded.add('b')
  // Two listed tracks are now downloaded where the last count was 0, so the list is rebuilt.
  core.downloadManager.notifyListeners()
  expect(shown(state)).toBe('ab')
  let changes = 0
  state.addListener(() => changes++)
  // The count is still 2. News of mere progress must not rebuild a list of all tracks.
  core.downloadManager.notifyListeners()
  expect(changes).toBe(0)
  state.dispose()
})

test('a page for one tag forgets the text and the wishes, and a tag that is deleted filters nothing', async () => {
  // Had the text stayed, nothing would be left: b is found by 'birch', not by 'amber', and it is
  // no favorite either.
  Object.assign(preferences.albumBrowserPreferences, { textFilter: 'amber', requireIsFavorite: true })
  const state = await open({ initialTagId: 'tag' })
  expect([shown(state), state.textFilter]).toEqual(['b', undefined])
  Object.assign(core.tag, { isDeleted: true })
  core.tag.notifyListeners()
  // The deletion is dealt with on the phone: the full list returns without a second page request.
  expect([shown(state), asked]).toEqual(['abcd', [undefined]])
  state.dispose()
})

test('whoever goes offline by choice sees what is on the phone, also where a browser is open', async () => {
  core.downloaded = new Set(['b'])
  const state = await open()
  for (const isOffline of [true, false]) {
    // The flag has to change before the news goes out, because the subscriber rebuilds at once and
    // chooses the stored download wish by this flag.
    core.connectivity.forcedOffline = isOffline
    core.connectivity.forcedOfflineChanges.next(isOffline)
    expect([shown(state), state.requireIsDownloaded]).toEqual(isOffline ? ['b', true] : ['abcd', false])
  }
})

test('a tag that is gone filters nothing', async () => {
  preferences.albumBrowserPreferences.tagIds = ['gone']
  expect(shown(await open())).toBe('abcd')
})

test('what can be downloaded is sorted and filtered apart from the library', async () => {
  const downloadables = await open({ downloadablesOnly: true })
  downloadables.sortBy('AlbumBrowserSort.albumTitle')
  // The titles run d, c, b, a and the server allows a and d, which leaves 'da'. The library
  // browser keeps its own sort and shows all four.
  expect([shown(downloadables), downloadables.knowsDownloads, shown(await open())]).toEqual([
    'da',
    false,
    'abcd',
  ])
  const nothing = new LibraryBrowserPageState(core, 'album', { downloadablesOnly: true })
  // The library still has four albums; for this browser the number of downloadable ones decides
  // whether it is empty.
  await send('album', { downloadable: [] })
  expect([downloadables.isNotEmpty, nothing.isNotEmpty]).toEqual([true, false])
})

test('classical composers come first; without any, resetting shows all others', async () => {
  const state = new LibraryBrowserPageState(core, 'composer')
  await send('composer')
  expect(shown(state)).toBe('c')
  state.requireIsFavorite = true
  expect(state.hasCategoryFilterMatches).toBe(false)
  // The favorites filter goes first; the classical one stays as long as there was another to
  // clear.
  state.clearCategoryFilters()
  expect(state.requireIsClassical).toBe(true)
  state.clearCategoryFilters()
  expect([state.requireIsClassical, shown(state)]).toEqual([false, 'abc'])
})

test('a browser opens with the focus that was stored, and is asked for again with another', async () => {
  preferences.albumBrowserPreferences.focusFilter = { filters: [jazzFilter], criteriaModes: {} }
  // The focus was stored with the library's choices, and the browser of downloadable albums opens
  // with it all the same.
  const state = await open({ downloadablesOnly: true })
  expect(state.focusCubit?.state.focusFilter.filters).toHaveLength(1)
  state.focusCubit?.toggleExcluded(jazzFilter)
  state.applyFocus()
  await settle()
  const onlyJazz = [{ value: { name: 'Jazz' } }]
  expect(asked).toMatchObject([
    { requireGenres: onlyJazz, excludeGenres: [] },
    { requireGenres: [], excludeGenres: onlyJazz },
  ])
  expect(preferences.albumBrowserPreferences.focusFilter?.filters[0]?.excluded).toBe(true)
})

test('a browser that is loaded anew counts anew, and goes by no focus that is only being tried', async () => {
  const state = await open()
  state.focusCubit?.saveSnapshot()
  state.focusCubit?.toggleFilter(jazzFilter)
  // The toggled filter is being tried since the snapshot, so the reload below must ask without
  // criteria.
  await settle()
  counted.length = 0
  state.reload()
  await send()
  expect([asked, counted.length]).toEqual([[undefined, undefined], 1])
  state.tagFilter = [core.tag]
  await settle()
  // Setting the tag has caused a count of its own; it is cleared so that the one after the
  // deletion stands alone.
  counted.length = 0
  Object.assign(core.tag, { isDeleted: true })
  core.tag.notifyListeners()
  await settle()
  expect(counted).toMatchObject([{ requireTagIds: [] }])
})

test('a focus that had to wait for the server narrows the list once it answers', async () => {
  preferences.albumBrowserPreferences.focusFilter = { filters: [jazzFilter], criteriaModes: {} }
  core.connectivity.showsOfflineContent = true
  core.answer('no')
  await open()
  // The stored focus is held back: the first request goes out without criteria, and nothing is
  // counted.
  expect([asked, counted]).toEqual([[undefined], []])
  core.connectivity.showsOfflineContent = false
  core.answer('well')
  // Two good answers in a row must lead to a single new request and a single count.
  core.answer('well')
  await send()
  expect(asked.slice(1)).toMatchObject([{ requireGenres: [{ value: { name: 'Jazz' } }] }])
  expect(counted).toHaveLength(1)
})

test('without the server a browser lists what the phone can name, and all once there is one again', async () => {
  core.connectivity.showsOfflineContent = true
  // 'x' is in no list of the library, so being able to name it adds nothing; b is what both have.
  core.described = new Set('bx')
  const state = await open()
  expect([shown(state), state.hasNothingToShow]).toEqual(['b', false])
  core.connectivity.showsOfflineContent = false
  core.answer('well')
  await send()
  expect(shown(state)).toBe('abcd')

  core.connectivity.showsOfflineContent = true
  // The stored list has four albums but none can be named. That counts as having nothing to show,
  // not as an empty library.
  core.described = new Set()
  const other = await open()
  expect([shown(other), other.hasNothingToShow]).toEqual(['', true])
})

const emptyList = { primarySort: [], fallbackSort: [] }

test.each([[emptyList], [undefined], [null]])(
  'only a library that has answered well, unfiltered and with nothing, is empty (%j)',
  async nothing => {
    const state = new LibraryBrowserPageState(core, 'album')
    await settle()
    // While loading, emptiness isn't known, so the browser doesn't claim it; the same holds after
    // the first empty list.
    expect(state.isNotEmpty).toBe(true)
    server.send(partOf('page.albumbrowser.items.sorted.album_artist', nothing))
    expect(state.isNotEmpty).toBe(true)
    for (const list of ['date_added', 'most_played', 'date', 'album_artist', 'album_title']) {
      server.send(partOf(`page.albumbrowser.items.sorted.${list}`, nothing))
    }
    server.send(partOf('page.albumbrowser.items.filter', nothing))
    server.end()
    expect([state.isNotEmpty, state.loadFailed]).toEqual([false, false])
    // A text doesn't count as a filter here, so the library is still known to be empty. Requiring
    // favorites does count, and emptiness is no longer claimed.
    state.textFilter = 'amber'
    expect(state.isNotEmpty).toBe(false)
    state.requireIsFavorite = true
    expect([state.isNotEmpty, state.hasCategoryFilterMatches]).toEqual([true, false])
  },
)

test('filters are not blamed for a list that could not be loaded', async () => {
  const state = new LibraryBrowserPageState(core, 'composer')
  await settle()
  // The response ends without a single part.
  server.end()
  await app.time.advance(60_000)
  expect([state.requireIsClassical, state.loadFailed]).toEqual([true, true])
  // With nothing to show because of the failure, this is true before the classical filter is even
  // considered.
  expect(state.hasCategoryFilterMatches).toBe(true)
})
