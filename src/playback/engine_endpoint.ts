import type { Subscription } from 'rxjs'
import { endpointToUseOf } from '#src/connectivity/network/answers/request_answers.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'

/** Tells the engine where the server is, whose addresses begin with "api:", as the phone moves between networks. */
export class EngineEndpoint {
  readonly #port: PlaybackCore['connectivity']
  readonly #engine: Pick<PlaybackEngine, 'setSchemeExpansion'>
  #subscription: Subscription | undefined
  #closed = false

  constructor(port: PlaybackCore['connectivity'], engine: Pick<PlaybackEngine, 'setSchemeExpansion'>) {
    this.#port = port
    this.#engine = engine
  }

  engineReady(): void {
    if (this.#closed || this.#subscription) return
    const endpoint = this.#port.read(endpointToUseOf)
    if (endpoint !== undefined) this.#expandTo(endpoint)
    this.#subscription = this.#port.endpointToUseChanges.subscribe(next => this.#expandTo(next ?? 'api:'))
  }

  close(): void {
    this.#closed = true
    this.#subscription?.unsubscribe()
  }

  #expandTo(address: string): void {
    this.#engine.setSchemeExpansion('api', address)
  }
}
