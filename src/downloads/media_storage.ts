import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { directories } from '#platform/files/files.ts'

/** The folder with the files of downloaded tracks. */
export class MediaStorage {
  readonly path: string

  private constructor(path: string) {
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
}
