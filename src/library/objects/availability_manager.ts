import { merge } from 'rxjs'
import { ChangeNotifier, type Listenable } from '#common/change_notifier.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { CoreObjectCache } from './core_object_cache.ts'

interface AvailabilityCore {
  readonly connectivity: Pick<
    MainConnectivityPort,
    'forcedOffline' | 'networkType' | 'networkChanges' | 'screenChanges'
  >
  readonly disposer: CoreDisposer
  readonly locationManager: Listenable
  readonly objectCache: CoreObjectCache
}

/** Whether there is a network, and the user hasn't chosen to be offline. */
const checkHasConnectivity = ({ forcedOffline, networkType }: AvailabilityCore['connectivity']): boolean =>
  !forcedOffline && networkType !== 'none'

/** Tells the library objects at hand whether they can be played, as connections and storage locations come and go. */
export class AvailabilityManager extends ChangeNotifier {
  readonly #core: AvailabilityCore
  #hasConnectivity = false

  constructor(core: AvailabilityCore) {
    super()
    this.#core = core
    const { connectivity, disposer, locationManager } = core
    this.#update()
    const changes = merge(connectivity.networkChanges, connectivity.screenChanges)
    disposer.subscription(changes.subscribe(() => this.#onConnectionChange()))
    disposer.listen(locationManager, () => this.#update())
  }

  /** Whether the phone may reach the network. */
  get hasConnectivity(): boolean {
    return this.#hasConnectivity
  }

  /** Also without a change of the connection: a storage location may have come back. */
  #update(): void {
    this.#hasConnectivity = checkHasConnectivity(this.#core.connectivity)
    this.notifyListeners()
    this.#core.objectCache.updateAvailability(this.#hasConnectivity)
  }

  #onConnectionChange(): void {
    if (checkHasConnectivity(this.#core.connectivity) !== this.#hasConnectivity) this.#update()
  }
}
