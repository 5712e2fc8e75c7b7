/*
 * Turns a set of facts and two connectivity values into one paused or running state for a group of
 * queues. A change from the reader's streams or from set is stored first and then goes through
 * #update, which works out the reason anew and acts when the state flips: it switches the queues,
 * then sends one report. The constructor takes the reader's current values, subscribes and
 * evaluates once, so the queues may already be paused when it returns.
 */
import type { Subscription } from 'rxjs'
import { type ThermalStatus, thermalStatuses } from '#src/bits/remote_config.ts'
import type { ConnectivityStatus } from '#src/connectivity/network/answers/screen_answer.ts'
import type { ConnectivityType } from '#src/connectivity/port/connectivity_reader.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import type { LongRunningIsolate } from '#src/threads/long_running_isolate.ts'
import { type PauseReason, pauseReasons } from '../pause_reason.ts'
import type { DownloadFlowQueue } from './download_flow_queue.ts'
import type { SendReport } from './download_worker_messages.ts'

/** What decides whether anything may be downloaded. */
export interface PauseFacts {
  readonly isCancelling: boolean
  readonly isMovingMedia: boolean
  readonly isUserPaused: boolean
  readonly isAppBackgrounded: boolean
  readonly wifiOnlyDownloads: boolean
  /** In bytes. */
  readonly freeDiskSpace: number
  readonly thermalStatus: ThermalStatus
}

export interface PauseManagerOptions {
  /**
   * Facts left out count as false, 'none' or 0 bytes free. With a threshold of 0 or more, leaving
   * out freeDiskSpace is therefore enough to begin paused, because 0 <= threshold holds.
   */
  readonly initial: Partial<PauseFacts>
  readonly reader: Pick<
    IsolateConnectivityReader,
    'status' | 'networkType' | 'statusChanges' | 'networkChanges'
  >
  readonly queues: readonly Pick<DownloadFlowQueue, 'pause' | 'resume'>[]
  /** More than this must be free, in bytes. */
  readonly lowStorageThreshold: number
  readonly maxAcceptableThermalState: ThermalStatus
  readonly send: SendReport
  readonly log: LongRunningIsolate['log']
}

/** Pauses all stages of the downloads while there is a reason to, and says which it was. */
export class DownloadFlowPauseManager {
  readonly #options: PauseManagerOptions
  readonly #changes: Subscription[]
  #facts: PauseFacts
  #status: ConnectivityStatus
  #networkType: ConnectivityType
  #isPaused = false

  constructor(options: PauseManagerOptions) {
    const { initial, reader } = options
    this.#options = options
    this.#facts = {
      isCancelling: false,
      isMovingMedia: false,
      isUserPaused: false,
      isAppBackgrounded: false,
      wifiOnlyDownloads: false,
      freeDiskSpace: 0,
      thermalStatus: 'none',
      ...initial,
    }
    // Both values are set before subscribing because a stream may emit during subscribe, and
    // #update reads them at once.
    this.#status = reader.status
    this.#networkType = reader.networkType
    // Serves the stream's values and its completion alike. Once statusChanges has ended no newer
    // status can come, so 'offline' stays and noConnectivity keeps holding.
    const setStatus = (status: ConnectivityStatus) => {
      this.#status = status
      this.#update()
    }
    this.#changes = [
      reader.networkChanges.subscribe(type => {
        this.#networkType = type
        this.#update()
      }),
      reader.statusChanges.subscribe({ next: setStatus, complete: () => setStatus('offline') }),
    ]
    this.#update()
    // The last worker may have ended in a pause, or the user has ended one before this worker was there.
    if (!this.#isPaused) options.send('pause_state_notification', { isPaused: false, reason: undefined })
  }

  get isPaused(): boolean {
    return this.#isPaused
  }

  get facts(): PauseFacts {
    return this.#facts
  }

  /**
   * Fields that aren't given keep their values. The queues have been switched and the report sent,
   * if the state flips, before this returns.
   */
  set(facts: Partial<PauseFacts>): void {
    this.#facts = { ...this.#facts, ...facts }
    this.#update()
  }

  dispose(): void {
    for (const change of this.#changes) change.unsubscribe()
  }

  /** While paused, another reason than the first one changes nothing. */
  #update(): void {
    const reason = this.#reason
    // Say the user has paused while storage is also low. When the user pause ends, the reason
    // becomes lowStorage, which is still defined, so nothing resumes and no second report goes
    // out.
    if (this.#isPaused === (reason !== undefined)) return
    this.#isPaused = reason !== undefined
    const { log, queues, send } = this.#options
    if (reason) {
      log(`pausing downloads: reason=PauseReason.${reason}`)
      for (const queue of queues) queue.pause()
    } else {
      log('resuming downloads')
      for (const queue of queues) queue.resume()
    }
    send('pause_state_notification', { isPaused: this.#isPaused, reason })
  }

  get #reason(): PauseReason | undefined {
    const { lowStorageThreshold, maxAcceptableThermalState } = this.#options
    const facts = this.#facts
    // The limits differ at equality: with a threshold of 100, 100 free bytes pause and 101 do not,
    // whereas the highest acceptable thermal state itself does not pause, just those after it in
    // thermalStatuses.
    const holds: Record<PauseReason, boolean> = {
      cancelling: facts.isCancelling,
      movingMedia: facts.isMovingMedia,
      userPaused: facts.isUserPaused,
      appBackgrounded: facts.isAppBackgrounded,
      noConnectivity: this.#status !== 'available',
      noWifiConnectivity: facts.wifiOnlyDownloads && this.#networkType !== 'wifi',
      lowStorage: facts.freeDiskSpace <= lowStorageThreshold,
      overheating:
        thermalStatuses.indexOf(facts.thermalStatus) > thermalStatuses.indexOf(maxAcceptableThermalState),
    }
    // When several reasons hold, their order in pauseReasons decides which one is reported.
    return pauseReasons.find(reason => holds[reason])
  }
}
