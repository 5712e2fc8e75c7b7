import { clock, TimeoutError } from '#common/clock.ts'
import { durationText } from '#common/duration_text.ts'
import { unawaited } from '#common/failures.ts'
import { registerRecords, type ThreadFunction } from '#platform/threads/codec.ts'
import { stackOf } from '#src/logging/logger.ts'
import type { TaskContext } from './task_context.ts'
import { TaskOnErrorIgnore, type TaskOnErrorPolicy } from './task_on_error_policy.ts'

interface TaskFields<A> {
  readonly taskFunction: ThreadFunction<[context: TaskContext, args: A], unknown>
  /** The kind of job, for `TaskRunner.containsTask`. */
  readonly key: string
  /** For people who read the log. */
  readonly name: string
  readonly args: A
  /** The smallest number runs first. */
  readonly priority?: number
  /** It may start only while the server can be reached. */
  readonly requiresConnection?: boolean
  /** It may start only while the cloud takes requests. */
  readonly requiresCloud?: boolean
  /** Milliseconds that one run may take. */
  readonly timeout?: number | undefined
  readonly onErrorPolicy?: TaskOnErrorPolicy
  /** Given by the task runner. */
  readonly taskId?: string
}

/** A job for the task runner: a registered function with its arguments, and when it may run. */
export class TaskSpec<A = unknown> implements TaskFields<A> {
  readonly taskFunction: ThreadFunction<[context: TaskContext, args: A], unknown>
  readonly key: string
  readonly name: string
  readonly args: A
  readonly priority: number
  readonly requiresConnection: boolean
  readonly requiresCloud: boolean
  readonly timeout: number | undefined
  readonly onErrorPolicy: TaskOnErrorPolicy
  readonly taskId: string

  constructor(fields: TaskFields<A>) {
    this.taskFunction = fields.taskFunction
    this.key = fields.key
    this.name = fields.name
    this.args = fields.args
    this.priority = fields.priority ?? 0
    this.requiresConnection = fields.requiresConnection ?? false
    this.requiresCloud = fields.requiresCloud ?? false
    this.timeout = fields.timeout
    this.onErrorPolicy = fields.onErrorPolicy ?? new TaskOnErrorIgnore()
    this.taskId = fields.taskId ?? ''
  }

  copyWith(changes: { taskId?: string; onErrorPolicy?: TaskOnErrorPolicy }): TaskSpec<A> {
    return new TaskSpec({ ...this, ...changes })
  }

  /** One run. When its time is up it fails, while the function goes on to its end. */
  async execute(context: TaskContext): Promise<void> {
    const { timeout } = this
    const work = Promise.try(() => this.taskFunction.run(context, this.args)).finally(() => context.dispose())
    if (timeout === undefined) {
      await work
      return
    }
    const run = Promise.withResolvers<unknown>()
    const timer = clock.after(timeout, () => {
      unawaited(context.pubSub.publish(`task.${this.taskId}.cancel`, 'timeout'), 'telling a task of its end')
      run.reject(new TimeoutError(`Task ${this.taskId} timed out after ${durationText(timeout)}`))
    })
    work.then(run.resolve, error => {
      if (!timer.isActive) return
      const task = `Task (key: ${this.key}, name: ${this.name}, taskId: ${this.taskId})`
      const end =
        error instanceof TimeoutError
          ? `timed out after ${durationText(timeout)}`
          : `failed with error: ${error}`
      context.logger.warning(`${task} ${end}`, error, stackOf(error))
      run.reject(error)
    })
    await run.promise.finally(() => timer.cancel())
  }
}

registerRecords(import.meta.url, TaskSpec)
