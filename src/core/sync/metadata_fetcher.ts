/*
 * Queues a search for objects that need metadata, and then one fetch task for each batch that the
 * search emits. Calls that come while a search is being queued share one promise, and a search
 * that is already with the task runner makes a new call do nothing. That promise settles when the
 * search is queued, not when metadata has arrived.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { unawaited } from '#common/failures.ts'
import { LaterTry } from '#common/later_try.ts'
import { di } from '#common/service_locator.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TaskOnErrorCallback } from '#src/tasks/task_on_error_policy.ts'
import { TaskFailure } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import { fetchObjects, fetchObjectsEvent, findObjectsToFetch } from './fetch_metadata.ts'
import { followTask } from './follow_task.ts'
import type { IdBatch } from './id_batch.ts'
import type { SyncHandlers } from './sync_handlers.ts'

const fetchKey = 'fetch_metadata'
/** Other tasks wait meanwhile. */
const longestFetch = 5 * 60_000

/** Has the task runner fetch the metadata of library objects that is missing or out of date. */
export class MetadataFetcher {
  readonly #taskRunner: TaskRunner
  readonly #handlers: SyncHandlers
  /**
   * Searches anew instead of repeating the failed batch, so what was stored before the failure
   * needn't be fetched again.
   */
  readonly #laterTry = new LaterTry(() => {
    if (!this.#taskRunner.isTerminated) unawaited(this.fetch(), 'fetching metadata again')
  })
  #start: Promise<void> | undefined

  constructor(taskRunner: TaskRunner, handlers: SyncHandlers) {
    this.#taskRunner = taskRunner
    this.#handlers = handlers
  }

  /** Unless that is about to happen anyway. */
  fetch(): Promise<void> {
    this.#start ??= this.#findObjects().finally(() => {
      this.#start = undefined
    })
    return this.#start
  }

  async #findObjects(): Promise<void> {
    const taskRunner = this.#taskRunner
    // Asked twice, because the task runner may be terminated during the wait between.
    if (taskRunner.isTerminated || (await taskRunner.containsTask(fetchKey)) || taskRunner.isTerminated)
      return
    const task = taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: findObjectsToFetch,
        key: fetchKey,
        name: 'fetch metadata',
        args: undefined,
        // After all batches of the last time.
        priority: 999,
        requiresConnection: true,
      }),
    )
    // Each batch waits for the turn after the one before it, which keeps their order and leaves
    // the thread free in between.
    let last = Promise.resolve()
    task.addEventListener<IdBatch>(fetchObjectsEvent, batch => {
      last = last.then(async () => {
        this.#fetchObjects(batch)
        // There may be a hundred of them.
        await nextTurn()
      })
      unawaited(last, 'having metadata fetched')
    })
  }

  #fetchObjects(batch: IdBatch): void {
    if (this.#taskRunner.isTerminated) return
    Loggers.syncManager.fine('fetchObjects event received on fetch metadata task')
    const task = this.#taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: fetchObjects,
        key: 'fetch_objects',
        name: 'fetch objects',
        args: batch,
        priority: 998,
        requiresConnection: true,
        timeout: longestFetch,
        onErrorPolicy: new TaskOnErrorCallback(() => this.#laterTry.failed()),
      }),
    )
    // `fetchObjects` waits for this answer before it sends its request. The settings are read when
    // it asks, so a change made while the task was queued still counts.
    task.onCommandRequest('getBrowserSettings', () => {
      Loggers.syncManager.fine('getBrowserSettings command request received on fetch metadata task')
      return task.sendCommand('getBrowserSettings', di.get(PreferencesManager).browseSettings.toJSON())
    })
    unawaited(
      followTask(task, this.#handlers).then(({ result }) => {
        // Failures reach `#laterTry` through the error policy above.
        if (!(result instanceof TaskFailure)) this.#laterTry.succeeded()
      }),
      'taking over metadata',
    )
  }
}
