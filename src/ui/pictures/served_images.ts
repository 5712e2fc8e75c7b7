import { createHash } from 'node:crypto'
import { clock } from '#common/clock.ts'
import { NewestEntries } from '#common/newest_entries.ts'
import { shownAddress } from '#src/connectivity/http/http_error.ts'
import {
  ImageEndpointUnknownException,
  UriImageCacheManager,
} from '#src/library/images/uri_image_cache_manager.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { Serve } from '#toolkit/tree/screen_server.ts'

interface ServedImage {
  readonly url: string
  /** What the image is kept under; its address without one. */
  readonly key: string | undefined
}

const types: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.avif': 'image/avif',
  '.bmp': 'image/bmp',
  '.svg': 'image/svg+xml',
}

/** Of the answer for an image that has to wait until it is known where the server is. */
export const endpointUnknownStatus = 503

/** So long the page keeps an image, in seconds. */
const keptFor = 600

/** The page asks the phone for images by names that tell nothing of the server and its addresses. */
class ServedImages {
  /** By name, those that were wanted last. */
  readonly #images = new NewestEntries<string, ServedImage>(20_000)
  /** By source, when the page has last shown it. */
  readonly #shown = new NewestEntries<string, number>(500)
  #renewals = 0

  /** The name stays when the server gets another address. */
  sourceOf(image: ServedImage): string {
    const name = createHash('sha256')
      .update(`${this.#renewals} ${image.key ?? image.url}`)
      .digest('base64url')
    this.#images.set(name, image)
    return `images/${name}`
  }

  /** The page has it. */
  noteShown(source: string): void {
    this.#shown.set(source, clock.elapsed())
  }

  /** Whether the page still has it at hand, and shows it at once. */
  isAtHand(source: string): boolean {
    const shownAt = this.#shown.get(source)
    return shownAt !== undefined && clock.elapsed() - shownAt < keptFor * 1000
  }

  /** The page can't read it: the next one who wants it has it fetched anew. */
  async forget(source: string): Promise<void> {
    const image = this.#images.get(source.replace('images/', ''))
    if (image) await UriImageCacheManager.instance.removeFile(image.key ?? image.url)
  }

  /** All images get other names, so that the page uses none of those that it has kept. */
  renewNames(): void {
    this.#renewals++
  }

  readonly serve: Serve = async (name, _request, response) => {
    const image = this.#images.get(name)
    if (!image) {
      response.writeHead(404).end()
      return
    }
    try {
      const { bytes, extension } = await UriImageCacheManager.instance.getImage(image.url, image.key)
      // The page may have scrolled past it by now.
      if (response.destroyed) return
      response.writeHead(200, {
        'Content-Type': types[extension] ?? 'application/octet-stream',
        'Cache-Control': `private, max-age=${keptFor}`,
        // An SVG that somebody opens by itself runs nothing.
        'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:",
      })
      response.end(bytes)
    } catch (error) {
      Loggers.httpRequest.info(`Failed to load image: ${shownAddress(image.url)} - ${error}`)
      response
        .writeHead(error instanceof ImageEndpointUnknownException ? endpointUnknownStatus : 502)
        .end(String(error))
    }
  }
}

export const servedImages = new ServedImages()
