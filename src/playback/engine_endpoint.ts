import type { Subscription } from 'rxjs'
import { endpointToUseOf } from '#src/connectivity/network/answers/request_answers.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'

const serverIdOf = ({ connection: { binding, restoring } }: Facts) => (binding ?? restoring)?.coreId

/** Tells the engine where its server is, whose addresses begin with "api:", as the phone moves between networks. */
export class EngineEndpoint {
  readonly #port: PlaybackCore['connectivity']
  readonly #engine: Pick<PlaybackEngine, 'setSchemeExpansion'>
  readonly #serverId: string | undefined
  #subscription: Subscription | undefined
  #closed = false

  constructor(port: PlaybackCore['connectivity'], engine: Pick<PlaybackEngine, 'setSchemeExpansion'>) {
    this.#port = port
    this.#engine = engine
    this.#serverId = port.read(serverIdOf)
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

  /** Another server may have been chosen before this one's music has ended, and is asked for none of it. */
  #expandTo(address: string): void {
    const isOwn = this.#port.read(serverIdOf) === this.#serverId
    this.#engine.setSchemeExpansion('api', isOwn ? address : 'api:')
  }
}
