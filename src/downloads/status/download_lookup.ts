import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { differs, oneOf, type Where } from '#platform/object_store/conditions.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { answered } from '#src/connectivity/services/api_response.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import type { StoreOperation } from '#src/database/store_background_op_queue.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import type { EventObjectId } from '#src/events/events.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import {
  type DownloadableRequestContextType,
  requestContextTypeOf,
} from '#src/records/downloads/downloadable_request_context_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { StaticAPI } from '#src/server_answers/static_api.ts'
import type { DownloadCore, DownloadsApplication } from '../download_core.ts'
import {
  countTracksByType,
  type DownloadedItem,
  findCompletedItems,
  findItems,
  itemsWhere,
  measureDownloads,
  type TrackCounts,
} from '../download_queries.ts'
import { DownloadSizeEstimationHelper } from '../storage/download_size_estimation_helper.ts'
import { FreeDiskSpaceNotifier } from '../storage/free_disk_space_notifier.ts'
import { MediaStorage } from '../storage/media_storage.ts'
import { type DownloadableItem, DownloadDataCache } from './download_data_cache.ts'
import { DownloadStatuses } from './download_statuses.ts'

/** Knows what is on the phone, what is to come, and what there is room for. */
export abstract class DownloadLookup extends ChangeNotifier {
  readonly storage: MediaStorage
  readonly freeDiskSpaceNotifier: FreeDiskSpaceNotifier
  readonly downloadDataCache: DownloadDataCache
  protected readonly core: DownloadCore
  /** None in a background task. */
  protected readonly application: DownloadsApplication | undefined
  protected readonly preferences = di.get(PreferencesManager)
  protected readonly statuses: DownloadStatuses

  constructor(core: DownloadCore) {
    super()
    const { disposer, mediaDirectory, store } = core
    this.core = core
    this.application = 'isBackgroundTask' in core ? undefined : core
    this.storage = new MediaStorage(mediaDirectory)
    this.freeDiskSpaceNotifier = new FreeDiskSpaceNotifier(() => this.storage.freeBytes())
    this.downloadDataCache = new DownloadDataCache(disposer, store)
    this.downloadDataCache.downloadablesForObjectIds = ids => this.#objectsOf(ids)
    this.statuses = new DownloadStatuses(store, this.preferences.downloadsPreferences)
  }

  /** True once nothing new begins. */
  abstract get isTornDown(): boolean

  get hasDownloads(): boolean {
    const { store } = this.core
    return !store.isClosed && !store.box(DownloadableEntity).isEmpty
  }

  get hasPendingDownloads(): boolean {
    return this.pendingDownloadableCountSync > 0
  }

  get pendingDownloadableCountSync(): number {
    return this.count(itemsWhere.unfinished)
  }

  get pendingSmartDownloadsCount(): number {
    return this.count(itemsWhere.unfinishedSmart)
  }

  get hasPendingManualDownloads(): boolean {
    return this.count(itemsWhere.unfinishedManual) > 0
  }

  hasDownloadsWithTypeSync(requestContext: DownloadableRequestContextType): boolean {
    return this.count({ requestContext }) > 0
  }

  /** Whether any download has failed. */
  hasDownloadsWithStatusSync(): boolean {
    return this.count({ dbStatus: 'failed' }) > 0
  }

  /** Of the tracks that are still to come. */
  queuedDownloadTracksCount(): number {
    const { store } = this.core
    return store
      .box(TrackDownloadEntity)
      .query({ dbStatus: differs('completed') })
      .count()
  }

  /** Whether an album or a playlist was asked for, whatever has become of it: also when its download has failed. */
  isDownloadInitiatedOrCompletedSync(itemId: string): boolean {
    return this.statuses.ofItem(itemId) !== undefined || this.count({ objectId: itemId }) > 0
  }

  /** The same, without holding up the screen; by the records alone where `useCache` is false. */
  async isDownloadInitiatedOrCompleted(itemId: string, { useCache = true } = {}): Promise<boolean> {
    if (useCache && this.statuses.ofItem(itemId) !== undefined) return true
    return (await this.#find({ objectId: itemId })).length > 0
  }

  /** Whether an album, a playlist or a track is on the phone. */
  isDownloaded(itemId: string): boolean {
    return this.statuses.isCompleted(itemId)
  }

  isAtLeastPartiallyDownloaded(itemId: string): boolean {
    const known = this.downloadDataCache.getKeyCachedData(itemId)
    // Until it is listed after a start.
    return (known ? known.downloadStatus : this.statuses.ofItem(itemId)) === 'completed'
  }

  /** Also when each track of a playlist is there for another's sake. */
  areAllTracksDownloaded(itemId: string): boolean {
    if (this.isDownloaded(itemId)) return true
    const items = this.application?.playlistManager.getPlaylist(itemId)?.data.items ?? []
    return items.length > 0 && items.every(({ trackId }) => this.isDownloaded(trackId))
  }

  /** Whether a playlist folder has a downloaded playlist in it or below it. */
  containsDownloadedItems(folderId: string): boolean {
    if (this.core.store.box(TrackDownloadEntity).isEmpty) return false
    const { children = [] } = this.application?.playlistManager.getPlaylistFolder(folderId) ?? {}
    return children.some(({ objectType, objectId }) =>
      objectType === 'playlist'
        ? this.isAtLeastPartiallyDownloaded(objectId)
        : this.containsDownloadedItems(objectId),
    )
  }

  /** What is downloaded or waits for it, newest first. Of what smart downloads chose only what has begun. */
  async browseDownloads(): Promise<readonly DownloadedItem[]> {
    return (await this.#find(itemsWhere.listed)).reverse()
  }

  /** What is on the phone as a whole, the last completed first. */
  async completedDownloads(): Promise<readonly DownloadedItem[]> {
    return (await this.run(findCompletedItems)) ?? []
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
    return this.core.store.box(DownloadableEntity).query().values('objectId')
  }

  async downloadedTrackCount(): Promise<number> {
    return this.core.store.box(TrackDownloadEntity).count()
  }

  async downloadedTrackCountByType(): Promise<TrackCounts> {
    const counts = await this.run(countTracksByType)
    if (!counts) throw new Error('The downloaded tracks could not be counted')
    return counts
  }

  /** In bytes. */
  async totalDownloadsSize(types: ReadonlySet<DownloadableRequestContextType>): Promise<number> {
    return (await this.run(measureDownloads.with([...types]))) ?? 0
  }

  /** Fills the cache of what the download pages show. */
  async populateDownloadDataCache(): Promise<void> {
    await this.downloadDataCache.populateCache(await this.#objectsOf(await this.browseDownloads()))
  }

  /** Of the first item that has the track. */
  requestContextTypeFromTrack(trackId: string): DownloadableRequestContextType | undefined {
    const { store } = this.core
    const { referencedBy = [] } = store.box(TrackDownloadEntity).query({ trackId }).findFirst() ?? {}
    const item = store
      .box(DownloadableEntity)
      .query({ objectId: oneOf(referencedBy) })
      .findFirst()
    return item && requestContextTypeOf(item.requestContext)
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
    const { downloadsPreferences, profilePreferences } = this.preferences
    const helper = new DownloadSizeEstimationHelper({
      preferences: downloadsPreferences,
      selectedProfileId: async () => profilePreferences.selectedProfileId,
      fetchEstimation: profileId =>
        answered(StaticAPI.getEstimatedLibraryDownloadSize(this.core.connectivity, profileId)),
    })
    return helper.getEstimatedBytesPerSecond(downloadsPreferences.downloadQuality)
  }

  protected endLookup(): void {
    this.statuses.dispose()
    this.downloadDataCache.dispose()
    this.freeDiskSpaceNotifier.dispose()
  }

  protected count(where: Where<DownloadableEntity>): number {
    return this.core.store.box(DownloadableEntity).query(where).count()
  }

  async #find(where: Where<DownloadableEntity>): Promise<DownloadedItem[]> {
    return (await this.run(findItems.with(where))) ?? []
  }

  /** In the background. None once the manager is torn down. */
  protected async run<R>(operation: StoreOperation<R>): Promise<Awaited<R> | undefined> {
    if (this.isTornDown) return undefined
    const { store } = this.core
    return StoreBackgroundOpQueueManager.executeOperation(store, operation, 'downloadableQueryOp')
  }

  /** Those that there are. */
  async #objectsOf(items: readonly EventObjectId[]): Promise<(DownloadableItem & ObjectId)[]> {
    const { objects, playlistManager } = this.application ?? {}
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
