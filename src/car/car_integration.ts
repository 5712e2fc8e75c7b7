/*
 * Joins the application to the car. The kind of car is settled at construction and picks the
 * backend. `init` starts that backend and follows the connection side by side, so it fails as soon
 * as either does. A change of status goes to the listener, and a disconnect also flushes the logs,
 * until `dispose` ends it all.
 */
import { Subscription } from 'rxjs'
import { unawaited } from '#common/failures.ts'
import { carKindAtStart } from '#platform/car/car_kind.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { ActivationListener } from './android_auto/activation_listener.ts'
import { AndroidAutoV2Backend } from './android_auto/android_auto_v2_backend.ts'
import type { CarIntegrationBackend } from './car_integration_backend.ts'
import { CarPlayBackend } from './carplay/host/carplay_backend.ts'
import { CarConnections } from './connection.ts'
import { PresentCore } from './present_core.ts'

export type CarPlayConnectionStatus = 'connected' | 'background' | 'disconnected'

type StatusListener = (before: CarPlayConnectionStatus, status: CarPlayConnectionStatus) => void

/** The application in the car, as long as it runs: tells when there is a car, and gives it a backend. */
export class CarIntegration {
  readonly #appStart: ConnectivityAppStart
  readonly #core = new PresentCore()
  readonly #backend: CarIntegrationBackend
  readonly #changes = new Subscription()
  /**
   * A first answer of `false` is therefore no change, and the listener isn't called for it.
   */
  #status: CarPlayConnectionStatus = 'disconnected'

  /** Comes before the first `Core`. */
  constructor(appStart: ConnectivityAppStart, kind = carKindAtStart()) {
    const connections = new CarConnections(appStart.starts.current, kind)
    this.#appStart = appStart
    this.#backend =
      kind === 'carPlay'
        ? new CarPlayBackend(this.#core, connections)
        : new ActivationListener(() => new AndroidAutoV2Backend(this.#core, connections))
  }

  /** Needs the application's texts. */
  async init(onStatusChange: StatusListener): Promise<void> {
    Analytics.setSuperProperty('car_integration_version', 'v2')
    await Promise.all([this.#backend.init(), this.#followConnection(onStatusChange)])
  }

  /**
   * The core goes last, because the backends are built on it.
   */
  dispose(): void {
    this.#changes.unsubscribe()
    this.#backend.dispose()
    this.#core.dispose()
  }

  /**
   * Subscribes before it asks, so that no change slips through in between. If `true` arrives while
   * the question is open and the answer is then `false`, the older `false` is dropped and the
   * status stays 'connected'.
   */
  async #followConnection(onStatusChange: StatusListener): Promise<void> {
    const { carConnection } = this.#appStart
    let isChangeSeen = false
    const report = (isConnected: boolean) => {
      const before = this.#status
      this.#status = isConnected ? 'connected' : 'disconnected'
      if (this.#status !== before) onStatusChange(before, this.#status)
    }
    this.#changes.add(
      carConnection.changes.subscribe(isConnected => {
        isChangeSeen = true
        report(isConnected)
        // A repeated `false` changes no status, yet flushes again.
        if (isConnected) return
        Loggers.androidAuto.info('car disconnected: flushing the log tail')
        unawaited(SupportLogs.flush(), 'flushing the log tail on car disconnect')
      }),
    )
    const isConnected = await carConnection.isConnected()
    // `closed` covers a `dispose` during the wait, after which the listener hears nothing.
    if (!isChangeSeen && !this.#changes.closed) report(isConnected)
  }
}
