import { toBookEndpoint } from '#src/connectivity/network/binding/endpoint_book.ts'

export interface HelloOutcome {
  readonly answered: boolean
  /** On the clock that only grows. */
  readonly at: number
}

/** How the last hello to each endpoint of each server ended. */
export class HelloRecord {
  readonly #outcomes = new Map<string, Map<string, HelloOutcome>>()

  writeHello(endpoint: string, outcome: HelloOutcome, serverId: string): void {
    const outcomes = this.#outcomes.get(serverId) ?? new Map()
    this.#outcomes.set(serverId, outcomes.set(toBookEndpoint(endpoint), outcome))
  }

  outcomesOf(serverId: string): ReadonlyMap<string, HelloOutcome> {
    return this.#outcomes.get(serverId) ?? new Map()
  }
}
