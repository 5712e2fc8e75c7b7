import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { FileSize } from '#common/file_size.ts'
import { ParallelAsyncStage } from '#common/parallel_async_stage.ts'
import { phone } from '#platform/phone.ts'

export const bytesOf = (megabytes: number | undefined) => Math.round((megabytes ?? 0) * 1_048_576)

export interface SizedFile {
  readonly path: string
  /** In bytes. */
  readonly size: number
}

/** How full a storage is; all numbers are bytes. */
export class DiskUsage {
  readonly totalDiskSize: number
  readonly freeDiskSpace: number
  readonly appUsedSpace: number

  constructor(totalDiskSize: number, freeDiskSpace: number, appUsedSpace: number) {
    this.totalDiskSize = totalDiskSize
    this.freeDiskSpace = freeDiskSpace
    this.appUsedSpace = appUsedSpace
  }

  /** Of the application's own storage; 0 when the phone can't tell. */
  static async getFreeDiskSpace(): Promise<number> {
    return bytesOf(await phone.disk.freeSpace())
  }

  /** Of the volume that holds `path`. Fails when nothing is there. */
  static async freeSpaceAt(path: string): Promise<number> {
    return bytesOf(await phone.disk.freeSpaceAt(path))
  }

  static async getTotalDiskSize(): Promise<number> {
    return bytesOf(await phone.disk.totalSpace())
  }

  /** All files below a directory, with their sizes. What isn't there or can't be read is left out; links aren't followed. */
  static async filesBelow(path: string): Promise<readonly SizedFile[]> {
    const entries = await readdir(path, { recursive: true, withFileTypes: true }).catch(() => [])
    const paths = entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name))
    const waiting = paths.values()
    const files: SizedFile[] = []
    const stage = new ParallelAsyncStage<string, SizedFile>({
      maxParallel: 10,
      take: () => waiting.next().value,
      process: async item => ({
        isSuccess: true,
        item,
        result: { path: item, size: (await stat(item)).size },
      }),
      onResult: result => {
        if (result.isSuccess) files.push(result.result)
      },
    })
    stage.wake()
    await stage.untilIdle()
    return files
  }

  static async directorySize(path: string): Promise<number> {
    return (await DiskUsage.filesBelow(path)).reduce((sum, { size }) => sum + size, 0)
  }

  static async getDiskUsage(
    path: string,
    freeBytes: () => Promise<number>,
    totalBytes: () => Promise<number>,
  ): Promise<DiskUsage> {
    return new DiskUsage(...(await Promise.all([totalBytes(), freeBytes(), DiskUsage.directorySize(path)])))
  }

  toString(): string {
    const [total, free, used] = [this.totalDiskSize, this.freeDiskSpace, this.appUsedSpace].map(size =>
      FileSize.getReadableSize(size),
    )
    return `DiskUsage{totalDiskSize: ${total}, freeDiskSpace: ${free}, appUsedSpace: ${used}}`
  }
}
