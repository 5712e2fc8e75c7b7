import { randomUUID } from 'node:crypto'
import { mkdir, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { directories } from '#platform/files/files.ts'
import {
  expectImage,
  type ImageAnswer,
  type ImageFileCache,
  imageExtensionOf,
  validityOf,
} from '#platform/image_file_cache/image_file_cache.ts'
import type { Store } from '#platform/object_store/store.ts'
import { serverPathOf } from '#src/connectivity/services/server_requests.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { BackgroundImageCachingRecord } from '#src/database/background_image_caching_record.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { fetchUriImage } from '#src/library/images/uri_image_cache_manager.ts'
import { coverKeyOf, coverSpec } from './downloaded_covers.ts'

type Reader = Pick<IsolateConnectivityReader, 'cacheScope' | 'imageUrlOf' | 'requests'>

/** Where they wait. */
export const backgroundImageDirectory = (): string => join(directories.documents, 'img')

/** What no record names is left over from a task that was cut off, once it is so old. */
const longestWriting = 60 * 60 * 1000

/** Keeps covers while the application isn't on the screen: files in a folder, until the application takes them over. */
export const BackgroundImageCacheManager = {
  /** Fetches the picture of an album, unless it waits there already: albums may have it in common. */
  async cacheImage(reader: Reader, folder: string, imageUri: string, store: Store): Promise<void> {
    const address = reader.imageUrlOf(imageUri)
    const key = coverKeyOf(reader.cacheScope, imageUri)
    if (address === undefined || key === undefined) throw new Error('unable to transform image uri')
    const url = ImageHelpers.populateImageSpec(address, coverSpec)
    const records = store.box(BackgroundImageCachingRecord)
    if (records.query({ url, key }).findFirst()) return
    const answer = await fetchImage(reader, ImageHelpers.populateImageSpec(imageUri, coverSpec), url)
    expectImage(answer)
    const { bytes, header } = answer
    const name = randomUUID()
    const filePath = join(folder, name)
    const draft = join(folder, `temp-${name}`)
    await mkdir(folder, { recursive: true })
    try {
      await writeFile(draft, bytes)
      await rename(draft, filePath)
    } catch (error) {
      await rm(draft, { force: true })
      throw error
    }
    const record = new BackgroundImageCachingRecord({
      ...{ url, key, filePath },
      fileExtension: imageExtensionOf(header('content-type')),
      eTag: header('etag'),
    })
    record.validTill = new Date(clock.now() + validityOf(header('cache-control')))
    records.put(record)
  },

  /** Takes the files over, until `signal` ends it; the rest is there for the next time. */
  async feedImageCacheWithImagesDownloadedInTheBackground(
    artwork: Pick<ImageFileCache, 'putFile'>,
    folder: string,
    store: Store,
    signal: AbortSignal,
  ): Promise<void> {
    const box = store.box(BackgroundImageCachingRecord)
    for (const { id, eTag, fileExtension: extension, filePath, key, url } of box.getAll()) {
      if (signal.aborted) return
      const bytes = await readFile(filePath).catch(() => undefined)
      const options = { key, extension, ...(eTag !== undefined && { eTag }) }
      if (bytes) await artwork.putFile(url, bytes, options).catch(() => {})
      await rm(filePath, { force: true }).catch(() => {})
      if (store.isClosed) return
      box.remove(id)
    }
    for (const name of await readdir(folder).catch(() => [])) {
      const path = join(folder, name)
      const written = await stat(path).catch(() => undefined)
      if (written && clock.now() - written.mtimeMs > longestWriting) await rm(path).catch(() => {})
    }
  },
}

/** Has the application take them over whenever it is on the screen. */
export class BackgroundImageFeed {
  readonly #artwork: Pick<ImageFileCache, 'putFile'>
  readonly #store: Store
  #end: AbortController | undefined

  constructor(artwork: Pick<ImageFileCache, 'putFile'>, store: Store) {
    this.#artwork = artwork
    this.#store = store
  }

  start(): void {
    if (this.#end) return
    const end = new AbortController()
    this.#end = end
    const feed = BackgroundImageCacheManager.feedImageCacheWithImagesDownloadedInTheBackground(
      this.#artwork,
      backgroundImageDirectory(),
      this.#store,
      end.signal,
    )
    unawaited(
      feed.finally(() => {
        this.#end = undefined
      }),
      'taking over covers from the background',
    )
  }

  stop(): void {
    this.#end?.abort()
  }
}

/** Pictures of the server come from there, whatever way leads to it now. */
async function fetchImage({ requests }: Reader, imageUri: string, url: string): Promise<ImageAnswer> {
  if (serverPathOf(imageUri) === undefined) return fetchUriImage(url, {})
  const { status, headers, body } = await requests.get(imageUri)
  return { status, bytes: body, header: name => headers[name] }
}
