import { Subject } from 'rxjs'
import { expect, test } from 'vitest'
import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { DownloadQueueItems } from '#src/downloads/download_flow_state.ts'
import type { DownloadableCacheEntry } from '#src/downloads/status/download_data_cache.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { DownloadBrowserPageState } from './download_browser_page_state.ts'

// The page state takes its preferences from the service locator while it is constructed, so the
// app has to exist first. The tests also count on default preferences, because the state writes
// its choices into them.
givenTestApp()

/**
 * The date is in milliseconds, as it goes straight into `new Date`; a download without a `kind`
 * counts as manual.
 */
type Download = [status: DownloadStatus, date?: number, size?: number, kind?: 'smart']

class Cache extends ChangeNotifier {
  /**
   * Fixed at false, so a notification from this cache leads to sorting and filtering again, but
   * not to reading the downloads again.
   */
  readonly hasMissingItems = false
  readonly entries = new Map<string, Partial<DownloadableCacheEntry>>()
  getKeyCachedData = (id: string) => this.entries.get(id) as DownloadableCacheEntry | undefined
  async ensureItemsCached() {}
  async refreshInProgressItems() {}
}

function givenDownloads(downloads: Record<string, Download>) {
  const cache = new Cache()
  // The entries are copied once. A download added to the record later has to be put into the cache
  // by hand as well.
  for (const [id, [downloadStatus, date, downloadedSize, requestContextType]] of Object.entries(downloads)) {
    // `new Date(undefined)` would be an invalid date whose time is NaN, and the sort would no
    // longer see it as a missing value.
    const downloadedDate = date === undefined ? undefined : new Date(date)
    cache.entries.set(id, { downloadStatus, downloadedDate, downloadedSize, requestContextType })
  }
  const album = (objectId: string) =>
    ({
      objectId,
      downloadStatus: downloads[objectId]![0],
      downloadableFilterKeys: [`${objectId} song`],
    }) as unknown as Album
  // The record is read at each call, so downloads added after the setup are found by the next
  // read.
  const ids = (wanted: (download: Download) => boolean) =>
    Object.keys(downloads)
      .filter(id => wanted(downloads[id]!))
      .map(objectId => ({ objectType: 'album' as const, objectId }))
  const manager = {
    downloadDataCache: cache,
    downloadQueueNotifier: new ValueNotifier<DownloadQueueItems>({
      currentItemId: undefined,
      queuedItemIds: [],
    }),
    browseDownloads: async () => ids(() => true),
    failedDownloads: async () => ids(([status]) => status === 'failed'),
  }
  // A set built from a string takes its characters, so this one holds the single id `b`.
  const favorites = Object.assign(new Set('b'), { changes: new Subject<void>() })
  const state = new DownloadBrowserPageState({
    tagManager: { findTag: () => expect.fail() },
    favoriteManager: { isFavorite: id => favorites.has(id), changes: favorites.changes },
    playlistManager: { getPlaylist: () => undefined },
    objects: { readObject: async (_, id) => album(id) },
    downloadManager: manager,
  })
  const shown = async () => {
    await settle()
    return state.filteredDownloads.map(({ objectId }) => objectId).join('')
  }
  return { state, manager, favorites, shown }
}

test('what is being downloaded comes first, and then what is there, as it is sorted', async () => {
  // `c` leads because it is active. In descending order `e`, which has no date, precedes the dates
  // 3, 2 and 1 of `b`, `d` and `a`. `f` has failed and is left out.
  const { state, shown } = givenDownloads({
    a: ['completed', 1, 30],
    b: ['completed', 3, 10],
    c: ['inProgress'],
    d: ['completed', 2, 20, 'smart'],
    e: ['waitingToConvert'],
    f: ['failed'],
  })
  expect(await shown()).toBe('cebda')
  state.enteredSort = { sort: 'fileSize', isAscending: false }
  expect(await shown()).toBe('ceadb')
  // This is the stored sort already, so it just drops the entered one and the stored direction
  // stays descending.
  state.sort = 'dateDownloaded'
  expect(await shown()).toBe('cebda')
  // Going to another sort and back sets the direction anew: dates now ascend, and `e` without a
  // date moves to the end.
  state.sort = 'fileSize'
  state.sort = 'dateDownloaded'
  expect([await shown(), state.sortIsAscending]).toEqual(['cadbe', true])

  state.downloadsFilter = 'smartDownloads'
  expect(await shown()).toBe('d')
  state.downloadsFilter = 'manualDownloads'
  expect(await shown()).toBe('cab')
  state.requireIsFavorite = true
  expect(await shown()).toBe('b')
  state.textFilter = 'A song'
  expect(await shown()).toBe('')
})

test('favourites are missed only where there is something else, and can be given up', async () => {
  const { state, favorites, shown } = givenDownloads({ a: ['completed'], b: ['completed'] })
  state.requireIsFavorite = true
  expect(await shown()).toBe('b')
  // Removing the id tells nobody; the state filters again when `changes` fires.
  favorites.delete('b')
  favorites.changes.next()
  expect([await shown(), state.hasCategoryFilterMatches]).toEqual(['', false])
  // No smart downloads exist, so the favourites filter isn't what emptied the list, and the flag
  // is true again.
  state.downloadsFilter = 'smartDownloads'
  expect([await shown(), state.hasCategoryFilterMatches]).toEqual(['', true])
  state.downloadsFilter = 'allDownloads'
  state.clearCategoryFilters()
  expect([await shown(), state.hasCategoryFilterMatches]).toEqual(['ab', true])
})

test('the queue shows what has failed before what waits', async () => {
  const { state, manager, shown } = givenDownloads({
    a: ['enqueued'],
    b: ['inProgress'],
    c: ['failed'],
    d: ['enqueued', undefined, undefined, 'smart'],
    e: ['enqueued'],
  })
  state.downloadsFilter = 'queuedDownloads'
  expect(await shown()).toBe('c')
  // `gone` is dropped as unknown and `d` as smart, which leaves `b`, `e`, `a`. The failed `c` goes
  // in before `e`, the first that isn't in progress.
  manager.downloadQueueNotifier.value = { currentItemId: 'b', queuedItemIds: ['e', 'd', 'a', 'gone'] }
  expect(await shown()).toBe('bcea')
})

test('a change that comes during a rebuild is not lost, and one that fails leaves the list as it was', async () => {
  const { state, manager, shown } = givenDownloads({ a: ['completed', 2], b: ['completed', 1] })
  expect(await shown()).toBe('ab')
  const [first, second] = await manager.browseDownloads()
  const change = () => bus.emit(new Event('downloadable.items.change', undefined))
  const slow = Promise.withResolvers<void>()
  manager.browseDownloads = async () => {
    await slow.promise
    return [first!]
  }
  change()
  await settle()
  // The first read is still held back by `slow`. The second change must bring another pass that
  // uses this function, or the list would end at `a`.
  manager.browseDownloads = async () => [second!]
  change()
  slow.resolve()
  expect([await shown(), state.isLoading]).toEqual(['b', false])

  manager.browseDownloads = () => Promise.reject(new Error('no store'))
  change()
  expect([await shown(), state.isLoading]).toEqual(['b', false])
  state.dispose()
})

test('a list without anything stays so while downloads of another type go on', async () => {
  const { state, manager, shown } = givenDownloads({ a: ['inProgress'] })
  const seen: boolean[] = []
  // Records what a listener would see at each notification, including those sent while a rebuild
  // is still running.
  state.addListener(() => seen.push(state.isEmpty))
  expect([await shown(), new Set(seen)]).toEqual(['a', new Set([false])])
  state.downloadsFilter = 'smartDownloads'
  expect([await shown(), seen.splice(0).at(-1)]).toEqual(['', true])
  // The type is unchanged, so `isEmpty` must be true from the first notification of this rebuild
  // to the last.
  manager.downloadDataCache.notifyListeners()
  expect([await shown(), new Set(seen)]).toEqual(['', new Set([true])])
  state.dispose()
})

test('what is asked for while the page is open joins it', async () => {
  const downloads: Record<string, Download> = { a: ['completed', 1] }
  const { state, manager, shown } = givenDownloads(downloads)
  expect(await shown()).toBe('a')
  downloads['b'] = ['inProgress']
  manager.downloadDataCache.entries.set('b', { downloadStatus: 'inProgress' })
  // `b` isn't among the items read so far, so this queue change causes a new read; being active,
  // `b` then comes first.
  manager.downloadQueueNotifier.value = { currentItemId: 'b', queuedItemIds: [] }
  expect(await shown()).toBe('ba')
  state.dispose()
})
