import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadManager } from '../download_manager.ts'

/** With less room, there are no smart downloads. */
export const leastSmartDownloadSpace = 5 * 2 ** 30

/** What room smart downloads take and could have. All in bytes. */
export class SmartDownloadSpace {
  readonly #downloads: DownloadManager

  constructor(downloads: DownloadManager) {
    this.#downloads = downloads
  }

  async availableStorageCapacity(): Promise<number> {
    await this.#downloads.freeDiskSpaceNotifier.firstRead
    return this.#downloads.availableDownloadStorageSpace
  }

  consumedStorageCapacity(): Promise<number> {
    return this.#downloads.totalDownloadsSize(new Set(['smart']))
  }

  /** What they could have now. */
  async potentialAvailableStorageCapacity(): Promise<number> {
    return (await this.availableStorageCapacity()) + (await this.consumedStorageCapacity())
  }

  /**
   * Less than nothing when there is more than the budget or the phone allows. What smart downloads have filled isn't free
   * any more: taken off the free space once again, it would have a full phone remove them and fetch them by turns.
   */
  async remainingMediaStorageCapacity(budget: number): Promise<number> {
    const { storage, storageBufferSizeBytes } = this.#downloads
    const consumed = await this.consumedStorageCapacity()
    const manual = await this.#downloads.totalDownloadsSize(new Set(['manual']))
    // What came last must count.
    const available = (await storage.freeBytes()) - storageBufferSizeBytes
    Loggers.smartDownloads.fine(
      `Smart Downloads budget: ${budget}, Total Smart Downloads size: ${consumed}, Total Downloads size (excluding Smart Downloads): ${manual}, Available device storage (excluding buffer): ${available}`,
    )
    return Math.min(budget - consumed, available)
  }

  totalStorageCapacity(): Promise<number> {
    return this.#downloads.storage.totalBytes()
  }

  /** The free space that they need, with what must be left besides. */
  get availableStorageCapacityRequirements(): number {
    return leastSmartDownloadSpace + this.#downloads.storageBufferSizeBytes
  }

  async validateOperationalStorageCapacityRequirements(): Promise<boolean> {
    return (await this.availableStorageCapacity()) >= leastSmartDownloadSpace
  }
}
