import { clock } from '#common/clock.ts'
import { Throttling } from '#common/throttling.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadsPreferences } from '#src/preferences/download_preferences.ts'
import { DownloadStatus, TrackDownloadStatus } from '#src/records/downloads/download_status.ts'
import { readStatuses } from '../download_queries.ts'

/** Changed values, by their ids, while all of them are read in the background: those are newer. */
class Statuses<Status> {
  #all: Map<string, Status>
  #changed: Set<string> | undefined

  constructor(stored: Readonly<Record<string, Status | undefined>>) {
    const known = Object.entries(stored).filter((entry): entry is [string, Status] => entry[1] !== undefined)
    this.#all = new Map(known)
  }

  get(id: string): Status | undefined {
    return this.#all.get(id)
  }

  /** None takes it away. */
  set(id: string, status: Status | undefined): void {
    this.#changed?.add(id)
    if (status === undefined) this.#all.delete(id)
    else this.#all.set(id, status)
  }

  clear(): void {
    for (const id of this.#all.keys()) this.#changed?.add(id)
    this.#all.clear()
  }

  /** To be called before they are read; gives what takes them over. */
  beginReading(): (read: ReadonlyMap<string, Status>) => void {
    const changed = new Set<string>()
    this.#changed = changed
    return read => {
      const all = new Map(read)
      for (const id of changed) {
        const status = this.#all.get(id)
        if (status === undefined) all.delete(id)
        else all.set(id, status)
      }
      this.#all = all
      this.#changed = undefined
    }
  }

  toJSON(): Record<string, Status> {
    return Object.fromEntries(this.#all)
  }
}

/** How the downloads of all items and tracks stand, for views that ask for each of their rows. */
export class DownloadStatuses {
  readonly #store: Store
  readonly #preferences: DownloadsPreferences
  readonly #items: Statuses<DownloadStatus>
  readonly #tracks: Statuses<TrackDownloadStatus>
  readonly #keeping = new Throttling()
  #reading: Promise<void> = Promise.resolve()
  #hasAll = false

  constructor(store: Store, preferences: DownloadsPreferences) {
    this.#store = store
    this.#preferences = preferences
    // As they were when they were last kept, until all are read.
    this.#items = new Statuses(preferences.downloadableDownloadStatusCache)
    this.#tracks = new Statuses(preferences.trackDownloadStatusCache)
  }

  /** Of an album, a playlist or a track. */
  isCompleted(id: string): boolean {
    const status = this.#items.get(id) ?? this.#tracks.get(id)
    if (status !== undefined || this.#hasAll) return status === 'completed'
    this.readItems([id])
    this.readTracks([id])
    return (this.#items.get(id) ?? this.#tracks.get(id)) === 'completed'
  }

  /** As far as it is known without a look at the records. */
  ofItem(itemId: string): DownloadStatus | undefined {
    return this.#items.get(itemId)
  }

  /** Whether it had none, or `overwrites`. */
  markItem(itemId: string, status: DownloadStatus, { overwrites = false } = {}): boolean {
    if (!overwrites && this.#items.get(itemId)) return false
    this.#items.set(itemId, status)
    this.#keep()
    return true
  }

  forgetItems(itemIds: readonly string[]): void {
    for (const id of itemIds) this.#items.set(id, undefined)
    this.#keep()
  }

  forgetTracks(trackIds: readonly string[]): void {
    for (const id of trackIds) this.#tracks.set(id, undefined)
    this.#keep()
  }

  /** Their records have changed. */
  readItems(itemIds: readonly string[]): void {
    const found = this.#store.box(DownloadableEntity).query({ objectId: oneOf(itemIds) })
    for (const { objectId, dbStatus } of found.find())
      this.#items.set(objectId, DownloadStatus.safeParse(dbStatus).data)
    this.#keep()
  }

  readTracks(trackIds: readonly string[]): void {
    const tracks = this.#store.box(TrackDownloadEntity)
    // Whole records would hold up the screen: a playlist may have a thousand tracks.
    for (const dbStatus of TrackDownloadStatus.options)
      for (const id of tracks.query({ trackId: oneOf(trackIds), dbStatus }).values('trackId'))
        this.#tracks.set(id, dbStatus)
    this.#keep()
  }

  /** Reads all of them, whoever has changed them. */
  readAll(): Promise<void> {
    this.#reading = this.#reading.then(async () => {
      const begun = clock.elapsed()
      const takeItems = this.#items.beginReading()
      const takeTracks = this.#tracks.beginReading()
      const read = await StoreBackgroundOpQueueManager.executeOperation(
        this.#store,
        readStatuses,
        'downloadableQueryOp',
      ).catch(() => undefined)
      if (!read) return
      takeItems(read.items)
      takeTracks(read.tracks)
      this.#hasAll = true
      const duration = Math.trunc(clock.elapsed() - begun)
      Loggers.download.info(
        `Download status cache initialization required ${duration} ms (lookups performed in isolate)`,
      )
      this.#keep()
    })
    return this.#reading
  }

  clear(): void {
    this.#items.clear()
    this.#tracks.clear()
    this.#write()
  }

  dispose(): void {
    this.#keeping.close()
  }

  #keep(): void {
    this.#keeping.throttle(() => this.#write())
  }

  #write(): void {
    this.#preferences.downloadableDownloadStatusCache = this.#items.toJSON()
    this.#preferences.trackDownloadStatusCache = this.#tracks.toJSON()
  }
}
