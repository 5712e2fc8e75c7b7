import { type ThreadFunction, threadFunction } from '#platform/threads/codec.ts'
import { exitThread } from '#platform/threads/current_thread.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import type { Port } from '#platform/threads/port.ts'
import { EventBus } from '#src/events/event_bus.ts'
import { type Level, levels } from '#src/logging/logger.ts'
import { Logging } from '#src/logging/logging.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { type MessageHandler, MessageHandlers, sendMessage } from './message_handlers.ts'

export interface LongRunningIsolateParams {
  /** Where the worker's messages to its shell go. */
  readonly shellSendPort: Port
}

export interface WorkerLogLine {
  readonly level: Level
  readonly message: string
  readonly stackTrace: string | undefined
}

/**
 * A worker that lives as long as the application and talks with the shell that started it: either side sends messages
 * by type to the handlers of the other. Handlers may overlap.
 */
export abstract class LongRunningIsolate {
  /** Of this worker alone. */
  readonly eventBus = new EventBus()
  readonly #shellSendPort: Port
  readonly #begun = Promise.withResolvers<void>()
  readonly #handlers = new MessageHandlers(this.#begun.promise)

  constructor({ shellSendPort }: LongRunningIsolateParams) {
    this.#shellSendPort = shellSendPort
  }

  /** Messages from the shell wait until this has ended. When it fails, the thread ends. */
  protected abstract init(): Promise<void>

  /** Lets go of what the worker holds, when there is no shell any more. */
  protected abstract dispose(): Promise<void>

  addHandler<P>(type: string, handler: MessageHandler<P>): void {
    this.#handlers.add(type, handler)
  }

  /** Gives what the shell's handler gives. */
  dispatch(type: string, payload?: unknown): Promise<unknown> {
    return sendMessage(this.#shellSendPort, type, payload)
  }

  /** Waits for nothing: the shell logs what fails there. */
  sendMessageToShell(type: string, payload?: unknown): void {
    this.dispatch(type, payload).catch(() => {})
  }

  /** Writes to the shell's log. */
  log(
    message: string,
    { level = levels.info, stackTrace }: { level?: Level; stackTrace?: string } = {},
  ): void {
    if (!Loggers.download.isLoggable(level)) return
    this.sendMessageToShell('log', { level, message, stackTrace } satisfies WorkerLogLine)
  }

  /** Gives the worker's address at once. */
  begin(): Port {
    onThreadEnd(this.#shellSendPort.thread, () => void this.dispose().finally(exitThread))
    this.init().then(this.#begun.resolve, error => {
      setImmediate(exitThread)
      throw error
    })
    return this.#handlers.port
  }
}

export const beginLongRunningIsolate = threadFunction(
  import.meta.url,
  'beginLongRunningIsolate',
  (createIsolate: ThreadFunction<[], LongRunningIsolate>): Port => {
    Logging.initInWorker()
    return createIsolate.run().begin()
  },
)
