/*
 * Keeps a set of callbacks and calls them synchronously, one after another; one that throws is
 * logged and doesn't keep the others from their turn.
 */
import { transportLog } from '#src/engine/transport_loggers.ts'

/** Something that parts of the transport tell each other: whoever triggers it has called every subscriber on return. */
export class TransportEvent<Values extends object = Record<never, never>> {
  readonly name: string
  readonly #subscribers = new Set<(values: Values) => void>()
  #destroyed = false

  constructor(name: string) {
    this.name = name
  }

  get destroyed(): boolean {
    return this.#destroyed
  }

  subscribe(callback: (values: Values) => void): void {
    // Subscribing after `destroy` is silently ignored; the same function added twice is called
    // once.
    if (!this.#destroyed) this.#subscribers.add(callback)
  }

  unsubscribe(callback: (values: Values) => void): void {
    this.#subscribers.delete(callback)
  }

  trigger(values: Values): void {
    // Runs over a copy, so callbacks may subscribe or unsubscribe meanwhile; changes count from
    // the next trigger.
    for (const callback of [...this.#subscribers]) {
      try {
        callback(values)
      } catch (error) {
        transportLog.severe(`TransportEvent ${this.name}: exception in callback: ${error}`)
      }
    }
  }

  destroy(): void {
    this.#destroyed = true
    this.#subscribers.clear()
  }
}
