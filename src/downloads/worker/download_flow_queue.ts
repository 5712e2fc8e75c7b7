import { clock, delay, type Timer } from '#common/clock.ts'
import { AsyncCanceledException, ParallelAsyncStage } from '#common/parallel_async_stage.ts'
import { isServerRequestError } from '#src/connectivity/services/request_errors.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import type { DownloadFlowQueueState } from '../download_flow_state.ts'

export interface DownloadFlowQueueOptions<R> {
  readonly parallelism: number
  /** So often may a request fail in a row. */
  readonly maxRetries?: number
  /** When the signal is aborted, nobody is interested in the result any more, but the next run waits for the end. */
  work(request: DownloadItemRequest, signal: AbortSignal): Promise<R>
  /** Each run of `work` goes through it. */
  runTask<T>(task: () => Promise<T>): Promise<T>
  onSuccess(request: DownloadItemRequest, result: R): void
  onRetry(request: DownloadItemRequest, error: unknown, failureCount: number): void
  onFailed(request: DownloadItemRequest, error: unknown, failureCount: number): void
  onCancel?(request: DownloadItemRequest): void
}

/** One stage of the downloads: works on its requests in their order, and tries again what fails. */
export class DownloadFlowQueue<R = void> {
  readonly #options: DownloadFlowQueueOptions<R>
  readonly #stage: ParallelAsyncStage<DownloadItemRequest, R>
  #waiting: DownloadItemRequest[] = []
  /** By the ids of their objects, until one succeeds. */
  readonly #failures = new Map<string, number>()
  readonly #retries = new Map<Timer, DownloadItemRequest>()
  /** Runs that were cancelled and haven't let go yet. */
  readonly #endings = new Set<Promise<unknown>>()
  /** What is to be dropped rather than put back. */
  #isDropped: ((request: DownloadItemRequest) => boolean) | undefined

  constructor(options: DownloadFlowQueueOptions<R>) {
    this.#options = options
    this.#stage = new ParallelAsyncStage<DownloadItemRequest, R>({
      maxParallel: options.parallelism,
      take: () => this.#waiting.shift(),
      process: async (item, signal) => ({ isSuccess: true, item, result: await this.#run(item, signal) }),
      onError: ({ error }) => (isServerRequestError(error) ? delay(1000) : undefined),
      onResult: result => {
        if (result.isSuccess) {
          this.#failures.delete(result.item.item.objectId)
          options.onSuccess(result.item, result.result)
        } else this.#handleFailure(result.item, result.error)
      },
    })
  }

  /** Those that wait for their turn, in this order. */
  get waiting(): readonly DownloadItemRequest[] {
    return this.#waiting
  }

  /** Those that have failed and will be tried again. */
  get retrying(): readonly DownloadItemRequest[] {
    return [...this.#retries.values()]
  }

  get inProgress(): readonly DownloadItemRequest[] {
    return this.#stage.inProgressItems
  }

  get state(): DownloadFlowQueueState {
    return { queueSize: this.#waiting.length, ongoingSize: this.inProgress.length }
  }

  get hasWork(): boolean {
    return this.#waiting.length > 0 || this.inProgress.length > 0 || this.#retries.size > 0
  }

  get isPaused(): boolean {
    return this.#stage.isPaused
  }

  /** All of them, wherever they are now. */
  get requests(): readonly DownloadItemRequest[] {
    return [...this.#waiting, ...this.inProgress, ...this.retrying]
  }

  /** Among those that wait for their turn. */
  hasItemWithContextType(contextType: string): boolean {
    return this.#waiting.some(({ requestContext }) => requestContext === contextType)
  }

  has(isMeant: (request: DownloadItemRequest) => boolean): boolean {
    return this.requests.some(isMeant)
  }

  add(request: DownloadItemRequest): void {
    this.#waiting.push(request)
    this.#stage.wake()
  }

  /** Begins nothing more, and puts back what is in progress. */
  pause(): void {
    this.#stage.pause()
    this.#stage.cancelCurrent()
  }

  resume(): void {
    this.#stage.resume()
  }

  /** Drops such requests unless they are in progress. */
  dropWaiting(isDropped: (request: DownloadItemRequest) => boolean): void {
    this.#waiting = this.#waiting.filter(request => !isDropped(request))
    for (const [timer, request] of this.#retries) {
      if (!isDropped(request)) continue
      timer.cancel()
      this.#retries.delete(timer)
    }
  }

  /**
   * Drops all such requests, wherever they are. Resolves when nothing is done for them any more. What is added meanwhile
   * stays.
   */
  async cancelAll(isDropped: (request: DownloadItemRequest) => boolean): Promise<void> {
    this.dropWaiting(isDropped)
    if (this.inProgress.some(isDropped)) {
      this.#isDropped = isDropped
      try {
        this.#stage.cancelCurrent()
      } finally {
        this.#isDropped = undefined
      }
    }
    await Promise.all(this.#endings)
  }

  dispose(): void {
    for (const timer of this.#retries.keys()) timer.cancel()
    this.#isDropped = () => true
    this.#stage.cancel()
  }

  async #run(request: DownloadItemRequest, signal: AbortSignal): Promise<R> {
    // An earlier run may still write the same files.
    while (this.#endings.size > 0) await Promise.all(this.#endings)
    if (signal.aborted) throw new AsyncCanceledException('The request was cancelled')
    const run = this.#options.runTask(() => this.#options.work(request, signal))
    const ending = run.then(
      () => {},
      () => {},
    )
    signal.addEventListener('abort', () => {
      this.#endings.add(ending)
      void ending.then(() => this.#endings.delete(ending))
    })
    return run
  }

  #handleFailure(request: DownloadItemRequest, error: unknown): void {
    const { maxRetries = 5, onCancel, onFailed, onRetry } = this.#options
    if (error instanceof AsyncCanceledException) {
      onCancel?.(request)
      if (!this.#isDropped?.(request)) this.add(request)
      return
    }
    const { objectId } = request.item
    const count = (this.#failures.get(objectId) ?? 0) + 1
    this.#failures.set(objectId, count)
    if (count >= maxRetries) return onFailed(request, error, count)
    const timer = clock.after(count * 1000, () => {
      this.#retries.delete(timer)
      this.add(request)
    })
    this.#retries.set(timer, request)
    onRetry(request, error, count)
  }
}
