/*
 * Lists the playlists and folders of one playlist folder, or a flat list of playlists, sorted and
 * filtered by text and, where permitted, by downloads. News of playlists, downloads and syncs
 * passes through `onNews`, which can gather what arrives within a short interval, while a new
 * sort, filter text or offline switch goes straight to `rebuild`. That looks the folder up again,
 * reads its children through `#list`, splits them by class and tells the listeners. Sort and
 * filters are written to the settings object, the shared preferences unless the caller passes its
 * own. `dispose` has to run, or the handlers added by the constructor stay attached.
 */
import type { Observable, Subscription } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { bus } from '#src/events/event_bus.ts'
import { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistFolder, type PlaylistFolderChild } from '#src/library/playlists/playlist_folder.ts'
import type { PlaylistOrdering } from '#src/library/playlists/playlist_order.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import {
  type SyncedBrowserCore,
  type SyncedBrowserSettings,
  type SyncedBrowserSorts,
  SyncedBrowserState,
} from './synced_browser_state.ts'

export interface PlaylistBrowserCore
  extends SyncedBrowserCore,
    Pick<ObjectCore, 'store' | 'playlistManager'> {
  readonly connectivity: {
    readonly forcedOffline: boolean
    readonly forcedOfflineChanges: Observable<boolean>
  }
  readonly downloadManager: {
    isAtLeastPartiallyDownloaded(playlistId: string): boolean
    containsDownloadedItems(folderId: string): boolean
  }
}

/** While the user stays offline by choice, another choice of showing downloads alone holds. */
export interface PlaylistBrowserSettings extends SyncedBrowserSettings {
  requireIsDownloadedField?: boolean
  requireIsDownloadedWhenOfflineField?: boolean
}

export interface PlaylistBrowserOptions {
  /** Without it those of the playlist browser, which are kept. */
  settings?: PlaylistBrowserSettings
  /** The playlists of all folders, and no folders. */
  useAllPlaylists?: boolean
  /** Whether it waits a little when a lot changes. */
  debounceRebuild?: boolean
}

/**
 * Name has to stay first, because the base class falls back to the first entry for an unknown
 * stored sort. Counts, lengths and dates start descending, so the largest or newest come on top.
 */
const playlistSorts: SyncedBrowserSorts<PlaylistOrdering> = {
  'PlaylistBrowserSort.name': { ordering: 'name', isAscending: true, title: 'name' },
  'PlaylistBrowserSort.trackCount': { ordering: 'trackCount', isAscending: false, title: 'trackCount' },
  'PlaylistBrowserSort.length': { ordering: 'length', isAscending: false, title: 'length' },
  'PlaylistBrowserSort.dateModified': { ordering: 'dateModified', isAscending: false, title: 'dateModified' },
}

const downloadsChange = 'downloadable.items.change'
/**
 * Counted from the latest rebuild. With no interval running, changes at 0, 500 and 2000 give one
 * rebuild at 0 and a single further one at 3000, which opens the next interval.
 */
const shortestInterval = 3000

/** The playlists and folders in one playlist folder; with a filter text, the playlists in and below it. */
export class PlaylistBrowserState extends SyncedBrowserState<PlaylistBrowserCore, PlaylistOrdering> {
  /**
   * Only narrows the type. The base constructor assigns the value, and a real field here could
   * overwrite it with undefined once `super` returns.
   */
  declare protected readonly settings: PlaylistBrowserSettings
  protected readonly showsSyncs = true
  readonly #options: PlaylistBrowserOptions
  readonly #offlineMode: Subscription
  #folderId: string | undefined
  /**
   * The folder found by the latest rebuild. It can differ from `folderId` while a rebuild is
   * pending, and it is kept when the same folder can no longer be looked up.
   */
  currentFolder: PlaylistFolder | undefined
  folders: readonly PlaylistFolder[] = []
  playlists: readonly Playlist[] = []
  folderHasDownloads = false
  #interval: Timer | undefined
  #isRebuildPending = false

  /** Without a folder it lists the root, if there is one, or else all playlists. */
  constructor(core: PlaylistBrowserCore, folderId?: string, options: PlaylistBrowserOptions = {}) {
    super(core, options.settings ?? di.get(PreferencesManager).playlistBrowserPreferences, playlistSorts)
    // The first rebuild below reads the options and the folder id, so both have to be set before
    // it.
    this.#options = options
    this.#folderId = folderId
    core.playlistManager.addListener(this.#followPlaylists)
    this.#offlineMode = core.connectivity.forcedOfflineChanges.subscribe(() => this.rebuild())
    bus.addEventHandler(downloadsChange, this.#followDownloads)
    // Runs synchronously, so the lists are there when the constructor returns. It also starts the
    // interval, in which news from the reload that follows can be gathered.
    this.rebuild()
    // The page is seen before anything else is asked for.
    clock.after(0, () => {
      if (!this.isDisposed) this.reload()
    })
  }

  get folderId(): string | undefined {
    return this.#folderId ?? PlaylistFolder.findRootFolderId(this.core)
  }

  set folderId(folderId: string | undefined) {
    this.#folderId = folderId
    // Unlike a new sort, this may wait for the running interval. Until then the lists and
    // `currentFolder` are still those of the previous folder.
    this.onNews()
  }

  /** Playlists of streaming services are downloaded one by one. */
  get shouldPermitDownloadedFilterUsage(): boolean {
    // Compared with false on purpose: without a folder the value is undefined, and the filter
    // isn't permitted then either.
    return this.currentFolder?.isStreamingFolder === false
  }

  get requireIsDownloaded(): boolean {
    // Both must hold, so a stored choice has no effect in a streaming folder or in the list
    // without a folder. A setting that was never written counts as off.
    return this.shouldPermitDownloadedFilterUsage && this.settings[this.#downloadedField] === true
  }

  set requireIsDownloaded(isRequired: boolean) {
    if (isRequired === this.settings[this.#downloadedField]) return
    this.settings[this.#downloadedField] = isRequired
    this.rebuild()
  }

  override rebuild(): void {
    this.#isRebuildPending = false
    this.#interval?.cancel()
    // A direct rebuild replaces the running timer and drops the pending mark, since it has just
    // read the newest state. Without news in the meantime the timer runs out and does nothing.
    this.#interval = clock.after(shortestInterval, () => {
      if (this.#isRebuildPending) this.rebuild()
    })
    const { folderId } = this
    const { playlistManager, downloadManager } = this.core
    const folder = folderId === undefined ? undefined : playlistManager.getPlaylistFolder(folderId)
    // One that another phone has deleted, or that is on its way back from the server, doesn't become a list of everything.
    if (!folder && this.currentFolder && this.currentFolder.objectId === folderId)
      return this.notifyListeners()
    this.currentFolder = folder
    this.folderHasDownloads =
      this.currentFolder !== undefined && downloadManager.containsDownloadedItems(this.currentFolder.objectId)
    // Filtering by downloads ends when there are none any more.
    if (!this.folderHasDownloads && this.settings[this.#downloadedField])
      this.settings[this.#downloadedField] = false
    let children = this.#list()
    if (this.requireIsDownloaded)
      children = children.filter(child =>
        child instanceof Playlist
          ? downloadManager.isAtLeastPartiallyDownloaded(child.objectId)
          : downloadManager.containsDownloadedItems(child.objectId),
      )
    this.playlists = children.filter(child => child instanceof Playlist)
    this.folders = children.filter(child => child instanceof PlaylistFolder)
    this.notifyListeners()
  }

  protected override onNews(): void {
    // The first change after a quiet time is shown at once and later ones wait for the timer. With
    // `debounceRebuild` set to false nothing waits.
    if (this.#interval?.isActive && this.#options.debounceRebuild !== false) this.#isRebuildPending = true
    else this.rebuild()
  }

  override dispose(): void {
    // Otherwise a pending rebuild could still run and notify after the state has been disposed of.
    this.#interval?.cancel()
    bus.removeEventHandler(downloadsChange, this.#followDownloads)
    this.core.playlistManager.removeListener(this.#followPlaylists)
    this.#offlineMode.unsubscribe()
    super.dispose()
  }

  #list(): readonly PlaylistFolderChild[] {
    // Relies on `currentFolder`, so `rebuild` has to set that before it calls this.
    const { ordering, sortIsAscending: isAscending, textFilter: filter, currentFolder } = this
    const spec = { ordering, isAscending, filter }
    const { playlistManager } = this.core
    if (!currentFolder || this.#options.useAllPlaylists) return playlistManager.browsePlaylists(spec)
    const playlistFolderId = currentFolder.objectId
    return playlistManager.browsePlaylistFolder({ ...spec, playlistFolderId }, S.current)
  }

  get #downloadedField() {
    // Looked up at each use, so the getter, the setter and `rebuild` switch fields together.
    // Turning the filter on while forced offline leaves the choice for online use as it was.
    return this.core.connectivity.forcedOffline
      ? 'requireIsDownloadedWhenOfflineField'
      : 'requireIsDownloadedField'
  }

  readonly #followPlaylists = () => this.onNews()

  readonly #followDownloads = () => {
    // Changes while the app isn't in the foreground are dropped and not marked as pending. A later
    // rebuild for another reason asks the download manager afresh and so catches up.
    if (phone.lifecycle.state.value === 'resumed') this.onNews()
  }
}
