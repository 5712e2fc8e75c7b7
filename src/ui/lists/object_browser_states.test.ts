/*
 * Drives the states of artist pages against an API whose answers are held back and settled by
 * hand. A load reaches the API only in a later microtask, so the tests call `settle` before they
 * look at `asked` or `answers`, and again once an answer is given. Both arrays grow by one entry
 * for each request, in the same order. States built one after another share the same preferences,
 * which is how one page's choice shows up on the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { API } from '#src/server_api/api.ts'
import {
  ArtistAlbumBrowserState,
  ArtistCompositionBrowserState,
  ArtistRecordingBrowserState,
  ArtistShowBrowserState,
} from './object_browser_states.ts'

const app = givenTestApp()
let preferences: PreferencesManager
/** What the server was asked, and what it still has to answer. */
let asked: object[]
let answers: PromiseWithResolvers<ApiResponse<never>>[]
const answer = (_: string, request?: object) => {
  // Copied, so the record stays as it was sent. Shows are asked for without a request and leave an
  // empty object.
  asked.push({ ...request })
  const next = Promise.withResolvers<ApiResponse<never>>()
  answers.push(next)
  return next.promise
}
beforeEach(() => {
  asked = []
  answers = []
  preferences = di.get(PreferencesManager)
  // Has just the calls that these tests make.
  const calls: Partial<API> = {
    browseAlbumsByArtist: answer,
    browseRecordingsByArtist: answer,
    browseCompositionsByArtist: answer,
    browseShowsByArtist: answer,
  }
  di.registerSingleton(API, calls as API)
})

test('every artist page opens with the sort that was chosen last', async () => {
  const stored = preferences.artistCompositionsBrowserPreferences
  const open = () => new ArtistCompositionBrowserState('a')
  const shown = ({ sort, browserSpec }: ArtistCompositionBrowserState) => [
    sort.split('.')[1],
    browserSpec.ascending,
  ]
  const first = open()
  expect(shown(first)).toEqual(['popularity', false])
  first.sortBy('CompositionsDetailsBrowserSort.title')
  expect(shown(first)).toEqual(['title', true])
  // Choosing the sort that already holds turns its direction round, and this is stored as well.
  first.sortBy('CompositionsDetailsBrowserSort.title')
  expect(shown(open())).toEqual(['title', false])
  first.sortBy('CompositionsDetailsBrowserSort.popularity')
  expect(shown(open())).toEqual(['popularity', false])
  // A name that matches no sort opens the page by popularity, and the stored value is left as it
  // is.
  stored.sort = 'CompositionsDetailsBrowserSort.unheardOf'
  expect([...shown(open()), stored.sort]).toEqual([
    'popularity',
    false,
    'CompositionsDetailsBrowserSort.unheardOf',
  ])
})

test('the arrow turns round the compositions of one page, and no others', () => {
  const first = new ArtistCompositionBrowserState('a')
  first.sortBy('CompositionsDetailsBrowserSort.title')
  // The title sort was stored as ascending. Turning it round here leaves that alone, so the page
  // of another artist still opens ascending.
  expect(first.invertSortOrder()).toBe(false)
  expect(new ArtistCompositionBrowserState('b').browserSpec.ascending).toBe(true)
})

test('albums are sorted by the date that the user wants at the moment', async () => {
  const albums = new ArtistAlbumBrowserState('a')
  albums.sortBy('AlbumsDetailsBrowserSort.date')
  await settle()
  // The setting asks for nothing anew by itself; the request after the inversion is the first to
  // carry it.
  preferences.browseSettings.orderAlbumsByDate = 'releaseDate'
  expect(albums.sort).toBe('AlbumsDetailsBrowserSort.date')
  expect(albums.invertSortOrder()).toBe(false)
  await settle()
  // Skips the load that began with the state. The same sort by date goes out with a different
  // ordering before and after the setting changed.
  expect(asked.slice(1)).toMatchObject([
    { ordering: 'originalReleaseDate', ascending: true },
    { ordering: 'releaseDate', ascending: false },
  ])
  // Set before the state is made, because its constructor copies the value into its spec.
  preferences.artistRecordingsBrowserPreferences.requireIsComplete = true
  preferences.artistRecordingsBrowserPreferences.sort = 'RecordingsDetailsBrowserSort.date'
  new ArtistRecordingBrowserState('a')
  await settle()
  // `orderAlbumsByDate` is still `releaseDate`, but recordings sorted by date are asked for by
  // `date`.
  expect(asked.at(-1)).toMatchObject({ ordering: 'date', requireIsComplete: true })
})

test('the list shows the answer to the latest question, and keeps it when a later one fails', async () => {
  const state = new ArtistCompositionBrowserState('a')
  await settle()
  state.sortBy('CompositionsDetailsBrowserSort.title')
  await settle()
  const [byPopularity, byTitle] = answers
  // The later question is answered first. The answer to the earlier one then arrives out of date
  // and is dropped.
  byTitle!.resolve({ data: 'by title' as never })
  await settle()
  byPopularity!.resolve({ data: 'by popularity' as never })
  await settle()
  expect([state.data, state.loading]).toEqual(['by title', false])

  // An answer with an error and a rejected promise have to end alike: the error is set and the old
  // data stays.
  for (const fail of [
    (last: (typeof answers)[number]) => last.resolve({ error: 'unreachable' }),
    (last: (typeof answers)[number]) => last.reject('unreachable'),
  ]) {
    // Notifying is enough to load again, even though nothing in the spec has changed.
    state.browserSpec.notifyListeners()
    await settle()
    // In the second round this also shows that a new load clears the error of the one before.
    expect([state.loading, state.error]).toEqual([true, undefined])
    fail(answers.at(-1)!)
    await settle()
    expect([state.data, state.error, state.loading]).toEqual(['by title', 'unreachable', false])
  }
  state.dispose()
  state.browserSpec.notifyListeners()
  // No `settle` is needed: a load would have set `loading` at once.
  expect(state.loading).toBe(false)
})

test('shows tell whether they have been looked for', async () => {
  const state = new ArtistShowBrowserState('a')
  const seen = vi.fn(() => [state.loading, state.hasLoaded])
  // The constructor has already told of the load's start, so this listener hears only of its end.
  state.addListener(seen)
  await settle()
  expect([state.loading, state.hasLoaded, state.loadStartTime?.getTime()]).toEqual([
    true,
    false,
    app.time.now(),
  ])
  answers[0]?.resolve({ error: 'unreachable' })
  await settle()
  // A failed load counts as having looked, and `hasLoaded` is already true when the end of the
  // load is told.
  expect(seen.mock.results.map(({ value }) => value)).toEqual([[false, true]])
})
