import { join } from 'node:path'
import { clock, TimeoutError } from '#common/clock.ts'
import { directories } from '#platform/files/files.ts'
import { createHttpClient, type HttpClient } from '#platform/http/http_client.ts'
import { Slots } from '#platform/http/slots.ts'
import {
  type ImageFetch,
  type ImageFile,
  ImageFileCache,
} from '#platform/image_file_cache/image_file_cache.ts'

/** An image of the server isn't cached, and there is no address to fetch it from. */
export class ImageEndpointUnknownException extends Error {
  override name = 'ImageEndpointUnknownException'

  constructor(key: string) {
    super(`no file on disk for ${key}, and no endpoint`)
  }
}

const longestFetch = 60_000
const slots = new Slots(() => 10)
let client: HttpClient | undefined

/** Fetches images for the caches, ten at a time. */
export const fetchUriImage: ImageFetch = async (url, headers) => {
  if (url.trim() === '') throw new Error('invalid url')
  const end = new AbortController()
  const giveBack = await slots.take('images', end.signal)
  const timer = clock.after(longestFetch, () => end.abort(new TimeoutError('The image takes too long')))
  try {
    client ??= createHttpClient()
    client.configure({ connectionTimeout: 5000 })
    const request = await client.open('GET', url, end.signal)
    request.followRedirects = true
    request.maxRedirects = 5
    for (const [name, value] of Object.entries(headers)) request.setHeader(name, value)
    const answer = await request.send()
    return { status: answer.status, header: name => answer.header(name), bytes: await answer.bytes() }
  } finally {
    timer.cancel()
    giveBack()
  }
}

/** The images of downloaded albums, which outlast all others. */
export interface DownloadedArtwork {
  getFileFromCache(key: string): Promise<ImageFile | undefined>
}

/** The one file cache of server images. */
export class UriImageCacheManager extends ImageFileCache {
  static #instance: UriImageCacheManager | undefined

  /** Asked for what isn't here; set by the downloads. */
  downloadedArtwork: DownloadedArtwork | undefined

  static get instance(): UriImageCacheManager {
    UriImageCacheManager.#instance ??= new UriImageCacheManager()
    return UriImageCacheManager.#instance
  }

  constructor(fetch = fetchUriImage) {
    const name = 'libCachedImageData'
    super({ name, directory: join(directories.temporary, name), fetch })
  }

  override async getFileFromCache(key: string): Promise<ImageFile | undefined> {
    return (await super.getFileFromCache(key)) ?? this.downloadedArtwork?.getFileFromCache(key)
  }

  /** An address that is still a path of the server ("api:") is served from the cache alone. */
  override async getImageFile(url: string, key = url): Promise<ImageFile> {
    if (!url.startsWith('api:')) return super.getImageFile(url, key)
    const file = await this.getFileFromCache(key)
    if (!file) throw new ImageEndpointUnknownException(key)
    return file
  }
}
