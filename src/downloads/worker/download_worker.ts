/*
 * Wraps the download isolate for the manager: it builds the isolate's start parameters, sends
 * commands to it and passes its reports to handlers. The payload types come from DownloadCommands
 * and DownloadReports, so a message and its payload are checked together. A command is either sent
 * without waiting or awaited, and an awaited one also settles when the isolate ends. hold and
 * release belong together, around a time in which the media must not be written.
 */
import { withTimeout } from '#common/clock.ts'
import type { Port } from '#platform/threads/port.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { ConnectivityIsolateShell } from '#src/connectivity/workers/connectivity_isolate_shell.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { makeDownloadManagerIsolate } from './download_manager_isolate.ts'
import type {
  DownloadCommands,
  DownloadManagerIsolateParams,
  DownloadReports,
} from './download_worker_messages.ts'

type Facts = Omit<
  DownloadManagerIsolateParams,
  'shellSendPort' | 'bridgePort' | 'outOfStorageThresholdBytes' | 'maxAcceptableThermalState'
>

/**
 * A command whose payload may be undefined can be called without one: tell('reload_preferences')
 * compiles, while tell('free_disk_space') needs its number.
 */
type Payload<P> = undefined extends P ? [payload?: P] : [payload: P]

const longestHold = 10_000
const ended = Symbol('ended')

/** The thread that downloads, as the manager talks with it. */
export class DownloadWorker extends ConnectivityIsolateShell<DownloadManagerIsolateParams> {
  protected readonly isolateName = 'DownloadManager'
  readonly #factsAtStart: () => Facts

  constructor(spawnAfter: Promise<unknown>, factsAtStart: () => Facts) {
    super(makeDownloadManagerIsolate, spawnAfter)
    this.#factsAtStart = factsAtStart
  }

  protected override buildConnectivityParams(shellSendPort: Port, bridgePort: Port | undefined) {
    // The facts are read here and not in the constructor, so they are as fresh as the start. The
    // configured threshold is multiplied by 2 ** 20: 500 becomes 524,288,000 bytes.
    return {
      ...this.#factsAtStart(),
      shellSendPort,
      bridgePort,
      outOfStorageThresholdBytes: RemoteConfig.downloadManagerOutOfStorageThreshold * 2 ** 20,
      maxAcceptableThermalState: RemoteConfig.downloadsMaxAcceptableThermalState,
    }
  }

  /** With `inTurn` false, the handler may take long without holding up the others. */
  on<K extends keyof DownloadReports>(
    type: K,
    handler: (payload: DownloadReports[K]) => unknown,
    options?: { inTurn: boolean },
  ): void {
    this.addHandler(type, handler, options)
  }

  /** Waits for nothing. */
  tell<K extends keyof DownloadCommands>(type: K, ...[payload]: Payload<DownloadCommands[K]>): void {
    this.sendMessageToIsolate(type, payload)
  }

  /** Resolves when it is done, and fails when the worker ends before. */
  async ask<K extends keyof DownloadCommands>(
    type: K,
    ...[payload]: Payload<DownloadCommands[K]>
  ): Promise<unknown> {
    // Many commands are answered with undefined, so a symbol of its own marks the end
    // unmistakably.
    const answer = await this.dispatchUntilEnded(type, payload, ended)
    if (answer === ended) throw new Error('The download isolate ended')
    return answer
  }

  /** False also when it doesn't answer. */
  async hasWork(): Promise<boolean> {
    try {
      return (await this.dispatchUntilEnded('has_download_work', undefined, false)) === true
    } catch (error) {
      return this.#logSilence(error)
    }
  }

  /** Resolves when nothing is written any more. */
  async hold(): Promise<void> {
    // An ended worker writes nothing, so that counts as held. Other failures reach the caller,
    // unlike in release, which only logs them.
    await withTimeout(this.dispatchUntilEnded('set_moving_media', true, undefined), longestHold)
  }

  async release(): Promise<void> {
    const answer = this.dispatchUntilEnded('set_moving_media', false, undefined)
    await withTimeout(answer, longestHold).catch(error => this.#logSilence(error))
  }

  #logSilence(error: unknown): false {
    Loggers.download.warning(`the download isolate did not answer: ${errorNameOf(error)}`)
    return false
  }
}
