import { stackOf } from '#src/logging/logger.ts'
import { TaskFailure, type TaskResult } from '#src/tasks/task_result.ts'

export type SyncResult = TaskResult | undefined

/** Those who wait for a later run, and get its result together. What would be an error is a failed task to them. */
export class WaitingSyncs {
  #result: PromiseWithResolvers<SyncResult> | undefined

  get areThere(): boolean {
    return this.#result !== undefined
  }

  wait(): Promise<SyncResult> {
    this.#result ??= Promise.withResolvers()
    return this.#result.promise
  }

  /** Whoever comes from now on waits for the next one. */
  serve(run: () => Promise<SyncResult>): void {
    const result = this.#result
    this.#result = undefined
    const served = Promise.try(run).catch(error => new TaskFailure('sync', String(error), stackOf(error)))
    result?.resolve(served)
  }
}
