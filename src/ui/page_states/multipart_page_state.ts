import { type Observable, Subscription } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { durationText } from '#common/duration_text.ts'
import { reportFailure } from '#common/failures.ts'
import { utcNow } from '#common/utc_time.ts'
import type { SyncCause } from '#src/core/sync/sync_cause.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import type { MultipartLoader } from './multipart_loader.ts'
import { type PageConnectivity, PageConnectivityWatch } from './page_connectivity_watch.ts'
import type { PageFragment } from './page_fragments.ts'
import { type LoadInitiation, PageState } from './page_state.ts'
import { containsFragmentsWithKeys } from './section_lists.ts'

/** What pages need of the `Core`. */
export interface PageCore {
  readonly connectivity: PageConnectivity
  sync(options: { cause: SyncCause }): Promise<unknown>
}

/** When a load has the library synchronised as well. */
export type PageLoadSyncBehavior = 'syncBeforeLoad' | 'syncAfterLoad' | 'noSync'

type Page = Observable<ResponseFragment>
type Loader = Pick<MultipartLoader, 'onFragment' | 'dispose'>

const responseLimit = 5000
const primaryContentLimit = 15_000
const completionLimit = 30_000
const retryPause = 1000
const syncPause = 500

/**
 * The data of a page that the server sends part by part. A load that fails is tried once more before the page counts as
 * failed, and again when the server answers again.
 */
export abstract class MultipartPageState<
  Core extends PageCore = PageCore,
  Facts = unknown,
> extends PageState {
  readonly core: Core
  readonly pageName: string
  protected readonly logger: Logger
  /** What the page shows; each kind of page fills it as it likes. */
  fragments: readonly PageFragment<Facts>[] = []
  /** Of a library browser that can be narrowed. */
  focusCubit: { fetchQueryInfo(): unknown } | undefined
  readonly #watch: PageConnectivityWatch
  readonly #loaders = new Set<Loader>()
  readonly #streams = new Subscription()
  /** The newest one, if it was asked for while the server didn't answer. */
  #waitingStream: Subscription | undefined
  #openPage: (() => Page) | undefined
  #loadTimers: Timer[] = []
  /** Only the newest stream counts. */
  #generation = 0
  #failures = 0
  /** The server has sent something of the page in the present attempt. */
  #isArriving = false
  #lastLoadInitiationTime: Date | undefined
  #waitingSync: { done: PromiseWithResolvers<unknown>; cause: SyncCause; timer: Timer } | undefined

  constructor(core: Core, pageName: string) {
    super()
    this.core = core
    this.pageName = pageName
    this.logger = Logger.named(pageName)
    this.#watch = new PageConnectivityWatch(core.connectivity, () => this.reload())
  }

  get pageLoadSyncBehavior(): PageLoadSyncBehavior {
    return 'syncAfterLoad'
  }

  override get lastLoadInitiationTime(): Date | undefined {
    return this.#lastLoadInitiationTime
  }

  /** `openPage` asks for the page anew each time. */
  load(openPage: () => Page): void {
    this.#openPage = openPage
    this.logger.info(`load page ${this.pageName}`)
    this.#startLoad('programmatic')
  }

  override reload(initiation: LoadInitiation = 'programmatic'): void {
    if (!this.#openPage) return
    this.logger.info(`reloading page ${this.pageName} (timestamp - ${utcNow()})`)
    this.#startLoad(initiation)
  }

  /** Hears of every part before the loaders do. */
  protected onFragment(_fragment: ResponseFragment): void {}

  protected onFinishedLoading(): void {
    if (this.loadFailed) return
    this.logger.info('finished loading')
    this.isLoading = false
    this.loadInitiation = 'none'
    this.notifyListeners()
  }

  /** One attempt has failed. */
  protected onBackendOffline(): void {
    this.#failures++
    this.logger.info(`onBackendOffline attempt=${this.#failures}`)
    const isFirst = this.#failures === 1
    this.logger.info(isFirst ? `retrying to load page ${this.pageName}` : 'load failed')
    this.isLoading = isFirst
    this.loadFailed = !isFirst
    if (isFirst) {
      const retry = () => {
        // It had broken off: the server may be away, and come back while the page is asked for once more.
        if (this.#isArriving) this.#watch.loadStarted()
        this.#readPage()
        this.notifyListeners()
      }
      this.#loadTimers.push(clock.after(retryPause, retry))
    } else {
      this.loadInitiation = 'none'
      this.#watch.pageFailed()
    }
    this.notifyListeners()
  }

  onFocusFilterChanged(): void {
    this.focusCubit?.fetchQueryInfo()
  }

  /** Whether there are sections with all of these keys that have been made since the last load began. */
  containsRecentFragmentsWithKeys(
    fragments: readonly PageFragment<never>[],
    keys: Iterable<string>,
  ): boolean {
    const since = this.#lastLoadInitiationTime?.getTime() ?? 0
    return containsFragmentsWithKeys(
      fragments.filter(({ time }) => time.getTime() >= since),
      keys,
    )
  }

  registerLoader(loader: Loader): void {
    this.#loaders.add(loader)
  }

  unregisterLoader(loader: Loader): void {
    this.#loaders.delete(loader)
  }

  override dispose(): void {
    for (const loader of [...this.#loaders]) loader.dispose()
    this.#watch.close()
    this.#cancelLoadTimers()
    this.#waitingSync?.timer.cancel()
    this.#waitingSync?.done.resolve(undefined)
    this.#waitingSync = undefined
    this.#streams.unsubscribe()
    super.dispose()
  }

  #startLoad(initiation: LoadInitiation): void {
    if (this.isDisposed) return
    const cause = initiation === 'interactive' ? 'pull' : 'pageLoad'
    if (this.pageLoadSyncBehavior === 'syncBeforeLoad') this.#sync(cause)
    this.isLoading = true
    this.loadFailed = false
    this.loadInitiation = initiation
    this.#lastLoadInitiationTime = new Date(clock.now())
    this.#failures = 0
    this.#watch.loadStarted()
    this.#readPage()
    this.notifyListeners()
    if (this.pageLoadSyncBehavior === 'syncAfterLoad') this.#sync(cause)
  }

  /** Has the library synchronised soon: once for all who ask until then, and as a pull when one of them is. */
  #sync(cause: SyncCause): void {
    this.#waitingSync?.timer.cancel()
    const done = this.#waitingSync?.done ?? Promise.withResolvers<unknown>()
    const strongest = this.#waitingSync?.cause === 'pull' ? 'pull' : cause
    this.refreshFuture = done.promise
    const timer = clock.after(syncPause, () => {
      this.#waitingSync = undefined
      done.resolve(Promise.try(() => this.core.sync({ cause: strongest })).catch(() => {}))
    })
    this.#waitingSync = { done, cause: strongest, timer }
  }

  #readPage(): void {
    if (this.isDisposed || !this.#openPage) return
    this.#cancelLoadTimers()
    // A slow answer is kept for the next time, but questions that wait for a server would all be asked when it is back.
    if (!this.#isArriving) this.#waitingStream?.unsubscribe()
    const generation = ++this.#generation
    this.#isArriving = false
    const { pageName } = this
    let isOver = false
    let hasFragment = false
    const isCurrent = () => !isOver && generation === this.#generation
    const fail = (message: string) => {
      isOver = true
      this.logger.info(message)
      this.onBackendOffline()
    }
    const limit = (time: number, isMissed: () => boolean, messageOf: (time: string) => string) =>
      clock.after(time, () => {
        if (isCurrent() && isMissed()) fail(`${messageOf(durationText(time))}, declaring failure`)
      })
    this.#loadTimers = [
      limit(
        responseLimit,
        () => !hasFragment,
        time => `failed to load page ${pageName}: didn't get HTTP response within ${time}`,
      ),
      limit(
        primaryContentLimit,
        () => !this.primaryContentReceived,
        time => `couldn't load primary page content within ${time} for page ${pageName}`,
      ),
      limit(
        completionLimit,
        () => true,
        time => `couldn't load page ${pageName} within ${time}`,
      ),
    ]
    const stream = this.#openPage().subscribe({
      next: fragment => {
        if (!isCurrent()) return
        if (fragment.isFailure) return fail(`got failure fragment, declaring failure of page ${pageName}`)
        hasFragment = true
        this.#takeFragment(fragment)
      },
      error: error => {
        if (isCurrent()) fail(`got onError ${error} for page ${pageName}, declaring failure`)
      },
      complete: () => {
        if (!isCurrent()) return
        isOver = true
        this.onFinishedLoading()
      },
    })
    this.#waitingStream = this.core.connectivity.serverAnswering === 'no' ? stream : undefined
    this.#streams.add(stream)
  }

  #takeFragment(fragment: ResponseFragment): void {
    const { type, isFromCache } = fragment
    const { pageName, primaryContentReceived } = this
    this.logger.info(
      `got fragment ${type} for page ${pageName} - isFromCache=${isFromCache} primaryContentReceived=${primaryContentReceived} time=${utcNow()}`,
    )
    if (type !== undefined && !isFromCache) {
      this.#isArriving = true
      this.#watch.pageLoaded()
    }
    try {
      this.onFragment(fragment)
    } catch (error) {
      reportFailure(error, `taking ${type} of page ${this.pageName}`)
    }
    for (const loader of [...this.#loaders]) loader.onFragment(fragment)
  }

  #cancelLoadTimers(): void {
    for (const timer of this.#loadTimers.splice(0)) timer.cancel()
  }
}
