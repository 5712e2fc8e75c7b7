import { registerRecords } from '#platform/threads/codec.ts'

/** What a task's failure leads to. */
export type TaskOnErrorPolicy = TaskOnErrorIgnore | TaskOnErrorRetry | TaskOnErrorCallback

/** The task ends with its failure. */
export class TaskOnErrorIgnore {}

/** The task runs again after a while. */
export class TaskOnErrorRetry {
  /** How often it runs in all, the first time included. */
  readonly maxRetries: number
  /** Milliseconds. */
  readonly retryDelay: number
  readonly retriesCount: number

  constructor(maxRetries: number, retryDelay: number, retriesCount = 0) {
    this.maxRetries = maxRetries
    this.retryDelay = retryDelay
    this.retriesCount = retriesCount
  }

  increaseRetriesCount(): TaskOnErrorRetry {
    return new TaskOnErrorRetry(this.maxRetries, this.retryDelay, this.retriesCount + 1)
  }
}

/** The task ends with its failure, and `callback` is called in the thread that enqueued it. */
export class TaskOnErrorCallback {
  readonly callback: (error: string, stackTrace: string | undefined) => void

  constructor(callback: (error: string, stackTrace: string | undefined) => void) {
    this.callback = callback
  }
}

registerRecords(import.meta.url, TaskOnErrorIgnore, TaskOnErrorRetry)
