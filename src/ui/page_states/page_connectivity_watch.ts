import { from, map, merge, type Observable } from 'rxjs'
import type { ServerAnswering } from '#src/connectivity/network/answers/screen_answer.ts'
import { LoadRetry } from './load_retry.ts'

/** What a page follows of the connectivity. */
export interface PageConnectivity {
  readonly serverAnswering: ServerAnswering
  readonly serverAnsweringChanges: Observable<ServerAnswering>
}

/** Reloads a page that has failed as soon as the server answers again. */
export class PageConnectivityWatch {
  readonly #reload: () => void
  readonly #retry: LoadRetry
  readonly #answers

  constructor(connectivity: PageConnectivity, reload: () => void) {
    this.#reload = reload
    this.#retry = new LoadRetry(connectivity.serverAnswering)
    // What holds already comes when the first load has begun, which so gets one more chance.
    const present = from(Promise.resolve()).pipe(map(() => connectivity.serverAnswering))
    this.#answers = merge(present, connectivity.serverAnsweringChanges).subscribe(answering => {
      if (this.#retry.serverAnswering(answering)) this.#reload()
    })
  }

  loadStarted(): void {
    this.#retry.started()
  }

  /** The server has sent something of the page. */
  pageLoaded(): void {
    this.#retry.ended(false)
  }

  pageFailed(): void {
    if (this.#retry.ended(true)) this.#reload()
  }

  close(): void {
    this.#answers.unsubscribe()
  }
}
