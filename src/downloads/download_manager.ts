import { ValueNotifier } from '#common/change_notifier.ts'
import { clock, delay, type Timer, withTimeout } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { differs, type Where } from '#platform/object_store/conditions.ts'
import { phone } from '#platform/phone.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { ThermalStatus } from '#src/bits/remote_config.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import {
  DownloadableItemChangeEventDispatcher,
  DownloadQueueChangeEventDispatcher,
} from '#src/events/download_event_dispatchers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadableRemovalReason } from '#src/records/downloads/downloadable_removal_reason.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { BackgroundDownloadSupport } from './background_download_support.ts'
import { changeRecord } from './change_record.ts'
import type { DownloadCore } from './download_core.ts'
import { type DownloadQueueItems, initialDownloadFlowState } from './download_flow_state.ts'
import { itemsWhere, storeCompletions } from './download_queries.ts'
import { tellOfOverheating } from './overheating_notice.ts'
import type { PauseReason } from './pause_reason.ts'
import { SmartDownloadController } from './smart/smart_download_controller.ts'
import type { DownloadableItem } from './status/download_data_cache.ts'
import { DownloadLookup } from './status/download_lookup.ts'
import { DownloadProgressNotifier } from './status/download_progress_notifier.ts'
import { BackgroundImageFeed, backgroundImageDirectory } from './storage/background_image_cache_manager.ts'
import {
  type DownloadLocationChange,
  DownloadLocationSwitch,
  reportDownloadLocation,
} from './storage/download_location_change.ts'
import { DownloadedCovers } from './storage/downloaded_covers.ts'
import type { MediaMove } from './storage/media_move.ts'
import { DownloadEndings } from './upkeep/download_endings.ts'
import { DownloadPersistenceService } from './upkeep/download_persistence.ts'
import { refreshDownloadedAlbums } from './upkeep/downloaded_albums_refresh.ts'
import { DownloadedPlaylists } from './upkeep/downloaded_playlists.ts'
import { DownloadWorker } from './worker/download_worker.ts'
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

const progressPause = 5000
/** After a time in the background, the screen comes first. */
const resumePause = 1000
/** Nobody who logs out waits longer for a worker. */
const longestRemovalAtEnd = 10_000

const logger = Loggers.download

/** Keeps albums and playlists on the phone. Its listeners hear of pauses, of progress, and of what comes and goes. */
export class DownloadManager extends DownloadLookup {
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

  readonly #worker: DownloadWorker
  readonly #covers: DownloadedCovers | undefined
  readonly #imageFeed: BackgroundImageFeed | undefined
  readonly #itemChanges = new DownloadableItemChangeEventDispatcher()
  readonly #endings = new DownloadEndings({
    store: this.core.store,
    downloads: this,
    itemChanges: this.#itemChanges,
    sync: () => this.#sync(),
  })
  readonly #queueChanges = new DownloadQueueChangeEventDispatcher()
  readonly #timers: (Timer | undefined)[] = []
  #isPaused: boolean
  #pauseReason: PauseReason | undefined
  #quality: DownloadQualityLevel
  #isBackgrounded = false
  #thermalStatus: ThermalStatus = 'none'
  #isTornDown = false

  constructor(core: DownloadCore) {
    super(core)
    const { connectivity, mediaDirectory, store } = core
    const { downloadsPreferences } = this.preferences
    this.#isPaused = downloadsPreferences.userPaused
    this.#quality = downloadsPreferences.downloadQuality
    this.progressNotifier = new DownloadProgressNotifier(store)
    this.#covers = this.application && new DownloadedCovers({ connectivity, store })
    this.#imageFeed = this.#covers && new BackgroundImageFeed(this.#covers.artwork, store)
    const rootStarted = this.application?.connectivityAppStart.waitForRoot()
    this.#worker = new DownloadWorker(
      Promise.all([rootStarted, this.freeDiskSpaceNotifier.firstRead]),
      () => ({
        storeDir: store.directory,
        mediaDir: mediaDirectory,
        imageCacheDir: backgroundImageDirectory(),
        quality: this.#quality,
        isBackgroundExecution: this.application === undefined,
        freeDiskSpace: this.freeDiskSpaceNotifier.value ?? 0,
        isAppBackgrounded: this.#isBackgrounded,
        thermalStatus: this.#thermalStatus,
      }),
    )
    this.smartDownloads = new SmartDownloadController(core, this)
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
    const { disposer, mediaDirectory, store } = this.core
    const { browseSettings, downloadsPreferences } = this.preferences
    await this.#worker.init()
    unawaited(this.statuses.readAll(), 'reading how the downloads stand')
    unawaited(this.progressNotifier.update(), 'reading the progress of downloads')
    this.#timers.push(clock.every(progressPause, () => this.#refreshProgress()))
    const reloadPreferences = () => this.#worker.tell('reload_preferences')
    disposer.listen(downloadsPreferences, reloadPreferences)
    disposer.listen(browseSettings, reloadPreferences)
    disposer.busHandler('core.profile.changed', reloadPreferences)
    disposer.busHandler('sync.success', () => this.#endings.onSynchronised())
    new DownloadedPlaylists({
      store,
      mediaDirectory,
      disposer,
      request: request => this.#worker.tell('download_item', request),
      removeItem: itemId => this.removeDownloadedItem(itemId),
      cancelTransfers: trackIds => this.#worker.ask('cancel_download_of_tracks', trackIds),
      onTracksRemoved: trackIds => this.#forgetTracks(trackIds),
      onItemsChanged: itemIds => this.downloadDataCache.updateAll(itemIds),
    })
    disposer.subscription(phone.thermal.stateChanges.subscribe(state => this.updateThermalStatus(state)))
    unawaited(
      phone.thermal.state().then(state => this.updateThermalStatus(state)),
      'asking how hot the phone is',
    )
    this.smartDownloads.init()
    if (this.application) this.#beginInApplication()
  }

  #beginInApplication(): void {
    const { downloadsPreferences } = this.preferences
    // The application ended while the user was still asked about them.
    this.core.store.box(DownloadableEntity).query({ dbStatus: 'initializing' }).remove()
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
    this.#imageFeed?.start()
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
      this.statuses.markItem(objectId, status, { overwrites: overwrite }),
    )
    worker.on('mark_tracks_as_downloaded', trackIds => this.statuses.readTracks(trackIds))
    worker.on('download_analytics', properties => {
      const tracks = this.core.store.box(TrackDownloadEntity).query({ dbStatus: 'completed' })
      report('tarnmobile.download', { ...properties, downloads_track_count: tracks.count() })
    })
    worker.on('analytics_event', ({ type, properties }) => report(type, properties))
    worker.on('removed_download_tracks_notification', trackIds => this.#forgetTracks(trackIds))
    worker.on('removed_download_items_notification', items => this.#onRemoved(items))
    worker.on('download_items_to_update_notification', itemIds => this.#onRecordsChanged(itemIds))
    worker.on('cache_update_request', itemIds => this.#onRecordsChanged(itemIds))
    worker.on('cache_update_request_by_object_id', async items => {
      this.#onRecordsChanged(items.map(({ objectId }) => objectId))
      unawaited(this.downloadDataCache.ensureItemsCachedByObjectId(items), 'reading a download')
    })
    worker.on('download_progress', () => this.#refreshProgress())
    worker.on('item_download_complete', details => this.#endings.onCompleted(details))
    worker.on('item_download_failed', details => this.#endings.onFailed(details))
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
    this.statuses.readItems(itemIds)
    this.downloadDataCache.updateAll(itemIds)
  }

  /** Without a connection they can't be played any more. */
  #forgetTracks(trackIds: readonly string[]): void {
    this.statuses.forgetTracks(trackIds)
    for (const id of trackIds) this.application?.objects.cached('track', id)?.updateAvailability()
  }

  async #onRemoved(items: readonly ObjectId[]): Promise<void> {
    const itemIds = items.map(({ objectId }) => objectId)
    this.statuses.forgetItems(itemIds)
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
    await this.#endings.settle()
    return this.#worker.hasWork()
  }

  async pauseDownloads(): Promise<void> {
    this.#setUserPause(true)
  }

  async resumeDownloads(): Promise<void> {
    this.#setUserPause(false)
  }

  #setUserPause(isPaused: boolean): void {
    this.preferences.downloadsPreferences.userPaused = isPaused
    this.#worker.tell('set_user_pause', isPaused)
    this.notifyListeners()
  }

  changeQuality(quality: DownloadQualityLevel): void {
    this.preferences.downloadsPreferences.downloadQuality = quality
    if (quality !== this.#quality) {
      logger.info(`set download quality to ${quality}`)
      this.#quality = quality
      this.#reportQuality()
    }
    this.#worker.tell('change_quality', quality)
  }

  updateThermalStatus(status: ThermalStatus): void {
    logger.info(`updating thermal status to ${status}`)
    this.#thermalStatus = status
    this.#worker.tell('update_thermal_status', status)
  }

  // — Requests —

  /** Says that a download begins, for while the user is still asked about it. False when the item has one already. */
  initializeDownload(item: DownloadableItem & ObjectId): boolean {
    const { objectId, objectType } = item
    const items = this.core.store.box(DownloadableEntity)
    if (items.query({ objectId }).findFirst()) return false
    const requestContext = 'manual'
    items.put(new DownloadableEntity({ objectId, objectType, requestContext, dbStatus: 'initializing' }))
    this.statuses.markItem(objectId, 'initializing', { overwrites: true })
    item.notifyDownloadStatus('initializing', 0, 0)
    unawaited(this.downloadDataCache.populateCache([item]), 'reading a download')
    this.notifyListeners()
    return true
  }

  /** Also goes on with paused downloads. On a full phone it waits for space: the user was asked about that. */
  async download({ objectId, objectType }: ObjectId): Promise<void> {
    const options = { resumePausedDownloads: true, waitsForSpace: true }
    await this.downloadWithObjectId({ objectId, objectType }, 'manual', options)
  }

  /** Fails when the phone is full, unless it may wait. */
  async downloadWithObjectId(
    item: ObjectId,
    requestContext: DownloadableRequestContextType,
    { overwriteExisting = false, resumePausedDownloads = false, waitsForSpace = false } = {},
  ): Promise<void> {
    if (this.state === 'outOfStorage' && !waitsForSpace)
      throw new OutOfStorageException('There is no space for downloads')
    if (requestContext === 'manual' && this.preferences.smartDownloadPreferences.enabled) {
      // They must not hold up what the user waits for.
      const removal = this.removePendingDownloadsOfType('cancel_pending_smart_download')
      unawaited(removal, 'removing smart downloads that have not begun')
    }
    this.statuses.markItem(item.objectId, 'initializing', { overwrites: overwriteExisting })
    this.#confirm(item.objectId, requestContext)
    if (resumePausedDownloads && this.#isPaused) await this.resumeDownloads()
    this.#worker.tell('download_item', { item, requestContext, overwriteExisting })
  }

  async downloadAll(albumIds: readonly string[], estimatedMegabytes: number): Promise<void> {
    await this.resumeDownloads()
    for (const albumId of albumIds) this.statuses.markItem(albumId, 'initializing')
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
    const item = changeRecord(this.core.store, DownloadableEntity, { objectId: itemId }, kept => {
      kept.requestContext = 'manual'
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

  /**
   * From now on it is downloaded, also when the application ends before the worker has heard of it. What the user asks
   * for doesn't go with the smart downloads, though they had chosen it first.
   */
  #confirm(objectId: string, requestContext: DownloadableRequestContextType): void {
    const { store } = this.core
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
    this.statuses.forgetItems([objectId])
    item.notifyDownloadStatus(undefined, 0, 0)
    if (this.count({ objectId }) === 0) return false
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
    const { mediaDirectory, store } = this.core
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
    this.statuses.clear()
    await this.progressNotifier.update()
    logger.fine('Completed removal of all downloaded items')
  }

  async #removeWhere(where: Where<DownloadableEntity>, reason?: DownloadableRemovalReason): Promise<void> {
    const itemIds = this.core.store.box(DownloadableEntity).query(where).values('objectId')
    if (itemIds.length > 0) await this.removeDownloadedItems(itemIds, reason)
  }

  // — Smart downloads —

  /** For what the server has dropped: it goes when something else has come. */
  queueSmartDownloadItemRemoval(itemId: string): Promise<void> {
    return this.#endings.removeInTurn(itemId)
  }

  /** The server doesn't seem to know that they are there. */
  async sendCompletedMutationsForExistingItems(items: readonly ObjectId[]): Promise<void> {
    const { selectedProfileId: profileId } = this.preferences.profilePreferences
    if (profileId === undefined || items.length === 0) return
    const objectIds = items.map(({ objectId }) => objectId)
    const sent = await this.run(storeCompletions.with({ objectIds, profileId, quality: this.#quality }))
    if (!sent?.length) return
    const what = 'Unsent download completion mutations are are being resent: '
    logger.info([`${sent.length} ${what}`, ...sent].join('\n'))
    await this.#sync()
  }

  // — Where they are —

  async refreshLocationName(): Promise<void> {
    const name = await this.storage.currentCardName()
    if (name !== undefined) this.preferences.downloadsPreferences.downloadLocationName = name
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
    const { taskRunner } = this.core
    return refreshDownloadedAlbums({ taskRunner, cacheCover: albumId => this.#cacheCover(albumId) })
  }

  async tendDownloadedCovers(): Promise<void> {
    await this.#covers?.tend()
  }

  async #cacheCover(albumId: string): Promise<void> {
    // The address of its picture is among what is known of it.
    await this.application?.objects.readObject('album', albumId, { fetchOnDemand: true })
    await this.#covers?.cacheCover(albumId)
  }

  // — In the background and back —

  notifyDidChangeAppLifecycleState(state: LifecycleState, isPlaying: boolean): void {
    if (state === 'resumed') unawaited(this.#onResumed(), 'downloading on the screen again')
    const { downloadsPreferences, smartDownloadPreferences } = this.preferences
    if (state !== 'paused' || isPlaying || downloadsPreferences.userPaused) return
    const { hasPendingDownloads } = this
    if (!hasPendingDownloads && !smartDownloadPreferences.enabled) return
    const scheduling = hasPendingDownloads
      ? BackgroundDownloadSupport.schedule()
      : BackgroundDownloadSupport.scheduleSmartDownloadsUpdate(this.smartDownloads.timeToUpdate)
    unawaited(scheduling, 'having downloads go on in the background')
    this.#imageFeed?.stop()
    this.#setBackgrounded(true)
  }

  async #onResumed(): Promise<void> {
    this.#imageFeed?.start()
    const { backgroundTaskManager, connectivityAppStart } = this.application ?? {}
    await BackgroundDownloadSupport.cancelAtResume(backgroundTaskManager, () =>
      connectivityAppStart?.endTasks(),
    )
    await delay(resumePause)
    if (this.isTornDown) return
    this.#setBackgrounded(false)
    this.#refreshProgress()
  }

  #setBackgrounded(isBackgrounded: boolean): void {
    this.#isBackgrounded = isBackgrounded
    this.downloadDataCache.notifyAppBackgrounded(isBackgrounded)
    this.#worker.tell('notify_app_backgrounded', isBackgrounded)
  }

  /** A task in the background may have downloaded and removed things. */
  async reload(): Promise<void> {
    await this.statuses.readAll()
    await this.populateDownloadDataCache()
    this.#itemChanges.notifyItemsChange(await this.browseDownloads())
    this.#imageFeed?.start()
    this.#refreshProgress()
  }

  // — Its end, and the next beginning —

  /** True once nothing new begins. */
  get isTornDown(): boolean {
    return this.#isTornDown || this.core.disposer.disposed
  }

  /** Notes down what is on the phone, so that the same user finds it again. False when nothing was noted. */
  async persistDownloadsForAppReset(): Promise<boolean> {
    const { account, cacheScope: serverId } = this.core.connectivity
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
    this.preferences.downloadsPreferences.shouldRefreshDownloadedAlbumsCache = true
    unawaited(this.refreshDownloadedAlbumsCache(), 'renewing the pages of downloaded albums')
    for (const request of unfinished) this.#worker.tell('download_item', request)
    unawaited(this.#sync(), 'telling the server of restored downloads')
    await this.reload()
    await this.#removeDeletedPlaylists()
    logger.info('Successfully restored persisted downloads')
  }

  /** The first synchronisation after a login doesn't tell of what was deleted before it. */
  async #removeDeletedPlaylists(): Promise<void> {
    const { store } = this.core
    const known = new Set(store.box(PlaylistData).query().values('playlistId'))
    const downloaded = store.box(DownloadableEntity).query({ objectType: 'playlist' }).values('objectId')
    const deleted = downloaded.filter(id => !known.has(id))
    if (deleted.length > 0) await this.removeDownloadedItems(deleted)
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
    this.#imageFeed?.stop()
    for (const timer of this.#timers) timer?.cancel()
    this.progressNotifier.dispose()
    this.#covers?.dispose()
    this.endLookup()
  }

  // — Helpers —

  get #persistence(): DownloadPersistenceService {
    return new DownloadPersistenceService(this.core.mediaDirectory, this.core.store)
  }

  async #sync(): Promise<void> {
    try {
      await this.core.sync({ cause: 'download' })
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
}

function report(type: string, properties: AnalyticsProperties): void {
  Analytics.report(new AnalyticsEvent(type, { properties }))
}
