/*
 * Joins one `Core` to the car's host, in both directions. Questions from the host go through
 * `HostCalls` to the orchestrator and the sources; what the orchestrator reports goes out through
 * the pushes made by `newsFor`. The constructor registers the answers and then begins the
 * handshake: first the texts, then the word that the app is ready. `dispose` takes all this back
 * without waiting for anything.
 */
import { unawaited } from '#common/failures.ts'
import { CarPlayAppApi, type CarPlayHostApi, type HostTexts } from '#platform/car/carplay_api.ts'
import { serve } from '#platform/channels/operations.ts'
import { phone } from '#platform/phone.ts'
import type { Core } from '#src/core/core.ts'
import { S } from '#src/l10n/s.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { CarConnections } from '../../connection.ts'
import type { HostPushes } from '../../host_pushes.ts'
import type { CarPlayGridRules } from '../grid_rules.ts'
import { CarPlayOrchestrator, type CarPlayPushes } from '../orchestrator.ts'
import { AppSources } from '../sources/app_sources.ts'
import { HostCalls } from './host_calls.ts'

type Host = HostPushes<CarPlayHostApi>

const log = Loggers.carPlayV2

/**
 * Shared by all bridges, so that each has a number of its own. Every push of a bridge carries it,
 * which sets its messages apart from those of the one before.
 */
let instances = 0

/** One `Core` as the car has it: answers the car's host, and tells it what has changed. */
export class CarPlayBridge {
  readonly core: Core
  readonly #host: Host
  readonly #instanceId = ++instances
  readonly #orchestrator: CarPlayOrchestrator
  #isDisposed = false

  constructor(core: Core, connections: CarConnections, gridRules: CarPlayGridRules, host: Host) {
    this.core = core
    this.#host = host
    const sources = new AppSources(core, connections)
    this.#orchestrator = new CarPlayOrchestrator(sources, gridRules, newsFor(host, this.#instanceId))
    // Registered before the handshake starts, so that the host finds an answer as soon as it hears
    // of readiness.
    serve(phone.messenger, CarPlayAppApi, new HostCalls(sources, this.#orchestrator))
    unawaited(this.#begin(), "greeting the car's host")
  }

  /** All of it at once: the next one may begin in the same turn, and has the same channels. */
  dispose(): void {
    // Set before anything else, since `#begin` may still be waiting for its first push and looks
    // at this afterwards.
    this.#isDisposed = true
    serve(phone.messenger, CarPlayAppApi, undefined)
    unawaited(this.#end(), "taking leave of the car's host")
    this.#orchestrator.dispose()
  }

  /** In the present language. */
  sendTexts(): Promise<unknown> {
    return this.#host.push('setStrings', this.#instanceId, textsForHost())
  }

  async #begin(): Promise<void> {
    let failure = await this.sendTexts()
    // Otherwise a `true` could follow the `false` that `#end` has sent, and the host would take a
    // disposed bridge for a ready one.
    if (this.#isDisposed) return log.info('bridge: bind abandoned before readiness (disposed mid-handshake)')
    // Not sent if the texts have failed; that first failure is then the one in the log.
    failure ??= await this.#host.push('setDartReady', this.#instanceId, true)
    if (failure === undefined) log.info('bridge: bound (strings + setDartReady(true))')
    else log.warning(`bridge: bind failed err=${failure}`, failure, stackOf(failure))
  }

  async #end(): Promise<void> {
    const failure = await this.#host.push('setDartReady', this.#instanceId, false)
    if (failure !== undefined) log.warning(`dispose: setDartReady(false) send failed err=${failure}`)
  }
}

/** Numbered, so that the host knows which news is the latest. */
function newsFor(host: Host, instanceId: number): CarPlayPushes {
  // One count for the root, the screens and what is playing, another for alerts. In bridge 2, a
  // root change and then a screen give news 1 and 2, while the first alert is still `alert-2-1`.
  let news = 0
  let alerts = 0
  const push: Host['push'] = (name, ...told) => {
    log.fine(`push: ${name}`)
    return host.push(name, ...told)
  }
  return {
    rootStateChanged: () => push('rootStateChanged', instanceId, ++news),
    screenDataChanged: (registrationId, data) => {
      const { screenId, sections } = data
      const rows = sections.reduce((sum, section) => sum + section.rows.length, 0)
      log.fine(`push: screenDataChanged screenId=${screenId} rows=${rows}`)
      return host.push('screenDataChanged', instanceId, ++news, screenId, registrationId, data)
    },
    nowPlayingChanged: config => push('nowPlayingChanged', instanceId, ++news, config),
    popToRoot: () => push('popToRoot', instanceId),
    showAlert: alert => push('showAlert', instanceId, `alert-${instanceId}-${++alerts}`, alert),
  }
}

/**
 * Reads `S.current` at each call, so sending again after a change of language is enough.
 */
function textsForHost(): HostTexts {
  const s = S.current
  return {
    loading: s.loadingDots,
    pleaseWait: s.pleaseWait,
    somethingWentWrong: s.somethingWentWrong,
    couldNotLoadPage: s.couldNotLoadThisPage,
    seeMore: s.viewAll,
    dismiss: s.dismiss,
    pleaseConnectToCore: s.carPlayPleaseConnectToCore,
  }
}
