/*
 * Takes each download request through a chain of queues: a record of the item is written, its
 * tracks are fetched one item at a time, and then its page and cover are cached. The record's
 * status in the store and two lists in the preferences outlive the worker, and the constructor of
 * the next one fills the queues from them. A pause manager holds back all queues but the one that
 * writes records. Cancelling, moving the media and removing items all rely on promises that
 * resolve once nothing is written any more. News goes out as reports, and a timer sends the
 * overall state whenever it has changed.
 */
import type { Subscription } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { Throttling } from '#common/throttling.ts'
import { utcNow } from '#common/utc_time.ts'
import { allOf, differs, includes, oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { ThermalStatus } from '#src/bits/remote_config.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { levels } from '#src/logging/logger.ts'
import type { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import {
  DownloadStatus,
  enqueuedTransitionValue,
  isConversionStatus,
} from '#src/records/downloads/download_status.ts'
import { AlbumMetadata } from '#src/records/metadata.ts'
import { type ObjectId, objectIdText } from '#src/records/object_id.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'
import type { LongRunningIsolate } from '#src/threads/long_running_isolate.ts'
import { changeRecord } from '../change_record.ts'
import {
  type DownloadFlowState,
  hasActiveDownloads,
  initialDownloadFlowState,
} from '../download_flow_state.ts'
import { BackgroundImageCacheManager } from '../storage/background_image_cache_manager.ts'
import { DownloadFlowPauseManager, type PauseFacts } from './download_flow_pause_manager.ts'
import { DownloadFlowQueue } from './download_flow_queue.ts'
import type { SendReport } from './download_worker_messages.ts'
import { missingTracks } from './finished_tracks.ts'
import {
  type DownloadFlow,
  type ItemDownloadResult,
  ItemDownloadStage,
  unlessAborted,
} from './item_download_stage.ts'
import { knownPlaylistTracks } from './playlist_tracks.ts'
import { reopenLostTracks } from './removal.ts'

export interface DownloadFlowOptions {
  readonly reader: IsolateConnectivityReader
  readonly store: Store
  readonly preferences: PreferencesManager
  readonly mediaDir: string
  readonly imageCacheDir: string
  /**
   * Just the value to begin with. The controller copies it into a field of its own that can be
   * changed later.
   */
  readonly quality: DownloadQualityLevel
  /**
   * Decides who caches a cover: in the background the worker does it itself, otherwise it asks the
   * main thread.
   */
  readonly isBackgroundExecution: boolean
  readonly initialPauseFacts: Partial<PauseFacts>
  readonly outOfStorageThresholdBytes: number
  readonly maxAcceptableThermalState: ThermalStatus
  readonly send: SendReport
  /** Has the main thread keep an album's cover, and waits for it. */
  cacheAlbumImage(albumId: string): Promise<unknown>
  readonly log: LongRunningIsolate['log']
  /** Each piece of work goes through it. */
  runTask<T>(task: () => Promise<T>): Promise<T>
}

/**
 * Compares id and type, whereas cancelling and removing go by the id alone.
 */
const isSame = (one: ObjectId, other: ObjectId) =>
  one.objectId === other.objectId && one.objectType === other.objectType

/** Sees each request through: a record of the item, its tracks, and then its page and its cover for when offline. */
export class DownloadFlowController implements DownloadFlow {
  readonly #options: DownloadFlowOptions
  readonly #entityQueue: DownloadFlowQueue
  readonly #imageQueue: DownloadFlowQueue
  readonly #detailsPageQueue: DownloadFlowQueue
  readonly #downloadQueue: DownloadFlowQueue<ItemDownloadResult>
  readonly #pauses: DownloadFlowPauseManager
  readonly #connection: Subscription
  readonly #stage: ItemDownloadStage
  readonly #stateTimer: Timer
  readonly #queueItemsThrottle = new Throttling()
  /**
   * What was reported last. As the timer runs once a second, it can lag behind the queues by about
   * that much.
   */
  #lastState = initialDownloadFlowState
  /**
   * Set by the first search for lost files, which makes it one search for each worker, however
   * often the connection returns.
   */
  #hasLookedForLost = false
  /**
   * Setting it starts nothing by itself. A finished item comes in the new quality when it is
   * requested again.
   */
  quality: DownloadQualityLevel

  constructor(options: DownloadFlowOptions) {
    this.#options = options
    this.quality = options.quality
    // The stage is given this object while the queues and the pause manager are still undefined.
    // The options are set by now, so getters such as the store's already work.
    this.#stage = new ItemDownloadStage(this)
    const { log, runTask } = options
    /** What all stages say of their failures. */
    const told = (what: string) => ({
      runTask,
      onRetry: ({ item }: DownloadItemRequest, error: unknown, count: number) =>
        log(`Failed to ${what}. ${objectIdText(item)} error: ${error}, failureCount: ${count}. retrying...`, {
          level: levels.warning,
        }),
      onFailed: ({ item }: DownloadItemRequest, error: unknown, count: number) =>
        log(
          `Failed permanently to ${what}. ${objectIdText(item)} last error: ${error}, failureCount: ${count}`,
          { level: levels.severe },
        ),
    })
    this.#entityQueue = new DownloadFlowQueue({
      ...told('create download entity'),
      parallelism: 100,
      // The work itself is synchronous. The async wrapper turns an exception into a rejected
      // promise, as with the other stages.
      work: async request => this.#createDownloadEntity(request),
      onSuccess: request => {
        this.#logSuccess('created download entity for', request)
        // What smart downloads had asked for is the user's wish now, and needs no second turn.
        if (request.requestContext !== 'smart')
          this.#downloadQueue.dropWaiting(
            ({ item, requestContext }) => requestContext === 'smart' && isSame(item, request.item),
          )
        // A request comes here after its record has been written, so the later changes of status
        // have something to change.
        this.#downloadQueue.add(request)
        this.#reportQueueState()
        this.reportQueueItems()
      },
    })
    this.#detailsPageQueue = new DownloadFlowQueue({
      ...told('cache details page'),
      parallelism: 1,
      maxRetries: 10,
      // Caching takes no signal of its own, so the wrapper gets it instead.
      work: ({ item }, signal) => unlessAborted(this.#cacheDetailsPage(item), signal),
      onSuccess: request => {
        this.#logSuccess('cached details page for', request)
        // Done on success alone: a request that has failed for good stays on the stored list, and
        // the next worker takes it up again.
        this.#forgetPending('itemsPendingDetailsPageCache', request)
      },
    })
    this.#imageQueue = new DownloadFlowQueue({
      ...told('cache image'),
      parallelism: 1,
      maxRetries: 100,
      work: ({ item }, signal) => unlessAborted(this.#cacheImage(item), signal),
      onSuccess: request => {
        this.#logSuccess('cached image for', request)
        this.#forgetPending('itemsPendingImageCache', request)
      },
    })
    // A retry or failure of a download must also reach the item's record, so the shared callbacks
    // are called from within longer ones here and not spread into the options.
    const downloading = told('download item')
    this.#downloadQueue = new DownloadFlowQueue<ItemDownloadResult>({
      runTask,
      parallelism: 1,
      work: (request, signal) => this.#stage.download(request, signal),
      onSuccess: (request, result) => this.#handleDownloaded(request, result),
      onRetry: (request, error, count) => {
        downloading.onRetry(request, error, count)
        this.#putBack(request)
      },
      // A pause or cancellation in the middle of a turn would otherwise leave the record in
      // progress with nobody working on it.
      onCancel: request => this.#putBack(request),
      onFailed: (request, error, count) => {
        downloading.onFailed(request, error, count)
        this.#handleFailed(request)
      },
    })
    // Made after the queues, since their list is read here, and before anything is enqueued, since
    // a first request already asks whether the flow is paused.
    this.#pauses = new DownloadFlowPauseManager({
      initial: options.initialPauseFacts,
      reader: options.reader,
      // What is asked for is noted down at any time: the next worker has to know of it.
      queues: this.#queues.filter(queue => queue !== this.#entityQueue),
      lowStorageThreshold: options.outOfStorageThresholdBytes,
      maxAcceptableThermalState: options.maxAcceptableThermalState,
      send: options.send,
      log,
    })
    // May run many times. The method itself sees to it that the files are compared once.
    this.#connection = options.reader.statusChanges.subscribe(status => {
      if (status === 'available') void this.#fetchLostTracks()
    })
    this.#stateTimer = clock.every(1000, () => this.#reportFlowState())
    // Needs everything above it: adding a request to an idle flow reports the state of all queues
    // at once.
    this.#enqueuePending()
    // The subscription hears of later changes, and this line covers a connection that is there
    // already.
    if (options.reader.status === 'available') void this.#fetchLostTracks()
  }

  /**
   * The narrowed type lets queues with different results stand in one list.
   */
  get #queues(): readonly Pick<
    DownloadFlowQueue,
    'waiting' | 'inProgress' | 'requests' | 'cancelAll' | 'pause' | 'resume' | 'dispose' | 'has'
  >[] {
    // The order matters for cancelAll, which goes through the list one by one: a request that
    // moves on from its record to the download queue meanwhile is still met there, at the end.
    return [this.#entityQueue, this.#imageQueue, this.#detailsPageQueue, this.#downloadQueue]
  }

  get store(): Store {
    return this.#options.store
  }
  get reader(): IsolateConnectivityReader {
    return this.#options.reader
  }
  get mediaDir(): string {
    return this.#options.mediaDir
  }
  get send(): SendReport {
    return this.#options.send
  }
  get log(): LongRunningIsolate['log'] {
    return this.#options.log
  }
  get browseSettings() {
    return { ...this.#options.preferences.browseSettings.toJSON() }
  }
  /**
   * Leaves out the item in progress: it tells whether a request other than a smart one is waiting
   * for its turn.
   */
  get hasManualRequests(): boolean {
    return this.#downloadQueue.waiting.some(({ requestContext }) => requestContext !== 'smart')
  }

  /** Pages and covers don't count. */
  get hasDownloadWork(): boolean {
    return this.#entityQueue.hasWork || this.#downloadQueue.hasWork
  }

  /**
   * Adds a request unless one that covers it still waits. With a manual request for an album
   * waiting, a smart one for it is dropped, but the other way round the manual one is added.
   */
  downloadItem(request: DownloadItemRequest): void {
    const wasIdle = !hasActiveDownloads(this.#lastState)
    const { inProgress, waiting: first } = this.#entityQueue
    // A record in progress counts, because its request has yet to reach the download queue. A
    // download in progress doesn't, so asking again during it gives the item another turn.
    const waiting = [...first, ...inProgress, ...this.#downloadQueue.waiting]
    // What smart downloads have asked for may be dropped again, and the user's wish with it.
    const isCovered = waiting.some(
      ({ item, requestContext }) =>
        isSame(item, request.item) && (requestContext !== 'smart' || request.requestContext === 'smart'),
    )
    // Overwriting passes by the check, so a caller that uses it has to keep duplicates out by
    // itself.
    if (request.overwriteExisting || !isCovered) this.#entityQueue.add(request)
    // A busy flow leaves the report to the timer. When the flow was idle, the start is reported at
    // once instead of up to a second later.
    if (!wasIdle) return
    this.#reportFlowState()
    this.send('download_progress')
  }

  /**
   * Stops transfers but leaves the requests in their queues, so an item that is to go for good
   * must be cancelled there first. Without ids, all transfers are meant.
   */
  cancelDownloadOfTracks(trackIds?: readonly string[]): Promise<void> {
    return this.#stage.cancelTransfers(trackIds)
  }

  /**
   * Drops everything, or what is asked for in one context and isn't on the phone in another quality: that stays, and would
   * wait for ever. Resolves when nothing is written for it any more.
   */
  async cancelAll(context?: string): Promise<void> {
    const inConversion = { dbStatus: oneOf(DownloadStatus.options.filter(isConversionStatus)) }
    // Read before anything is cancelled, since cancelling changes the statuses that this query
    // goes by.
    const converted = new Set(this.#items.query(inConversion).values('objectId'))
    // With the context 'smart', a smart request for an album that waits for conversion stays, a
    // smart one for a new album goes, and a manual one stays. Without a context everything goes.
    const isDropped = ({ item, requestContext }: DownloadItemRequest) =>
      context === undefined || (requestContext === context && !converted.has(item.objectId))
    // With nothing to drop, the flow isn't paused and nothing is reported.
    if (context !== undefined && !this.#queues.some(queue => queue.has(isDropped))) return
    // Gathered first, because the cancelled queues no longer hold these requests and their ids are
    // needed for the records.
    const dropped = this.#queues.flatMap(queue => queue.requests.filter(isDropped))
    // Keeps the paused queues from beginning the next item while they are emptied one after the
    // other.
    this.#pauses.set({ isCancelling: true })
    try {
      for (const queue of this.#queues) await queue.cancelAll(isDropped)
      this.#noteStopped(dropped.map(({ item }) => item.objectId))
    } finally {
      // Also after an error, or the flow would remain paused for this reason.
      this.#pauses.set({ isCancelling: false })
    }
    this.send('download_progress')
  }

  /** Also those that were in progress only because another item has brought tracks that they share. */
  #noteStopped(objectIds: readonly string[]): void {
    // Completed, failed and pending records are left out, so they keep their status.
    const running = { objectId: oneOf(objectIds), dbStatus: oneOf(['inProgress', 'conversionInProgress']) }
    const stopped = this.store.runInTransaction('write', () => {
      const items = this.#items.query(running).find()
      for (const item of items) item.status = enqueuedTransitionValue(item.status)
      this.#items.putMany(items)
      // The ids leave the transaction as its result, so the report goes out when the write is done
      // and readers find the new status.
      return items.map(({ objectId }) => objectId)
    })
    if (stopped.length > 0) this.send('cache_update_request', stopped)
  }

  /** Nobody wants these items any more. Resolves when nothing is written for them. */
  async cancelItems(itemIds: readonly string[]): Promise<void> {
    const ids = new Set(itemIds)
    // Goes by id through all four queues, so pages and covers of the items are given up as well.
    // Unlike cancelAll it sets no pause.
    for (const queue of this.#queues) await queue.cancelAll(({ item }) => ids.has(item.objectId))
  }

  /** For items that had tracks in common with something that has gone: it may have been what fetched them. */
  fetchMissingTracks(itemIds: readonly string[]): void {
    // Needed because #enqueue forces its requests in. Without this check, an item that already
    // waits or downloads would be queued a second time.
    const isAskedFor = ({ objectId }: DownloadableEntity) =>
      [this.#entityQueue, this.#downloadQueue].some(queue =>
        queue.has(({ item }) => item.objectId === objectId),
      )
    const items = this.#items.query({ objectId: oneOf(itemIds) }).find()
    // Items that are initializing still depend on the user's answer, and failed ones begin again
    // when they are requested.
    const left = items.filter(
      item => !['initializing', 'failed'].includes(item.dbStatus) && !isAskedFor(item),
    )
    // If album two is given up while it fetches b, album one, which shares b, is queued here only
    // if b is really missing.
    this.#enqueue(left.filter(item => missingTracks(item, this.store).length > 0))
  }

  /** Only once the server is there: an album that waits for a track isn't listed among the downloaded ones. */
  async #fetchLostTracks(): Promise<void> {
    // While the media are being moved, files are missing for a good reason. The flag stays unset
    // then, so a later return of the connection can still start the search.
    if (this.#hasLookedForLost || this.#pauses.facts.isMovingMedia) return
    // Set before the first await, so that a second change to available during the search doesn't
    // begin another one.
    this.#hasLookedForLost = true
    try {
      const lost = await reopenLostTracks(this.mediaDir, this.store)
      if (lost.length === 0) return
      this.log(`${lost.length} downloaded tracks have lost their files`, { level: levels.warning })
      this.send(
        'mark_tracks_as_downloaded',
        lost.map(({ trackId }) => trackId),
      )
      // An album that has lost two tracks is named by both, and the set keeps it from being
      // enqueued twice.
      this.fetchMissingTracks([...new Set(lost.flatMap(({ referencedBy }) => referencedBy))])
    } catch (error) {
      // The callers don't wait for this method, so an error has to end here or it would be an
      // unhandled rejection.
      this.log(`Cannot compare the files with the downloads: ${error}`, { level: levels.warning })
    }
  }

  /** Resolves when nothing is written, if the folder is to be moved. */
  async setMovingMedia(isMovingMedia: boolean): Promise<void> {
    // The pause comes first: if the transfers were stopped before it, the queue could begin new
    // ones into the folder that is about to move.
    this.#pauses.set({ isMovingMedia })
    if (isMovingMedia) await this.#stage.cancelTransfers()
  }

  /** What is told from outside about whether anything may be downloaded. */
  setPauseFacts(facts: Partial<PauseFacts>): void {
    // Facts that aren't named keep their last value, so the end of one reason doesn't lift a pause
    // that another one still holds.
    this.#pauses.set(facts)
  }

  handleAppBackgrounded(isAppBackgrounded: boolean): void {
    // While music plays, nothing is interrupted, and the worker hears only of the return.
    if (!isAppBackgrounded && this.#pauses.facts.isAppBackgrounded) {
      // Reached on a return from the background alone. Records that still read as in progress are
      // set to pending in one transaction.
      this.store.runInTransaction('write', () => {
        const items = this.#items
        const interrupted = items.query({ dbStatus: 'inProgress' }).find()
        for (const item of interrupted) item.status = 'pending'
        items.putMany(interrupted)
      })
      this.send('download_progress')
    }
    // Comes last, because the condition above compares the new value with the former one.
    this.#pauses.set({ isAppBackgrounded })
  }

  /**
   * Stops timers, subscription and queues without waiting for transfers. Whoever closes the store
   * or removes the folder next has to await cancelDownloadOfTracks first.
   */
  dispose(): void {
    this.#stateTimer.cancel()
    this.#queueItemsThrottle.close()
    this.#connection.unsubscribe()
    this.#pauses.dispose()
    for (const queue of this.#queues) queue.dispose()
  }

  /** What the last worker hasn't come to the end of. */
  #enqueuePending(): void {
    // The user is still asked about those that are initializing.
    const unfinished = allOf<DownloadableEntity>(
      { dbStatus: differs('completed') },
      { dbStatus: differs('initializing') },
    )
    // Failed items are among the unfinished, so a new worker tries them again, although a
    // connection that returns doesn't.
    this.#enqueue([...this.#items.query(unfinished).find(), ...this.#incompleteItems])
    const { downloadsPreferences } = this.#options.preferences
    for (const request of downloadsPreferences.itemsPendingImageCache) this.#imageQueue.add(request)
    for (const request of downloadsPreferences.itemsPendingDetailsPageCache)
      this.#detailsPageQueue.add(request)
  }

  /**
   * Takes the context from the record, so that a smart download is still one after a restart.
   */
  #enqueue(items: readonly DownloadableEntity[]): void {
    for (const { objectId, objectType, requestContext } of items)
      this.downloadItem({ item: { objectId, objectType }, requestContext, overwriteExisting: true })
  }

  get #items() {
    return this.store.box(DownloadableEntity)
  }

  /** They count as complete, but something is missing. */
  get #incompleteItems(): DownloadableEntity[] {
    /** The application may have ended before it had asked for what came to it. */
    const hasGrown = ({ objectId, objectType, requestedTrackIds }: DownloadableEntity) => {
      if (objectType !== 'playlist') return false
      const known = new Set(requestedTrackIds)
      // If the record asks for a and the playlist now has a and b to download, b makes it
      // incomplete. A track that has left the playlist doesn't count.
      return knownPlaylistTracks(objectId, this.store).downloadable.some(id => !known.has(id))
    }
    const completed = this.#items.query({ dbStatus: 'completed' }).find()
    return completed.filter(item => missingTracks(item, this.store).length > 0 || hasGrown(item))
  }

  #logSuccess(what: string, { item }: DownloadItemRequest): void {
    this.log(`Successfully ${what} item: ${objectIdText(item)}`, { level: levels.fine })
  }

  /**
   * Writes the record that the later stages go by. A new item begins as pending, and a completed
   * one that is asked for again returns to pending or, if its quality differs, waits for
   * conversion.
   */
  #createDownloadEntity({ item, overwriteExisting, requestContext }: DownloadItemRequest): void {
    const { objectId, objectType } = item
    const hasChanged = this.store.runInTransaction('write', () => {
      const items = this.#items
      const known = items.query({ objectId }).findFirst()
      const entity =
        known ?? new DownloadableEntity({ objectId, objectType, requestContext, dbStatus: 'pending' })
      // An item already in conversion stays in it, even if the wanted quality has been set back
      // since.
      if (known && (this.#isToConvert(known) || isConversionStatus(known.status)))
        known.status = 'waitingToConvert'
      else if (known) {
        // Nothing would change, so nothing is written and no report is sent.
        if (known.status === 'pending') return false
        // Checked before the next line replaces the failed status. Just items enqueued by the
        // worker itself get a new time here, as a request without overwriting leaves it as it was.
        if (known.status === 'failed' && overwriteExisting) known.requestedAt = utcNow()
        known.status = 'pending'
      }
      items.put(entity)
      return true
    })
    if (hasChanged) this.send('cache_update_request_by_object_id', [item])
  }

  /** It has tracks of another quality than downloads are to have now. */
  #isToConvert({ desiredDownloadQualityLevel, requestedTrackIds }: DownloadableEntity): boolean {
    // With 'cd' in the record, 'original' wanted now and one finished track in 'cd', the answer is
    // yes. An item without requested tracks has nothing that could be replaced.
    if (desiredDownloadQualityLevel === this.quality || requestedTrackIds.length === 0) return false
    const finished = { trackId: oneOf(requestedTrackIds), dbStatus: 'completed' }
    return this.store
      .box(TrackDownloadEntity)
      .query(finished)
      .find()
      .some(({ quality }) => quality !== this.quality)
  }

  #handleDownloaded(request: DownloadItemRequest, result: ItemDownloadResult): void {
    // The item has given way to the user's requests. It goes back into the queue as a new request,
    // and since this is a result and no error, it doesn't use up an attempt.
    if (result === 'prioritizeRegularDownloads') this.#downloadQueue.add(request)
    if (result !== 'success') return
    this.#logSuccess('downloaded', request)
    const { item, requestContext } = request
    // Something has come to it meanwhile: until that is there too, the next worker has to know of it.
    if (this.#downloadQueue.has(({ item: next }) => isSame(next, item)))
      return this.#setStatus(item.objectId, () => 'pending')
    this.#cacheDownloadItemData(request)
    // Found by reference and not by who fetched them, so a shared track counts in the size of each
    // item that has it.
    const finished = { referencedBy: includes(item.objectId), dbStatus: 'completed' }
    const tracks = this.store.box(TrackDownloadEntity).query(finished).find()
    const size = tracks.reduce((sum, { downloadedSize }) => sum + downloadedSize, 0)
    this.log(
      `Dispatching item complete message for item with ID: ${item.objectId} (request context: ${requestContext})`,
    )
    this.send('item_download_complete', {
      ...{ item, size, requestContext },
      queuedSmartRequests: this.#queuedSmartRequests,
    })
    // Sent after the request has had its turn, so the numbers are those of what still waits.
    this.#reportQueueState()
    this.#reportNextItems()
    this.send('download_progress')
  }

  /**
   * Runs when the attempts are used up. The failed status also keeps #fetchLostTracks from
   * bringing the item back within this worker.
   */
  #handleFailed({ item, requestContext }: DownloadItemRequest): void {
    const { objectId } = item
    this.#setStatus(objectId, () => 'failed')
    this.send('mark_item_with_download_status', { objectId, overwrite: false, status: 'failed' })
    this.#reportNextItems()
    this.send('item_download_failed', {
      ...{ item, requestContext },
      queuedSmartRequests: this.#queuedSmartRequests,
    })
  }

  /**
   * Shared by retries and cancelled turns: an item that was in progress is enqueued again in the
   * record.
   */
  #putBack({ item }: DownloadItemRequest): void {
    this.#setStatus(item.objectId, enqueuedTransitionValue)
    this.#reportNextItems()
    this.send('download_progress')
  }

  /**
   * The change is applied to the status found in the store, not to one that the caller read
   * earlier. Without a record there is nothing to report.
   */
  #setStatus(objectId: string, change: (status: DownloadStatus) => DownloadStatus): void {
    const item = changeRecord(this.store, DownloadableEntity, { objectId }, changed => {
      changed.status = change(changed.status)
    })
    if (item) this.send('cache_update_request', [objectId])
  }

  /** For when there is no connection. What can't be had now is tried again by the next worker. */
  #cacheDownloadItemData(request: DownloadItemRequest): void {
    const { downloadsPreferences } = this.#options.preferences
    // The stored lists are extended before the queues get the request, so if the application ends
    // in between, the next worker finds it there. Each list is assigned anew and not changed in
    // place.
    downloadsPreferences.itemsPendingImageCache = [...downloadsPreferences.itemsPendingImageCache, request]
    downloadsPreferences.itemsPendingDetailsPageCache = [
      ...downloadsPreferences.itemsPendingDetailsPageCache,
      request,
    ]
    this.#detailsPageQueue.add(request)
    this.#imageQueue.add(request)
  }

  #forgetPending(
    list: 'itemsPendingImageCache' | 'itemsPendingDetailsPageCache',
    request: DownloadItemRequest,
  ): void {
    const { downloadsPreferences } = this.#options.preferences
    // Compares contents, because a request read back from the preferences need not be the same
    // object. Equal entries all go at once.
    downloadsPreferences[list] = downloadsPreferences[list].filter(pending => !isEqual(pending, request))
  }

  async #cacheDetailsPage({ objectId: albumId, objectType }: ObjectId): Promise<void> {
    // Returning counts as success, so a playlist is taken off the pending list without any page
    // being fetched.
    if (objectType !== 'album') return
    const { preferences, reader, store } = this.#options
    // Read once, so that the check and the fetch below go by the same settings.
    const { browseSettings } = this
    const profileId = preferences.profilePreferences.selectedProfileId
    // The error makes the queue try again, by which time a profile may have been selected.
    if (profileId === undefined) throw new Error('No profile is selected')
    if (new PageCache({ store }).isCached('/pages/album', { albumId, profileId, browseSettings })) return
    await PageCache.cacheAlbumPage(albumId, browseSettings, reader, profileId, store)
  }

  async #cacheImage({ objectId, objectType }: ObjectId): Promise<void> {
    if (objectType !== 'album') return
    const { cacheAlbumImage, imageCacheDir, isBackgroundExecution, reader, store } = this.#options
    // Waits for the main thread, so its failure counts as an attempt, and drops what it returns.
    if (!isBackgroundExecution) return void (await cacheAlbumImage(objectId))
    const { metadata } = store.box(CoreObjectState).query({ objectId }).findFirst() ?? {}
    // A missing record and metadata of another shape both give no address. The work then ends as
    // done, without a cover.
    const imageUri = AlbumMetadata.safeParse(metadata).data?.imageUri
    if (imageUri !== undefined)
      await BackgroundImageCacheManager.cacheImage(reader, imageCacheDir, imageUri, store)
  }

  get #queuedSmartRequests(): number {
    return this.#downloadQueue.waiting.filter(({ requestContext }) => requestContext === 'smart').length
  }

  #reportQueueState(): void {
    this.send('download_queue_state', {
      queuedSmartRequests: this.#queuedSmartRequests,
      queuedRequests: this.#downloadQueue.waiting.length,
    })
  }

  /** Those that wait, and the one in progress. */
  reportQueueItems = (): void => {
    // The queue is read when the throttled function runs, so a delayed report shows the state of
    // that moment and not of the call.
    this.#queueItemsThrottle.throttle(() => {
      // Requests between two attempts neither wait nor are in progress, and would vanish from the
      // list if they weren't added.
      const { inProgress, retrying, waiting } = this.#downloadQueue
      // Downloads run one at a time, so the first is the only one. Between items there is none,
      // and the current id is undefined.
      const [current] = inProgress
      this.send('download_queue_items', {
        currentItemId: current?.item.objectId,
        queuedItemIds: [...waiting, ...retrying].map(({ item }) => item.objectId),
      })
    })
  }

  /** Unless the next item will do so itself in a moment. */
  #reportNextItems(): void {
    // During a pause no next item begins, so the report can't be left to it even if some are
    // waiting.
    if (this.#downloadQueue.waiting.length === 0 || this.#pauses.isPaused) this.reportQueueItems()
  }

  #reportFlowState(): void {
    const state = this.#flowState
    // The state is built anew at each call, so it is compared by content. An unchanged one is not
    // sent again.
    if (isEqual(state, this.#lastState)) return
    this.#lastState = state
    this.send('download_flow_state', state)
  }

  get #flowState(): DownloadFlowState {
    const { outOfStorageThresholdBytes, preferences, reader } = this.#options
    const { freeDiskSpace, thermalStatus } = this.#pauses.facts
    return {
      paused: this.#pauses.isPaused,
      connection: {
        state: reader.status,
        baseUrl: reader.endpoint,
        connectivityResult: reader.networkType,
      },
      entityStage: this.#entityQueue.state,
      imageStage: this.#imageQueue.state,
      detailsPageStage: this.#detailsPageQueue.state,
      downloadStage: this.#downloadQueue.state,
      storageThreshold: outOfStorageThresholdBytes,
      freeDiskSpace,
      thermalStatus,
      pendingImages: preferences.downloadsPreferences.itemsPendingImageCache.length,
    }
  }
}
