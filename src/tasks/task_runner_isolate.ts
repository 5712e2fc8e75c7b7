import { type Observable, Subject } from 'rxjs'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { ThreadFunction } from '#platform/threads/codec.ts'
import { exitThread } from '#platform/threads/current_thread.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import type { Port } from '#platform/threads/port.ts'
import { StoreIsolate } from '#src/database/store_isolate.ts'
import { stackOf } from '#src/logging/logger.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { TaskContext } from './task_context.ts'
import { TaskOnErrorRetry } from './task_on_error_policy.ts'
import { TaskFailure, TaskSuccess } from './task_result.ts'
import type { TaskRunnerConnectivity } from './task_runner_connectivity.ts'
import { type TaskLogRecord, TaskRunnerLogger } from './task_runner_logger.ts'
import { TaskRunnerState } from './task_runner_state.ts'
import type { TaskSpec } from './task_spec.ts'

export interface TaskRunnerIsolateParams {
  /** Of a store that some thread has open. */
  readonly storeDirectory: string
  /** `TaskRunnerConnectivity.ofApp` or `ofWorker`. The trigger is called whenever a waiting task might start now. */
  readonly joinConnectivity: ThreadFunction<[trigger: () => void], Promise<TaskRunnerConnectivity>>
}

/** What the worker tells its client as it goes. */
export type TaskRunnerReport = TaskRunnerState | TaskLogRecord | TaskSuccess | TaskFailure

/** Runs tasks one at a time: always the first in the queue that the connectivity lets start. */
export class TaskRunnerIsolate extends StoreIsolate {
  readonly #params: TaskRunnerIsolateParams
  readonly #pubSubSendPort: Port
  readonly #reports = new Subject<TaskRunnerReport>()
  readonly #loggers = new Map<string, TaskRunnerLogger>()
  #pubSub!: IsolatePubSub
  #connectivity!: TaskRunnerConnectivity
  #queue: readonly TaskSpec[] = []
  #currentTask: TaskSpec | undefined
  #running: Promise<void> | undefined
  #terminating = false

  constructor(params: TaskRunnerIsolateParams, pubSubSendPort: Port) {
    super(params.storeDirectory)
    this.#params = params
    this.#pubSubSendPort = pubSubSendPort
  }

  override async init(): Promise<void> {
    await super.init()
    this.#pubSub = IsolatePubSub.fromIsolateSendPort(this.#pubSubSendPort)
    // Nobody would hear its tasks any more. The next worker has the next broker.
    onThreadEnd(this.#pubSubSendPort.thread, exitThread)
    this.#connectivity = await this.#params.joinConnectivity.run(() => this.#run())
  }

  /** The running task may still come to its end. */
  override async terminate(): Promise<void> {
    this.#terminating = true
    this.#queue = []
    this.#pubSub.retireAndCancelAllSubscriptions()
    this.#connectivity.end()
    await this.#running
    await super.terminate()
    this.#reports.complete()
  }

  reports(): Observable<TaskRunnerReport> {
    return this.#reports
  }

  containsTask(key: string): boolean {
    return [this.#currentTask, ...this.#queue].some(spec => spec?.key === key)
  }

  /** At the end of its priority, or at its front. */
  enqueueTask(spec: TaskSpec, insertAtFront = false): void {
    if (this.#terminating) return
    const place = this.#queue.findIndex(({ priority }) =>
      insertAtFront ? priority >= spec.priority : priority > spec.priority,
    )
    this.#queue = this.#queue.toSpliced(place < 0 ? this.#queue.length : place, 0, spec)
    this.#reportState()
    this.#run()
  }

  #run(): void {
    if (this.#terminating || this.#currentTask) return
    const spec = this.#queue.find(waiting => this.#connectivity.lets(waiting))
    if (!spec) return
    this.#queue = this.#queue.filter(waiting => waiting !== spec)
    this.#currentTask = spec
    this.#reportState()
    this.#running = this.#runTask(spec)
    unawaited(this.#running, `the task ${spec.name}`)
  }

  async #runTask(spec: TaskSpec): Promise<void> {
    const context = new TaskContext({
      store: this.store,
      pubSub: this.#pubSub,
      taskSpec: spec,
      reader: this.#connectivity.reader,
      logger: this.#loggerOf('TaskRunner', `[task ${spec.name}]`),
      getLoggerByName: name => this.#loggerOf(name),
    })
    const result = await this.#connectivity
      .runTask(() => spec.execute(context))
      .then(
        () => new TaskSuccess(spec.taskId),
        error => this.#resultOfFailure(spec, error),
      )
    // The broker must have all the task's events before the result goes out.
    await this.#pubSub.catchUp().catch(() => {})
    if (result) this.#reports.next(result)
    this.#currentTask = undefined
    this.#reportState()
    queueMicrotask(() => this.#run())
  }

  /** None when the task is to run again. */
  #resultOfFailure(spec: TaskSpec, error: unknown): TaskFailure | undefined {
    const { onErrorPolicy } = spec
    if (onErrorPolicy instanceof TaskOnErrorRetry) {
      const next = onErrorPolicy.increaseRetriesCount()
      if (next.retriesCount < next.maxRetries) {
        clock.after(next.retryDelay, () => this.enqueueTask(spec.copyWith({ onErrorPolicy: next })))
        return undefined
      }
    }
    return new TaskFailure(spec.taskId, String(error), stackOf(error))
  }

  #reportState(): void {
    this.#reports.next(new TaskRunnerState(this.#queue, this.#currentTask))
  }

  #loggerOf(name: string, prefix?: string): TaskRunnerLogger {
    return this.#loggers.getOrInsertComputed(
      `${name}:${prefix}`,
      () => new TaskRunnerLogger(record => this.#reports.next(record), name, prefix),
    )
  }
}
