import type { Subscription } from 'rxjs'
import { withTimeout } from '#common/clock.ts'
import type { NetworkKind, NetworkState } from '#platform/network_state/network_state.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { NetworkType } from '#src/connectivity/network/facts.ts'
import { networkTypeOf } from '#src/connectivity/network/network_type.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

const logger = Logger.named('Connectivity.inputs')

/** Tells the connectivity which network the phone is on. */
export class OsConnectivityInput {
  readonly #controller: Pick<ConnectivityCubit, 'onOsConnectivity' | 'onNetworkChanged'>
  readonly #network: NetworkState
  #subscription: Subscription | undefined
  #lastType: NetworkType | undefined
  /** Of changes that the phone has told of by itself. */
  #changes = 0

  constructor(
    controller: Pick<ConnectivityCubit, 'onOsConnectivity' | 'onNetworkChanged'>,
    network: NetworkState,
  ) {
    this.#controller = controller
    this.#network = network
  }

  /** Resolves after the first reading, which may take so many milliseconds. */
  async start(limit: number): Promise<void> {
    this.#subscription = this.#network.changes.subscribe(kinds => {
      this.#changes++
      this.#apply(networkTypeOf(kinds))
    })
    await this.#read(withTimeout(this.#network.check(), limit))
  }

  /** The phone may have missed a change while the application was in the background. */
  recheck(): Promise<void> {
    return this.#read(this.#network.check())
  }

  close(): void {
    this.#subscription?.unsubscribe()
  }

  async #read(reading: Promise<NetworkKind[]>): Promise<void> {
    const changes = this.#changes
    try {
      const kinds = await reading
      // A change that came meanwhile is newer.
      if (!this.#subscription?.closed && changes === this.#changes) this.#apply(networkTypeOf(kinds))
    } catch (error) {
      logger.warning(`the network reading failed: ${errorNameOf(error)}`, undefined, stackOf(error))
    }
  }

  #apply(type: NetworkType): void {
    const last = this.#lastType
    this.#lastType = type
    const isPresent = type !== 'none'
    if (last === undefined || isPresent !== (last !== 'none'))
      this.#controller.onOsConnectivity(isPresent, { type })
    else if (type !== last) this.#controller.onNetworkChanged({ type })
  }
}
