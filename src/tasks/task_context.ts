import { filter, firstValueFrom, type Observable, Subject, takeUntil } from 'rxjs'
import type { Store } from '#platform/object_store/store.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import type { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { commandTopic, eventTopic, type TaskCommand } from './task_command.ts'
import type { TaskRunnerLogger } from './task_runner_logger.ts'
import type { TaskSpec } from './task_spec.ts'

interface TaskSurroundings {
  /** The worker's own handle on the phone's store. */
  readonly store: Store
  readonly pubSub: IsolatePubSub
  readonly taskSpec: TaskSpec
  readonly reader: IsolateConnectivityReader | undefined
  readonly logger: TaskRunnerLogger
  getLoggerByName(name: string): TaskRunnerLogger
}

/** What a task's function is given for one run. */
export class TaskContext {
  readonly store: Store
  readonly pubSub: IsolatePubSub
  readonly taskSpec: TaskSpec
  readonly logger: TaskRunnerLogger
  /** A logger whose lines don't name the task. */
  readonly getLoggerByName: (name: string) => TaskRunnerLogger
  readonly #reader: IsolateConnectivityReader | undefined
  readonly #disposed = new Subject<void>()

  constructor({ store, pubSub, taskSpec, logger, getLoggerByName, reader }: TaskSurroundings) {
    this.store = store
    this.pubSub = pubSub
    this.taskSpec = taskSpec
    this.logger = logger
    this.getLoggerByName = getLoggerByName
    this.#reader = reader
  }

  /** Asks the server and the cloud. Fails when the main thread has given no connection. */
  get connectivity(): IsolateConnectivityReader {
    if (!this.#reader) throw new Error('the isolate did not join')
    return this.#reader
  }

  /** For those who listen to the task's event of that name. */
  emit(event: string, data?: unknown): Promise<void> {
    return this.pubSub.publish(eventTopic(this.taskSpec.taskId, event), data)
  }

  /** Asks whoever enqueued the task for something, and gives the answer. */
  async waitForCommand(command: string): Promise<unknown> {
    const topic = commandTopic(this.taskSpec.taskId)
    const commands = this.pubSub.subscribe(topic) as Observable<TaskCommand>
    const [answer] = await Promise.all([
      firstValueFrom(
        commands.pipe(
          filter(({ command: name, isRequest }) => !isRequest && name === command),
          takeUntil(this.#disposed),
        ),
      ),
      this.pubSub.publish(topic, { command, isRequest: true } satisfies TaskCommand),
    ])
    return answer.data
  }

  dispose(): void {
    this.#disposed.next()
  }
}
