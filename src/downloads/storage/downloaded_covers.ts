/*
 * Keeps cover images of downloaded albums in a file cache of their own, apart from the general
 * image cache. Album ids lead through the store to image uris, and these, with the server's scope,
 * to cache keys; comparing sets of keys then decides what to fetch and what to remove. `tend`
 * fills gaps and sweeps out the rest, one run at a time, until a refill has been complete. Where
 * the key of a needed cover can't be told, the comparison is given up and nothing is removed.
 */
import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { defer, filter, map, merge, type Observable, of } from 'rxjs'
import { directories } from '#platform/files/files.ts'
import { ImageFileCache } from '#platform/image_file_cache/image_file_cache.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { fetchUriImage, UriImageCacheManager } from '#src/library/images/uri_image_cache_manager.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { BackgroundDownloadSupport } from '../background_download_support.ts'

/**
 * In milliseconds: 1000 years of 365 days, each day 86,400,000.
 */
const thousandYears = 31_536_000_000_000

/** The covers of downloaded albums, which stay for as long as these do. */
export class DownloadedArtworkCacheManager extends ImageFileCache {
  /**
   * Both bounds are set out of reach, so that neither the number of files nor their age pushes a
   * cover out. Removal is left to `DownloadedCovers`, which knows the albums.
   */
  constructor(fetch = fetchUriImage) {
    const name = 'downloadedArtwork'
    super({
      name,
      directory: join(directories.support, name),
      fetch,
      maximumFiles: 2 ** 31,
      stalePeriod: thousandYears,
    })
  }
}

/** The size in which a cover is kept; all others are made from it. */
export const coverSpec = { size: 1024, aspectRatio: '4by3' }

/** None while no server is bound. */
export const coverKeyOf = (scope: string | undefined, imageUri: string): string | undefined =>
  ImageHelpers.cacheKeyForImageUriWithSpec(scope, imageUri, coverSpec)

interface Cover {
  readonly albumId: string
  /** None when nothing is known of the album yet. */
  readonly imageUri: string | undefined
}

/**
 * Tells three cases apart. An album without metadata is kept with an undefined uri, as it may yet
 * have a picture; one whose metadata holds no uri string is dropped; the others come with their
 * uri.
 */
function coversOf(albumIds: readonly string[], store: Store): Cover[] {
  const states = store.box(CoreObjectState)
  return albumIds.flatMap(albumId => {
    const { metadata } = states.query({ objectId: albumId }).findFirst() ?? {}
    const imageUri = metadata?.['imageUri']
    if (metadata && typeof imageUri !== 'string') return []
    return [{ albumId, imageUri: imageUri as string | undefined }]
  })
}

/** Of the downloaded albums; those that have no picture are left out. */
const readCovers = threadFunction(import.meta.url, 'readCovers', (store: Store): Cover[] =>
  coversOf(store.box(DownloadableEntity).query({ objectType: 'album' }).values('objectId'), store),
)

interface CoverSources {
  readonly store: Store
  readonly connectivity: ConnectivityReader
}

/** Sees to it that downloaded albums have their covers when there is no connection, and that no others are kept. */
export class DownloadedCovers {
  readonly #sources: CoverSources
  readonly #images: UriImageCacheManager
  readonly #artwork: ImageFileCache
  #isTending = false
  /**
   * Nothing sets it back after a complete refill, so later calls of `tend` on this object return
   * at once.
   */
  #isDone = false

  /**
   * Also hands the artwork cache to the image manager, which is shared by default; `dispose` takes
   * it back.
   */
  constructor(
    sources: CoverSources,
    { artwork = new DownloadedArtworkCacheManager(), images = UriImageCacheManager.instance } = {},
  ) {
    this.#sources = sources
    this.#images = images
    this.#artwork = artwork
    images.downloadedArtwork = artwork
  }

  /** When missing covers may be there to be had. */
  static tendTimes(
    port: Pick<MainConnectivityPort, 'networkChanges' | 'serverAnswerChanges' | 'serverAnswering'>,
  ): Observable<void> {
    // `defer` reads the server's state at the time of subscription, not when this method is
    // called. Any state but 'no' counts as a chance at the start. Wi-Fi is a time of its own
    // because the user's preference may forbid fetching without it.
    return merge(
      defer(() => of(port.serverAnswering !== 'no')).pipe(filter(Boolean)),
      port.serverAnswerChanges.pipe(filter(Boolean)),
      port.networkChanges.pipe(filter(type => type === 'wifi')),
    ).pipe(map(() => undefined))
  }

  /** Fetches it unless it is there. */
  async cacheCover(albumId: string): Promise<void> {
    const [cover] = coversOf([albumId], this.#sources.store)
    // An album without a picture needs no cover, so this is no failure. An album not known yet
    // throws instead, which lets the caller tell the two apart.
    if (!cover) return
    if (cover.imageUri === undefined) throw new Error(`nothing is known of the album ${albumId} yet`)
    const { connectivity } = this.#sources
    // Built by `coverKeyOf`, as in `#refill` and `#keysOf`. A key made in another way would not be
    // found there, and the sweep would remove the file.
    const key = coverKeyOf(connectivity.cacheScope, cover.imageUri)
    const url = connectivity.imageUrlOf(cover.imageUri)
    if (key === undefined || url === undefined) throw new Error('unable to transform image uri')
    await this.#artwork.getImageFile(ImageHelpers.populateImageSpec(url, coverSpec), key)
  }

  /** Until every cover has been there once. */
  async tend(): Promise<void> {
    if (this.#isTending || this.#isDone) return
    this.#isTending = true
    try {
      const covers = await this.#readCovers()
      // Leaves `#isDone` false, so that the next call looks again for albums downloaded since.
      if (covers.length === 0) return
      this.#isDone = await this.#refill(covers)
      // Runs after an incomplete refill too, since which covers are needed doesn't depend on
      // whether they could be fetched.
      await this.#sweep()
    } catch (error) {
      Loggers.download.warning(`the downloaded covers were not tended: ${error}`)
    } finally {
      this.#isTending = false
    }
  }

  /** Not those that others have too. */
  async removeCoversOfRemovedAlbums(removed: readonly ObjectId[]): Promise<void> {
    const albumIds = removed.flatMap(({ objectId, objectType }) => (objectType === 'album' ? [objectId] : []))
    if (albumIds.length === 0) return
    // The records of the removed albums must be gone from the store by now. If they were still
    // there, their keys would count as kept and no file would go.
    const kept = this.#keysOf(await this.#readCovers())
    // Albums of unknown uri are left out here, as a single one would make `#keysOf` give undefined
    // and stop the whole removal.
    const leaving = this.#keysOf(coversOf(albumIds, this.#sources.store).filter(({ imageUri }) => imageUri))
    if (!kept || !leaving) return
    // With a and b kept, and b and c leaving, only c is removed: b is still the cover of another
    // album.
    for (const key of leaving.difference(kept)) await this.#artwork.removeFile(key)
  }

  /** `scope` is a server's id. */
  async removeCoversOf(scope: string): Promise<void> {
    try {
      // With nothing to keep, every key of this scope goes, while covers of other servers stay.
      await this.#removeAllBut(new Set(), scope)
    } catch (error) {
      Loggers.download.warning(`the covers of ${scope} were not removed: ${error}`)
    }
  }

  /** Takes covers that were fetched in the background. */
  get artwork(): Pick<ImageFileCache, 'putFile'> {
    return this.#artwork
  }

  dispose(): void {
    // Another instance may have put its own cache there meanwhile; that one must not be taken
    // away.
    if (this.#images.downloadedArtwork === this.#artwork) this.#images.downloadedArtwork = undefined
    this.#artwork.close()
  }

  async #readCovers(): Promise<Cover[]> {
    const { store } = this.#sources
    const covers = await StoreBackgroundOpQueueManager.executeOperation(
      store,
      readCovers,
      'downloadableQueryOp',
    )
    // A failed read must not pass for an empty list: the sweep would then find no cover needed and
    // remove them all.
    if (!covers) throw new Error('the downloaded albums could not be read')
    return covers
  }

  /** Whether all of them are there now. */
  async #refill(covers: readonly Cover[]): Promise<boolean> {
    const { connectivity } = this.#sources
    const mayFetch = !BackgroundDownloadSupport.isDisallowedByWifiPreference(connectivity)
    let isComplete = true
    for (const { albumId, imageUri } of covers) {
      const key = imageUri === undefined ? undefined : coverKeyOf(connectivity.cacheScope, imageUri)
      if (key === undefined || (await this.#artwork.getFileFromCache(key))) continue
      try {
        // The general image cache is asked first. That needs no connection, so it helps even while
        // the preference forbids fetching.
        const file = await this.#images.getFileFromCache(key)
        if (file) {
          const extension = extname(file.path)
          // Stored under the same key, so the next pass finds it in the artwork cache and skips
          // it.
          await this.#artwork.putFile(file.url, await readFile(file.path), { key, extension })
        } else if (mayFetch) await this.cacheCover(albumId)
        else isComplete = false
      } catch (error) {
        // One cover that fails doesn't hold up the others; it only marks the pass incomplete, so a
        // later `tend` tries again.
        Loggers.download.warning(`the cover of ${albumId} did not refill: ${error}`)
        isComplete = false
      }
    }
    return isComplete
  }

  async #sweep(): Promise<void> {
    const { cacheScope } = this.#sources.connectivity
    // Read anew, because albums may have come or gone while the refill was waiting for files and
    // the network.
    const kept = this.#keysOf(await this.#readCovers())
    if (cacheScope !== undefined && kept) await this.#removeAllBut(kept, cacheScope)
  }

  /** None when one of them can't be told: then nobody knows which covers are needed. */
  #keysOf(covers: readonly Cover[]): Set<string> | undefined {
    const { cacheScope } = this.#sources.connectivity
    const keys = covers.map(({ imageUri }) =>
      imageUri === undefined ? undefined : coverKeyOf(cacheScope, imageUri),
    )
    // Uris a and a give a set with one key, a and undefined give undefined. No covers at all give
    // an empty set, which is truthy and so passes the callers' checks as a known answer.
    return keys.includes(undefined) ? undefined : new Set(keys as string[])
  }

  async #removeAllBut(kept: ReadonlySet<string>, scope: string): Promise<void> {
    // The colon belongs to the prefix: without it, scope s1 would also match the keys of s10.
    for (const key of await this.#artwork.storedKeys())
      if (key.startsWith(`${scope}:`) && !kept.has(key)) await this.#artwork.removeFile(key)
  }
}
