import { open } from 'node:fs/promises'
import { join } from 'node:path'
import { directories } from '#platform/files/files.ts'

export const StorageUtility = {
  /** The path of a file in the general storage, made when it isn't there yet; none when there is no such place. */
  async createTempFile(name: string): Promise<string | undefined> {
    if (directories.external === undefined) return undefined
    const path = join(directories.external, name)
    try {
      await (await open(path, 'a')).close()
      return path
    } catch {
      return undefined
    }
  },
}
