/*
 * Turns what a running task logs into records that can cross to the main thread. The methods for
 * single levels go through `log`, which adds the prefix and hands a `TaskLogRecord` to the
 * function given at construction. The worker passes these on among its reports, and `TaskRunner`
 * logs them under `loggerName`.
 */
import { registerRecords } from '#platform/threads/codec.ts'
import { type Level, levels } from '#src/logging/logger.ts'

/** A line of a running task, on its way to the main thread's log. */
export class TaskLogRecord {
  readonly loggerName: string
  readonly level: Level
  readonly message: string
  readonly error: string | undefined
  readonly stackTrace: string | undefined

  constructor(loggerName: string, level: Level, message: string, error?: unknown, stackTrace?: string) {
    this.loggerName = loggerName
    this.level = level
    this.message = message
    // Kept as text, such as 'TypeError: no'. Only undefined means that there was no error; null
    // becomes 'null'.
    this.error = error === undefined ? undefined : String(error)
    this.stackTrace = stackTrace
  }
}

/** Logs for a task, whatever the levels are in its thread: the main thread decides what is kept. */
export class TaskRunnerLogger {
  readonly name: string
  readonly loggerPrefix: string | undefined
  readonly #send: (record: TaskLogRecord) => void

  constructor(send: (record: TaskLogRecord) => void, name: string, loggerPrefix?: string) {
    this.#send = send
    this.name = name
    this.loggerPrefix = loggerPrefix
  }

  log(level: Level, message: string, error?: unknown, stackTrace?: string): void {
    // With the prefix '[task ask]', 'asked' becomes '[task ask] - asked'.
    const text = this.loggerPrefix === undefined ? message : `${this.loggerPrefix} - ${message}`
    this.#send(new TaskLogRecord(this.name, level, text, error, stackTrace))
  }

  finer(message: string): void {
    this.log(levels.finer, message)
  }

  fine(message: string, error?: unknown, stackTrace?: string): void {
    this.log(levels.fine, message, error, stackTrace)
  }

  info(message: string): void {
    this.log(levels.info, message)
  }

  warning(message: string, error?: unknown, stackTrace?: string): void {
    this.log(levels.warning, message, error, stackTrace)
  }

  severe(message: string, error?: unknown, stackTrace?: string): void {
    this.log(levels.severe, message, error, stackTrace)
  }
}

// `TaskRunner` recognises a record by `instanceof`, so its class must survive the way between
// threads.
registerRecords(import.meta.url, TaskLogRecord)
