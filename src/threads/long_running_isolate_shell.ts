import { ChangeNotifier } from '#common/change_notifier.ts'
import { withTimeout } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import { callThread, ThreadEndedError } from '#platform/threads/call.ts'
import type { ThreadFunction } from '#platform/threads/codec.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import { type Port, ReceivePort } from '#platform/threads/port.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { awaitWorker } from './gen_isolate.ts'
import {
  beginLongRunningIsolate,
  type LongRunningIsolate,
  type LongRunningIsolateParams,
  type WorkerLogLine,
} from './long_running_isolate.ts'
import { type MessageHandler, MessageHandlers, sendMessage } from './message_handlers.ts'

const millisecondsToExit = 1000

/**
 * Owns a long-running worker and talks with it. Messages from the worker are handled strictly one after the other. What
 * a shell holds can be followed: it is a change notifier.
 */
export abstract class LongRunningIsolateShell<P extends LongRunningIsolateParams> extends ChangeNotifier {
  readonly #createIsolate: ThreadFunction<[params: P], LongRunningIsolate>
  readonly #handlers = new MessageHandlers()
  #exited = Promise.withResolvers<void>()
  /** By the present worker's exit or by the shell's own end. */
  #ended = Promise.withResolvers<void>()
  #lastHandled: Promise<unknown> = Promise.resolve()
  #isolate: Isolate | undefined
  #workerSendPort: Port | undefined
  #destroyed = false

  constructor(createIsolate: ThreadFunction<[params: P], LongRunningIsolate>) {
    super()
    this.#createIsolate = createIsolate
    this.addHandler('log', ({ level, message, stackTrace }: WorkerLogLine) =>
      Loggers.download.log(level, message, undefined, stackTrace),
    )
  }

  /** As logs name the worker. */
  protected abstract readonly isolateName: string

  protected abstract buildIsolateParams(shellSendPort: Port): P

  /** The worker has ended, and not by the shell. `init` may start another one. */
  protected onExit(): void {}

  get isDestroyed(): boolean {
    return this.#destroyed
  }

  /** Starts the worker. Resolves when it can be talked to; it takes messages once it is ready itself. */
  async init(): Promise<void> {
    const { isolateName } = this
    const errors = new ReceivePort()
    errors.listen(report =>
      Loggers.download.severe(
        `Error on long-running isolate ${isolateName}: ${(report as string[]).join('\n')}`,
      ),
    )
    const isolate = await Isolate.spawn(awaitWorker, { debugName: isolateName, errorPort: errors.port })
    if (!this.#destroyed) this.#isolate = isolate
    onThreadEnd(isolate.thread, () => {
      if (this.#isolate) Loggers.download.warning(`Long-running isolate ${isolateName} exited`)
      errors.close()
      this.#exited.resolve()
      this.#ended.resolve()
      const wasRunning = this.#workerSendPort !== undefined
      this.#workerSendPort = undefined
      if (this.#destroyed) return
      this.#isolate = undefined
      this.#exited = Promise.withResolvers()
      this.#ended = Promise.withResolvers()
      if (wasRunning) this.onExit()
    })
    if (this.#destroyed) return isolate.kill()
    try {
      const createIsolate = this.#createIsolate.with(this.buildIsolateParams(this.#handlers.port))
      this.#workerSendPort = await callThread(isolate.thread, beginLongRunningIsolate, createIsolate)
    } catch (error) {
      isolate.kill()
      throw error
    }
  }

  /** With `inTurn` false, it waits for no other and holds up none: for what may take long. */
  addHandler<M>(type: string, handler: MessageHandler<M>, { inTurn = true } = {}): void {
    this.#handlers.add(type, (payload: M) => {
      const handled = (inTurn ? this.#lastHandled : Promise.resolve()).then(() => handler(payload))
      const ended = handled.catch(error => {
        const place = `long-running isolate ${this.isolateName}, handling message ${type}`
        Loggers.download.warning(`Error on ${place}`, error, stackOf(error))
      })
      if (inTurn) this.#lastHandled = ended
      return handled
    })
  }

  /** Gives what the worker's handler gives. */
  async dispatch(type: string, payload?: unknown): Promise<unknown> {
    if (!this.#workerSendPort) throw new ThreadEndedError(`${this.isolateName} is not running`)
    return sendMessage(this.#workerSendPort, type, payload)
  }

  /** The same, or `valueIfEnded` when the worker has ended or ends before it answers. */
  dispatchUntilEnded<V>(type: string, payload: unknown, valueIfEnded: V): Promise<unknown> {
    const answer = this.dispatch(type, payload).catch(error => {
      if (error instanceof ThreadEndedError) return valueIfEnded
      throw error
    })
    return Promise.race([answer, this.#ended.promise.then(() => valueIfEnded)])
  }

  /** Waits for nothing. A worker that has ended hears nothing more. */
  sendMessageToIsolate(type: string, payload?: unknown): void {
    this.dispatch(type, payload).catch(error => {
      if (!(error instanceof ThreadEndedError)) reportFailure(error, `the ${type} message`)
    })
  }

  /** Gives the worker a second to end by itself, and ends it then. */
  async destroy(): Promise<void> {
    this.#destroyed = true
    this.#ended.resolve()
    this.#handlers.close()
    const isolate = this.#isolate
    if (!isolate) return
    await withTimeout(this.#exited.promise, millisecondsToExit).catch(() => {})
    this.#isolate = undefined
    isolate.kill()
  }
}
