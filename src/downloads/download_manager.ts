import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import { clock, delay, type Timer, withTimeout } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { differs, oneOf, type Where } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { phone } from '#platform/phone.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { RemoteConfig, type ThermalStatus } from '#src/bits/remote_config.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { StoreOperation } from '#src/database/store_background_op_queue.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import {
  DownloadableItemChangeEventDispatcher,
  DownloadQueueChangeEventDispatcher,
} from '#src/events/download_event_dispatchers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadableRemovalReason } from '#src/records/downloads/downloadable_removal_reason.ts'
import {
  type DownloadableRequestContextType,
  requestContextTypeOf,
} from '#src/records/downloads/downloadable_request_context_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { type ServerReader, StaticAPI } from '#src/server_answers/static_api.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { BackgroundDownloadSupport, type BackgroundTasks } from './background_download_support.ts'
import { BackgroundImageCacheManager, backgroundImageDirectory } from './background_image_cache_manager.ts'
import { type DownloadableItem, DownloadDataCache } from './download_data_cache.ts'
import { type DownloadQueueItems, initialDownloadFlowState } from './download_flow_state.ts'
import {
  type DownloadLocationChange,
  DownloadLocationSwitch,
  reportDownloadLocation,
} from './download_location_change.ts'
import { DownloadMutations } from './download_mutations.ts'
import { DownloadPersistenceService } from './download_persistence.ts'
import { DownloadProgressNotifier } from './download_progress_notifier.ts'
import {
  countTracksByType,
  type DownloadedItem,
  findItems,
  itemsWhere,
  measureDownloads,
  storeCompletions,
  type TrackCounts,
} from './download_queries.ts'
import { DownloadSizeEstimationHelper } from './download_size_estimation_helper.ts'
import { DownloadStatuses } from './download_statuses.ts'
import { DownloadWorker } from './download_worker.ts'
import type { DownloadReports } from './download_worker_messages.ts'
import { refreshDownloadedAlbums } from './downloaded_albums_refresh.ts'
import { DownloadedCovers } from './downloaded_covers.ts'
import { DownloadedPlaylists } from './downloaded_playlists.ts'
import { FreeDiskSpaceNotifier } from './free_disk_space_notifier.ts'
import type { MediaMove } from './media_move.ts'
import { MediaStorage } from './media_storage.ts'
import { tellOfOverheating } from './overheating_notice.ts'
import type { PauseReason } from './pause_reason.ts'
import { SmartDownloadController } from './smart_download_controller.ts'
import { SmartDownloadRotation } from './smart_download_rotation.ts'
import { deleteUnknownFiles } from './worker/removal.ts'

/** What keeps the downloads from going on, or whether there are any to come. */
export type DownloadManagerState =
  | 'operational'
  | 'active'
  | 'paused'
  | 'outOfStorage'
  | 'noConnectivity'
  | 'noWifiConnectivity'
  | 'overheating'

const pausedStates: { readonly [Reason in PauseReason]?: DownloadManagerState } = {
  lowStorage: 'outOfStorage',
  noConnectivity: 'noConnectivity',
  noWifiConnectivity: 'noWifiConnectivity',
  overheating: 'overheating',
}

/** Nothing can be downloaded: less is free than must be left. */
class OutOfStorageException extends Error {
  override name = 'OutOfStorageException'
}

/** What the manager needs wherever it runs. */
interface DownloadsContext {
  readonly store: Store
  readonly disposer: CoreDisposer
  /** With the files of downloaded tracks. */
  readonly mediaDirectory: string
  readonly connectivity: ConnectivityReader & ServerReader
  readonly taskRunner: TaskRunner
  sync(options: { readonly cause: 'download' }): Promise<unknown>
}

/** What only the application has. */
interface DownloadsApplication {
  readonly connectivityAppStart: { waitForRoot(): Promise<unknown>; endTasks(): void }
  readonly backgroundTaskManager: BackgroundTasks
  readonly objects: ObjectCore['objects']
  readonly playlistManager: ObjectCore['playlistManager']
}

export type DownloadCore = DownloadsContext & (DownloadsApplication | { readonly isBackgroundTask: true })

const progressPause = 5000
/** After a time in the background, the screen comes first. */
const resumePause = 1000
/** Offline, what follows the end of a download waits for a connection. */
const longestEnding = 30_000
/** Nobody who logs out waits longer for a worker. */
const longestRemovalAtEnd = 10_000

const logger = Loggers.download

/** Keeps albums and playlists on the phone. Its listeners hear of pauses, of progress, and of what comes and goes. */
export class DownloadManager extends ChangeNotifier {
  readonly storage: MediaStorage
  readonly freeDiskSpaceNotifier: FreeDiskSpaceNotifier
  readonly downloadDataCache: DownloadDataCache
  readonly progressNotifier: DownloadProgressNotifier
  readonly downloadQueueNotifier = new ValueNotifier<DownloadQueueItems>({
    currentItemId: undefined,
    queuedItemIds: [],
  })
  /** For those whom only this concerns. */
  readonly stateNotifier = new ValueNotifier<DownloadManagerState>('operational')
  /** None while the downloads don't move. */
  readonly mediaMove = new ValueNotifier<MediaMove | undefined>(undefined)
  /** While a change of the download location isn't over. */
  readonly locationSwitchPending = new ValueNotifier(false)
  readonly smartDownloads: SmartDownloadController
  /** What the worker has last said. */
  flowState = initialDownloadFlowState

  readonly #core: DownloadCore
  /** None in a background task. */
  readonly #application: DownloadsApplication | undefined
  readonly #preferences = di.get(PreferencesManager)
  readonly #worker: DownloadWorker
  readonly #statuses: DownloadStatuses
  readonly #covers: DownloadedCovers | undefined
  readonly #rotation: SmartDownloadRotation
  readonly #itemChanges = new DownloadableItemChangeEventDispatcher()
  readonly #queueChanges = new DownloadQueueChangeEventDispatcher()
  readonly #timers: (Timer | undefined)[] = []
  #isPaused: boolean
  #pauseReason: PauseReason | undefined
  #quality: DownloadQualityLevel
  #isTornDown = false
  /** What follows the end of each download, one after the other: it may have to wait for the server. */
  #endings: Promise<void> = Promise.resolve()
  #imageFeed: AbortController | undefined

  constructor(core: DownloadCore) {
    super()
    const { connectivity, disposer, mediaDirectory, store } = core
    const { downloadsPreferences } = this.#preferences
    this.#core = core
    this.#application = 'isBackgroundTask' in core ? undefined : core
    this.#isPaused = downloadsPreferences.userPaused
    this.#quality = downloadsPreferences.downloadQuality
    this.storage = new MediaStorage(mediaDirectory)
    this.freeDiskSpaceNotifier = new FreeDiskSpaceNotifier(() => this.storage.freeBytes())
    this.progressNotifier = new DownloadProgressNotifier(store)
    this.downloadDataCache = new DownloadDataCache(disposer, store)
    this.downloadDataCache.downloadablesForObjectIds = ids => this.#objectsOf(ids)
    this.#statuses = new DownloadStatuses(store, downloadsPreferences)
    this.#covers = this.#application && new DownloadedCovers({ connectivity, store })
    const rootStarted = this.#application?.connectivityAppStart.waitForRoot()
    this.#worker = new DownloadWorker(
      Promise.all([rootStarted, this.freeDiskSpaceNotifier.firstRead]),
      () => ({
        storeDir: store.directory,
        mediaDir: mediaDirectory,
        imageCacheDir: backgroundImageDirectory(),
        quality: this.#quality,
        isBackgroundExecution: this.#application === undefined,
        freeDiskSpace: this.freeDiskSpaceNotifier.value ?? 0,
      }),
    )
    this.smartDownloads = new SmartDownloadController(core, this)
    this.#rotation = new SmartDownloadRotation({
      countPending: async () => (await this.#find(itemsWhere.comingSmart)).length,
      countUntold: async () => this.#untoldCount,
      remove: itemId => this.removeDownloadedItems([itemId], 'content_rotation'),
      requestUpdate: () => this.smartDownloads.requestUpdate(),
      isTornDown: () => this.isTornDown,
    })
    this.#followWorker()
    this.addListener(this.#followState)
    this.progressNotifier.addListener(() => this.notifyListeners())
    this.freeDiskSpaceNotifier.addListener(() => {
      const { value } = this.freeDiskSpaceNotifier
      if (value !== undefined) this.#worker.tell('free_disk_space', value)
    })
  }

  // — Its beginning —

  /** Resolves before the worker is there: that waits for the connectivity. */
  async init(): Promise<void> {
    const { disposer, mediaDirectory, store } = this.#core
    const { browseSettings, downloadsPreferences } = this.#preferences
    await this.#worker.init()
    unawaited(this.#statuses.readAll(), 'reading how the downloads stand')
    unawaited(this.progressNotifier.update(), 'reading the progress of downloads')
    this.#timers.push(clock.every(progressPause, () => this.#refreshProgress()))
    const reloadPreferences = () => this.#worker.tell('reload_preferences')
    disposer.listen(downloadsPreferences, reloadPreferences)
    disposer.listen(browseSettings, reloadPreferences)
    disposer.busHandler('core.profile.changed', reloadPreferences)
    disposer.busHandler('sync.success', () => this.#requestSmartUpdate())
    new DownloadedPlaylists({
      store,
      mediaDirectory,
      disposer,
      request: request => this.#worker.tell('download_item', request),
      removeItem: itemId => this.removeDownloadedItem(itemId),
      cancelTransfers: trackIds => this.#worker.ask('cancel_download_of_tracks', trackIds),
      onTracksRemoved: trackIds => this.#statuses.forgetTracks(trackIds),
      onItemsChanged: itemIds => this.downloadDataCache.updateAll(itemIds),
    })
    disposer.subscription(phone.thermal.stateChanges.subscribe(state => this.updateThermalStatus(state)))
    unawaited(
      phone.thermal.state().then(state => this.updateThermalStatus(state)),
      'asking how hot the phone is',
    )
    this.smartDownloads.init()
    if (this.#application) this.#beginInApplication()
  }

  #beginInApplication(): void {
    const { downloadsPreferences } = this.#preferences
    // The application ended while the user was still asked about them.
    this.#core.store.box(DownloadableEntity).query({ dbStatus: 'initializing' }).remove()
    if (!downloadsPreferences.downloadQualityHasBeenReported) {
      this.#reportQuality()
      downloadsPreferences.downloadQualityHasBeenReported = true
    }
    if (!downloadsPreferences.downloadLocationHasBeenReported) {
      const report = reportDownloadLocation(this.storage, this.storage.target, 'first_run').then(
        isReported => {
          if (isReported) downloadsPreferences.downloadLocationHasBeenReported = true
        },
      )
      unawaited(report, 'reporting the download location')
    }
    unawaited(this.refreshLocationName(), 'reading the name of the download location')
    this.#timers.push(
      this.storage.endPendingRemoval(itemIds => this.removeItemsOfLocationChange(itemIds)),
      this.#followSwitch(),
    )
    this.#feedImageCache()
  }

  /** One that another part of the application has begun. */
  #followSwitch(): Timer | undefined {
    const timer = this.storage.afterSwitch(() => {
      this.locationSwitchPending.value = false
    })
    if (timer) this.locationSwitchPending.value = true
    return timer
  }

  // — What the worker tells —

  #followWorker(): void {
    const worker = this.#worker
    worker.on('mark_item_with_download_status', ({ objectId, overwrite, status }) =>
      this.#statuses.markItem(objectId, status, { overwrites: overwrite }),
    )
    worker.on('mark_tracks_as_downloaded', trackIds => this.#statuses.readTracks(trackIds))
    worker.on('download_analytics', properties => {
      const tracks = this.#core.store.box(TrackDownloadEntity).query({ dbStatus: 'completed' })
      report('tarnmobile.download', { ...properties, downloads_track_count: tracks.count() })
    })
    worker.on('analytics_event', ({ type, properties }) => report(type, properties))
    worker.on('removed_download_tracks_notification', trackIds => this.#statuses.forgetTracks(trackIds))
    worker.on('removed_download_items_notification', items => this.#onRemoved(items))
    worker.on('download_items_to_update_notification', itemIds => this.#onRecordsChanged(itemIds))
    worker.on('cache_update_request', itemIds => this.#onRecordsChanged(itemIds))
    worker.on('cache_update_request_by_object_id', async items => {
      this.#onRecordsChanged(items.map(({ objectId }) => objectId))
      unawaited(this.downloadDataCache.ensureItemsCachedByObjectId(items), 'reading a download')
    })
    worker.on('download_progress', () => this.#refreshProgress())
    worker.on('item_download_complete', details => this.#onCompleted(details))
    worker.on('item_download_failed', ({ queuedSmartRequests, requestContext }) =>
      this.#atEnding(async () => {
        await this.#rotation.onItemEnded(requestContext, queuedSmartRequests)
        await this.#rotation.requestUpdateIfDue(queuedSmartRequests)
      }),
    )
    worker.on('download_queue_state', () => this.#queueChanges.notifyQueueChange())
    worker.on('download_flow_state', state => {
      this.flowState = state
      bus.emit(new Event('download_flow_state_update', state))
    })
    worker.on('download_queue_items', items => {
      this.downloadQueueNotifier.value = items
      bus.emit(new Event('download_flow_queue_items_update', items))
    })
    worker.on('cache_album_image', albumId => this.#cacheCover(albumId), { inTurn: false })
    worker.on('pause_state_notification', ({ isPaused, reason }) => {
      this.#isPaused = isPaused
      this.#pauseReason = reason
      if (isPaused && reason === 'overheating')
        unawaited(tellOfOverheating(), 'telling that the phone is too hot')
      this.notifyListeners()
    })
  }

  #onRecordsChanged(itemIds: readonly string[]): void {
    this.#statuses.readItems(itemIds)
    this.downloadDataCache.updateAll(itemIds)
  }

  async #onRemoved(items: readonly ObjectId[]): Promise<void> {
    const itemIds = items.map(({ objectId }) => objectId)
    this.#statuses.forgetItems(itemIds)
    await Promise.all(itemIds.map(itemId => this.downloadDataCache.purgeCacheKey(itemId)))
    unawaited(
      this.#covers?.removeCoversOfRemovedAlbums(items) ?? Promise.resolve(),
      'removing the covers of removed albums',
    )
    if (items.length === 0 || this.isTornDown) return
    this.#refreshProgress()
    this.#itemChanges.notifyItemsChange(items)
    this.notifyListeners()
  }

  async #onCompleted(details: DownloadReports['item_download_complete']): Promise<void> {
    const { item, queuedSmartRequests, requestContext, size } = details
    const { selectedProfileId: profileId } = this.#preferences.profilePreferences
    if (profileId === undefined) {
      const what = 'Item download completion handling not fully completed for item with ID'
      return logger.warning(`${what}: ${item.objectId} ; data: ${JSON.stringify(details)}`)
    }
    const { store } = this.#core
    const quality = store.box(DownloadableEntity).query({ objectId: item.objectId }).findFirst()
    store.box(PendingMutation).putQueued(
      DownloadMutations.markDownloadAsCompletedMutation({
        ...item,
        profileId,
        downloadMode: requestContext ?? '',
        downloadQuality: quality?.desiredDownloadQualityLevel ?? '',
        downloadSizeBytes: size,
      }),
    )
    this.#itemChanges.notifyItemChange(item)
    this.#preferences.downloadsPreferences.lastDownloadCompletedDate = new Date(clock.now())
    this.#atEnding(async () => {
      await this.#sync()
      await this.#rotation.onItemEnded(requestContext, queuedSmartRequests)
      await this.#rotation.requestUpdateIfDue(queuedSmartRequests)
    })
  }

  #atEnding(action: () => Promise<void>): void {
    this.#endings = this.#endings
      .then(() => (this.isTornDown ? undefined : action()))
      .catch(error => logger.warning('What follows the end of a download failed', error, stackOf(error)))
  }

  // — What is on the phone, and what is to come —

  get hasDownloads(): boolean {
    const { store } = this.#core
    return !store.isClosed && !store.box(DownloadableEntity).isEmpty
  }

  get hasPendingDownloads(): boolean {
    return this.pendingDownloadableCountSync > 0
  }

  get pendingDownloadableCountSync(): number {
    return this.#count(itemsWhere.unfinished)
  }

  get pendingSmartDownloadsCount(): number {
    return this.#count(itemsWhere.unfinishedSmart)
  }

  get hasPendingManualDownloads(): boolean {
    return this.#count(itemsWhere.unfinishedManual) > 0
  }

  hasDownloadsWithTypeSync(requestContext: DownloadableRequestContextType): boolean {
    return this.#count({ requestContext }) > 0
  }

  /** Whether an album, a playlist or a track is on the phone. */
  isDownloaded(itemId: string): boolean {
    return this.#statuses.isCompleted(itemId)
  }

  isAtLeastPartiallyDownloaded(itemId: string): boolean {
    return this.downloadDataCache.getKeyCachedData(itemId)?.downloadStatus === 'completed'
  }

  /** Also when each track of a playlist is there for another's sake. */
  areAllTracksDownloaded(itemId: string): boolean {
    if (this.isDownloaded(itemId)) return true
    const items = this.#application?.playlistManager.getPlaylist(itemId)?.data.items ?? []
    return items.length > 0 && items.every(({ trackId }) => this.isDownloaded(trackId))
  }

  /** In whatever state. */
  isDownloadInitiatedOrCompletedSync(itemId: string): boolean {
    return this.#statuses.ofItem(itemId) !== undefined
  }

  /** Whether a playlist folder has a downloaded playlist in it or below it. */
  containsDownloadedItems(folderId: string): boolean {
    if (this.#core.store.box(TrackDownloadEntity).isEmpty) return false
    const { children = [] } = this.#application?.playlistManager.getPlaylistFolder(folderId) ?? {}
    return children.some(({ modelObjectType, objectId }) =>
      modelObjectType === 'playlist'
        ? this.isAtLeastPartiallyDownloaded(objectId)
        : this.containsDownloadedItems(objectId),
    )
  }

  /** What is downloaded or waits for it, newest first. Of what smart downloads chose only what has begun. */
  async browseDownloads(): Promise<readonly DownloadedItem[]> {
    return (await this.#find(itemsWhere.listed)).reverse()
  }

  /** Of those that the user has asked for. */
  failedDownloads(): Promise<readonly DownloadedItem[]> {
    return this.#find(itemsWhere.failedManual)
  }

  completedSmartDownloads(): Promise<readonly DownloadedItem[]> {
    return this.#find({ ...itemsWhere.smart, dbStatus: 'completed' })
  }

  /** Of the albums that are on the phone as a whole. */
  async getRequiredDownloadedAlbumIds(): Promise<string[]> {
    const albums = await this.#find({ objectType: 'album', dbStatus: 'completed' })
    return albums.map(({ objectId }) => objectId)
  }

  allItemIds(): string[] {
    return this.#core.store.box(DownloadableEntity).query().values('objectId')
  }

  async downloadedTrackCount(): Promise<number> {
    return this.#core.store.box(TrackDownloadEntity).count()
  }

  async downloadedTrackCountByType(): Promise<TrackCounts> {
    const counts = await this.#run(countTracksByType)
    if (!counts) throw new Error('The downloaded tracks could not be counted')
    return counts
  }

  /** In bytes. */
  async totalDownloadsSize(types: ReadonlySet<DownloadableRequestContextType>): Promise<number> {
    return (await this.#run(measureDownloads.with([...types]))) ?? 0
  }

  /** Fills the cache of what the download pages show. */
  async populateDownloadDataCache(): Promise<void> {
    await this.downloadDataCache.populateCache(await this.#objectsOf(await this.browseDownloads()))
  }

  // — How it goes —

  get isPaused(): boolean {
    return this.#isPaused
  }

  /** None before the worker has said why. */
  get pauseReason(): PauseReason | undefined {
    return this.#pauseReason
  }

  get state(): DownloadManagerState {
    if (this.#isPaused) return pausedStates[this.#pauseReason ?? 'userPaused'] ?? 'paused'
    return this.progressNotifier.isDownloading ? 'active' : 'operational'
  }

  /** False also when the worker doesn't answer. */
  async hasDownloadWork(): Promise<boolean> {
    if (await this.#worker.hasWork()) return true
    // The server is still to hear of the last download, and may choose more.
    await withTimeout(this.#endings, longestEnding).catch(() => {})
    return this.#worker.hasWork()
  }

  async pauseDownloads(): Promise<void> {
    this.#setUserPause(true)
  }

  async resumeDownloads(): Promise<void> {
    this.#setUserPause(false)
  }

  #setUserPause(isPaused: boolean): void {
    this.#preferences.downloadsPreferences.userPaused = isPaused
    this.#worker.tell('set_user_pause', isPaused)
    this.notifyListeners()
  }

  changeQuality(quality: DownloadQualityLevel): void {
    this.#preferences.downloadsPreferences.downloadQuality = quality
    if (quality !== this.#quality) {
      logger.info(`set download quality to ${quality}`)
      this.#quality = quality
      this.#reportQuality()
    }
    this.#worker.tell('change_quality', quality)
  }

  updateThermalStatus(status: ThermalStatus): void {
    logger.info(`updating thermal status to ${status}`)
    this.#worker.tell('update_thermal_status', status)
  }

  // — Requests —

  /** Says that a download begins, for while the user is still asked about it. False when the item has one already. */
  initializeDownload(item: DownloadableItem & ObjectId): boolean {
    const { objectId, objectType } = item
    const items = this.#core.store.box(DownloadableEntity)
    if (items.query({ objectId }).findFirst()) return false
    const requestContext = 'manual'
    items.put(new DownloadableEntity({ objectId, objectType, requestContext, dbStatus: 'initializing' }))
    this.#statuses.markItem(objectId, 'initializing', { overwrites: true })
    item.notifyDownloadStatus('initializing', 0, 0)
    unawaited(this.downloadDataCache.populateCache([item]), 'reading a download')
    this.notifyListeners()
    return true
  }

  /** Also goes on with paused downloads. */
  async download({ objectId, objectType }: ObjectId): Promise<void> {
    await this.downloadWithObjectId({ objectId, objectType }, 'manual', { resumePausedDownloads: true })
  }

  /** Fails when the phone is full. */
  async downloadWithObjectId(
    item: ObjectId,
    requestContext: DownloadableRequestContextType,
    { overwriteExisting = false, resumePausedDownloads = false } = {},
  ): Promise<void> {
    if (this.state === 'outOfStorage') throw new OutOfStorageException('There is no space for downloads')
    if (requestContext === 'manual' && this.#preferences.smartDownloadPreferences.enabled) {
      // They must not hold up what the user waits for.
      const removal = this.removePendingDownloadsOfType('cancel_pending_smart_download')
      unawaited(removal, 'removing smart downloads that have not begun')
    }
    this.#statuses.markItem(item.objectId, 'initializing', { overwrites: overwriteExisting })
    this.#confirm(item.objectId, requestContext)
    if (resumePausedDownloads && this.#isPaused) await this.resumeDownloads()
    this.#worker.tell('download_item', { item, requestContext, overwriteExisting })
  }

  async downloadAll(albumIds: readonly string[], estimatedMegabytes: number): Promise<void> {
    await this.resumeDownloads()
    for (const albumId of albumIds) this.#statuses.markItem(albumId, 'initializing')
    this.#worker.tell('download_all', albumIds)
    report('tarnmobile.download_all', {
      analytics_event_version: '1.0.0',
      item_count: albumIds.length,
      estimated_size_mib: estimatedMegabytes,
      quality: this.#quality,
    })
  }

  /** Those that the user has asked for. */
  async retryFailedDownloads(): Promise<void> {
    for (const item of await this.failedDownloads())
      await this.downloadWithObjectId(item, 'manual', { overwriteExisting: true })
  }

  /** Smart downloads don't decide about it any more. */
  async setRequestContextType(itemId: string): Promise<void> {
    const { store } = this.#core
    const item = store.runInTransaction('write', () => {
      const items = store.box(DownloadableEntity)
      const kept = items.query({ objectId: itemId }).findFirst()
      if (kept) items.put(Object.assign(kept, { requestContext: 'manual' }))
      return kept
    })
    if (!item) return
    this.downloadDataCache.update(itemId)
    const { objectId, objectType } = item
    if (item.dbStatus !== 'completed') {
      // It isn't to go with the smart downloads that are cancelled.
      const request = { item: { objectId, objectType }, requestContext: 'manual', overwriteExisting: false }
      this.#worker.tell('download_item', request)
    }
    this.#itemChanges.notifyItemChange({ objectId, objectType })
    report('tarnmobile.smart_downloads.item_saved', {
      analytics_event_version: '1.0.0',
      item_type: objectType,
      item_id: objectId,
    })
  }

  /** Of the first item that has the track. */
  requestContextTypeFromTrack(trackId: string): DownloadableRequestContextType | undefined {
    const { store } = this.#core
    const { referencedBy = [] } = store.box(TrackDownloadEntity).query({ trackId }).findFirst() ?? {}
    const item = store
      .box(DownloadableEntity)
      .query({ objectId: oneOf(referencedBy) })
      .findFirst()
    return item && requestContextTypeOf(item.requestContext)
  }

  /**
   * From now on it is downloaded, also when the application ends before the worker has heard of it. What the user asks
   * for doesn't go with the smart downloads, though they had chosen it first.
   */
  #confirm(objectId: string, requestContext: DownloadableRequestContextType): void {
    const { store } = this.#core
    const hasChanged = store.runInTransaction('write', () => {
      const items = store.box(DownloadableEntity)
      const item = items.query({ objectId }).findFirst()
      const isTakenOver = requestContext === 'manual' && item?.requestContext === 'smart'
      if (!item || !(isTakenOver || item.dbStatus === 'initializing')) return false
      if (isTakenOver) item.requestContext = requestContext
      if (item.dbStatus === 'initializing') item.status = 'pending'
      items.put(item)
      return true
    })
    if (hasChanged) this.downloadDataCache.update(objectId)
  }

  // — Removals —

  /** False when there was none. */
  async cancelDownload(item: DownloadableItem): Promise<boolean> {
    const { objectId } = item
    this.#statuses.forgetItems([objectId])
    item.notifyDownloadStatus(undefined, 0, 0)
    if (this.#count({ objectId }) === 0) return false
    unawaited(this.removeDownloadedItem(objectId), 'removing a cancelled download')
    this.notifyListeners()
    return true
  }

  async removeDownloadedItem(itemId: string): Promise<void> {
    await this.removeDownloadedItems([itemId])
  }

  async removeDownloadedItems(
    itemIds: readonly string[],
    removalReason: DownloadableRemovalReason = 'manual',
  ): Promise<void> {
    await this.#worker.ask('remove_downloaded_items', { itemIds, removalReason })
    unawaited(this.#sync(), 'telling the server of removed downloads')
  }

  async massDeleteAlbums(itemIds: readonly string[]): Promise<void> {
    await this.removeDownloadedItems(itemIds)
    await this.progressNotifier.update()
  }

  async removeAllFailedDownloads(): Promise<void> {
    await this.#removeWhere(itemsWhere.failedManual)
  }

  /** Those that haven't begun. */
  async removePendingDownloads(): Promise<void> {
    await this.#removeWhere(itemsWhere.notBegun)
  }

  /** Of the smart ones, those that haven't begun. */
  async removePendingDownloadsOfType(reason: DownloadableRemovalReason): Promise<void> {
    await this.#worker.ask('cancel_all', 'smart')
    await this.#removeWhere(itemsWhere.notBegunSmart, reason)
  }

  async removeAllDownloadsWithType(requestContext: DownloadableRequestContextType): Promise<void> {
    await this.#worker.ask('cancel_all', requestContext)
    await this.#removeWhere({ requestContext }, 'storage_budget_reduction')
  }

  async removeAllDownloadedItems(): Promise<void> {
    const { mediaDirectory, store } = this.#core
    logger.fine('Cancelling ongoing downloads:')
    await this.#worker.ask('cancel_all')
    logger.fine('Removing all downloaded items:')
    await this.#removeWhere({})
    logger.fine('Removing disowned tracks')
    store
      .box(TrackDownloadEntity)
      .query({ dbStatus: differs('completed') })
      .remove()
    await deleteUnknownFiles(mediaDirectory, store)
    this.#statuses.clear()
    await this.progressNotifier.update()
    logger.fine('Completed removal of all downloaded items')
  }

  async #removeWhere(where: Where<DownloadableEntity>, reason?: DownloadableRemovalReason): Promise<void> {
    const itemIds = this.#core.store.box(DownloadableEntity).query(where).values('objectId')
    if (itemIds.length > 0) await this.removeDownloadedItems(itemIds, reason)
  }

  // — Smart downloads —

  /** For what the server has dropped: it goes when something else has come. */
  queueSmartDownloadItemRemoval(itemId: string): Promise<void> {
    return this.#rotation.removeInTurn(itemId)
  }

  /** The server doesn't seem to know that they are there. */
  async sendCompletedMutationsForExistingItems(items: readonly ObjectId[]): Promise<void> {
    const { selectedProfileId: profileId } = this.#preferences.profilePreferences
    if (profileId === undefined || items.length === 0) return
    const objectIds = items.map(({ objectId }) => objectId)
    const sent = await this.#run(storeCompletions.with({ objectIds, profileId, quality: this.#quality }))
    if (!sent?.length) return
    const what = 'Unsent download completion mutations are are being resent: '
    logger.info([`${sent.length} ${what}`, ...sent].join('\n'))
    await this.#sync()
  }

  get #untoldCount(): number {
    const types = { dbMutationType: oneOf(['downloadCompleted', 'downloadRemoved']) }
    return this.#core.store.box(PendingMutation).query(types).count()
  }

  async #requestSmartUpdate(): Promise<void> {
    const untold = this.#untoldCount
    if (untold > 0) return logger.fine(`${untold} Smart Download mutations exist after sync.`)
    await this.#rotation.requestUpdateIfDue(this.pendingSmartDownloadsCount)
  }

  // — Space —

  /** What downloads must leave free, in bytes. */
  get storageBufferSizeBytes(): number {
    return RemoteConfig.downloadManagerOutOfStorageThreshold * 2 ** 20
  }

  /** In bytes, without what the phone keeps for itself. 0 until it is known. */
  get availableDownloadStorageSpace(): number {
    return Math.max(0, (this.freeDiskSpaceNotifier.value ?? 0) - this.storageBufferSizeBytes)
  }

  /** With less free space, in bytes, the user is warned before a download. */
  async yellowZoneThreshold(): Promise<number> {
    return Math.floor((await this.storage.totalBytes()) * 0.1)
  }

  /** In the quality that downloads have now. */
  estimatedMediaBytesPerSecond(): Promise<number> {
    const { downloadsPreferences, profilePreferences } = this.#preferences
    const helper = new DownloadSizeEstimationHelper({
      preferences: downloadsPreferences,
      selectedProfileId: async () => profilePreferences.selectedProfileId,
      fetchEstimation: async profileId => {
        const answer = await StaticAPI.getEstimatedLibraryDownloadSize(this.#core.connectivity, profileId)
        if (isFailure(answer)) throw answer.error
        return answer.data
      },
    })
    return helper.getEstimatedBytesPerSecond(downloadsPreferences.downloadQuality)
  }

  async refreshLocationName(): Promise<void> {
    const name = await this.storage.currentCardName()
    if (name !== undefined) this.#preferences.downloadsPreferences.downloadLocationName = name
  }

  get locationChange(): DownloadLocationChange {
    return new DownloadLocationSwitch(this)
  }

  /** Resolves when nothing is written any more. */
  holdDownloadsForMove(): Promise<void> {
    return this.#worker.hold()
  }

  releaseDownloadsAfterMove(): Promise<void> {
    return this.#worker.release()
  }

  /** Their files are gone already. Fails when the worker ends before they are removed. */
  async removeItemsOfLocationChange(itemIds: readonly string[]): Promise<void> {
    await this.removeDownloadedItems(itemIds, 'download_location_change')
  }

  // — Without a connection —

  /** Renews the pages and covers of downloaded albums, if they may have been lost. */
  refreshDownloadedAlbumsCache(): Promise<void> {
    const { taskRunner } = this.#core
    return refreshDownloadedAlbums({ taskRunner, cacheCover: albumId => this.#cacheCover(albumId) })
  }

  async tendDownloadedCovers(): Promise<void> {
    await this.#covers?.tend()
  }

  async #cacheCover(albumId: string): Promise<void> {
    // The address of its picture is among what is known of it.
    await this.#application?.objects.readObject('album', albumId, { fetchOnDemand: true })
    await this.#covers?.cacheCover(albumId)
  }

  #feedImageCache(): void {
    if (!this.#covers || this.#imageFeed) return
    const end = new AbortController()
    this.#imageFeed = end
    const feed = BackgroundImageCacheManager.feedImageCacheWithImagesDownloadedInTheBackground(
      this.#covers.artwork,
      backgroundImageDirectory(),
      this.#core.store,
      end.signal,
    )
    unawaited(
      feed.finally(() => {
        if (this.#imageFeed === end) this.#imageFeed = undefined
      }),
      'taking over covers from the background',
    )
  }

  // — In the background and back —

  notifyDidChangeAppLifecycleState(state: LifecycleState, isPlaying: boolean): void {
    if (state === 'resumed') unawaited(this.#onResumed(), 'downloading on the screen again')
    const { downloadsPreferences, smartDownloadPreferences } = this.#preferences
    if (state !== 'paused' || isPlaying || downloadsPreferences.userPaused) return
    const { hasPendingDownloads } = this
    if (!hasPendingDownloads && !smartDownloadPreferences.enabled) return
    const scheduling = hasPendingDownloads
      ? BackgroundDownloadSupport.schedule()
      : BackgroundDownloadSupport.scheduleSmartDownloadsUpdate(this.smartDownloads.timeToUpdate)
    unawaited(scheduling, 'having downloads go on in the background')
    this.#imageFeed?.abort()
    this.#setBackgrounded(true)
  }

  async #onResumed(): Promise<void> {
    this.#feedImageCache()
    const { backgroundTaskManager, connectivityAppStart } = this.#application ?? {}
    await BackgroundDownloadSupport.cancelAtResume(backgroundTaskManager, () =>
      connectivityAppStart?.endTasks(),
    )
    await delay(resumePause)
    if (this.isTornDown) return
    this.#setBackgrounded(false)
    this.#refreshProgress()
  }

  #setBackgrounded(isBackgrounded: boolean): void {
    this.downloadDataCache.notifyAppBackgrounded(isBackgrounded)
    this.#worker.tell('notify_app_backgrounded', isBackgrounded)
  }

  /** A task in the background may have downloaded and removed things. */
  async reload(): Promise<void> {
    await this.#statuses.readAll()
    await this.populateDownloadDataCache()
    this.#itemChanges.notifyItemsChange(await this.browseDownloads())
    this.#feedImageCache()
    this.#refreshProgress()
  }

  // — Its end, and the next beginning —

  /** True once nothing new begins. */
  get isTornDown(): boolean {
    return this.#isTornDown || this.#core.disposer.disposed
  }

  /** Notes down what is on the phone, so that the same user finds it again. False when nothing was noted. */
  async persistDownloadsForAppReset(): Promise<boolean> {
    const { account, cacheScope: serverId } = this.#core.connectivity
    if (!account || serverId === undefined) return false
    return this.#persistence.persistDownloads({ serverId, userId: account.userId })
  }

  async cleanupDownloadsIfDifferentServerOrUser(serverId: string, userId: string): Promise<void> {
    const { owner } = this.#persistence
    // A note that was cut off is nobody's, and would keep unknown files from being deleted.
    if (!owner) return this.#persistence.clearPersistedDownloads()
    if (this.#persistence.hasPersistedDownloadsFor({ serverId, userId })) return
    logger.info('Connecting to a different server/user, removing old downloads')
    await this.#covers?.removeCoversOf(owner.serverId)
    await this.#persistence.clearPersistedDownloads()
    // The store is new, and knows none of the old files.
    await this.removeAllDownloadedItems()
  }

  async restoreDownloadsIfAvailable(profileId: string, serverId: string, userId: string): Promise<void> {
    logger.info(`Checking for persisted downloads for server ${serverId} and user ${userId}`)
    if (!this.#persistence.hasPersistedDownloadsFor({ serverId, userId }))
      return logger.info('No persisted downloads found for this server/user')
    const unfinished = await this.#persistence.restoreDownloads(profileId)
    if (!unfinished) return
    this.#preferences.downloadsPreferences.shouldRefreshDownloadedAlbumsCache = true
    unawaited(this.refreshDownloadedAlbumsCache(), 'renewing the pages of downloaded albums')
    for (const request of unfinished) this.#worker.tell('download_item', request)
    unawaited(this.#sync(), 'telling the server of restored downloads')
    await this.reload()
    logger.info('Successfully restored persisted downloads')
  }

  /** Without a note, everything that was downloaded is removed. */
  async prepareForAppReset(arePersisted: boolean): Promise<void> {
    if (!arePersisted && this.hasDownloads) {
      // What is left then is deleted at the next start.
      await withTimeout(this.removeAllDownloadedItems(), longestRemovalAtEnd).catch(error =>
        logger.warning('The downloads were not removed', error),
      )
    }
    this.#cleanupSync()
  }

  async destroy(): Promise<void> {
    this.#worker.tell('prepare_for_closing')
    this.dispose()
    await this.#worker.destroy()
  }

  override dispose(): void {
    this.#cleanupSync()
    for (const notifier of [this.mediaMove, this.locationSwitchPending, this.stateNotifier])
      notifier.dispose()
    super.dispose()
  }

  /** Nothing is begun any more. */
  #cleanupSync(): void {
    if (this.#isTornDown) return
    this.#isTornDown = true
    this.smartDownloads.dispose()
    this.#imageFeed?.abort()
    for (const timer of this.#timers) timer?.cancel()
    this.#statuses.dispose()
    this.downloadDataCache.dispose()
    this.progressNotifier.dispose()
    this.freeDiskSpaceNotifier.dispose()
    this.#covers?.dispose()
  }

  // — Helpers —

  get #persistence(): DownloadPersistenceService {
    return new DownloadPersistenceService(this.#core.mediaDirectory, this.#core.store)
  }

  async #sync(): Promise<void> {
    try {
      await this.#core.sync({ cause: 'download' })
    } catch (error) {
      logger.severe(`Download sync failed: ${error}`, error, stackOf(error))
    }
  }

  readonly #followState = (): void => {
    this.stateNotifier.value = this.state
  }

  #refreshProgress(): void {
    if (!this.isTornDown) unawaited(this.progressNotifier.update(), 'reading the progress of downloads')
  }

  #reportQuality(): void {
    report('tarnmobile.settings.download_quality', { quality: this.#quality })
  }

  #count(where: Where<DownloadableEntity>): number {
    return this.#core.store.box(DownloadableEntity).query(where).count()
  }

  async #find(where: Where<DownloadableEntity>): Promise<DownloadedItem[]> {
    return (await this.#run(findItems.with(where))) ?? []
  }

  /** In the background. None once the manager is torn down. */
  async #run<R>(operation: StoreOperation<R>): Promise<Awaited<R> | undefined> {
    if (this.isTornDown) return undefined
    const { store } = this.#core
    return StoreBackgroundOpQueueManager.executeOperation(store, operation, 'downloadableQueryOp')
  }

  /** Those that there are. */
  async #objectsOf(items: readonly ObjectId[]): Promise<(DownloadableItem & ObjectId)[]> {
    const { objects, playlistManager } = this.#application ?? {}
    const found = await Promise.all(
      items.map(({ objectId, objectType }) =>
        objectType === 'playlist'
          ? playlistManager?.getPlaylist(objectId)
          : objects?.readObject('album', objectId, { fetchOnDemand: true }),
      ),
    )
    return found.filter(item => item !== undefined)
  }
}

function report(type: string, properties: AnalyticsProperties): void {
  Analytics.report(new AnalyticsEvent(type, { properties }))
}
