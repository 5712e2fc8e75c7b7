/*
 * Tests how the search page moves between its faces and what it asks of the server, with a virtual
 * clock and pages that the tests fill by hand. Each test gets a fresh page state over a fake core;
 * openPage puts a search state on top, typing or executing a search records the requested text in
 * "asked", and send or end then plays the server's answer. Results are checked on the page state,
 * faces on the search state. Answers to typing and to full searches come from two separate pages.
 */
import { of } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { type KeptSearch, SearchFaceState } from './search_face_state.ts'
import { type SearchPageCore, SearchPageState } from './search_page_state.ts'

// Registered once for the whole file, before any page state is made, so the tests share these
// preferences.
di.registerSingleton(PreferencesManager, new PreferencesManager(new Preferences()))

let time: VirtualClock
/**
 * Texts from typing and from full searches land in this one list, in the order in which they were
 * asked for.
 */
let asked: string[]
let typed: TestPage
let results: TestPage
let recentManager: SearchPageCore['recentManager'] & { recordTextSearch: (text: string) => void }
let pageState: SearchPageState

beforeEach(() => {
  // The clock is installed before the page state exists, so that the timers of the state run on it
  // from the beginning.
  time = new VirtualClock().install()
  asked = []
  typed = new TestPage()
  results = new TestPage()
  const recents = { getRecentSearches: () => of([]), recordTextSearch: vi.fn() }
  recentManager = Object.assign(new ChangeNotifier(), recents)
  // Wraps a page so that opening it also notes the text. The same page is opened for every text,
  // which lets a test send answers without getting hold of a single request.
  const asking = (page: TestPage) => (text: string) => {
    asked.push(text)
    return page.open()
  }
  const api = {
    getSearchPage: new TestPage().open,
    getInstantSearchPage: asking(typed),
    search: asking(results),
  }
  const core = Object.assign(new TestPageCore(), { recentManager, flags: { enableNugs: true }, api })
  pageState = new SearchPageState(core as unknown as SearchPageCore)
})
afterEach(() => {
  // Disposed of while the virtual clock is still installed, so the state is torn down on the clock
  // it was made with.
  pageState.dispose()
  time.restore()
})

/**
 * Opens a page over the shared page state, with a kept search if one is given. The kind is a
 * function because the face changes during a test and has to be read anew.
 */
const openPage = (kept?: KeptSearch) => {
  const search = new SearchFaceState({ pageState, recentManager, kept })
  const { searchTextEditingController: text } = search
  return { search, text, kind: () => search.face.state.kind }
}

const albums = (...ids: string[]) =>
  partOf('page.search.albums', { albums: ids.map(albumId => ({ albumId })), libraryAlbums: [] })
/**
 * Turns the payloads into one string, in which a test can look for an id without knowing where it
 * sits.
 */
const found = () => JSON.stringify(pageState.searchResultsState.fragments.map(({ payload }) => payload))

test('the server is asked when the typing pauses, and for nothing that it was asked for already', async () => {
  const { text, kind } = openPage()
  // Each text comes 100 ms after the one before, too soon for a request. At 300 ms nothing but the
  // empty text has been asked for; at 400 ms, with 200 ms of quiet behind it, "abc" follows
  // without its trailing space.
  for (const typing of ['a', 'ab', 'abc ']) {
    text.text = typing
    await time.advance(100)
  }
  expect([asked, kind()]).toEqual([[''], 'instant'])
  await time.advance(100)
  expect(asked).toEqual(['', 'abc'])
  // Three entries are sent and two objects expected: the genre, which has only a name, is dropped,
  // and the song with both a track and an album counts as its album.
  const item = { artist: { artistId: 'x' } }
  const song = { track: { trackId: 'y' }, album: { albumId: 'y' } }
  typed.send(partOf('page.instantsearch.results', { items: [item, { genre: { name: 'Folk' } }, song] }))
  expect(pageState.instantSearchState.objects).toEqual([
    { type: 'artist', id: 'x' },
    { type: 'album', id: 'y' },
  ])

  // The text changes for 100 ms and then returns to what was already asked for. Even after a full
  // second the list still has its two entries.
  text.text = 'abcd'
  await time.advance(100)
  text.text = 'abc'
  await time.advance(1000)
  expect(asked).toHaveLength(2)

  // What was found for a text that is gone must not greet the next one.
  typed.end()
  text.text = ''
  await time.advance(150)
  expect(pageState.instantSearchState.objects).toEqual([])

  // Nor is there a word yet of having found nothing.
  text.text = 'xyz'
  // Checked before the clock moves: the search counts as running from the first keystroke, not
  // from the request.
  expect(pageState.instantSearchState.isSearching).toBe(true)
  await time.advance(150)
  typed.send(partOf('page.instantsearch.results'))
  expect(pageState.instantSearchState.objects).toEqual([])

  // An answer without any results, or with damaged ones, leaves none of an earlier text.
  typed.send(partOf('page.instantsearch.results', { items: [item] }))
  text.text = 'xy'
  await time.advance(150)
  // The artist found for "xyz" is still there while "xy" waits for its answer. Ending that answer
  // without results is what clears it.
  expect(pageState.instantSearchState.objects).toHaveLength(1)
  typed.end()
  expect(pageState.instantSearchState.objects).toEqual([])
})

test('a search shows nothing of the one before it', () => {
  const { search, text } = openPage()
  // The spaces around the text stay, both in the field and in what is remembered.
  search.executeFullResultsSearch(' one ')
  expect(text.text).toBe(' one ')
  expect(recentManager.recordTextSearch).toHaveBeenCalledWith(' one ')
  results.send(
    partOf('page.search.top_result', { album: { albumId: 'first' } }),
    partOf('page.search.artists'),
  )
  results.send(albums('first'))
  expect([found(), pageState.searchResultsState.hasResults]).toEqual([expect.stringContaining('first'), true])

  search.executeFullResultsSearch('two')
  // An empty top result replaces everything of the first search. It is held as a fragment, hence
  // "[{}]", yet doesn't count as a result.
  results.send(partOf('page.search.top_result', {}))
  expect([found(), pageState.searchResultsState.hasResults]).toEqual(['[{}]', false])
  results.send(partOf('page.search.artists'), albums('second'))
  expect(found()).not.toContain('first')

  // What is still to come of a search that was put away stays away.
  search.restart()
  results.send(partOf('page.search.tracks', { tracks: [{ trackId: 't' }], libraryTracks: [] }))
  expect(found()).toBe('[]')
})

test('going back leads from the results over the recent searches out of the page', () => {
  const { search, text, kind } = openPage()
  // Gives whether the page may be left, then the face and the text after the step. Only the third
  // step back from the results says true.
  const back = () => [search.goBack(true), kind(), text.text]
  text.text = 'nils'
  search.executeFullResultsSearch('nils')
  expect(search.searchToKeep).toEqual({ inLibraryOnly: false, searchString: 'nils' })
  expect(back()).toEqual([false, 'recents', ''])
  expect(search.face.state.isExpanded).toBe(true)
  expect(back()).toEqual([false, 'landing', ''])
  expect(back()).toEqual([true, 'landing', ''])

  // A text that was merely typed is cleared by one step back, straight to the landing face and
  // without a stop at the recent searches.
  text.text = 'n'
  expect(back()).toEqual([false, 'landing', ''])

  // Whoever leaves the empty field after a search has none any more, either.
  search.executeFullResultsSearch('nils')
  expect(back()).toEqual([false, 'recents', ''])
  // Losing the focus ends the search for good: the face returns to landing and the search string
  // of the results is gone as well.
  search.handleSearchFieldFocusChange(false)
  expect([kind(), pageState.searchResultsState.searchString]).toEqual(['landing', undefined])
})

test('a page that was given up opens with its search, which is not remembered again', () => {
  const { search, text, kind } = openPage({ inLibraryOnly: true, searchString: 'nils' })
  // The kept search runs on opening, without any time passing on the clock, and brings back its
  // text as well as its limit to the library.
  expect([kind(), text.text, asked.at(-1), pageState.searchResultsState.inLibraryOnly]).toEqual([
    'results',
    'nils',
    'nils',
    true,
  ])
  expect(recentManager.recordTextSearch).not.toHaveBeenCalled()
  // Restarting also drops the search to keep, so the old one wouldn't come back with the page.
  search.restart()
  expect([kind(), search.searchToKeep]).toEqual(['landing', undefined])
})
