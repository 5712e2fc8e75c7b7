/*
 * Keeps at most one bridge between the car's host and the present `Core`, and replaces it when
 * that core changes. News of the core, of sign-in and of the connections comes together in
 * `#follow`, which has the fallback message sent and then compares the core to be served with the
 * one the bridge holds. The pushes to the host and the grid rules outlive a bridge and are handed
 * on to the next. `dispose` ends the subscriptions before the bridge, so that no late event makes
 * another.
 */
import { Subscription } from 'rxjs'
import type { ValueListenable } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { CarPlayHostApi } from '#platform/car/carplay_api.ts'
import { callerOf } from '#platform/channels/operations.ts'
import { phone } from '#platform/phone.ts'
import { CarPlayGridPreference } from '#src/bits/feature_flags.ts'
import type { Core } from '#src/core/core.ts'
import { eventsOf } from '#src/events/events_of.ts'
import { S } from '#src/l10n/s.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { CarIntegrationBackend } from '../../car_integration_backend.ts'
import type { CarConnections } from '../../connection.ts'
import { HostPushes } from '../../host_pushes.ts'
import { CarPlayGridRules } from '../grid_rules.ts'
import { CarPlayBridge } from './carplay_bridge.ts'

/** Serves cars that come and go as long as the application runs, whenever there is a server's `Core`. */
export class CarPlayBackend implements CarIntegrationBackend {
  readonly #core: ValueListenable<Core | undefined>
  readonly #connections: CarConnections
  readonly #gridRules = new CarPlayGridRules(di.get(CarPlayGridPreference))
  readonly #host = new HostPushes(callerOf(phone.messenger, CarPlayHostApi), 'CarPlay', Loggers.carPlayV2)
  readonly #changes = new Subscription()
  #bridge: CarPlayBridge | undefined
  #isSignedOut = false
  /** What the host says while there is no bridge. */
  #message: string | undefined

  constructor(core: ValueListenable<Core | undefined>, connections: CarConnections) {
    this.#core = core
    this.#connections = connections
  }

  init(): void {
    if (this.#core.value) Loggers.carPlay.info('CarPlay v2 taking the Core already in hand')
    this.#core.addListener(this.#follow)
    this.#changes.add(eventsOf('app.locale.changed').subscribe(this.#translate))
    this.#changes.add(
      this.#connections.signedOut.subscribe(isSignedOut => {
        this.#isSignedOut = isSignedOut
        this.#follow()
      }),
    )
    this.#changes.add(this.#connections.changes.subscribe(this.#follow))
  }

  dispose(): void {
    this.#changes.unsubscribe()
    this.#core.removeListener(this.#follow)
    this.#bridge?.dispose()
    this.#bridge = undefined
  }

  readonly #follow = () => {
    unawaited(this.#explain(), 'telling the car why there is no music')
    // With 'noCore' the bridge goes even if the listenable still holds a core.
    const core = this.#connections.current === 'noCore' ? undefined : this.#core.value
    // The same core keeps its bridge, and with it the screens that are open. Without core and
    // bridge both sides are undefined, and nothing happens either.
    if (core === this.#bridge?.core) return
    // The old one goes first: both use the same channels, so a later `dispose` would take away the
    // handler of the new one.
    this.#bridge?.dispose()
    this.#bridge = core && new CarPlayBridge(core, this.#connections, this.#gridRules, this.#host)
  }

  /** The host has kept texts in another language. */
  readonly #translate = () => {
    unawaited(this.#explain(), 'telling the car why there is no music')
    this.#bridge?.sendTexts()
  }

  async #explain(): Promise<void> {
    const { pleaseLoginToUseLumo, carPlayPleaseConnectToCore } = S.current
    const mustSignIn = this.#isSignedOut || this.#connections.current === 'notSignedIn'
    const message = mustSignIn ? pleaseLoginToUseLumo : carPlayPleaseConnectToCore
    if (message === this.#message) return
    // Set before the push, so that a second call meanwhile doesn't send the same text again.
    this.#message = message
    const failure = await this.#host.push('setUnavailableMessage', message)
    if (failure === undefined) return
    Loggers.carPlayV2.fine(`host: setUnavailableMessage failed err=${failure}`)
    // Forgotten after a failure, so that the next call tries again, unless a newer message has
    // taken its place meanwhile.
    if (this.#message === message) this.#message = undefined
  }
}
