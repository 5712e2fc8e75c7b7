/*
 * Adds downloading to library object classes by way of two mixins, one for albums and playlists
 * and one for single tracks. Both take their answers from the store's download records, either at
 * once or through a background operation, and keep no copy of them. Starting, cancelling and
 * removing are handed to the core's download manager, which is given the object itself or its id.
 * Status news comes back through `notifyDownloadStatus`, which passes it on to the listeners kept
 * in each object.
 */
import { retryIndefinitely } from '#src/connectivity/services/retry_indefinitely.ts'
import { downloadFactsOf, readDownloadFacts } from '#src/database/download_facts.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { isTrackDownloaded } from '#src/database/track_files.ts'
import { DownloadableFormatInfo } from '#src/library/downloadable_format_info.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import type { ClassOf, ModelObject } from './model_object.ts'

/** The share of 1 that is there, and how many tracks are complete. */
export type DownloadStatusListener = (
  status: DownloadStatus | undefined,
  progress: number,
  count: number,
) => void

/** An album or a playlist that can be kept on the phone. */
export interface Downloadable {
  readonly downloadStatus: DownloadStatus | undefined
  readonly isDownloaded: boolean
  readonly formatInfo: Promise<DownloadableFormatInfo | undefined>
  /** That of most of its tracks. */
  readonly downloadQualityLevel: Promise<DownloadQualityLevel | undefined>
  addDownloadStatusListener(listener: DownloadStatusListener): void
  removeDownloadStatusListener(listener: DownloadStatusListener): void
  /**
   * Takes the count before the progress, while a `DownloadStatusListener` gets the progress first.
   * Both are numbers, so the compiler won't notice a mix-up.
   */
  notifyDownloadStatus(status: DownloadStatus | undefined, count: number, progress: number): void
  download(): Promise<void>
  cancelDownload(): Promise<boolean>
  /** In bytes; 0 when the server doesn't say. */
  getEstimatedDownloadSize(quality: DownloadQualityLevel): Promise<number>
  /** By the tracks' ids. */
  getEstimatedDownloadSizePerTrack(
    quality: DownloadQualityLevel,
    options?: { timeout?: number },
  ): Promise<Map<string, number>>
  removeDownload(): void
}

/** As the records of its download say. */
export function Downloadable<Base extends ClassOf<ModelObject>>(base: Base): Base & ClassOf<Downloadable> {
  abstract class KeptObject extends base implements Downloadable {
    readonly #listeners: DownloadStatusListener[] = []

    /**
     * Looked up in the store at each access; undefined when there is no record for this id.
     */
    get downloadStatus(): DownloadStatus | undefined {
      const { objectId } = this
      return this.core.store.box(DownloadableEntity).query({ objectId }).findFirst()?.status
    }

    /**
     * Only a full share counts: at 0.99 this is still false.
     */
    get isDownloaded(): boolean {
      return downloadFactsOf(this.objectId, this.core.store).progress === 1
    }

    get formatInfo(): Promise<DownloadableFormatInfo | undefined> {
      return this.#readFacts().then(facts => facts && DownloadableFormatInfo.ofTracks(facts.formats))
    }

    get downloadQualityLevel(): Promise<DownloadQualityLevel | undefined> {
      return this.#readFacts().then(facts => facts?.quality)
    }

    /**
     * The current status is requested only when the list goes from empty to one listener, so a
     * second one joins without a new request. Once all have left, the next to come sets it off
     * again. The listener is added first so that it is in place when the answer arrives.
     */
    addDownloadStatusListener(listener: DownloadStatusListener): void {
      this.#listeners.push(listener)
      if (this.#listeners.length === 1)
        this.core.downloadManager.downloadDataCache.requestNotifyDownloadStatus(this)
    }

    /**
     * Takes out one entry, so a listener added twice must be removed twice. An unknown one is
     * ignored; without the check, `splice(-1, 1)` would drop the last listener.
     */
    removeDownloadStatusListener(listener: DownloadStatusListener): void {
      const index = this.#listeners.indexOf(listener)
      if (index >= 0) this.#listeners.splice(index, 1)
    }

    notifyDownloadStatus(status: DownloadStatus | undefined, count: number, progress: number): void {
      // Goes through a copy, since a listener may remove itself while it is being told and the
      // next would otherwise be skipped.
      for (const listener of [...this.#listeners]) listener(status, progress, count)
    }

    download(): Promise<void> {
      return this.core.downloadManager.download(this)
    }

    cancelDownload(): Promise<boolean> {
      return this.core.downloadManager.cancelDownload(this)
    }

    removeDownload(): void {
      void this.core.downloadManager.removeDownloadedItem(this.objectId)
    }

    /**
     * Sizes of 1200 and 800 bytes give 2000. An empty map, as after a failed request, gives 0.
     */
    async getEstimatedDownloadSize(quality: DownloadQualityLevel): Promise<number> {
      const sizes = await this.getEstimatedDownloadSizePerTrack(quality)
      return [...sizes.values()].reduce((sum, size) => sum + size, 0)
    }

    /**
     * Retries until the server answers or the timeout, 30 seconds by default, ends it. A failure
     * is logged and becomes an empty map, so callers can't tell it from an answer without tracks.
     */
    async getEstimatedDownloadSizePerTrack(
      quality: DownloadQualityLevel,
      { timeout: overallTimeout = 30_000 } = {},
    ): Promise<Map<string, number>> {
      const { api } = this.core
      try {
        const { tracks } = await retryIndefinitely(
          () => api.getEstimatedDownloadSize(this.objectType, this.objectId, quality),
          { overallTimeout },
        )
        // Rounded to whole bytes track by track, so 1000.6 is kept as 1001 and the total adds up
        // rounded values.
        return new Map(
          tracks.map(({ trackId, estimatedSizeBytes }) => [trackId, Math.round(estimatedSizeBytes)]),
        )
      } catch (error) {
        Loggers.download.warning(`Unable to fetch download estimated size: ${error}`)
        return new Map()
      }
    }

    /**
     * Each access to `formatInfo` or `downloadQualityLevel` runs this anew, so reading both costs
     * two operations.
     */
    #readFacts() {
      const operation = readDownloadFacts.with(this.objectId)
      return StoreBackgroundOpQueueManager.executeOperation(this.core, operation, 'downloadableQueryOp')
    }
  }
  return KeptObject
}

/** A track whose file may be on the phone, which decides what can be played without a connection. */
export function DownloadableTrack<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class KeptTrack extends base {
    /** None unless the transfer is complete. */
    get trackDownloadEntity(): TrackDownloadEntity | undefined {
      const finished = { trackId: this.objectId, dbStatus: 'completed' }
      return this.core.store.box(TrackDownloadEntity).query(finished).findFirst()
    }

    /** Whether its file is there now. */
    get isDownloadedSync(): boolean {
      // Runs the check right here, where `isDownloaded` queues the same one and gives a promise.
      return isTrackDownloaded.run(this.core.mediaDirectory, this.objectId, this.core.store)
    }

    /**
     * Never rejects: an operation that fails, or that answers anything but true, counts as not
     * downloaded.
     */
    get isDownloaded(): Promise<boolean> {
      const operation = isTrackDownloaded.with(this.core.mediaDirectory, this.objectId)
      return StoreBackgroundOpQueueManager.executeOperation(this.core, operation, 'downloadableQueryOp').then(
        answer => answer === true,
        () => false,
      )
    }
  }
  return KeptTrack
}
