import { Subscription } from 'rxjs'
import { unawaited } from '#common/failures.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { ActivationListener } from './android_auto/activation_listener.ts'
import { AndroidAutoV2Backend } from './android_auto/android_auto_v2_backend.ts'
import { CarConnections } from './connection.ts'
import { PresentCore } from './present_core.ts'

export type CarPlayConnectionStatus = 'connected' | 'background' | 'disconnected'

type StatusListener = (before: CarPlayConnectionStatus, status: CarPlayConnectionStatus) => void

/** The application in the car, as long as it runs: tells when there is a car, and gives it a backend. */
export class CarIntegration {
  readonly #appStart: ConnectivityAppStart
  readonly #core = new PresentCore()
  readonly #activation: ActivationListener
  readonly #changes = new Subscription()
  #status: CarPlayConnectionStatus = 'disconnected'

  /** Comes before the first `Core`. */
  constructor(appStart: ConnectivityAppStart) {
    const connections = new CarConnections(
      appStart.starts.current,
      LoggingCategory.androidAuto.child('connectivity'),
    )
    this.#appStart = appStart
    this.#activation = new ActivationListener(() => new AndroidAutoV2Backend(this.#core, connections))
  }

  /** Needs the application's texts. */
  async init(onStatusChange: StatusListener): Promise<void> {
    Analytics.setSuperProperty('car_integration_version', 'v2')
    await Promise.all([this.#activation.start(), this.#followConnection(onStatusChange)])
  }

  dispose(): void {
    this.#changes.unsubscribe()
    this.#activation.dispose()
    this.#core.dispose()
  }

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
        if (!isConnected) unawaited(SupportLogs.flush(), 'writing the log when the car has gone')
      }),
    )
    const isConnected = await carConnection.isConnected()
    if (!isChangeSeen && !this.#changes.closed) report(isConnected)
  }
}
