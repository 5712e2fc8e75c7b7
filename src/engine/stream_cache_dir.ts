import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { reportFailure } from '#common/failures.ts'

/** Where the engine keeps streams that it has played; it used to keep them among the application's own files. */
export async function prepareStreamCacheDir(
  cacheDirectory: string,
  supportDirectory: string,
  onDeleteError: (error: unknown) => void,
): Promise<string> {
  await rm(join(supportDirectory, 'vosk'), { recursive: true, force: true }).catch(onDeleteError)
  const directory = join(cacheDirectory, 'vosk')
  // On a full disk the engine does without.
  await mkdir(directory, { recursive: true }).catch(error => reportFailure(error, 'making the stream cache'))
  return directory
}
