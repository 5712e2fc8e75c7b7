import { from, type Observable } from 'rxjs'
import type { JsonObject } from '#common/json_records.ts'
import { lessThan, startsWith } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { CachedMultipartPage } from '#src/database/cached_multipart_page.ts'
import { PageCacheRebuildGeneration } from '#src/database/page_cache_rebuild_generation.ts'
import type { StoreOperation } from '#src/database/store_background_op_queue.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import {
  readPage,
  removeLostParts,
  storedPage,
  storeLongPage,
  withoutBody,
} from '#src/database/stored_page.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { contentOf, type ResponseFragment } from '#src/records/response_fragment.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { believedPage } from './known_to_exist.ts'
import { StaticAPI } from './static_api.ts'

/** Asks the server for pages. Every reader in a worker does. */
type PageSource = Pick<IsolateConnectivityReader, 'requests' | 'pages'>

export interface CacheBrowserPagesParams {
  /** As JSON. */
  readonly browseSettings: JsonObject
  /** The server knows focused lists. */
  readonly enableFocus: boolean
  readonly profileId: string
}

const onlyRow = 1

/** Pages stored from now on belong to this generation. A rebuild begins a new one, and removes the older ones last. */
function currentGeneration(store: Store): number {
  return store.box(PageCacheRebuildGeneration).get(onlyRow)?.generation ?? 0
}

/** A page's key without what the user typed, for logs. */
export function loggablePageKey(key: string): string {
  return key.replace(/"(q|textFilter)":"(?:[^"\\]|\\.)*"/gs, '"$1":"<redacted>"')
}

/** Keeps a page in the place of what was stored under its key. Returns before it is written. */
function storePage(store: Store, key: string, fragments: readonly ResponseFragment[]): void {
  Loggers.dbOperation.fine(() => `Storing cache page ${loggablePageKey(key)}`)
  const rebuildGeneration = currentGeneration(store)
  store
    .box(CachedMultipartPage)
    .putQueued(new CachedMultipartPage({ key, fragments: [...fragments], rebuildGeneration }))
}

/** In bytes. The lists of a large library take seconds to store, and are felt when they are read. */
const longPage = 500_000
/** As many as a library has browsers. */
const mostLongPages = 5
const isLong = (fragments: readonly ResponseFragment[]) =>
  fragments.reduce((sum, { bodyLength }) => sum + bodyLength, 0) >= longPage

/** Keeps a page without showing it. What is no whole page is a failure, and leaves the older one. */
async function prefetchPage(
  { pages }: PageSource,
  store: Store,
  path: string,
  parameters: JsonObject,
): Promise<void> {
  const sent: ResponseFragment[] = []
  await pages.post(path, HttpContent.fromJson(parameters)).forEach(fragment => {
    if (fragment.isFailure) throw new Error(`The server has no ${path} now`)
    if (/^(page|object)\./.test(fragment.type ?? '')) sent.push(fragment)
  })
  const key = PageCache.cacheKey(path, parameters)
  const fragments = believedPage(key, sent, store)
  if (!fragments) throw new Error(`${path} denies what is known to exist`)
  if (isLong(fragments)) storeLongPage.run(key, [...fragments], currentGeneration(store), store)
  else storePage(store, key, fragments)
}

/** For any thread: keeps a page that came while an earlier one was being stored, with which it has to be compared. */
const storeNextPage = threadFunction(
  import.meta.url,
  'storeNextPage',
  (key: string, sent: ResponseFragment[], rebuildGeneration: number, store: Store) => {
    const fragments = believedPage(key, sent, store)
    if (fragments) storeLongPage.run(key, [...fragments], rebuildGeneration, store)
  },
)

/** Finds the first that says the same. A page may have thousands, one for each album of an artist. */
function finderOfSame(known: readonly ResponseFragment[] | undefined) {
  if (!known) return () => undefined
  const byContent = new Map(known.toReversed().map(fragment => [contentOf(fragment), fragment]))
  return (fragment: ResponseFragment) => byContent.get(contentOf(fragment))
}

/** For any thread: removes the pages of a path, and gives their number. */
const removePagesOf = threadFunction(import.meta.url, 'removePagesOf', (path: string, store: Store) =>
  store
    .box(CachedMultipartPage)
    .query({ key: startsWith(`${path}/`) })
    .remove(),
)

/** Server pages as they were last answered, to be shown at once and without a connection. */
export class PageCache {
  readonly #store: Store
  /** As they were last read: the browsers of a library are opened again and again. */
  readonly #longPages = new Map<string, CachedMultipartPage>()
  /** By key, what is still being stored in the background: what comes later must not be overtaken by it. */
  readonly #underway = new Map<string, Promise<unknown>>()

  constructor({ store }: { readonly store: Store }) {
    this.#store = store
  }

  /**
   * Under which a page is kept: its path and what it was asked for, in this order. The time and the settings don't belong
   * to it, and all focused pages share a key.
   */
  static cacheKey(path: string, parameters: JsonObject): string {
    const { localTime, browseSettings, focusCriteria, ...identity } = parameters
    if ('focusCriteria' in parameters) identity['focus'] = true
    return `${path}/${JSON.stringify(identity)}`
  }

  /** Keeps an album's page and the metadata of its tracks. */
  static async cacheAlbumPage(
    albumId: string,
    browseSettings: JsonObject,
    connectivity: PageSource,
    profileId: string,
    store: Store,
  ): Promise<void> {
    await prefetchPage(connectivity, store, '/pages/album', { albumId, profileId, browseSettings })
    const objectIds = await StaticAPI.getAlbumTrackIds(albumId, browseSettings, connectivity)
    await prefetchPage(connectivity, store, '/metadata', { objectIds, browseSettings })
  }

  /** For the task runner: keeps the pages of all library browsers, and fails when one of them can't be had. */
  static readonly cacheBrowserPages = threadFunction(
    import.meta.url,
    'cacheBrowserPages',
    async (context: TaskContext, { browseSettings, enableFocus, profileId }: CacheBrowserPagesParams) => {
      context.getLoggerByName('Core').info('Caching Library Browser Pages')
      const { connectivity, store } = context
      const prefetch = (browser: string, version?: number) =>
        prefetchPage(connectivity, store, `/pages/${browser}browser`, { profileId, browseSettings, version })
      // As the browsers ask for them. The tracks of the whole library are counted on the older page.
      const version = enableFocus ? 3 : 2
      const lists = ['album', 'artist', 'track', 'composer', 'composition']
      // Together they would all be too late with a server that works on one after the other.
      for (const browser of lists) await prefetch(browser, version)
      await prefetch('genre')
      if (enableFocus) await prefetch('track', 2)
    },
  )

  /** The one that the latest rebuild began; 0 before the first. */
  get generation(): number {
    return currentGeneration(this.#store)
  }

  /** Not a page that denies what is known to exist: it may be from before that was known. */
  isCached(path: string, parameters: JsonObject): boolean {
    const key = PageCache.cacheKey(path, parameters)
    const page = readPage(key, this.#store)
    return page !== undefined && believedPage(key, page.fragments, this.#store) !== undefined
  }

  cachePage(key: string, sent: readonly ResponseFragment[]): void {
    const generation = currentGeneration(this.#store)
    if (this.#underway.has(key)) return this.#storeSoon(key, storeNextPage.with(key, [...sent], generation))
    const fragments = believedPage(key, sent, this.#store)
    if (!fragments) return
    if (!isLong(fragments)) return storePage(this.#store, key, fragments)
    // Most lists are still the same the next time.
    const known = this.#knownPage(key)
    const sameOf = finderOfSame(known?.fragments)
    const isSame = known?.fragments.length === fragments.length && fragments.every(sameOf)
    // A page of an earlier generation would go with the next rebuild, or with one that runs.
    if (isSame && known.rebuildGeneration === generation) return
    const news = fragments.map(each => (sameOf(each)?.entity?.apart ? withoutBody(each) : each))
    this.#storeSoon(key, storeLongPage.with(key, news, generation))
  }

  #storeSoon(key: string, operation: StoreOperation<void>): void {
    // Whoever asks for the page meanwhile waits for that.
    const known = this.#longPages.get(key)
    if (known) known.id = 0
    const stored = StoreBackgroundOpQueueManager.executeOperation(this.#store, operation, 'generalQueryOp')
      .catch(error => Loggers.dbOperation.warning(`${loggablePageKey(key)} isn't stored: ${error}`))
      .finally(() => {
        if (this.#underway.get(key) === stored) this.#underway.delete(key)
      })
    this.#underway.set(key, stored)
  }

  /** The fragments, for as many listeners as there are; none when no page is stored under the key. */
  async readPageWithStream(key: string): Promise<Observable<ResponseFragment> | undefined> {
    const known = this.#knownPage(key)
    if (known) return from(known.fragments)
    const page = await storedPage(key, this.#store)
    if (page && isLong(page.fragments)) {
      // What has been read of the same lists needn't be read again.
      const sameOf = finderOfSame(this.#longPages.get(key)?.fragments)
      page.fragments = page.fragments.map(fragment => sameOf(fragment) ?? fragment)
      if (this.#longPages.size === mostLongPages) this.#longPages.clear()
      this.#longPages.set(key, page)
    }
    return page && from(page.fragments)
  }

  /** Gives the new generation. Whoever rebuilds must not go on when this fails. */
  incrementRebuildGeneration(): number {
    try {
      return this.#store.runInTransaction('write', () => {
        const generation = currentGeneration(this.#store) + 1
        this.#store
          .box(PageCacheRebuildGeneration)
          .put(new PageCacheRebuildGeneration({ id: onlyRow, generation }))
        return generation
      })
    } catch (error) {
      Loggers.dbOperation.severe(
        `page cache rebuild generation write failed — ${this.#generationState()}, so the rebuild cannot proceed`,
        error,
        stackOf(error),
      )
      throw error
    }
  }

  /** Gives how many there were. */
  removeEntriesOlderThan(generation: number): number {
    const old = this.#store.box(CachedMultipartPage).query({ rebuildGeneration: lessThan(generation) })
    const count = old.remove()
    removeLostParts(this.#store)
    return count
  }

  /** Forgets what was ever asked for under a path. */
  async forget(path: string): Promise<void> {
    await StoreBackgroundOpQueueManager.executeOperation(
      this.#store,
      removePagesOf.with(path),
      'generalQueryOp',
    )
  }

  async clear(): Promise<number> {
    await Promise.all(this.#underway.values())
    const count = await this.#store.box(CachedMultipartPage).removeAllAsync()
    removeLostParts(this.#store)
    return count
  }

  /** As it is stored now: whoever stores a page gives it another id. */
  #knownPage(key: string): CachedMultipartPage | undefined {
    const page = this.#longPages.get(key)
    return page && this.#idsOf(key).includes(page.id) ? page : undefined
  }

  #idsOf(key: string): readonly number[] {
    return this.#store.box(CachedMultipartPage).query({ key }).findIds()
  }

  #generationState(): string {
    try {
      const rows = this.#store.box(PageCacheRebuildGeneration).count()
      return `counter stuck at ${currentGeneration(this.#store)} with ${rows} row(s)`
    } catch (error) {
      return `generation state unreadable (${error})`
    }
  }
}
