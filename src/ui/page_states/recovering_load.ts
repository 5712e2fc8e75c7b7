import { LaterTry } from '#common/later_try.ts'
import { type PageConnectivity, PageConnectivityWatch } from './page_connectivity_watch.ts'

interface Load<T> {
  /** Asks for it once. */
  readonly load: () => Promise<T>
  readonly onLoaded: (what: T) => void
  /** Each time. */
  readonly onFailed: (error: unknown) => void
}

/**
 * Loads something. As long as that fails, it tries again by itself: as soon as the server begins to answer, and now and
 * then while it answers all else.
 */
export class RecoveringLoad<T> {
  readonly #load: Load<T>
  readonly #watch: PageConnectivityWatch
  readonly #laterTry = new LaterTry(() => void this.start())
  #latest = 0

  constructor(connectivity: PageConnectivity, load: Load<T>) {
    this.#load = load
    this.#watch = new PageConnectivityWatch(connectivity, () => void this.start())
  }

  /** Never fails, and ends with the first try. Only the outcome of the latest one is told. */
  async start(): Promise<void> {
    const { load, onLoaded, onFailed } = this.#load
    const call = ++this.#latest
    this.#laterTry.cancel()
    this.#watch.loadStarted()
    const outcome = await Promise.try(load).then(
      what => ({ what }),
      error => ({ error }),
    )
    if (call !== this.#latest) return
    if ('error' in outcome) {
      onFailed(outcome.error)
      this.#laterTry.failed()
      this.#watch.pageFailed()
    } else {
      onLoaded(outcome.what)
      this.#laterTry.succeeded()
      this.#watch.pageLoaded()
    }
  }

  close(): void {
    this.#latest++
    this.#laterTry.cancel()
    this.#watch.close()
  }
}
