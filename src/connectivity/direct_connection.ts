import type { ServiceClient } from './http/http_env.ts'
import { createServiceClient } from './http/service_client.ts'
import { cloudTokenOf } from './network/answers/request_answers.ts'
import { TarnDistributedAuthPlugin } from './network/wire/cloud_signing.ts'
import type { SessionSnapshot } from './session/session_records.ts'

const timeout = 5000

/** What a direct connection asks for each call anew. */
export interface DirectFacts {
  /** None where nobody knows yet. */
  readonly session: SessionSnapshot | undefined
  readonly isForcedOffline: boolean
}

/**
 * A way to one of the maker's services past the request gate, so that it works before anybody has signed in. Its calls
 * carry the session's token when there is one.
 */
export class DirectConnection {
  readonly address: string
  readonly client: ServiceClient
  readonly #facts: () => DirectFacts

  constructor(address: string, isNative: boolean, facts: () => DirectFacts) {
    const tokenNow = () => {
      const { session } = facts()
      return (session && cloudTokenOf(session)) ?? ''
    }
    this.address = address
    this.#facts = facts
    this.client = createServiceClient(isNative, address, {
      timeout,
      interceptors: [new TarnDistributedAuthPlugin(tokenNow)],
    })
  }

  get isForcedOffline(): boolean {
    return this.#facts().isForcedOffline
  }

  close(): void {
    this.client.close()
  }
}
