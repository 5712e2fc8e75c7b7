import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { Store } from '#platform/object_store/store.ts'
import { readDownloadFacts } from '#src/database/download_facts.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import type { DownloadableItemsChangeEventDetails, EventObjectId } from '#src/events/events.ts'
import { DownloadableFormatInfo } from '#src/library/downloadable_format_info.ts'
import type { Downloadable } from '#src/library/objects/downloadable.ts'
import type { ModelObject } from '#src/library/objects/model_object.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'

/** An album or a playlist, as far as its download goes. */
export type DownloadableItem = Pick<Downloadable, 'downloadStatus' | 'notifyDownloadStatus'> &
  Pick<ModelObject, 'objectId'>

/** What the phone knows of the download of an album or a playlist. */
export interface DownloadableCacheEntry {
  readonly downloadStatus: DownloadStatus | undefined
  readonly requestContextType: DownloadableRequestContextType | undefined
  readonly formatInfo: DownloadableFormatInfo | undefined
  /** Of finished tracks, in bytes. */
  readonly downloadedSize: number
  readonly tracksFinishedDownloadingCount: number
  readonly downloadedDate: Date | undefined
  /** 1 for all of it. */
  readonly downloadProgress: number
  readonly downloadQualityLevel: DownloadQualityLevel | undefined
}

const refreshPause = 500

/** Spares the rows of a list a query each. Its listeners hear of a batch of changes, not of each. */
export class DownloadDataCache extends ChangeNotifier {
  readonly #store: Store
  readonly #entries = new Map<string, { readonly item: DownloadableItem } & DownloadableCacheEntry>()
  readonly #loads = new Map<string, Promise<void>>()
  readonly #pending = new Set<string>()
  readonly #missing = new Set<string>()
  #isBackgrounded = false
  #refresh: Timer | undefined
  /** Gives the library's objects; none for those that aren't there any more. */
  downloadablesForObjectIds:
    | ((objectIds: readonly EventObjectId[]) => Promise<readonly DownloadableItem[]>)
    | undefined

  constructor(disposer: CoreDisposer, store: Store) {
    super()
    this.#store = store
    disposer.busHandler<DownloadableItemsChangeEventDetails>('downloadable.items.change', ({ payload }) =>
      this.ensureItemsCachedByObjectId(payload.objectIds),
    )
  }

  /** What is there now. */
  getKeyCachedData(objectId: string): DownloadableCacheEntry | undefined {
    return this.#entries.get(objectId)
  }

  /** Waits for it where it is being read. */
  async getData({ objectId }: Pick<ObjectId, 'objectId'>): Promise<DownloadableCacheEntry | undefined> {
    await this.#loads.get(objectId)
    return this.#entries.get(objectId)
  }

  /** Tells the item's listeners what is known. */
  requestNotifyDownloadStatus(item: DownloadableItem): void {
    unawaited(
      this.getData(item).then(entry => entry && notify(item, entry)),
      'telling the status of a download',
    )
  }

  /** Whether it was told of items that it hasn't got. */
  get hasMissingItems(): boolean {
    return this.#missing.size > 0
  }

  async populateCache(items: readonly DownloadableItem[]): Promise<void> {
    for (const item of items) await this.#load(item)
    this.#notifyUnlessBackgrounded()
  }

  /** Reads those that it hasn't got. */
  async ensureItemsCached(items: readonly DownloadableItem[]): Promise<void> {
    for (const item of items) if (!this.#entries.has(item.objectId)) await this.#load(item)
  }

  async ensureItemsCachedByObjectId(objectIds: readonly EventObjectId[]): Promise<void> {
    const items = (await this.downloadablesForObjectIds?.(objectIds)) ?? []
    await this.ensureItemsCached(items)
  }

  update(objectId: string): void {
    this.updateAll([objectId])
  }

  /** Reads them anew, soon and together. */
  updateAll(objectIds: readonly string[]): void {
    for (const id of objectIds) this.#pending.add(id)
    this.#scheduleRefresh()
  }

  /** Reads all anew that aren't complete. */
  async refreshInProgressItems(): Promise<void> {
    const unfinished = [...this.#entries.values()].filter(
      ({ downloadStatus }) => downloadStatus !== 'completed',
    )
    await Promise.all(unfinished.map(({ item }) => this.#load(item)))
  }

  /** Nothing is left of the download. */
  async purgeCacheKey(objectId: string): Promise<void> {
    await this.#loads.get(objectId)
    const entry = this.#entries.get(objectId)
    this.#entries.delete(objectId)
    this.#missing.delete(objectId)
    entry?.item.notifyDownloadStatus(undefined, 0, 0)
  }

  notifyAppBackgrounded(isBackgrounded: boolean): void {
    this.#isBackgrounded = isBackgrounded
    if (isBackgrounded) return
    const items = [...this.#entries.values()].map(({ item }) => item)
    this.updateAll(
      items.filter(({ downloadStatus }) => downloadStatus !== 'completed').map(({ objectId }) => objectId),
    )
  }

  override dispose(): void {
    this.#refresh?.cancel()
    super.dispose()
  }

  /** One at a time for each item. */
  #load(item: DownloadableItem): Promise<void> {
    const { objectId } = item
    const running = this.#loads.get(objectId)
    if (running) return running
    const load = this.#read(item).finally(() => this.#loads.delete(objectId))
    this.#loads.set(objectId, load)
    return load
  }

  async #read(item: DownloadableItem): Promise<void> {
    const { objectId } = item
    try {
      const operation = readDownloadFacts.with(objectId)
      const facts = await StoreBackgroundOpQueueManager.executeOperation(
        this.#store,
        operation,
        'generalQueryOp',
      )
      if (!facts) throw new Error('the records could not be read')
      const entry = {
        item,
        downloadStatus: facts.status,
        requestContextType: facts.requestContextType,
        formatInfo: DownloadableFormatInfo.ofTracks(facts.formats),
        downloadedSize: facts.downloadedSize,
        tracksFinishedDownloadingCount: facts.finishedTracks,
        downloadedDate: facts.completedAt,
        downloadProgress: facts.progress,
        downloadQualityLevel: facts.quality,
      }
      this.#entries.set(objectId, entry)
      this.#missing.delete(objectId)
      notify(item, entry)
    } catch (error) {
      // What was known stays; the next change tries again.
      if (!this.#entries.has(objectId)) this.#missing.add(objectId)
      Loggers.download.warning(`The download data of ${objectId} was not read: ${error}`)
    }
  }

  /** Changes that come while a batch is read belong to the next one. */
  #scheduleRefresh(): void {
    if (this.#pending.size === 0 || this.#refresh) return
    this.#refresh = clock.after(refreshPause, () =>
      unawaited(this.#refreshPending(), 'refreshing the download data'),
    )
  }

  async #refreshPending(): Promise<void> {
    const ids = [...this.#pending]
    this.#pending.clear()
    await Promise.all([...this.#loads.values(), ...ids.map(id => this.#refreshKey(id))])
    this.#notifyUnlessBackgrounded()
    this.#refresh = undefined
    this.#scheduleRefresh()
  }

  async #refreshKey(objectId: string): Promise<void> {
    // It may have read the records before they changed.
    await this.#loads.get(objectId)
    const entry = this.#entries.get(objectId)
    if (entry) await this.#load(entry.item)
    else this.#missing.add(objectId)
  }

  #notifyUnlessBackgrounded(): void {
    if (!this.#isBackgrounded) this.notifyListeners()
  }
}

function notify(item: DownloadableItem, entry: DownloadableCacheEntry): void {
  item.notifyDownloadStatus(
    entry.downloadStatus,
    entry.tracksFinishedDownloadingCount,
    entry.downloadProgress,
  )
}
