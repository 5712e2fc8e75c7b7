/*
 * Queues the synchronisation of the presets as a task, and passes the events that the task emits
 * on to the managers of the two kinds of presets. The caller gets the result of the task.
 */
import { TaskOnErrorRetry } from '#src/tasks/task_on_error_policy.ts'
import type { TaskFailure, TaskSuccess } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import { syncPresets } from './sync_presets.ts'

interface PresetsCore {
  readonly taskRunner: TaskRunner
  readonly dspPresetsManager: { notifyPresetsChange(): void } | undefined
  readonly equalizerPresetsManager: { notifyPresetsChange(): void } | undefined
}

/** Keeps the user's sound-processing presets in step with the maker's cloud. */
export class CloudSyncManager {
  readonly #core: PresetsCore

  constructor(core: PresetsCore) {
    this.#core = core
  }

  /** Waits for the cloud. Fails when the task runner has ended. */
  async sync(): Promise<TaskSuccess | TaskFailure> {
    const task = this.#core.taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: syncPresets,
        key: 'cloud_sync',
        name: 'cloud_sync',
        args: undefined,
        requiresCloud: true,
        onErrorPolicy: new TaskOnErrorRetry(3, 60_000),
      }),
    )
    // The manager is looked up when the event comes, not when the task is queued: it may be made
    // in between, and while there is none the event is dropped.
    task.addEventListener('dspPresetsChanged', () => this.#core.dspPresetsManager?.notifyPresetsChange())
    task.addEventListener('equalizerPresetsChanged', () =>
      this.#core.equalizerPresetsManager?.notifyPresetsChange(),
    )
    return task.result
  }
}
