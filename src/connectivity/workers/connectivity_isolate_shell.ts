import { clock } from '#common/clock.ts'
import { LaterTry } from '#common/later_try.ts'
import type { ThreadFunction } from '#platform/threads/codec.ts'
import type { Port } from '#platform/threads/port.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import type { LongRunningIsolate, LongRunningIsolateParams } from '#src/threads/long_running_isolate.ts'
import { LongRunningIsolateShell } from '#src/threads/long_running_isolate_shell.ts'
import { connectivityBridgePort } from './connectivity_bridge_port.ts'

export interface ConnectivityIsolateParams extends LongRunningIsolateParams {
  /** Where the worker joins the main thread's connectivity. */
  readonly bridgePort: Port | undefined
}

/** In milliseconds. One that dies after that has not died of what it begins with. */
const steadyAfter = 10 * 60_000

/**
 * Owns a long-running worker that asks the server and the cloud. What is sent before it is ready waits for it. When it
 * dies, another one takes its place.
 */
export abstract class ConnectivityIsolateShell<
  P extends ConnectivityIsolateParams,
> extends LongRunningIsolateShell<P> {
  readonly #spawnAfter: Promise<unknown>
  #ready = Promise.withResolvers<void>()
  /** A worker that dies again and again, perhaps for want of memory, mustn't keep the phone busy. */
  readonly #restart = new LaterTry(() => void this.#start(), { firstPause: 1000 })
  #startedAt = 0

  constructor(createIsolate: ThreadFunction<[params: P], LongRunningIsolate>, spawnAfter: Promise<unknown>) {
    super(createIsolate)
    this.#spawnAfter = spawnAfter
  }

  /** The worker starts once this has resolved. A subclass may wait for more. */
  get spawnAfter(): Promise<unknown> {
    return this.#spawnAfter
  }

  protected abstract buildConnectivityParams(shellSendPort: Port, bridgePort: Port | undefined): P

  protected override buildIsolateParams(shellSendPort: Port): P {
    return this.buildConnectivityParams(shellSendPort, connectivityBridgePort())
  }

  /** Resolves at once: the worker starts in its own time. */
  override async init(): Promise<void> {
    void this.#start()
  }

  /** Fails when the worker could not be started. */
  override async dispatch(type: string, payload?: unknown): Promise<unknown> {
    await this.#ready.promise
    return super.dispatch(type, payload)
  }

  override sendMessageToIsolate(type: string, payload?: unknown): void {
    this.#ready.promise.then(
      () => super.sendMessageToIsolate(type, payload),
      () => {},
    )
  }

  override async destroy(): Promise<void> {
    this.#restart.cancel()
    await super.destroy()
  }

  protected override onExit(): void {
    this.#ready = Promise.withResolvers()
    if (clock.elapsed() - this.#startedAt > steadyAfter) this.#restart.succeeded()
    this.#restart.failed()
  }

  async #start(): Promise<void> {
    const ready = this.#ready
    this.#startedAt = clock.elapsed()
    ready.promise.catch(() => {})
    try {
      await this.spawnAfter
      if (!this.isDestroyed) await super.init()
      ready.resolve()
    } catch (error) {
      Logger.named('Connectivity.isolate').warning(`the spawn of an isolate failed: ${errorNameOf(error)}`)
      ready.reject(error)
      if (!this.isDestroyed) this.onExit()
    }
  }
}
