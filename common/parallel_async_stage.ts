import { reportFailure, unawaited } from './failures.ts'

export interface AsyncSuccess<Item, Result> {
  readonly isSuccess: true
  readonly item: Item
  readonly result: Result
}

export interface AsyncFailure<Item> {
  readonly isSuccess: false
  readonly item: Item
  readonly error: unknown
}

export type AsyncResult<Item, Result> = AsyncSuccess<Item, Result> | AsyncFailure<Item>

export class AsyncCanceledException extends Error {
  override name = 'AsyncCanceledException'
}

export interface ParallelAsyncStageOptions<Item, Result> {
  maxParallel: number
  /** Gives the next item, or none for now. Called only when there is room for one. */
  take(): Item | undefined
  /** What it throws becomes a failure. A canceled operation's signal is aborted, and its result is ignored. */
  process(item: Item, signal: AbortSignal): Promise<AsyncResult<Item, Result>>
  /** Hears of each result in the order in which operations end. */
  onResult(result: AsyncResult<Item, Result>): void
  /** What a thrown error must wait for before its place is free. */
  onError?(failure: AsyncFailure<Item>): Promise<void> | void
}

/** Works on several items at once, and takes a new one only when another is done. */
export class ParallelAsyncStage<Item, Result> {
  readonly #options: ParallelAsyncStageOptions<Item, Result>
  readonly #inProgress = new Map<AbortController, Item>()
  #takes = true
  #isEnded = false
  #idle: PromiseWithResolvers<void> | undefined

  constructor(options: ParallelAsyncStageOptions<Item, Result>) {
    this.#options = options
  }

  get isPaused(): boolean {
    return !this.#takes
  }

  get inProgressItems(): Item[] {
    return [...this.#inProgress.values()]
  }

  /** Takes what there is room for. To be called when there may be new items. */
  wake(): void {
    while (this.#takes && !this.#isEnded && this.#inProgress.size < this.#options.maxParallel) {
      const item = this.#options.take()
      if (item === undefined) break
      this.#start(item)
    }
    if (this.#inProgress.size > 0) return
    this.#idle?.resolve()
    this.#idle = undefined
  }

  /** Takes no more items until `resume`; what is in progress goes on. */
  pause(): void {
    this.#takes = false
  }

  resume(): void {
    this.#takes = true
    this.wake()
  }

  /** Resolves once nothing is in progress any more. */
  async untilIdle(): Promise<void> {
    if (this.#inProgress.size === 0) return
    this.#idle ??= Promise.withResolvers()
    await this.#idle.promise
  }

  /** Ends everything in progress at once, each as a failure with an `AsyncCanceledException`, and goes on with others. */
  cancelCurrent(): void {
    for (const operation of [...this.#inProgress.keys()]) operation.abort()
  }

  /** Ends everything in progress and takes no more, for good. */
  cancel(): void {
    this.#isEnded = true
    this.cancelCurrent()
  }

  #start(item: Item): void {
    const { process, onError, onResult } = this.#options
    const operation = new AbortController()
    this.#inProgress.set(operation, item)
    const finish = (result: AsyncResult<Item, Result>) => {
      if (!this.#inProgress.delete(operation)) return
      try {
        onResult(result)
      } catch (error) {
        reportFailure(error, 'listener of a parallel stage')
      }
      this.wake()
    }
    operation.signal.addEventListener('abort', () =>
      finish({ isSuccess: false, item, error: new AsyncCanceledException('The operation was canceled') }),
    )
    const run = async () => {
      try {
        finish(await process(item, operation.signal))
      } catch (error) {
        const failure = { isSuccess: false, item, error } as const
        await onError?.(failure)
        finish(failure)
      }
    }
    unawaited(run(), 'operation of a parallel stage')
  }
}
