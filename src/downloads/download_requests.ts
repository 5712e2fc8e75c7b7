/*
 * Takes the application's wishes about downloads, keeps them in the store and the preferences, and
 * passes the work to a DownloadWorker in messages. A request to download marks the status, stores
 * the record through #confirm and only then tells the worker. A removal instead asks the worker,
 * waits for its answer and then starts a sync with the server. Whether downloads rest, and why,
 * comes back from the worker in notifications, which the listeners hear of just as they hear of
 * progress.
 */
import { unawaited } from '#common/failures.ts'
import { differs, oneOf, type Where } from '#platform/object_store/conditions.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { ThermalStatus } from '#src/bits/remote_config.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { DownloadableItemChangeEventDispatcher } from '#src/events/download_event_dispatchers.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadableRemovalReason } from '#src/records/downloads/downloadable_removal_reason.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { changeRecord } from './change_record.ts'
import type { DownloadCore } from './download_core.ts'
import { type DownloadManagerState, pausedStates } from './download_manager_state.ts'
import { itemsWhere } from './download_queries.ts'
import { tellOfOverheating } from './overheating_notice.ts'
import type { PauseReason } from './pause_reason.ts'
import type { DownloadableItem } from './status/download_data_cache.ts'
import { DownloadLookup } from './status/download_lookup.ts'
import { DownloadProgressNotifier } from './status/download_progress_notifier.ts'
import { backgroundImageDirectory } from './storage/background_image_cache_manager.ts'
import { DownloadWorker } from './worker/download_worker.ts'
import { deleteUnknownFiles } from './worker/removal.ts'

/** Nothing can be downloaded: less is free than must be left. */
class OutOfStorageException extends Error {
  override name = 'OutOfStorageException'
}

const logger = Loggers.download

/** What the rest of the application asks of the downloads: to begin, to rest and to go. The worker does it. */
export abstract class DownloadRequests extends DownloadLookup {
  readonly progressNotifier: DownloadProgressNotifier
  protected readonly worker: DownloadWorker
  protected readonly itemChanges = new DownloadableItemChangeEventDispatcher()
  protected quality: DownloadQualityLevel
  /**
   * What the worker said last. Until it has spoken, this is the user's choice as the preferences
   * kept it.
   */
  #isPaused: boolean
  #pauseReason: PauseReason | undefined
  /**
   * This and the thermal status are kept here besides being sent to the worker, because the
   * function that gives the worker its settings reads them whenever it is called.
   */
  #isBackgrounded = false
  #thermalStatus: ThermalStatus = 'none'

  constructor(core: DownloadCore) {
    super(core)
    const { mediaDirectory, store } = core
    const { downloadsPreferences } = this.preferences
    this.#isPaused = downloadsPreferences.userPaused
    this.quality = downloadsPreferences.downloadQuality
    this.progressNotifier = new DownloadProgressNotifier(store)
    // Undefined when there is no application. Promise.all takes that as already settled, so the
    // worker then waits only for the first reading of the free space.
    const rootStarted = this.application?.connectivityAppStart.waitForRoot()
    // The settings are passed as a function, so they hold what is current when it is called, such
    // as a quality changed since construction. Free space that isn't known is given as 0.
    this.worker = new DownloadWorker(
      Promise.all([rootStarted, this.freeDiskSpaceNotifier.firstRead]),
      () => ({
        storeDir: store.directory,
        mediaDir: mediaDirectory,
        imageCacheDir: backgroundImageDirectory(),
        quality: this.quality,
        isBackgroundExecution: this.application === undefined,
        freeDiskSpace: this.freeDiskSpaceNotifier.value ?? 0,
        isAppBackgrounded: this.#isBackgrounded,
        thermalStatus: this.#thermalStatus,
      }),
    )
    // Apart from the starting value, this is the only place where the pause state is set. Both
    // fields change before the listeners are told, so state never joins a new pause with an old
    // reason.
    this.worker.on('pause_state_notification', ({ isPaused, reason }) => {
      this.#isPaused = isPaused
      this.#pauseReason = reason
      if (isPaused && reason === 'overheating')
        unawaited(tellOfOverheating(), 'telling that the phone is too hot')
      this.notifyListeners()
    })
    this.progressNotifier.addListener(() => this.notifyListeners())
    this.freeDiskSpaceNotifier.addListener(() => {
      const { value } = this.freeDiskSpaceNotifier
      // Undefined means that there is no reading and isn't passed on. A reading of 0 is.
      if (value !== undefined) this.worker.tell('free_disk_space', value)
    })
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
    // A pause hides whether anything is still being transferred. Without a reason it counts as
    // 'userPaused', which pausedStates doesn't list, and so gives 'paused'; 'lowStorage' gives
    // 'outOfStorage'.
    if (this.#isPaused) return pausedStates[this.#pauseReason ?? 'userPaused'] ?? 'paused'
    return this.progressNotifier.isDownloading ? 'active' : 'operational'
  }

  async pauseDownloads(): Promise<void> {
    this.#setUserPause(true)
  }

  async resumeDownloads(): Promise<void> {
    this.#setUserPause(false)
  }

  /**
   * Keeps the choice for the next start and tells the worker. #isPaused is left alone, since there
   * are other reasons to rest than the user's: it changes when the worker's notification arrives.
   * The promises of pauseDownloads and resumeDownloads don't wait for that.
   */
  #setUserPause(isPaused: boolean): void {
    this.preferences.downloadsPreferences.userPaused = isPaused
    this.worker.tell('set_user_pause', isPaused)
    this.notifyListeners()
  }

  changeQuality(quality: DownloadQualityLevel): void {
    this.preferences.downloadsPreferences.downloadQuality = quality
    if (quality !== this.quality) {
      logger.info(`set download quality to ${quality}`)
      // Must come before reportQuality, which reads the field. An unchanged quality is neither
      // logged nor reported, but the worker is told of it all the same.
      this.quality = quality
      this.reportQuality()
    }
    this.worker.tell('change_quality', quality)
  }

  updateThermalStatus(status: ThermalStatus): void {
    logger.info(`updating thermal status to ${status}`)
    this.#thermalStatus = status
    this.worker.tell('update_thermal_status', status)
  }

  /** Has the preferences followed that came back with the downloads. */
  protected takeRestoredSettings(): void {
    const { downloadQuality, userPaused } = this.preferences.downloadsPreferences
    this.changeQuality(downloadQuality)
    this.#setUserPause(userPaused)
  }

  protected setBackgrounded(isBackgrounded: boolean): void {
    this.#isBackgrounded = isBackgrounded
    this.downloadDataCache.notifyAppBackgrounded(isBackgrounded)
    this.worker.tell('notify_app_backgrounded', isBackgrounded)
  }

  protected reportQuality(): void {
    report('tarnmobile.settings.download_quality', { quality: this.quality })
  }

  // — Requests —

  /** Says that a download begins, for while the user is still asked about it. False when the item has one already. */
  initializeDownload(item: DownloadableItem & ObjectId): boolean {
    const { objectId, objectType } = item
    const items = this.core.store.box(DownloadableEntity)
    // Any record counts, a failed one too, and then nothing is changed.
    if (items.query({ objectId }).findFirst()) return false
    const requestContext = 'manual'
    // 'initializing' is provisional. If the user agrees, #confirm turns it into 'pending';
    // cancelDownload finds the stored record and has it removed.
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
    // Comes before anything is marked or stored, so a refused request leaves nothing behind. It
    // goes by the worker's reason for pausing, not by a reading of the free space.
    if (this.state === 'outOfStorage' && !waitsForSpace)
      throw new OutOfStorageException('There is no space for downloads')
    if (requestContext === 'manual' && this.preferences.smartDownloadPreferences.enabled) {
      // They must not hold up what the user waits for.
      const removal = this.removePendingDownloadsOfType('cancel_pending_smart_download')
      // Not waited for, so #confirm below runs before the removal looks for its items. One that
      // smart downloads had chosen and the user now wants is manual by then, and the query for
      // smart items passes it over.
      unawaited(removal, 'removing smart downloads that have not begun')
    }
    this.statuses.markItem(item.objectId, 'initializing', { overwrites: overwriteExisting })
    this.#confirm([item], requestContext)
    // The pause may have another reason, such as overheating. This withdraws only the user's own.
    if (resumePausedDownloads && this.#isPaused) await this.resumeDownloads()
    this.worker.tell('download_item', { item, requestContext, overwriteExisting })
  }

  /**
   * Withdraws the user's pause first, whether or not there is one. The albums are stored in one
   * transaction and sent as one message. The estimate serves only the analytics.
   */
  async downloadAll(albumIds: readonly string[], estimatedMegabytes: number): Promise<void> {
    await this.resumeDownloads()
    for (const albumId of albumIds) this.statuses.markItem(albumId, 'initializing')
    this.#confirm(
      albumIds.map(objectId => ({ objectId, objectType: 'album' })),
      'manual',
    )
    this.worker.tell('download_all', albumIds)
    report('tarnmobile.download_all', {
      analytics_event_version: '1.0.0',
      item_count: albumIds.length,
      estimated_size_mib: estimatedMegabytes,
      quality: this.quality,
    })
  }

  /** Those that the user has asked for. On a full phone they wait for space. */
  async retryFailedDownloads(): Promise<void> {
    // #confirm leaves a record in 'failed' as it is, so starting again rests on overwriteExisting,
    // which the worker gets with the message. Since these may wait for space, a full phone doesn't
    // end the loop with an exception.
    const options = { overwriteExisting: true, waitsForSpace: true }
    for (const item of await this.failedDownloads()) await this.downloadWithObjectId(item, 'manual', options)
  }

  /** Smart downloads don't decide about it any more. */
  async setRequestContextType(itemId: string): Promise<void> {
    const item = changeRecord(this.core.store, DownloadableEntity, { objectId: itemId }, kept => {
      kept.requestContext = 'manual'
    })
    // Without a record there is nothing to pass on or report. For a finished item only the message
    // to the worker is left out: the change of context is still announced.
    if (!item) return
    this.downloadDataCache.update(itemId)
    const { objectId, objectType } = item
    if (item.dbStatus !== 'completed') {
      // It isn't to go with the smart downloads that are cancelled.
      const request = { item: { objectId, objectType }, requestContext: 'manual', overwriteExisting: false }
      this.worker.tell('download_item', request)
    }
    this.itemChanges.notifyItemChange({ objectId, objectType })
    report('tarnmobile.smart_downloads.item_saved', {
      analytics_event_version: '1.0.0',
      item_type: objectType,
      item_id: objectId,
    })
  }

  /**
   * From now on they are downloaded, also when the application ends before the worker has heard of it. What the user
   * asks for doesn't go with the smart downloads, though they had chosen it first.
   */
  #confirm(wanted: readonly ObjectId[], requestContext: DownloadableRequestContextType): void {
    const { store } = this.core
    // Looking up and writing share one write transaction, so no other writer can add a record for
    // the same id in between.
    const changed = store.runInTransaction('write', () => {
      const items = store.box(DownloadableEntity)
      // Works in one direction only: a smart request never takes an item away from the user.
      const isTakenOver = (item: DownloadableEntity) =>
        requestContext === 'manual' && item.requestContext === 'smart'
      const known = items.query({ objectId: oneOf(wanted.map(({ objectId }) => objectId)) }).find()
      const knownIds = new Set(known.map(({ objectId }) => objectId))
      const added = wanted
        .filter(({ objectId }) => !knownIds.has(objectId))
        .map(
          ({ objectId, objectType }) =>
            new DownloadableEntity({ objectId, objectType, requestContext, dbStatus: 'pending' }),
        )
      // For a manual request, a smart item 'inProgress' becomes manual and stays in progress, a
      // manual one 'initializing' becomes 'pending', and a smart one 'initializing' gets both
      // changes. A manual item that is 'completed' isn't written at all.
      const confirmed = known.filter(item => isTakenOver(item) || item.dbStatus === 'initializing')
      for (const item of confirmed) {
        if (isTakenOver(item)) item.requestContext = requestContext
        if (item.dbStatus === 'initializing') item.status = 'pending'
      }
      items.putMany([...confirmed, ...added])
      return [...confirmed, ...added].map(({ objectId, objectType }) => ({ objectId, objectType }))
    })
    // Done once the transaction has ended, and only for records that were changed or added.
    this.downloadDataCache.updateAll(changed.map(({ objectId }) => objectId))
    unawaited(this.downloadDataCache.ensureItemsCachedByObjectId(changed), 'reading a download')
  }

  // — Removals —

  /** False when there was none. */
  async cancelDownload(item: DownloadableItem): Promise<boolean> {
    const { objectId } = item
    // The status is cleared before anything else, even without a record, so that the display falls
    // back at once. True means that the removal has been started, not that it has ended.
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
    // Waited for, so that the sync comes after the removal. The sync itself isn't, and it logs its
    // failures instead of throwing them: a caller learns only of a failed removal.
    await this.worker.ask('remove_downloaded_items', { itemIds, removalReason })
    unawaited(this.sync(), 'telling the server of removed downloads')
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
    // Cancelling comes before the query. The other way round, an item could begin after it had
    // been chosen as not begun, and be removed while in progress.
    await this.worker.ask('cancel_all', 'smart')
    await this.#removeWhere(itemsWhere.notBegunSmart, reason)
  }

  /**
   * The condition names no status, so finished items go too.
   */
  async removeAllDownloadsWithType(requestContext: DownloadableRequestContextType): Promise<void> {
    await this.worker.ask('cancel_all', requestContext)
    await this.#removeWhere({ requestContext }, 'storage_budget_reduction')
  }

  async removeAllDownloadedItems(): Promise<void> {
    const { mediaDirectory, store } = this.core
    logger.fine('Cancelling ongoing downloads:')
    await this.worker.ask('cancel_all')
    logger.fine('Removing all downloaded items:')
    // An empty condition matches every item.
    await this.#removeWhere({})
    logger.fine('Removing disowned tracks')
    // Removing the items may leave tracks that never finished. The same query lists them for the
    // log and then removes them.
    const disowned = store.box(TrackDownloadEntity).query({ dbStatus: differs('completed') })
    for (const trackId of disowned.values('trackId')) logger.fine(`> ${trackId}`)
    disowned.remove()
    // Has to follow the removal of the records, since the store is what the files are compared
    // with.
    await deleteUnknownFiles(mediaDirectory, store)
    logger.fine('Purging downloaded cache')
    this.statuses.clear()
    await this.progressNotifier.update()
    logger.fine('Completed removal of all downloaded items')
  }

  /**
   * The ids are read once, so items that come to match later stay. Without a match, neither the
   * worker nor the server is bothered. An undefined reason becomes 'manual' through the default of
   * removeDownloadedItems.
   */
  async #removeWhere(where: Where<DownloadableEntity>, reason?: DownloadableRemovalReason): Promise<void> {
    const itemIds = this.core.store.box(DownloadableEntity).query(where).values('objectId')
    if (itemIds.length > 0) await this.removeDownloadedItems(itemIds, reason)
  }

  protected async sync(): Promise<void> {
    try {
      await this.core.sync({ cause: 'download' })
    } catch (error) {
      logger.severe(`Download sync failed: ${error}`, error, stackOf(error))
    }
  }
}

function report(type: string, properties: AnalyticsProperties): void {
  Analytics.report(new AnalyticsEvent(type, { properties }))
}
