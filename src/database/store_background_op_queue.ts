import { clock } from '#common/clock.ts'
import { oneByOne } from '#common/one_by_one.ts'
import type { Store } from '#platform/object_store/store.ts'
import { type ThreadFunction, threadFunction } from '#platform/threads/codec.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { GenIsolateClient } from '#src/threads/gen_isolate_client.ts'
import { StoreIsolate } from './store_isolate.ts'

/** A registered function that reads or writes a store; its other arguments are given with `with`. */
export type StoreOperation<R> = ThreadFunction<[store: Store], R>

interface Outcome {
  readonly result: unknown
  /** Milliseconds. */
  readonly completionTime: number
}

class StoreOpQueueIsolate extends StoreIsolate {
  readonly #inTurn = oneByOne()
  #isEnding = false

  /** None for an operation that the end of the queue has overtaken. */
  execute(operation: StoreOperation<unknown>): Promise<Outcome | undefined> {
    return this.#inTurn(async () => {
      if (this.#isEnding) return undefined
      const start = clock.elapsed()
      const result = await operation.run(this.store)
      return { result, completionTime: clock.elapsed() - start }
    })
  }

  override async terminate(): Promise<void> {
    this.#isEnding = true
    await this.#inTurn(() => {})
    await super.terminate()
  }
}

const makeQueue = threadFunction(
  import.meta.url,
  'makeQueue',
  (storeDirectory: string) => new StoreOpQueueIsolate(storeDirectory),
)

const logger = () => Loggers.databaseBackgroundOpQueue

/** Runs operations on a store in a thread of its own, strictly one after the other. */
export class StoreBackgroundOpQueue extends GenIsolateClient<StoreOpQueueIsolate, [storeDirectory: string]> {
  #totalCompletionTime = 0
  #completedOperations = 0
  /** The operation under way comes to its end. */
  protected override readonly endLimit = 60_000

  constructor() {
    super(makeQueue)
  }

  /** None when the operation fails, or when the queue ends before it. */
  async executeOperation<R>(operation: StoreOperation<R>): Promise<Awaited<R> | undefined> {
    try {
      const outcome = await this.dispatchCall('execute', operation)
      this.#count(outcome?.completionTime ?? 0)
      return outcome?.result as Awaited<R> | undefined
    } catch (error) {
      const place = '_StoreBackgroundOpQueue._storeOpQueueEventLoop'
      if (!this.isTerminated) logger().warning(`Exception occurred in ${place}: ${error}`)
      this.#count(0)
      return undefined
    }
  }

  #count(completionTime: number): void {
    this.#totalCompletionTime += completionTime
    this.#completedOperations++
    if (this.#completedOperations % 500 !== 0) return
    const average = Math.floor(Math.floor(this.#totalCompletionTime) / this.#completedOperations)
    logger().info(
      `Total of ${this.#completedOperations} operations completed with an average completion time of ${average} ms`,
    )
  }
}
