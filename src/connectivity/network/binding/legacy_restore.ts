import { isEqual } from '#common/equality.ts'
import type { Facts, Reach } from '#src/connectivity/network/facts.ts'
import { hasNetwork, sessionWorks } from '#src/connectivity/network/predicates.ts'
import { hasRunOut } from '#src/connectivity/session/key_times.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import type { ServerBinding } from './server_binding.ts'

/** One account's time with one bound server. What was learnt in another is out of date. */
export interface FactsEra {
  readonly userId: string | undefined
  readonly bindingEpoch: number
}

export const eraOf = ({ session, connection }: Facts): FactsEra => ({
  userId: session.account?.userId,
  bindingEpoch: connection.bindingEpoch,
})

interface RestoreAttempt {
  /** As the attempt before. */
  readonly onSameNetwork: boolean
  readonly credentials: Credentials
  readonly binding: ServerBinding
}

/**
 * Decides when the cloud is asked for the endpoints of a server that an older version stored without them: once per
 * network, and again when the cloud comes back.
 */
export class LegacyRestore {
  #record: { readonly era: FactsEra; readonly binding: ServerBinding } | undefined
  #isEnded = false
  #isInFlight = false
  #sentNetwork: number | undefined
  #cloudReach: Reach = 'unknown'
  #cloudCameBack = false

  record(era: FactsEra, binding: ServerBinding): void {
    this.#record = { era, binding }
  }

  /** The server that waits, also once it has been given up, while no other has been bound. */
  bindingAt(bindingEpoch: number): ServerBinding | undefined {
    return this.#record?.era.bindingEpoch === bindingEpoch ? this.#record.binding : undefined
  }

  /** Ends it for good when another account or another server has come. */
  holds(facts: Facts): boolean {
    if (!this.#record || this.#isEnded) return false
    this.#isEnded = !isEqual(this.#record.era, eraOf(facts))
    return !this.#isEnded
  }

  dueAt(facts: Facts, now: number): RestoreAttempt | undefined {
    if (!this.holds(facts) || !this.#record || this.#isInFlight || !hasNetwork(facts)) return undefined
    const { session } = facts
    const onSameNetwork = facts.connection.networkEpoch === this.#sentNetwork
    if (onSameNetwork && !this.#cloudCameBack) return undefined
    const isUsable = sessionWorks(session) && session.keyEnd !== undefined && !hasRunOut(session.keyEnd, now)
    if (!isUsable || !session.credentials?.token) return undefined
    return { onSameNetwork, credentials: session.credentials, binding: this.#record.binding }
  }

  sent(networkEpoch: number): void {
    this.#isInFlight = true
    this.#sentNetwork = networkEpoch
    this.#cloudCameBack = false
  }

  tried(): void {
    this.#isInFlight = false
  }

  end(): void {
    this.#isEnded = true
  }

  otherCloud(reach: Reach): void {
    if (reach === 'reachable' && this.#cloudReach !== 'reachable') this.#cloudCameBack = true
    this.#cloudReach = reach
  }
}
