import { catchError, defer, EMPTY, filter, merge, type Observable, of, switchMap, takeWhile, tap } from 'rxjs'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { JsonObject } from '#common/json_records.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { isMetadataType, metadataSchemas, objectIdOf } from '#src/records/metadata.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { loggablePageKey, PageCache } from '#src/server_answers/page_cache.ts'
import { ApiBase } from './api_base.ts'
import { localTimeWithOffset } from './local_time.ts'

type Page = Observable<ResponseFragment>

const objectPrefix = 'object.'
const nothingToShow = new ResponseFragment({}, undefined, { isFailure: true })

export const apiLogger = Logger.named('API')

/** Pages come from the phone's store and from the server at once; what the server says is kept for the next time. */
export abstract class ApiPages extends ApiBase {
  /**
   * A single failure when there is neither a stored page nor a connection. The stored page is that of an earlier answer to
   * the same question, unless `stored` is another one.
   */
  protected getPage(
    path: string,
    body: JsonObject,
    { stampSendTime = false, cachePage = true, stored: question = body } = {},
  ): Page {
    const { pageCache, connectivity } = this.core
    const key = PageCache.cacheKey(path, body)
    const storedKey = PageCache.cacheKey(path, question)
    return defer(async () => (cachePage ? pageCache.readPageWithStream(storedKey) : undefined)).pipe(
      catchError(error => {
        apiLogger.warning(`the stored page ${loggablePageKey(key)} can't be read: ${errorNameOf(error)}`)
        return of(undefined)
      }),
      switchMap(stored => {
        const { isOnline } = connectivity
        const name = loggablePageKey(key)
        apiLogger.info(`loading ${name} from cache ==> ${stored ? 'got page' : 'not found'}`)
        if (isOnline) apiLogger.info(`loading ${name} from backend`)
        else if (!stored) return of(nothingToShow)
        const live = isOnline ? this.#ask(path, body, stampSendTime) : EMPTY
        return this.handleFragments(key, merge(stored ?? EMPTY, live), { cachePage })
      }),
    )
  }

  /**
   * Hands on the sections of a page, and stores the objects that it names before the section that names them. A stored
   * section never follows a live one. A page whose answer ends well is kept.
   */
  handleFragments(key: string, fragments: Page, { cachePage = true } = {}): Page {
    return defer(() => {
      const toKeep: ResponseFragment[] = []
      const liveTypes = new Set<string>()
      const objects: ResponseFragment[] = []
      let hasFailed = false
      const storeObjects = () => {
        for (const fragment of objects.splice(0)) this.#storeObject(fragment)
      }
      return fragments.pipe(
        takeWhile(({ isFailure }) => {
          hasFailed = isFailure
          return !isFailure
        }),
        filter(fragment => {
          const { isFromCache, type } = fragment
          if (type !== undefined && !isFromCache && fragment.isText) toKeep.push(fragment)
          if (type?.startsWith(objectPrefix)) {
            objects.push(fragment)
            return false
          }
          storeObjects()
          if (type === undefined) return !isFromCache
          if (!isFromCache) liveTypes.add(type)
          return !isFromCache || !liveTypes.has(type)
        }),
        tap({
          complete: () => {
            if (hasFailed) return
            storeObjects()
            if (!cachePage || toKeep.length === 0) return
            apiLogger.info(`caching page ${loggablePageKey(key)}, with ${toKeep.length} fragments`)
            this.core.pageCache.cachePage(key, toKeep)
          },
        }),
      )
    })
  }

  /** A browser's page as the server narrows it; nothing when it can't. It is neither kept nor taken from the store. */
  protected getFocusedPage(path: string, body: JsonObject): Page {
    return defer(() => {
      const { connectivity, flags } = this.core
      if (!flags.enableFocus || !connectivity.isOnline) return EMPTY
      const answer = connectivity.pages.post(path, HttpContent.fromJson(body)).pipe(
        catchError(error => {
          apiLogger.warning(`focused ${path}: ${error}`)
          return EMPTY
        }),
      )
      return this.handleFragments(PageCache.cacheKey(path, body), answer, { cachePage: false })
    })
  }

  #ask(path: string, body: JsonObject, stampSendTime: boolean): Page {
    const { pages } = this.core.connectivity
    const content = HttpContent.fromJson(body)
    if (!stampSendTime) return pages.post(path, content)
    const contentAtSend = () =>
      HttpContent.fromJson({ ...body, localTime: localTimeWithOffset(new Date(clock.now())) })
    return pages.post(path, content, { contentAtSend, holdsWithNoLimit: true })
  }

  #storeObject(fragment: ResponseFragment): void {
    const type = fragment.type?.slice(objectPrefix.length) ?? ''
    if (!isMetadataType(type)) return
    const { success, data, error } = metadataSchemas[type].safeParse(fragment.jsonData)
    if (!success) {
      apiLogger.warning(`a page names a damaged ${type}`, error)
      return
    }
    const { objects } = this.core
    // An old page must not undo what has been learnt since.
    const stored = fragment.isFromCache
      ? objects.readObject(type, objectIdOf(type, data), { metadata: data })
      : objects.storeObject(type, data)
    unawaited(Promise.resolve(stored), 'storing an object of a page')
  }
}
