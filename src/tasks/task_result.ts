import { registerRecords } from '#platform/threads/codec.ts'

/** What became of a task: `TaskSuccess` or `TaskFailure`. A failed task is a result, never an exception. */
export abstract class TaskResult {
  readonly taskId: string

  constructor(taskId: string) {
    this.taskId = taskId
  }
}

export class TaskSuccess extends TaskResult {
  // Tells it from a failure also for the compiler.
  declare readonly error?: undefined
}

export class TaskFailure extends TaskResult {
  /** Its text. */
  readonly error: string
  readonly stackTrace: string | undefined

  constructor(taskId: string, error: string, stackTrace?: string) {
    super(taskId)
    this.error = error
    this.stackTrace = stackTrace
  }
}

registerRecords(import.meta.url, TaskSuccess, TaskFailure)
