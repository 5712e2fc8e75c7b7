/*
 * Resolves a picture's reference and size to the path of a file, fetching the picture only when no
 * exact file for it exists. Continue tiles are rendered, other pictures come from the artwork
 * cache, and both arrive as bytes with a note on whether they are final. Exact and approximate
 * pictures get different file names, and only the exact one counts as found on the next request.
 * Construction also starts a clean-up of old files, which nobody waits for.
 */
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { directories, writeWholeFile } from '#platform/files/files.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import {
  isContinueTileImageId,
  renderShownContinueTileArt,
} from '#src/continue_listening/continue_tile_picture.ts'
import type { Core } from '#src/core/core.ts'
import { S } from '#src/l10n/s.ts'
import { SourceFailure } from '../domain.ts'

const aspectRatio = '1by1'
/** In milliseconds. */
const keptFor = 14 * 24 * 60 * 60 * 1000

interface Picture {
  readonly bytes: Uint8Array
  /** Until there is a better one, which is then looked for again. */
  readonly isApproximate: boolean
}

/** Gives the car's host pictures as files, since it can't ask the server for them. */
export class AndroidAutoArtworkSource {
  readonly #core: Core
  readonly #directory = join(directories.temporary, 'aa-artwork-src')
  /** By the files that they are for. */
  readonly #fetches = new Map<string, Promise<string>>()

  constructor(core: Core) {
    this.#core = core
    unawaited(this.#removeOld(), 'pruning stale artwork')
  }

  async resolveArtwork(reference: string, pixels: number): Promise<string> {
    const path = this.#pathOf(reference, pixels, '.img')
    // Only the exact file ends the search here. An approximate one has another ending, so the next
    // request tries again for something better.
    if (existsSync(path)) return path
    // Requests for the same picture and size share one fetch while it runs. The entry goes when it
    // settles, also after a failure, so an error isn't kept and a later request starts afresh.
    return this.#fetches.getOrInsertComputed(path, () =>
      this.#fetch(reference, pixels).finally(() => this.#fetches.delete(path)),
    )
  }

  async #fetch(reference: string, pixels: number): Promise<string> {
    const picture = isContinueTileImageId(reference)
      ? await this.#continueTile(reference, pixels)
      : await this.#artwork(reference, pixels)
    if (!picture) {
      const { isOnline, status } = this.#core.connectivity
      const why = `no bytes for ${reference} at ${pixels}px (status: ${status}, online: ${isOnline})`
      // Being offline explains a missing picture; while online the cause isn't known.
      throw new SourceFailure(isOnline ? 'unknown' : 'offline', why)
    }
    const path = this.#pathOf(reference, pixels, picture.isApproximate ? '-approx.img' : '.img')
    // An approximate file that is already there stays as it is, even if the new approximation
    // differs.
    if (!existsSync(path)) await writeWholeFile(path, picture.bytes)
    return path
  }

  async #artwork(reference: string, size: number): Promise<Picture | undefined> {
    const { artworkCache } = this.#core.cache
    const artwork = await artworkCache.getImage(reference, { aspectRatio, size, preferExactSize: true })
    return artwork && { bytes: artwork.bytes, isApproximate: !artwork.isExactSize }
  }

  async #continueTile(imageId: string, pixels: number): Promise<Picture | undefined> {
    const { state } = di.get(ContinueListeningCubit)
    const { artworkCache } = this.#core.cache
    const still = await renderShownContinueTileArt(artworkCache, imageId, pixels, state, S.current)
    return still && { bytes: still.pngBytes, isApproximate: still.incomplete }
  }

  /** Other servers may call other pictures the same. */
  #pathOf(reference: string, pixels: number, ending: string): string {
    // Size and shape are part of the name, so 300 and 512 pixels of one picture are two files. The
    // hash makes a valid file name of a reference that may contain slashes.
    const name = [this.#core.connectivity.cacheScope, reference, pixels, aspectRatio].join('|')
    return join(this.#directory, createHash('sha1').update(name).digest('hex') + ending)
  }

  async #removeOld(): Promise<void> {
    // Reading the directory would fail if it didn't exist yet; with `recursive`, an existing one
    // is no error.
    await mkdir(this.#directory, { recursive: true })
    for (const entry of await readdir(this.#directory, { withFileTypes: true })) {
      const path = join(this.#directory, entry.name)
      // Age counts from the writing of the file, not from its last use, so a picture in daily use
      // also goes after fourteen days and is then fetched again.
      if (entry.isFile() && (await stat(path)).mtimeMs < clock.now() - keptFor)
        await rm(path, { force: true })
    }
  }
}
