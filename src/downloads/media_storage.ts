import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { directories } from '#platform/files/files.ts'

/** The folder with the files of downloaded tracks. So far it stays where it is. */
export class MediaStorage {
  readonly path: string
  readonly moveRunsInThisProcess: boolean = false
  /** A move that was cut off is for the application to end. */
  readonly waitsForUiEngine: boolean = false

  constructor(path: string) {
    this.path = path
  }

  static get defaultPath(): string {
    return join(directories.documents, 'media')
  }

  static async open(): Promise<MediaStorage> {
    const path = MediaStorage.defaultPath
    await mkdir(path, { recursive: true })
    return new MediaStorage(path)
  }

  get isAvailable(): boolean {
    return existsSync(this.path)
  }

  /** Nobody moves the folder meanwhile. */
  whileWorkerDownloads<R>(download: () => Promise<R>): Promise<R> {
    return download()
  }
}
