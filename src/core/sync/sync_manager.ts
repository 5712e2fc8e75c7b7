/*
 * Enqueues one library task after another until an answer arrives that is not partial, or one
 * fails. Each task is followed with the shared handlers, and the events that come back decide
 * whether the loop goes on. The end is announced on the bus as a success or with a failure reason.
 * Metadata is fetched alongside, through a fetcher that uses the same runner and handlers.
 */
import { unawaited } from '#common/failures.ts'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { TaskFailure, type TaskSuccess } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import { followTask } from './follow_task.ts'
import { MetadataFetcher } from './metadata_fetcher.ts'
import { syncFailureReasonOf } from './sync_failure_reason.ts'
import type { SyncHandlers } from './sync_handlers.ts'
import { syncLibrary } from './sync_library.ts'

interface SyncTasks {
  readonly taskRunner: TaskRunner
  readonly flags: Pick<LumoFeatureFlags, 'enableNugs'>
}

/** Has the task runner synchronise the library. */
export class SyncManager {
  readonly #tasks: SyncTasks
  readonly #handlers: SyncHandlers
  readonly #metadata: MetadataFetcher

  constructor(tasks: SyncTasks, handlers: SyncHandlers) {
    this.#tasks = tasks
    this.#handlers = handlers
    this.#metadata = new MetadataFetcher(tasks.taskRunner, handlers)
  }

  /** When to do so is for `Core.sync` to decide. Goes on until the phone has all that there is. */
  async sync({ isInitialSync = false } = {}): Promise<TaskSuccess | TaskFailure> {
    // The first pass asks for a fresh synchronisation and later ones for the rest of it. The loop
    // has no condition, so it is left by the returns alone.
    for (let continuesPartialSync = false; ; continuesPartialSync = true) {
      const { taskRunner, flags } = this.#tasks
      // Checked again before each piece, as the runner may end between two. This failure is
      // returned without an event on the bus.
      if (taskRunner.isTerminated) return new TaskFailure('sync', 'Task runner terminated')
      const task = taskRunner.enqueueTask(
        new TaskSpec({
          taskFunction: syncLibrary,
          key: 'sync',
          name: 'sync',
          args: {
            syncApiVersion: RemoteConfig.coreSyncApiVersion,
            uiLanguage: LocaleManager.locale?.toLanguageTag() ?? 'en',
            isInitialSync: isInitialSync && !continuesPartialSync,
            supportsShows: flags.enableNugs,
            continuesPartialSync,
          },
          requiresConnection: true,
        }),
      )
      // Hooked to the result itself, so it runs after every piece and after a TaskFailure too,
      // which is a value and not a rejection. It is not awaited, so the next piece need not wait
      // for metadata.
      unawaited(
        task.result.then(() => this.fetchMetadata()),
        'fetching metadata after a synchronisation',
      )
      const { result, events } = await followTask(task, this.#handlers)
      if (result instanceof TaskFailure) {
        bus.emit(new Event('sync.failureReason', syncFailureReasonOf(result.error)))
        return result
      }
      // The value counts as well as the name: an isPartialSync event that carries false ends the
      // loop like none at all.
      if (!events.some(([name, data]) => name === 'isPartialSync' && data)) {
        bus.emit(new Event('sync.success'))
        return result
      }
      Loggers.syncManager.info('partial sync received, syncing again')
    }
  }

  /** Fetches what is missing or out of date, unless that is about to happen anyway. */
  fetchMetadata(): Promise<void> {
    return this.#metadata.fetch()
  }
}
