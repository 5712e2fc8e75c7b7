/*
 * Creates a car backend when the phone sends "activate" and disposes it on "deactivate", holding
 * one at most. Since a session may have begun earlier, init also asks the phone once whether one
 * is live. Messages and that answer can cross, so the first message heard, or a dispose, makes the
 * answer void. Flushing logs is separate and leaves the backend alone.
 */
import { clock } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import { carChannels } from '#platform/car/car_channels.ts'
import { MethodChannel } from '#platform/channels/method_channel.ts'
import { phone } from '#platform/phone.ts'
import { askPhone } from '#src/connectivity/car/ask_phone.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import type { CarIntegrationBackend } from '../car_integration_backend.ts'
import type { AndroidAutoV2Backend } from './android_auto_v2_backend.ts'

const logger = Loggers.androidAuto

/** On the console: it is about the log itself. */
const mark = (text: string) => console.info(`AndroidAuto teardown: ${text}`)

/** Has a backend as long as the phone says that an Android car is there to use it. */
export class ActivationListener implements CarIntegrationBackend {
  readonly #createBackend: () => AndroidAutoV2Backend
  readonly #activation = new MethodChannel(carChannels.activation, phone.messenger)
  #backend: AndroidAutoV2Backend | undefined
  #hasHeard = false

  constructor(createBackend: () => AndroidAutoV2Backend) {
    this.#createBackend = createBackend
  }

  /** The car may have been there before the application. */
  async init(): Promise<void> {
    // Set before the question, so that a message arriving during the wait isn't lost.
    this.#activation.setHandler(method => this.#onCall(method))
    const isLive = await askPhone(
      new MethodChannel(carChannels.session, phone.messenger),
      'v2SessionLive',
      'v2 session',
    )
    // If "deactivate" came during the wait, a true answer is out of date and would bring up a
    // backend for a session that has ended.
    if (isLive && !this.#hasHeard) this.#activate()
  }

  dispose(): void {
    // Keeps an init that is still waiting from activating after the disposal.
    this.#hasHeard = true
    this.#activation.setHandler(undefined)
    this.#deactivate()
  }

  #onCall(method: string): void | Promise<void> {
    if (method === 'flushLogs') return this.#flushLogs()
    // Other methods are ignored and don't count as heard, so they leave the answer in init valid.
    if (method !== 'activate' && method !== 'deactivate') return
    this.#hasHeard = true
    if (method === 'activate') this.#activate()
    else this.#deactivate()
  }

  #activate(): void {
    // A repeated "activate" keeps the running backend and its state.
    if (this.#backend) return
    logger.info('activating the v2 car brain for a new session')
    this.#backend = this.#createBackend()
    this.#backend.init()
  }

  #deactivate(): void {
    if (!this.#backend) return
    logger.info('disposing the v2 car brain with its session')
    this.#backend.dispose()
    this.#backend = undefined
  }

  /** The phone may cut the application off when the car has gone. */
  async #flushLogs(): Promise<void> {
    const startedAt = clock.elapsed()
    mark('log flush received')
    // The failure is caught here, so that it goes to the failure report and not back to the
    // caller.
    await SupportLogs.flush().catch(error => reportFailure(error, 'flushing the log tail at car teardown'))
    mark(`log flush done in ${Math.trunc(clock.elapsed() - startedAt)}ms`)
  }
}
