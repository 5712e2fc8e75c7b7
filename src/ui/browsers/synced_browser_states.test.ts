/*
 * Checks how the playlist and tag browser states list, sort, search and filter what a real store
 * holds. Each test builds a `BrowserCore`, fills its store or changes one of its managers, and
 * compares the listed ids or names as one joined string. Changes reach a state through the
 * notifiers of the core and its managers, the offline subject and the event bus. Delayed work runs
 * on the clock of the test app, so a test has to advance that clock before it can expect a
 * postponed rebuild or the sync of a page load.
 */
import { Subject } from 'rxjs'
import { beforeEach, expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { SyncCause } from '#src/core/sync/sync_cause.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { PlaylistBrowserState } from '#src/ui/lists/playlist_browser_state.ts'
import { TagBrowserState } from './tag_browser_state.ts'

const app = givenTestApp()
beforeEach(() => {
  S.load(new Locale('en'))
})

/**
 * Whether a folder has downloads does not depend on the folder: as soon as one id is downloaded,
 * the answer is true for all of them.
 */
class Downloads extends ChangeNotifier {
  ids: string[] = []
  isDownloaded = (id: string) => this.ids.includes(id)
  /**
   * Has to stand below `isDownloaded`, since fields are set in order. Being the same function, it
   * knows no half-downloaded items.
   */
  isAtLeastPartiallyDownloaded = this.isDownloaded
  containsDownloadedItems = (_folderId: string) => this.ids.length > 0

  /**
   * Replaces the whole list, so that `change()` without ids means that nothing is downloaded any
   * more. The ids are set before anybody is told, because listeners read them at once.
   */
  change(...ids: string[]) {
    this.ids = ids
    this.notifyListeners()
    bus.emit(new Event('downloadable.items.change', undefined))
  }
}

/** What the browsers know of a `Core`, over a real store. */
class BrowserCore extends ChangeNotifier implements AsyncDisposable {
  readonly library = new LibraryTestCore()
  readonly store = this.library.store
  readonly playlistManager = this.library.playlistManager
  readonly tagManager = this.library.tagManager
  /**
   * `Object.assign` changes the library's own manager and returns it, so the library and the
   * browsers see the same `profiles` array, also after a test has taken one out.
   */
  readonly profileManager = Object.assign(this.library.profileManager, {
    profiles: [{ profileId: 'me' }, { profileId: 'you' }],
  })
  readonly downloadManager = new Downloads()
  /**
   * The flag and the stream are not connected: a test sets the flag first and then emits, so that
   * whoever reacts to the stream reads the new value.
   */
  readonly connectivity = { forcedOffline: false, forcedOfflineChanges: new Subject<boolean>() }
  readonly syncs: SyncCause[] = []
  isSyncInProgress = false

  /**
   * Only notes the cause. `isSyncInProgress` stays as it is, and a test that needs it sets it by
   * hand.
   */
  async sync({ cause }: { cause: SyncCause }) {
    this.syncs.push(cause)
  }

  /**
   * Lets `await using` close the library at the end of a test, even when an expectation has
   * thrown.
   */
  async [Symbol.asyncDispose]() {
    await this.library[Symbol.asyncDispose]()
  }
}

/** "Jazz" and "Blues" in the root, and "Jazz at night" in the folder "Old". */
function givenPlaylists() {
  const core = new BrowserCore()
  const folder = (playlistFolderId: string, parentId?: string, folderType: 'custom' | 'tidal' = 'custom') =>
    new PlaylistFolderData({ playlistFolderId, name: playlistFolderId, parentId, folderType })
  core.store
    .box(PlaylistFolderData)
    .putMany([folder('root'), folder('old', 'root'), folder('tidal', 'root', 'tidal')])
  // The name is also the id, so that the strings from `shown` can be read as names.
  const playlist = (name: string, parentId: string, itemCount: number, modificationTime: string) =>
    new PlaylistData({ playlistId: name, name, parentId, itemCount, modificationTime })
  core.store
    .box(PlaylistData)
    .putMany([
      playlist('Jazz', 'root', 5, '2030'),
      playlist('Blues', 'root', 9, '2031'),
      playlist('Jazz at night', 'old', 1, '2032'),
    ])
  return core
}
/**
 * Folders come before playlists, joined by commas without spaces; an empty list gives ''.
 */
const shown = ({ folders, playlists }: PlaylistBrowserState) =>
  [...folders, ...playlists].map(({ objectId }) => objectId).join()

test('a playlist folder is sorted as chosen, and searched with all that is below it', async () => {
  await using core = givenPlaylists()
  // Without a folder id, the state lists the root. 'Jazz at night' is missing at first because
  // only direct children are listed as long as there is no search.
  const state = new PlaylistBrowserState(core)
  expect(shown(state)).toBe('old,tidal,Blues,Jazz')
  state.sort = 'PlaylistBrowserSort.name'
  // Only the playlists turn round; the folders stay in front in their order.
  state.sortIsAscending = false
  expect(shown(state)).toBe('old,tidal,Jazz,Blues')
  // Chosen again, a sort comes in its usual direction.
  state.sort = 'PlaylistBrowserSort.name'
  expect(shown(state)).toBe('old,tidal,Blues,Jazz')

  // Spaces around the search and its case do not count. Neither folder name contains "jazz", so
  // both folders drop out, while the playlist inside 'old' is found.
  state.textFilter = ' jazz '
  expect(shown(state)).toBe('Jazz,Jazz at night')
  // A new state takes over the last search: that is why 'Blues' is absent from the list for 'gone'
  // below, although nothing was typed there.
  expect(shown(new PlaylistBrowserState(core, 'old'))).toBe('Jazz at night')
  // Nothing is known of this one, so that nothing better can be shown than everything.
  expect(shown(new PlaylistBrowserState(core, 'gone'))).toBe('Jazz,Jazz at night')

  // The page that a folder was opened from keeps its own search.
  new PlaylistBrowserState(core, 'old').textFilter = 'night'
  // Reads everything again, so that a search taken over from the other page would show: 'night'
  // would leave only 'Jazz at night'.
  state.rebuild()
  expect(shown(state)).toBe('Jazz,Jazz at night')
})

test('a folder stays as it was until it is sure that another phone has deleted it', async () => {
  await using core = givenPlaylists()
  const { playlistManager, store } = core
  // Without the delay, each notification has its effect before the next line runs.
  const state = new PlaylistBrowserState(core, 'old', { debounceRebuild: false })
  // The folder is missing from the store, but a plain notification does not say why. Only the
  // explicit list of removed ids marks it as deleted, and even then its playlists stay listed.
  store.box(PlaylistFolderData).query({ playlistFolderId: 'old' }).remove()
  playlistManager.notifyListeners()
  expect([shown(state), state.currentFolder?.isDeleted]).toEqual(['Jazz at night', false])
  playlistManager.notifyRemovedPlaylistFolders(['old'])
  expect([shown(state), state.currentFolder?.isDeleted]).toEqual(['Jazz at night', true])
})

test('playlists that are not on the phone are left out for as long as others are', async () => {
  await using core = givenPlaylists()
  core.downloadManager.change('Jazz')
  const state = new PlaylistBrowserState(core)
  // By choice offline, one wants nothing else unless one says so.
  const { connectivity } = core
  // Offline comes first, to show that the list shrinks without `requireIsDownloaded` being set,
  // and grows again once the phone is back online.
  for (const isOffline of [true, false]) {
    connectivity.forcedOffline = isOffline
    connectivity.forcedOfflineChanges.next(isOffline)
    expect(shown(state)).toBe(isOffline ? 'old,tidal,Jazz' : 'old,tidal,Blues,Jazz')
  }
  state.requireIsDownloaded = true
  expect(shown(state)).toBe('old,tidal,Jazz')
  // `containsDownloadedItems` is true for this folder as well while 'Jazz' is downloaded, so the
  // refusal has to come from something else.
  expect(new PlaylistBrowserState(core, 'tidal').shouldPermitDownloadedFilterUsage).toBe(false)

  // With no download left, the filter switches itself off instead of leaving an empty list; the
  // clock has to move for the delayed rebuild.
  core.downloadManager.change()
  await app.time.advance(3000)
  expect([state.requireIsDownloaded, shown(state)]).toEqual([false, 'old,tidal,Blues,Jazz'])
})

test('many changes of the library rebuild the list once at the end, and a disposed one no more', async () => {
  await using core = givenPlaylists()
  const state = new PlaylistBrowserState(core)
  await app.time.advance(0)
  expect(core.syncs).toEqual(['pageLoad'])
  // Lets the work of the start settle, so that the next notification meets a state at rest.
  await app.time.advance(10_000)
  let rebuilds = 0
  state.addListener(() => rebuilds++)
  // The first of the five rebuilds at once, and the other four are gathered into one later
  // rebuild: 1 now, 2 after the wait.
  for (let change = 0; change < 5; change++) core.playlistManager.notifyListeners()
  expect(rebuilds).toBe(1)
  await app.time.advance(10_000)
  expect(rebuilds).toBe(2)
  // After the quiet time the first call rebuilds at once and the second has to wait, so `dispose`
  // comes while a rebuild is still due.
  core.playlistManager.notifyListeners()
  core.playlistManager.notifyListeners()
  state.dispose()
  await app.time.advance(10_000)
  expect(app.time.pendingTimers).toBe(0)
})

test('tags are those of the chosen profile, and are listed the same way the next time', async () => {
  await using core = new BrowserCore()
  core.store
    .box(TagData)
    .putMany([
      new TagData({ tagId: 'a', name: 'Autumn', profileId: 'me', creationTime: '2031' }),
      new TagData({ tagId: 'b', name: 'Beach', profileId: 'you' }),
      new TagData({ tagId: 'c', name: 'Car', creationTime: '2030' }),
    ])
  const listed = ({ tags }: TagBrowserState) => tags.map(({ name }) => name).join()
  const state = new TagBrowserState(core)
  // Created after the state, and listed without any time passing. Index 1 is 'Car', hence the
  // label 'C'.
  core.tagManager.createTag('Dusk')
  expect([listed(state), state.scrollLabelOf(1)?.text]).toEqual(['Autumn,Car,Dusk', 'C'])
  // This sort begins with the newest: 2031 before 2030. Turned round, 'Autumn' and 'Car' change
  // places, while 'Dusk' stays last both ways.
  state.sort = 'TagBrowserSort.dateCreated'
  expect(listed(state)).toBe('Autumn,Car,Dusk')
  state.sortIsAscending = true
  expect(listed(state)).toBe('Car,Autumn,Dusk')

  core.downloadManager.change('a')
  state.requireIsDownloaded = true
  expect(listed(state)).toBe('Autumn')
  core.downloadManager.change()
  expect([state.requireIsDownloaded, listed(state)]).toEqual([false, 'Car,Autumn,Dusk'])

  // The state built next is given none of these choices, yet lists only 'Beach'; with the initial
  // ones it would list the tags of 'me' and the shared 'Car'.
  state.profileId = 'you'
  state.includeShared = false
  state.textFilter = 'EA'
  expect(listed(new TagBrowserState(core))).toBe('Beach')
  // Another server, or a profile that is gone.
  core.profileManager.profiles.pop()
  // Neither 'Autumn' nor 'Dusk' contains "ea", so a search that was kept would hide both. 'Car'
  // has no profile and stays out because shared tags are still excluded.
  state.textFilter = undefined
  expect(listed(new TagBrowserState(core))).toBe('Autumn,Dusk')
})

test('a synchronisation is shown for as long as somebody waits for it', async () => {
  await using core = new BrowserCore()
  const state = new TagBrowserState(core)
  // Sets the flag before notifying, and reads `isLoading` straight after, so that each call
  // returns what the state made of that one change.
  const synchronise = (isSyncInProgress: boolean) => {
    core.isSyncInProgress = isSyncInProgress
    core.notifyListeners()
    return state.isLoading
  }
  // Nobody has asked for this sync, so it runs unseen. Array elements are evaluated from left to
  // right, which makes it start and then end.
  expect([synchronise(true), synchronise(false)]).toEqual([false, false])
  state.reload('interactive')
  expect([synchronise(true), synchronise(false)]).toEqual([true, false])
  await state.refreshFinished
  expect(core.syncs).toEqual(['pull'])
})
