import { type Observable, Subject, type Subscription } from 'rxjs'
import { random } from '#common/random.ts'
import { ThreadEndedError } from '#platform/threads/call.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import type { Port } from '#platform/threads/port.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { GenIsolateClient, IsolateTerminatedException } from '#src/threads/gen_isolate_client.ts'
import type { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { TaskImpl } from './task_impl.ts'
import { TaskOnErrorCallback, TaskOnErrorIgnore } from './task_on_error_policy.ts'
import { TaskFailure, type TaskSuccess } from './task_result.ts'
import {
  TaskRunnerIsolate,
  type TaskRunnerIsolateParams,
  type TaskRunnerReport,
} from './task_runner_isolate.ts'
import { TaskLogRecord } from './task_runner_logger.ts'
import { TaskRunnerState } from './task_runner_state.ts'
import type { TaskSpec } from './task_spec.ts'

const makeTaskRunner = threadFunction(
  import.meta.url,
  'makeTaskRunner',
  (params: TaskRunnerIsolateParams, pubSubSendPort?: Port) => new TaskRunnerIsolate(params, pubSubSendPort!),
)

/** Runs jobs in the background, one at a time, in a thread with the phone's store and a connection of its own. */
export class TaskRunner extends GenIsolateClient<
  TaskRunnerIsolate,
  [params: TaskRunnerIsolateParams, pubSubSendPort?: Port]
> {
  readonly pubSub: IsolatePubSub
  readonly #rootStarted: Promise<unknown>
  readonly #tasks = new Map<string, TaskImpl>()
  readonly #states = new Subject<TaskRunnerState>()
  #reports: Subscription | undefined
  #spawnError: unknown
  /** Resolves when the worker has every task enqueued so far. */
  #sent = Promise.resolve()

  readonly stateStream: Observable<TaskRunnerState> = this.#states.asObservable()
  #state = new TaskRunnerState()

  /** The worker starts once the second has resolved; tasks wait for it. */
  constructor(pubSub: IsolatePubSub, rootStarted: Promise<unknown>) {
    super(makeTaskRunner)
    this.pubSub = pubSub
    this.#rootStarted = rootStarted
  }

  /** Resolves at once. When the worker doesn't start, its tasks fail. */
  override async start(params: TaskRunnerIsolateParams): Promise<void> {
    super.start(params).catch(() => {})
    this.#followReports()
  }

  protected override async startWorker([params]: [TaskRunnerIsolateParams]): Promise<void> {
    try {
      await this.#rootStarted
      // Starts another broker if the last one has died.
      await this.pubSub.catchUp().catch(() => this.pubSub.catchUp())
      await super.startWorker([params, this.pubSub.isolateSendPort])
    } catch (error) {
      this.#spawnError = error
      const cause = (error as Error | undefined)?.cause ?? error
      Logger.named('TaskRunner').warning(`the spawn of the isolate failed: ${errorNameOf(cause)}`)
      throw error
    }
  }

  /** The last of `stateStream`. */
  get state(): TaskRunnerState {
    return this.#state
  }

  /** Every task gets one result in the end. Equal ones all run. */
  enqueueTask<A>(spec: TaskSpec<A>, { insertAtFront = false } = {}): TaskImpl {
    if (this.isTerminated) throw new IsolateTerminatedException()
    const task = new TaskImpl(spec.copyWith({ taskId: random.uuid() }) as TaskSpec, this.pubSub)
    this.#tasks.set(task.spec.taskId, task)
    this.#followReports()
    this.#sent = this.#send(task.spec, insertAtFront)
    return task
  }

  /** Whether a task of this key waits or runs. One that waits for its next try doesn't count. */
  async containsTask(key: string): Promise<boolean> {
    await this.#sent
    return this.dispatchCall('containsTask', key).catch(() => false)
  }

  override async terminate(): Promise<void> {
    const ended = super.terminate()
    this.#states.complete()
    this.#failAll('Task runner terminated')
    await ended
  }

  async #send(spec: TaskSpec, insertAtFront: boolean): Promise<void> {
    const { taskId, onErrorPolicy } = spec
    const isForHere = onErrorPolicy instanceof TaskOnErrorCallback
    const sent = isForHere ? spec.copyWith({ onErrorPolicy: new TaskOnErrorIgnore() }) : spec
    // Whoever enqueues a task adds its listeners right afterwards. The broker must know them before the task speaks.
    await Promise.resolve()
    await this.pubSub.catchUp().catch(() => {})
    await this.dispatchCall('enqueueTask', sent, insertAtFront).catch(error =>
      this.#complete(new TaskFailure(taskId, this.#textOf(error))),
    )
  }

  #followReports(): void {
    if (this.#reports && !this.#reports.closed) return
    this.#reports = this.dispatchCast('reports').subscribe({
      next: report => this.#takeReport(report),
      error: error => {
        this.#failAll(this.#textOf(error))
        this.#setState(new TaskRunnerState())
      },
    })
  }

  #setState(state: TaskRunnerState): void {
    this.#state = state
    this.#states.next(state)
  }

  #takeReport(report: TaskRunnerReport): void {
    if (report instanceof TaskRunnerState) {
      this.#setState(report)
    } else if (report instanceof TaskLogRecord) {
      const { loggerName, level, message, error, stackTrace } = report
      Logger.named(loggerName).log(level, message, error, stackTrace)
    } else {
      // What the task told last comes from the broker, and may still be on its way.
      const complete = () => this.#complete(report)
      this.pubSub.catchUp().then(complete, complete)
    }
  }

  #complete(result: TaskSuccess | TaskFailure): void {
    const task = this.#tasks.get(result.taskId)
    this.#tasks.delete(result.taskId)
    task?.complete(result)
  }

  #failAll(error: string): void {
    for (const taskId of [...this.#tasks.keys()]) this.#complete(new TaskFailure(taskId, error))
  }

  #textOf(error: unknown): string {
    if (error === this.#spawnError) return 'the TaskRunner isolate did not spawn'
    return error instanceof ThreadEndedError ? 'the TaskRunner isolate ended' : String(error)
  }
}
