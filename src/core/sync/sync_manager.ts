import { setImmediate as nextTurn } from 'node:timers/promises'
import { clock, type Timer } from '#common/clock.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { SyncPlaylistRemovalEvent, SyncPlaylistUpdateEvent } from '#src/events/events.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import type { ListenLaterManager } from '#src/library/listen_later/listen_later_manager.ts'
import type { LocationManager } from '#src/library/location_manager.ts'
import type { AlbumRatingManager } from '#src/library/marks/album_rating_manager.ts'
import type { BanManager } from '#src/library/marks/ban_manager.ts'
import type { FavoriteManager } from '#src/library/marks/favorite_manager.ts'
import type { LibraryManager } from '#src/library/marks/library_manager.ts'
import type { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import type { RecentManager } from '#src/library/recents/recent_manager.ts'
import { ReloadObjectStateEvent } from '#src/library/reload_object_state_event.ts'
import type { TagManager } from '#src/library/tags/tag_manager.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import type { ProfileSettings } from '#src/records/profile_settings.ts'
import type { TaskImpl } from '#src/tasks/task_impl.ts'
import { TaskOnErrorCallback } from '#src/tasks/task_on_error_policy.ts'
import { TaskFailure, type TaskSuccess } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import type { ProfileManager } from '../profile_manager.ts'
import { fetchObjects, fetchObjectsEvent, findObjectsToFetch } from './fetch_metadata.ts'
import type { IdBatch } from './id_batch.ts'
import { mostTogether, type SyncEvent, type SyncEvents, syncEventsName } from './sync_events.ts'
import { syncFailureReasonOf } from './sync_failure_reason.ts'
import { syncLibrary } from './sync_library.ts'

/** What a synchronisation brings up to date. */
export interface SyncedCore {
  readonly taskRunner: TaskRunner
  readonly flags: Pick<LumoFeatureFlags, 'enableNugs'>
  readonly profileManager: ProfileManager
  readonly libraryManager: LibraryManager
  readonly albumRatingManager: AlbumRatingManager
  readonly banManager: BanManager
  readonly favoriteManager: FavoriteManager
  readonly listenLaterManager: ListenLaterManager
  readonly tagManager: TagManager
  readonly recentManager: RecentManager
  readonly playlistManager: PlaylistManager
  readonly locationManager: LocationManager
}

const sizeOf = ([, data]: SyncEvent): number =>
  (data as { objectIds?: readonly string[] } | undefined)?.objectIds?.length ?? 1

const eachMark =
  (take: (profileId: string | undefined, object: ObjectId) => void) =>
  ({ objectIds, objectType, profileId }: SyncEvents['addFavorite']) => {
    for (const objectId of objectIds) take(profileId, { objectId, objectType })
  }

type Handlers = { readonly [Name in keyof SyncEvents]: (data: SyncEvents[Name]) => unknown }

const fetchKey = 'fetch_metadata'
const firstPause = 5000
const longestPause = 10 * 60_000
/** Other tasks wait meanwhile. */
const longestFetch = 5 * 60_000

/** Has the task runner synchronise the library, and tells the managers of this thread what has changed. */
export class SyncManager {
  readonly #core: SyncedCore
  readonly #isBackground: boolean
  readonly #handlers: Handlers
  #fetchStart: Promise<void> | undefined
  #fetchRetry: Timer | undefined
  #fetchPause = firstPause

  constructor(core: SyncedCore, { isBackground = false } = {}) {
    this.#core = core
    this.#isBackground = isBackground
    this.#handlers = this.#makeHandlers()
  }

  /** When to do so is for `Core.sync` to decide. Goes on until the phone has all that there is. */
  async sync({ isInitialSync = false } = {}): Promise<TaskSuccess | TaskFailure> {
    for (let continuesPartialSync = false; ; continuesPartialSync = true) {
      const { taskRunner } = this.#core
      if (taskRunner.isTerminated) return new TaskFailure('sync', 'Task runner terminated')
      const task = taskRunner.enqueueTask(
        new TaskSpec({
          taskFunction: syncLibrary,
          key: 'sync',
          name: 'sync',
          args: {
            syncApiVersion: RemoteConfig.coreSyncApiVersion,
            uiLanguage: LocaleManager.locale?.toLanguageTag() ?? 'en',
            isInitialSync: isInitialSync && !continuesPartialSync,
            supportsShows: this.#core.flags.enableNugs,
            continuesPartialSync,
          },
          requiresConnection: true,
        }),
      )
      unawaited(
        task.result.then(() => this.fetchMetadata()),
        'fetching metadata after a synchronisation',
      )
      const { result, events } = await this.#follow(task)
      if (result instanceof TaskFailure) {
        bus.emit(new Event('sync.failureReason', syncFailureReasonOf(result.error)))
        return result
      }
      if (!events.some(([name, data]) => name === 'isPartialSync' && data)) {
        bus.emit(new Event('sync.success'))
        return result
      }
      Loggers.syncManager.info('partial sync received, syncing again')
    }
  }

  /** Fetches what is missing or out of date, unless that is about to happen anyway. */
  fetchMetadata(): Promise<void> {
    this.#fetchStart ??= this.#startFetch().finally(() => {
      this.#fetchStart = undefined
    })
    return this.#fetchStart
  }

  async #startFetch(): Promise<void> {
    const { taskRunner } = this.#core
    if (taskRunner.isTerminated || (await taskRunner.containsTask(fetchKey)) || taskRunner.isTerminated)
      return
    const task = taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: findObjectsToFetch,
        key: fetchKey,
        name: 'fetch metadata',
        args: undefined,
        // After all batches of the last time.
        priority: 999,
        requiresConnection: true,
      }),
    )
    let last = Promise.resolve()
    task.addEventListener<IdBatch>(fetchObjectsEvent, batch => {
      last = last.then(async () => {
        this.#fetchObjects(batch)
        // There may be a hundred of them.
        await nextTurn()
      })
      unawaited(last, 'having metadata fetched')
    })
  }

  #fetchObjects(batch: IdBatch): void {
    const { taskRunner } = this.#core
    if (taskRunner.isTerminated) return
    Loggers.syncManager.fine('fetchObjects event received on fetch metadata task')
    const task = taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: fetchObjects,
        key: 'fetch_objects',
        name: 'fetch objects',
        args: batch,
        priority: 998,
        requiresConnection: true,
        timeout: longestFetch,
        onErrorPolicy: new TaskOnErrorCallback(() => this.#fetchLater()),
      }),
    )
    task.onCommandRequest('getBrowserSettings', () => {
      Loggers.syncManager.fine('getBrowserSettings command request received on fetch metadata task')
      return task.sendCommand('getBrowserSettings', di.get(PreferencesManager).browseSettings.toJson())
    })
    unawaited(
      this.#follow(task).then(({ result }) => {
        if (!(result instanceof TaskFailure)) this.#fetchPause = firstPause
      }),
      'taking over metadata',
    )
  }

  /** Each failure makes the pause longer, until something has been fetched. */
  #fetchLater(): void {
    if (this.#fetchRetry?.isActive || this.#core.taskRunner.isTerminated) return
    this.#fetchRetry = clock.after(this.#fetchPause, () =>
      unawaited(this.fetchMetadata(), 'fetching metadata again'),
    )
    this.#fetchPause = Math.min(this.#fetchPause * 2, longestPause)
  }

  /** What the task tells is taken over once it has ended, when all of it is stored. */
  async #follow(task: TaskImpl) {
    const events: SyncEvent[] = []
    task.addEventListener<SyncEvent[]>(syncEventsName, some => {
      for (const event of some) events.push(event)
    })
    const result = await task.result
    Loggers.syncManager.fine('processing sync events...')
    let inThisTurn = 0
    for (const event of events) {
      inThisTurn += sizeOf(event)
      if (inThisTurn > mostTogether) {
        await nextTurn()
        inThisTurn = sizeOf(event)
      }
      this.#handle(event)
    }
    Loggers.syncManager.fine('finished processing sync events')
    return { result, events }
  }

  #handle([name, data]: SyncEvent): void {
    try {
      ;(this.#handlers[name] as (data: unknown) => unknown)(data)
    } catch (error) {
      reportFailure(error, `taking over ${name} of a synchronisation`)
    }
  }

  #makeHandlers(): Handlers {
    const { albumRatingManager, banManager, favoriteManager, libraryManager, listenLaterManager } = this.#core
    const { locationManager, playlistManager, profileManager, recentManager, tagManager } = this.#core
    const stateManagers = [
      albumRatingManager,
      banManager,
      favoriteManager,
      libraryManager,
      listenLaterManager,
    ]
    const preferences = di.get(PreferencesManager)
    return {
      syncResponseStatus: status => bus.emit(new Event('sync.responseStatus', status)),
      isPartialSync: () => {},
      hasDownloadableAlbums(has) {
        if (has !== undefined) preferences.downloadsPreferences.hasDownloadableAlbums = has
      },
      profileSettings: settings => settings && this.#storeProfileSettings(settings),
      syncAnalyticsEvent: properties =>
        Analytics.report(
          new AnalyticsEvent('tarnmobile.sync', {
            properties: { analytics_event_version: '1.0.0', ...properties },
          }),
        ),
      libraryReset() {
        for (const manager of stateManagers)
          unawaited(manager.loadState(), 'loading what a reset library has left')
      },
      profilesChanged: () => profileManager.loadProfiles(),
      syncMarkers() {
        favoriteManager.clearPendingFavorites()
        libraryManager.clearPendingLibraryItems()
        banManager.clearPendingBans()
        albumRatingManager.clearPendingRatings()
      },
      ban: eachMark((profileId, object) => banManager.banItem(profileId, object)),
      unBan: eachMark((profileId, object) => banManager.unBanItem(profileId, object)),
      addFavorite: eachMark((profileId, object) => favoriteManager.addFavorite(profileId, object)),
      removeFavorite: eachMark((profileId, object) => favoriteManager.removeFavorite(profileId, object)),
      addToLibrary: eachMark((profileId, object) => libraryManager.addToLibrary(profileId, object)),
      removeFromLibrary: eachMark((profileId, object) => libraryManager.removeFromLibrary(profileId, object)),
      updateRating: ({ profileId, rating, ...object }) =>
        albumRatingManager.updateRating(profileId, object, rating),
      syncListenLater: () => listenLaterManager.clearPendingItems(),
      updateListenLaterItem: item => listenLaterManager.updateListenLaterItem(item),
      removeListenLaterItem: entry => listenLaterManager.removeListenLaterItem(entry),
      tagsChanged: ({ tagIds }) => tagManager.notifyChanged(tagIds),
      downloadedPlaylistTracksChanged: update => bus.emit(new SyncPlaylistUpdateEvent(update)),
      removedPlaylists: playlistIds => bus.emit(new SyncPlaylistRemovalEvent(playlistIds)),
      playlistsChanged: ({ playlistIds }) => playlistManager.notifyChanged(playlistIds),
      playlistFoldersChanged: ({ playlistFolderIds }) =>
        playlistManager.notifyChangedPlaylistFolders(playlistFolderIds),
      updatePlaylistFoldersCache: folderIds => this.#updateFoldersCache(folderIds),
      recentsChanged: () => recentManager.notifyChanged(),
      locationsChanged: () => locationManager.loadLocations(),
      updatedObject({ objectIds, objectType }) {
        for (const objectId of objectIds) bus.emit(new ReloadObjectStateEvent({ objectId, objectType }))
      },
    }
  }

  #storeProfileSettings(settings: readonly ProfileSettings[]): void {
    const byProfile = Object.fromEntries(settings.map(ofProfile => [ofProfile.profileId, ofProfile]))
    if (settings.length > 0) di.get(PreferencesManager).profilePreferences.profileSettings = byProfile
    this.#core.listenLaterManager.notifyListeners()
  }

  /** In the background nobody could build the cache; the application does it when it is next in use. */
  #updateFoldersCache(folderIds: readonly string[]): void {
    if (!this.#isBackground) {
      bus.emit(new Event('core.playlists.updatePlaylistFoldersCache', folderIds))
      return
    }
    const { playlistFolderCachingPreferences: waiting } = di.get(PreferencesManager)
    waiting.playlistFoldersPendingCacheUpdateFromBackgroundSync = [
      ...waiting.playlistFoldersPendingCacheUpdateFromBackgroundSync,
      ...folderIds,
    ]
  }
}
