import type { NetworkState } from '#platform/network_state/network_state.ts'
import { phone } from '#platform/phone.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { CarConnection } from '#src/connectivity/car/car_connection.ts'
import { enforceConnectionLabLockBeforeConnection } from '#src/connectivity/lab/connection_lab.ts'
import { PlaybackRelay } from '#src/connectivity/playback_relay.ts'
import { ConnectivityAppStart } from './connectivity_app_start.ts'
import { appDependenciesOf } from './connectivity_dependencies.ts'
import { appParts } from './connectivity_parts.ts'
import { RootStarts } from './root_starts.ts'
import { startReadsOf } from './start_reads.ts'

/**
 * Puts the connectivity of the application together. The environment must be loaded and the play services asked for. There
 * is one launch in a process; who needs its result before it has started awaits `appStart`.
 */
export class ConnectivityLaunch {
  readonly carConnection = new CarConnection()
  readonly #network: NetworkState
  readonly #appStart = Promise.withResolvers<ConnectivityAppStart>()

  constructor(network = phone.networkState) {
    this.#network = network
  }

  get appStart(): Promise<ConnectivityAppStart> {
    return this.#appStart.promise
  }

  /** Resolves as soon as there is something to show; the connectivity goes on starting. Fails on a phone without an id. */
  async start(preferences: Preferences): Promise<ConnectivityAppStart> {
    const playbackRelay = new PlaybackRelay()
    const dependencies = await appDependenciesOf(
      preferences,
      this.carConnection,
      playbackRelay,
      this.#network,
    )
    await enforceConnectionLabLockBeforeConnection(preferences, { openInDebug: false })
    const starts = new RootStarts(await appParts(dependencies), () => appParts(dependencies))
    starts.showStartReads(await startReadsOf(starts))
    const appStart = new ConnectivityAppStart(starts, this.carConnection, playbackRelay)
    this.#appStart.resolve(appStart)
    return appStart
  }
}
