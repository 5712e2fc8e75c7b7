import { EMPTY, type Observable } from 'rxjs'
import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import type { Store } from '#platform/object_store/store.ts'
import { bus } from '#src/events/event_bus.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { type DownloadableItem, DownloadDataCache } from './download_data_cache.ts'
import type { DownloadQueueItems } from './download_flow_state.ts'
import type { DownloadLocationChange } from './download_location_change.ts'
import { MediaStorage } from './media_storage.ts'
import { SmartDownloadController } from './smart_download_controller.ts'

/** An album or a playlist. */
export interface DownloadedItem {
  readonly objectType: 'album' | 'playlist'
  readonly objectId: string
}

/** What keeps the downloads from going on, or whether there are any to come. */
export type DownloadManagerState =
  | 'operational'
  | 'active'
  | 'paused'
  | 'outOfStorage'
  | 'noConnectivity'
  | 'noWifiConnectivity'
  | 'overheating'

const nothingToMove: DownloadLocationChange = {
  plan: async () => ({
    smartTrackCount: 0,
    manualTrackCount: 0,
    movableBytes: 0,
    pendingManualDownloads: false,
    how: 'move',
    choices: [],
  }),
  run: async () => 'failed',
}

/** Keeps albums and playlists on the phone. Nothing can be downloaded yet. */
export class DownloadManager extends ChangeNotifier {
  /** Also goes on with paused downloads. */
  async download(_item: DownloadableItem): Promise<void> {}

  /** False when there was none. */
  async cancelDownload(_item: DownloadableItem): Promise<boolean> {
    return false
  }

  /** When the covers of what is downloaded should be looked after. */
  readonly tendTimes: Observable<void> = EMPTY

  readonly storage = new MediaStorage(MediaStorage.defaultPath)
  readonly downloadDataCache: DownloadDataCache
  readonly downloadQueueNotifier = new ValueNotifier<DownloadQueueItems>({
    currentItemId: undefined,
    queuedItemIds: [],
  })
  readonly smartDownloads = new SmartDownloadController()
  readonly hasDownloads: boolean = false
  readonly hasPendingDownloads: boolean = false
  readonly pendingDownloadableCountSync: number = 0
  readonly pendingSmartDownloadsCount: number = 0
  readonly isPaused: boolean = false
  readonly state: DownloadManagerState = 'operational'
  /** In bytes, without what the phone keeps for itself. */
  readonly availableDownloadStorageSpace: number = 0
  readonly locationChange: DownloadLocationChange = nothingToMove

  constructor({
    disposer,
    store,
  }: {
    readonly disposer?: CoreDisposer
    readonly store: Store
    readonly taskRunner?: object
    readonly sync?: unknown
  }) {
    super()
    this.downloadDataCache = new DownloadDataCache(disposer ?? new CoreDisposer(bus), store)
  }

  async init(): Promise<void> {}

  /** Fills the cache of what the download pages show. */
  async populateDownloadDataCache(): Promise<void> {}

  /** Renews the pages of downloaded albums. */
  async refreshDownloadedAlbumsCache(): Promise<void> {}

  async tendDownloadedCovers(): Promise<void> {}

  notifyDidChangeAppLifecycleState(_state: LifecycleState, _isPlaying: boolean): void {}

  async cleanupDownloadsIfDifferentServerOrUser(_serverId: string, _userId: string): Promise<void> {}

  async restoreDownloadsIfAvailable(_profileId: string, _serverId: string, _userId: string): Promise<void> {}

  /** Whether an album, a playlist or a track is on the phone. */
  isDownloaded(_itemId: string): boolean {
    return false
  }

  isAtLeastPartiallyDownloaded(itemId: string): boolean {
    return this.downloadDataCache.getKeyCachedData(itemId)?.downloadStatus === 'completed'
  }

  /** Whether a playlist folder has a downloaded playlist in it or below it. */
  containsDownloadedItems(_folderId: string): boolean {
    return false
  }

  /** What is downloaded or waits for it, newest first. Of what smart downloads chose only what has begun. */
  async browseDownloads(): Promise<readonly DownloadedItem[]> {
    return []
  }

  /** Of those that the user has asked for. */
  async failedDownloads(): Promise<readonly DownloadedItem[]> {
    return []
  }

  /** Says that a download begins. False when the item has one already. */
  initializeDownload(_object: ObjectId): boolean {
    return true
  }

  async downloadAll(_albumIds: readonly string[], _estimatedMegabytes: number): Promise<void> {}

  /** With less free space, in bytes, the user is warned before a download. */
  async yellowZoneThreshold(): Promise<number> {
    return 0
  }

  async downloadedTrackCount(): Promise<number> {
    return 0
  }

  /** In bytes. */
  async totalDownloadsSize(_types: ReadonlySet<DownloadableRequestContextType>): Promise<number> {
    return 0
  }

  hasDownloadsWithTypeSync(_type: DownloadableRequestContextType): boolean {
    return false
  }

  async downloadWithObjectId(
    _object: ObjectId,
    _requestContextType: DownloadableRequestContextType,
    _options: { resumePausedDownloads?: boolean } = {},
  ): Promise<void> {}

  /** Those that the user has asked for. */
  async retryFailedDownloads(): Promise<void> {}

  async removeAllFailedDownloads(): Promise<void> {}

  /** Those that haven't begun. */
  async removePendingDownloads(): Promise<void> {}

  async massDeleteAlbums(_itemIds: readonly string[]): Promise<void> {}

  async removeAllDownloadedItems(): Promise<void> {}

  async removeAllDownloadsWithType(_type: DownloadableRequestContextType): Promise<void> {}

  async removeDownloadedItem(_itemId: string): Promise<void> {}

  /** Smart downloads don't decide about it any more. */
  async setRequestContextType(_itemId: string): Promise<void> {}

  /** Of the albums that are on the phone as a whole. */
  async getRequiredDownloadedAlbumIds(): Promise<string[]> {
    return []
  }

  /** False also when the worker doesn't answer. */
  async hasDownloadWork(): Promise<boolean> {
    return false
  }

  async resumeDownloads(): Promise<void> {}

  /** Resolves when nothing is written any more. */
  async holdDownloadsForMove(): Promise<void> {}

  /** Notes down what is on the phone, so that the same user finds it again. False when nothing was noted. */
  async persistDownloadsForAppReset(): Promise<boolean> {
    return false
  }

  /** Without a note, everything that was downloaded is removed. */
  async prepareForAppReset(_arePersisted: boolean): Promise<void> {}

  destroy(): void {}
}
