/*
 * Declares what the download code may ask of its surroundings. `DownloadCore` joins the part that
 * is needed everywhere with either the application's own services or the mark of a background
 * task.
 */
import type { Store } from '#platform/object_store/store.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { ServerReader } from '#src/server_answers/static_api.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import type { BackgroundTasks } from './background_download_support.ts'

/** What the downloads need wherever they run. */
interface DownloadsContext {
  readonly store: Store
  readonly disposer: CoreDisposer
  /** With the files of downloaded tracks. */
  readonly mediaDirectory: string
  /**
   * One object has to fill both roles, reading the connection and reading from the server.
   */
  readonly connectivity: ConnectivityReader & ServerReader
  readonly taskRunner: TaskRunner
  sync(options: { readonly cause: 'download' }): Promise<unknown>
}

/** What only the application has. */
export interface DownloadsApplication {
  readonly connectivityAppStart: { waitForRoot(): Promise<unknown>; endTasks(): void }
  readonly backgroundTaskManager: BackgroundTasks
  readonly objects: ObjectCore['objects']
  readonly playlistManager: ObjectCore['playlistManager']
}

/**
 * Code has to tell the two cases apart before it uses `objects` or another service of the
 * application: `'isBackgroundTask' in core` narrows the type, as only the second case declares
 * that field.
 */
export type DownloadCore = DownloadsContext & (DownloadsApplication | { readonly isBackgroundTask: true })
