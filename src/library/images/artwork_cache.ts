import { readFile } from 'node:fs/promises'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { UriImageCacheManager } from '#src/library/images/uri_image_cache_manager.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Loggers } from '#src/logging/logging_category.ts'

export interface ArtworkOptions {
  /** Such as "1by1"; needed where the address has a place for it. */
  readonly aspectRatio?: string | undefined
  /** Rather fetch an image than take one of another size that is at hand. */
  readonly preferExactSize?: boolean
  /** In pixels. */
  readonly size?: number
}

export interface Artwork {
  readonly bytes: Uint8Array
  readonly isExactSize: boolean
}

const largestSize = 1024
const sizes = [largestSize, 512, 256, 128, 64]

/** Pictures of the server as bytes, for those who can't show an image by its address. */
export class ArtworkCache {
  readonly #connectivity: ConnectivityReader
  readonly #images: UriImageCacheManager

  constructor(
    { connectivity }: { readonly connectivity: ConnectivityReader },
    images = UriImageCacheManager.instance,
  ) {
    this.#connectivity = connectivity
    this.#images = images
  }

  /** From the server or, when that doesn't answer, in any size that is on the phone. */
  async getImage(
    imageUri: string,
    { aspectRatio, preferExactSize = false, size = 512 }: ArtworkOptions = {},
  ): Promise<Artwork | undefined> {
    const spec = aspectRatio === undefined ? {} : { aspectRatio }
    const keyOf = (pixels: number) =>
      ImageHelpers.cacheKeyForImageUriWithSpec(this.#connectivity.cacheScope, imageUri, {
        ...spec,
        size: pixels,
      })
    const load = async (pixels: number, url?: string) => {
      const bytes = await this.#load(keyOf(pixels), url)
      return bytes && { bytes, isExactSize: pixels === size }
    }

    if (this.#connectivity.isOnline) {
      const largest = preferExactSize ? undefined : keyOf(largestSize)
      const pixels = largest !== undefined && this.#images.isInMemory(largest) ? largestSize : size
      const template = this.#connectivity.imageUrlOf(imageUri)
      const url =
        template &&
        ImageHelpers.populateImageSpec(template, { ...spec, size: pixels, allowsMissingAspectRatio: true })
      const artwork = await load(pixels, url)
      if (artwork) return artwork
    }
    for (const pixels of preferExactSize ? [size, ...sizes] : sizes) {
      const artwork = await load(pixels)
      if (artwork) return artwork
    }
    return undefined
  }

  async getImageData(imageUri: string, options?: ArtworkOptions): Promise<Uint8Array | undefined> {
    return (await this.getImage(imageUri, options))?.bytes
  }

  /** With an address it is fetched when it isn't on the phone. */
  async #load(key: string | undefined, url: string | undefined): Promise<Uint8Array | undefined> {
    try {
      if (url !== undefined) return (await this.#images.getImage(url, key)).bytes
      const file = key && (await this.#images.getFileFromCache(key))
      return file ? await readFile(file.path) : undefined
    } catch (error) {
      const by = url === undefined ? 'key' : 'uri'
      Loggers.dbOperation.fine(`Artwork load by ${by} failed: ${errorNameOf(error)}`)
      return undefined
    }
  }
}
