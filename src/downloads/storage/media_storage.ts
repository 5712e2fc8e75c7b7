import { readdir, readFile, rename, rm, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { clock, delay, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { directories } from '#platform/files/files.ts'
import { phone } from '#platform/phone.ts'
import { safeFileName, temporaryPrefix } from '#src/database/track_files.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { bytesOf, DiskUsage } from './disk_usage.ts'
import {
  FileSystemException,
  isFileError,
  isMarkedByThisProcess,
  MediaFolder,
  markWithProcess,
} from './media_folder.ts'

/** A card that can hold the downloads. */
export interface SdCard {
  /** Where they would be. */
  readonly path: string
  readonly name: string | undefined
  readonly freeBytes: number
}

const workerMarkLife = 3000
const longestWorkerEnd = 15_000

/**
 * The downloads folder with its space, and whoever else uses it. Nothing is kept in memory: everybody may make a
 * storage of the same path.
 */
export class MediaStorage extends MediaFolder {
  readonly #worker: string

  constructor(path: string) {
    super(path)
    this.#worker = `${path}.worker`
  }

  static get defaultPath(): string {
    return join(directories.documents, 'media')
  }

  static open(): Promise<MediaStorage> {
    return MediaStorage.openAt(MediaStorage.defaultPath)
  }

  /** Brings to an end what was cut off. */
  static async openAt(path: string): Promise<MediaStorage> {
    const storage = new MediaStorage(path)
    try {
      await storage.repair()
    } catch (error) {
      if (!isFileError(error)) throw error
      Loggers.download.warning('Cannot repair the downloads folder', error)
    }
    if (!storage.moveRunsInThisProcess)
      unawaited(storage.deleteUnsafeTempFiles(), 'deleting old temporary files')
    return storage
  }

  async freeBytes(): Promise<number> {
    if (this.target === undefined) return DiskUsage.getFreeDiskSpace()
    return this.isAvailable ? DiskUsage.freeSpaceAt(this.path) : 0
  }

  async totalBytes(): Promise<number> {
    if (this.target === undefined) return DiskUsage.getTotalDiskSize()
    return this.isAvailable ? this.totalBytesAt(this.path) : 0
  }

  /** 0 when the phone can't tell. */
  async totalBytesAt(path: string): Promise<number> {
    return bytesOf(await phone.disk.totalSpaceAt(path).catch(() => undefined))
  }

  /** What a stopped move has brought to this place already. */
  async resumableBytes(target: string | undefined): Promise<number> {
    return this.resumes(target) ? DiskUsage.directorySize(`${this.stagingPath}/`) : 0
  }

  /** Where the downloads would be on each card. */
  async removableTargets(): Promise<string[]> {
    return (await phone.disk.externalDirectories()).slice(1).map(directory => join(directory, 'media'))
  }

  async sdCards(): Promise<SdCard[]> {
    const cards: SdCard[] = []
    for (const path of await this.removableTargets()) {
      const name = await this.volumeName(path)
      cards.push({ path, name, freeBytes: await DiskUsage.freeSpaceAt(dirname(path)) })
    }
    return cards
  }

  /** The first that has more free space than this, with its place in the list. */
  otherCardWithSpace(cards: readonly SdCard[], currentPath: string | undefined, bytes: number) {
    const index = cards.findIndex(({ path, freeBytes }) => path !== currentPath && freeBytes > bytes)
    const card = cards[index]
    return card && { card, index }
  }

  async volumeName(path: string): Promise<string | undefined> {
    return phone.disk.volumeName(path).catch(() => undefined)
  }

  /** None for the phone's own storage. */
  async currentCardName(): Promise<string | undefined> {
    const { target } = this
    const name = target === undefined ? undefined : await this.volumeName(target)
    return target === this.target ? name : undefined
  }

  /** Has the items forgotten whose files a switch has discarded, once no switch runs any more. */
  endPendingRemoval(remove: (objectIds: string[]) => Promise<void>): Timer | undefined {
    return this.afterSwitch(() => unawaited(this.#endRemoval(remove), 'ending a removal'))
  }

  async #endRemoval(remove: (objectIds: string[]) => Promise<void>): Promise<void> {
    if (!this.removalPending) return
    try {
      const ids = await readFile(this.removalMark, 'utf8')
      await remove(ids.split('\n').filter(id => id !== ''))
      await this.endRemoval()
    } catch (error) {
      Loggers.download.warning('Cannot remove the downloads', error)
    }
  }

  async endRemoval(): Promise<void> {
    await rm(this.removalMark, { force: true })
  }

  /** Calls at once, and gives no timer, when no switch runs in this process. */
  afterSwitch(callback: () => void): Timer | undefined {
    if (!this.moveRunsInThisProcess) {
      callback()
      return undefined
    }
    const timer = clock.every(1000, () => {
      if (this.moveRunsInThisProcess) return
      timer.cancel()
      callback()
    })
    return timer
  }

  /** Lets a switch know that a background task downloads. */
  async whileWorkerDownloads<R>(download: () => Promise<R>): Promise<R> {
    const mark = async () => {
      await markWithProcess(`${this.#worker}.tmp`)
      await rename(`${this.#worker}.tmp`, this.#worker)
    }
    await mark()
    let marking = Promise.resolve()
    const timer = clock.every(1000, () => {
      marking = mark().catch(error => Loggers.download.warning('Cannot mark the worker downloads', error))
    })
    try {
      return await download()
    } finally {
      timer.cancel()
      await marking
      await rm(this.#worker, { force: true })
    }
  }

  /** Resolves when no background task downloads. */
  async waitForWorker(): Promise<void> {
    const start = clock.elapsed()
    while (await this.#workerRuns()) {
      if (clock.elapsed() - start >= longestWorkerEnd)
        throw new FileSystemException('The background downloads did not stop', this.#worker)
      await delay(250)
    }
  }

  async #workerRuns(): Promise<boolean> {
    try {
      const { mtimeMs } = await stat(this.#worker)
      return isMarkedByThisProcess(this.#worker) && Date.now() - mtimeMs < workerMarkLife
    } catch {
      return false
    }
  }

  /** Those of earlier versions have names that nobody looks for any more. */
  async deleteUnsafeTempFiles(): Promise<void> {
    if (this.target !== undefined || !this.isAvailable) return
    try {
      for (const entry of await readdir(this.path, { withFileTypes: true })) {
        const { name } = entry
        const isUnsafe = name.startsWith(temporaryPrefix) && name !== safeFileName(name)
        if (entry.isFile() && isUnsafe) await rm(join(this.path, name), { force: true })
      }
    } catch (error) {
      Loggers.download.warning('Cannot delete the old temp files', error)
    }
  }
}
