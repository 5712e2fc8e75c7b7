/*
 * Follows one set of filters as it decides which groups, and which of two lists, a page shows. The
 * steps build on each other: a filter once turned on stays on, and `changes` counts the page's
 * notifications through the whole test.
 */
import { Subject } from 'rxjs'
import { expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { AlbumsRecordingsBrowserPageState, BrowserGroupFilters } from './albums_recordings_browser_state.ts'
import type { AlbumBrowserState, RecordingBrowserState } from './object_browser_states.ts'

/**
 * The page needs only `data.groups` and listeners here, so a notifier that carries groups will do
 * for either list.
 */
const listOf = <T>(groups: object[]) =>
  Object.assign(new ChangeNotifier(), { data: { groups } }) as unknown as T

test('a page shows of its albums and recordings what passes its filters', () => {
  const album = (albumId: string, isInLibrary: boolean) => ({ albumId, isInLibrary })
  const recording = (trackId: string) => ({ trackId, isInLibrary: false })
  const favorites = new Set(['a', 'd'])
  const marks = new Subject<void>()
  const filters = new BrowserGroupFilters({
    favoriteManager: { isFavorite: id => favorites.has(id), changes: marks },
  })
  const page = new AlbumsRecordingsBrowserPageState({
    albums: listOf<AlbumBrowserState>([
      { type: 'mainAlbums', items: [album('a', false), album('b', true)] },
      { type: 'bootlegs', items: [album('c', false), album('d', true)] },
      { type: 'compilations', items: [album('e', false)] },
    ]),
    recordings: listOf<RecordingBrowserState>([{ items: [recording('x')] }]),
    filters,
    selectedBrowser: 'recordings',
  })
  let changes = 0
  page.addListener(() => changes++)
  const shown = () =>
    page.filteredAlbumGroups.map(({ type, items }) => `${type} ${items.map(item => item.albumId).join('')}`)
  expect([page.shownBrowser, shown()]).toEqual([
    'recordings',
    ['mainAlbums ab', 'bootlegs cd', 'compilations e'],
  ])

  // The chosen browser is still `recordings`; only `shownBrowser` gives way, because x is not in
  // the library.
  expect(filters.toggle('inLibraryOnly')).toBe(true)
  // There are no recordings left.
  expect([page.shownBrowser, shown()]).toEqual(['albums', ['mainAlbums b', 'bootlegs d']])
  // Asks about the unfiltered groups, since the filtered ones are empty already.
  const canFilterRecordings = () => filters.isOffered('favoritesOnly', page.recordings.data!.groups)
  expect(canFilterRecordings()).toBe(false)
  // `inLibraryOnly` is still on, yet a returns without being in the library: favourites win.
  filters.toggle('favoritesOnly')
  expect(shown()).toEqual(['mainAlbums a', 'bootlegs d'])
  // It can be turned off again.
  expect(canFilterRecordings()).toBe(true)
  // One for each toggle, passed on from the filters to the page.
  expect(changes).toBe(2)
  // What is no favourite any more goes at once.
  favorites.delete('d')
  // Changing the set tells nobody; this makes the filters notify, and the page with them.
  marks.next()
  expect([changes, ...shown()]).toEqual([3, 'mainAlbums a'])
  filters.dispose()
  // The page's own `dispose` would leave the filters alone, as other lists share them.
  expect(marks.observed).toBe(false)
})
