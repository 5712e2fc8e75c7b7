/*
 * Follows the facts and the server's answers, and passes on to `StoredValues` what the next start
 * needs. A change of the offline mode is written at once. The time of an answer is written at once
 * only if the last such write is long enough ago; otherwise it waits in memory, replaced by each
 * newer one, until the facts show the connection as lost.
 */
import type { Subscription } from 'rxjs'
import { clock } from '#common/clock.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { StoredValues } from './stored_values.ts'

const shortestGap = 60_000

/** Keeps the stored values in step with the facts, without writing at every answer of the server. */
export class StoredFacts {
  readonly #values: StoredValues
  readonly #subscription: Subscription
  #isOffline: boolean
  #storedAt: number | undefined
  /** The server's latest answer that isn't stored yet. */
  #pendingSuccess: number | undefined

  constructor(values: StoredValues, controller: Pick<ConnectivityCubit, 'state' | 'stream'>) {
    this.#values = values
    this.#isOffline = controller.state.connection.offlineMode
    this.#subscription = controller.stream.subscribe(facts => this.#follow(facts))
  }

  onServerSuccess(time: number): void {
    // After a write at 10,000, an answer at 70,000 still waits, since the gap of 60,000 is
    // included, and one at 70,001 is written.
    const isSoon = this.#storedAt !== undefined && clock.elapsed() - this.#storedAt <= shortestGap
    if (isSoon) this.#pendingSuccess = time
    else this.#storeSuccess(time)
  }

  stop(): void {
    this.#subscription.unsubscribe()
  }

  #follow({ connection: { offlineMode, verdict, lastSuccessAt } }: Facts): void {
    if (offlineMode !== this.#isOffline) void this.#values.writeForcedOffline(offlineMode)
    this.#isOffline = offlineMode
    const isLost = verdict !== 'reachable' && lastSuccessAt !== undefined
    if (isLost && this.#pendingSuccess !== undefined) this.#storeSuccess(this.#pendingSuccess)
  }

  #storeSuccess(time: number): void {
    // Cleared so that further facts with the same lost verdict don't write this time again.
    this.#pendingSuccess = undefined
    this.#storedAt = clock.elapsed()
    void this.#values.writeLastSuccess(time)
  }
}
