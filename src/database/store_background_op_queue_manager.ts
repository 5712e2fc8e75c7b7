import { Store } from '#platform/object_store/store.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { StoreBackgroundOpQueue, type StoreOperation } from './store_background_op_queue.ts'

/** What works on the same records has the same queue. */
export type QueueName = 'downloadableQueryOp' | 'generalQueryOp'

/** This thread's queues of background work on a store: each of them has a worker, which starts when it is needed. */
class BackgroundOpQueues {
  readonly #queues = new Map<string, StoreBackgroundOpQueue>()
  #isEnabled = false

  enable(): void {
    this.#isEnabled = true
  }

  /** Resolves when all queues have let go of their stores. Operations that still wait give none. */
  async disable(): Promise<void> {
    this.#isEnabled = false
    await this.terminateQueues()
  }

  async terminateQueues(): Promise<void> {
    const queues = [...this.#queues]
    this.#queues.clear()
    for (const [name, queue] of queues) {
      await queue.terminate()
      Loggers.databaseBackgroundOpQueue.info(
        `Queue with operation type identifier ${name} has been terminated.`,
      )
    }
  }

  /** On the store itself, or on that of a `Core`. */
  executeOperation<R>(
    owner: Store | { readonly store: Store },
    operation: StoreOperation<R>,
    queueName: QueueName,
  ): Promise<Awaited<R> | undefined> {
    const { directory } = owner instanceof Store ? owner : owner.store
    return this.executeOperationWithStoreDir(operation, queueName, directory)
  }

  /** Gives the operation's result, or none when it fails. Fails itself while the manager is disabled. */
  async executeOperationWithStoreDir<R>(
    operation: StoreOperation<R>,
    queueName: QueueName,
    storeDirectory: string,
  ): Promise<Awaited<R> | undefined> {
    if (!this.#isEnabled) throw new Error('StoreBackgroundOpQueueManager disabled')
    const name = `${queueName} of ${storeDirectory}`
    let queue = this.#queues.get(name)
    if (!queue) {
      queue = new StoreBackgroundOpQueue()
      this.#queues.set(name, queue)
      // Its operations tell of a failure, and the next one tries again.
      queue.start(storeDirectory).then(
        () => Loggers.databaseBackgroundOpQueue.fine('_StoreBackgroundOpQueue: init complete'),
        () => {},
      )
    }
    return queue.executeOperation(operation)
  }
}

export const StoreBackgroundOpQueueManager = new BackgroundOpQueues()
