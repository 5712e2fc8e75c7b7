import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'

/** Where the engine keeps streams that it has played; it used to keep them among the application's own files. */
export async function prepareStreamCacheDir(
  cacheDirectory: string,
  supportDirectory: string,
  onDeleteError: (error: unknown) => void,
): Promise<string> {
  await rm(join(supportDirectory, 'vosk'), { recursive: true, force: true }).catch(onDeleteError)
  const directory = join(cacheDirectory, 'vosk')
  await mkdir(directory, { recursive: true })
  return directory
}
