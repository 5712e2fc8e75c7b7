import { ValueNotifier } from '#common/change_notifier.ts'
import { clock, delay, type Timer, withTimeout } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { phone } from '#platform/phone.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { DownloadQueueChangeEventDispatcher } from '#src/events/download_event_dispatchers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { BackgroundDownloadSupport } from './background_download_support.ts'
import type { DownloadCore } from './download_core.ts'
import { type DownloadQueueItems, initialDownloadFlowState } from './download_flow_state.ts'
import type { DownloadManagerState } from './download_manager_state.ts'
import { downloadsOfDeletedPlaylists, storeCompletions } from './download_queries.ts'
import { DownloadRequests } from './download_requests.ts'
import { SmartDownloadController } from './smart/smart_download_controller.ts'
import { BackgroundImageFeed } from './storage/background_image_cache_manager.ts'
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

const progressPause = 5000
/** After a time in the background, the screen comes first. */
const resumePause = 1000
/** Nobody who logs out waits longer for a worker. */
const longestRemovalAtEnd = 10_000

const logger = Loggers.download

/** Keeps albums and playlists on the phone. Its listeners hear of pauses, of progress, and of what comes and goes. */
export class DownloadManager extends DownloadRequests {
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

  readonly #covers: DownloadedCovers | undefined
  readonly #imageFeed: BackgroundImageFeed | undefined
  readonly #endings = new DownloadEndings({
    store: this.core.store,
    downloads: this,
    itemChanges: this.itemChanges,
    sync: () => this.sync(),
  })
  readonly #queueChanges = new DownloadQueueChangeEventDispatcher()
  readonly #timers: (Timer | undefined)[] = []
  #isTornDown = false
  /** While the application isn't on the screen, unless it plays. */
  #isLeftToScheduler = false
  /** Resolves when no task in the background is in the application's way. */
  #takingOver: Promise<void> = Promise.resolve()

  constructor(core: DownloadCore) {
    super(core)
    const { connectivity, store } = core
    this.#covers = this.application && new DownloadedCovers({ connectivity, store })
    this.#imageFeed = this.#covers && new BackgroundImageFeed(this.#covers.artwork, store)
    this.smartDownloads = new SmartDownloadController(core, this)
    this.#followWorker()
    this.addListener(this.#followState)
  }

  // — Its beginning —

  /** Resolves before the worker is there: that waits for the connectivity. */
  async init(): Promise<void> {
    const { disposer, mediaDirectory, store } = this.core
    const { browseSettings, downloadsPreferences } = this.preferences
    await this.worker.init()
    unawaited(this.statuses.readAll(), 'reading how the downloads stand')
    unawaited(this.progressNotifier.update(), 'reading the progress of downloads')
    this.#timers.push(clock.every(progressPause, () => this.#refreshProgress()))
    const reloadPreferences = () => this.worker.tell('reload_preferences')
    disposer.listen(downloadsPreferences, reloadPreferences)
    disposer.listen(browseSettings, reloadPreferences)
    disposer.busHandler('core.profile.changed', reloadPreferences)
    disposer.busHandler('sync.success', () => this.#endings.onSynchronised())
    new DownloadedPlaylists({
      store,
      mediaDirectory,
      disposer,
      request: request => this.worker.tell('download_item', request),
      removeItem: itemId => this.removeDownloadedItem(itemId),
      cancelTransfers: trackIds => this.worker.ask('cancel_download_of_tracks', trackIds),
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
    unawaited(this.#persistence.clearLeftovers(), 'clearing the note of a logout that was cut off')
    if (!downloadsPreferences.downloadQualityHasBeenReported) {
      this.reportQuality()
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
    const worker = this.worker
    worker.on('mark_item_with_download_status', ({ objectId, overwrite, status }) =>
      this.statuses.markItem(objectId, status, { overwrites: overwrite }),
    )
    worker.on('mark_tracks_as_downloaded', trackIds => this.statuses.readTracks(trackIds))
    worker.on('download_analytics', properties => {
      const tracks = this.core.store.box(TrackDownloadEntity).query({ dbStatus: 'completed' })
      const counted = { ...properties, downloads_track_count: tracks.count() }
      Analytics.report(new AnalyticsEvent('tarnmobile.download', { properties: counted }))
    })
    worker.on('analytics_event', ({ type, properties }) =>
      Analytics.report(new AnalyticsEvent(type, { properties })),
    )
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
    this.#covers
      ?.removeCoversOfRemovedAlbums(items)
      .catch(error => logger.warning(`the covers of the removed albums were not removed: ${error}`))
    if (items.length === 0 || this.isTornDown) return
    this.#refreshProgress()
    this.itemChanges.notifyItemsChange(items)
    this.notifyListeners()
  }

  /** False also when the worker doesn't answer. */
  async hasDownloadWork(): Promise<boolean> {
    if (await this.worker.hasWork()) return true
    // The server is still to hear of the last download, and may choose more.
    await this.#endings.settle()
    return this.worker.hasWork()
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
    const sent = await this.run(storeCompletions.with({ objectIds, profileId, quality: this.quality }))
    if (!sent?.length) return
    const what = 'Unsent download completion mutations are are being resent: '
    logger.info([`${sent.length} ${what}`, ...sent].join('\n'))
    await this.sync()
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
    return this.worker.hold()
  }

  releaseDownloadsAfterMove(): Promise<void> {
    return this.worker.release()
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
    if (state === 'resumed') {
      this.#isLeftToScheduler = false
      unawaited(this.#onResumed(), 'downloading on the screen again')
    }
    const { downloadsPreferences, smartDownloadPreferences } = this.preferences
    if (state !== 'paused' || isPlaying || downloadsPreferences.userPaused) return
    if (!this.hasPendingDownloads && !smartDownloadPreferences.enabled) return
    this.#isLeftToScheduler = true
    unawaited(this.#leaveToScheduler(), 'having downloads go on in the background')
    this.#imageFeed?.stop()
    this.setBackgrounded(true)
  }

  async #leaveToScheduler(): Promise<void> {
    // After a glance at the phone, the next task would be called off together with the last one.
    await this.#takingOver
    if (!this.#isLeftToScheduler) return
    // Smart downloads that were never asked for are due at once.
    const remaining = this.hasPendingDownloads ? 0 : (this.smartDownloads.timeToUpdate ?? 0)
    await BackgroundDownloadSupport.schedule(Math.ceil(remaining / 1000))
  }

  async #onResumed(): Promise<void> {
    this.#imageFeed?.start()
    const { backgroundTaskManager, connectivityAppStart } = this.application ?? {}
    const takingOver = BackgroundDownloadSupport.cancelAtResume(backgroundTaskManager, () =>
      connectivityAppStart?.endTasks(),
    )
    this.#takingOver = takingOver.catch(() => {})
    await takingOver
    await delay(resumePause)
    if (this.isTornDown || this.#isLeftToScheduler) return
    this.setBackgrounded(false)
    this.#refreshProgress()
  }

  /** A task in the background may have downloaded and removed things. */
  async reload(): Promise<void> {
    await this.statuses.readAll()
    await this.populateDownloadDataCache()
    this.itemChanges.notifyItemsChange(await this.browseDownloads())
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
    this.takeRestoredSettings()
    if (!unfinished) return
    this.preferences.downloadsPreferences.shouldRefreshDownloadedAlbumsCache = true
    unawaited(this.refreshDownloadedAlbumsCache(), 'renewing the pages of downloaded albums')
    for (const request of unfinished) this.worker.tell('download_item', request)
    unawaited(this.sync(), 'telling the server of restored downloads')
    await this.reload()
    await this.#removeDeletedPlaylists()
    logger.info('Successfully restored persisted downloads')
  }

  /** The first synchronisation after a login doesn't tell of what was deleted before it. */
  async #removeDeletedPlaylists(): Promise<void> {
    const deleted = downloadsOfDeletedPlaylists(this.core.store)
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
    this.worker.tell('prepare_for_closing')
    this.dispose()
    await this.worker.destroy()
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

  readonly #followState = (): void => {
    this.stateNotifier.value = this.state
  }

  #refreshProgress(): void {
    if (!this.isTornDown) unawaited(this.progressNotifier.update(), 'reading the progress of downloads')
  }
}
