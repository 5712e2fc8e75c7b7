import { merge, type Subscription } from 'rxjs'
import { threadFunction } from '#platform/threads/codec.ts'
import { appConnectivityIsolate } from '#src/connectivity/workers/app_connectivity_isolate.ts'
import { connectivityBridgePort } from '#src/connectivity/workers/connectivity_bridge_port.ts'
import type { ConnectivityIsolate } from '#src/connectivity/workers/connectivity_isolate.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import type { TaskSpec } from './task_spec.ts'

/** What the task runner's worker knows of connectivity: whether a task may start, and how it asks. */
export class TaskRunnerConnectivity {
  readonly reader: IsolateConnectivityReader | undefined
  readonly #isolate: ConnectivityIsolate
  readonly #subscription: Subscription | undefined
  #isBridgeClosed = false

  /** For the task runner of a `Core`. */
  static readonly ofApp = threadFunction(import.meta.url, 'ofApp', async (trigger: () => void) =>
    TaskRunnerConnectivity.join(await appConnectivityIsolate(), trigger),
  )

  /** For the task runner of a task that the phone's scheduler runs in the background. */
  static readonly ofWorker = threadFunction(import.meta.url, 'ofWorker', async (trigger: () => void) =>
    TaskRunnerConnectivity.join(await appConnectivityIsolate(), trigger, { isWorker: true }),
  )

  /** `trigger` is called whenever a waiting task might start now. */
  static async join(
    isolate: ConnectivityIsolate,
    trigger: () => void,
    { isWorker = false } = {},
  ): Promise<TaskRunnerConnectivity> {
    const reader = await isolate.joinUntilAnswered(connectivityBridgePort(), { isWorker })
    return new TaskRunnerConnectivity(isolate, reader, trigger)
  }

  private constructor(
    isolate: ConnectivityIsolate,
    reader: IsolateConnectivityReader | undefined,
    trigger: () => void,
  ) {
    this.#isolate = isolate
    this.reader = reader
    if (!reader) return
    const { onlineChanges, statusChanges, networkChanges, cloudChanges } = reader
    this.#subscription = merge(onlineChanges, statusChanges, networkChanges, cloudChanges).subscribe({
      next: trigger,
      complete: () => {
        this.#isBridgeClosed = true
        trigger()
      },
    })
  }

  /** Whether what the task needs can be reached. */
  lets({ requiresCloud, requiresConnection }: TaskSpec): boolean {
    const { reader } = this
    if (!reader || this.#isBridgeClosed) return !requiresCloud && !requiresConnection
    const isServerOnline = reader.isOnline && reader.status !== 'serverUnavailable'
    const isCloudOnline = reader.isOnline && (reader.cloud === 'send' || reader.cloud === 'sessionWait')
    return (!requiresConnection || isServerOnline) && (!requiresCloud || isCloudOnline)
  }

  runTask<R>(task: () => Promise<R>): Promise<R> {
    return this.#isolate.runTask(task)
  }

  end(): void {
    this.#subscription?.unsubscribe()
    this.#isolate.close()
  }
}
