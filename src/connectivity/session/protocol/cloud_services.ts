import { TimeoutError } from '#common/clock.ts'
import { UrlHelpers } from '#common/url_paths.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { ServiceClient } from '#src/connectivity/http/http_env.ts'
import { loggedCall } from '#src/connectivity/http/logged_call.ts'
import { Logger } from '#src/logging/logger.ts'
import {
  type AuthMobileAppRequest,
  AuthMobileAppResponse,
  type AuthServiceProxy,
  KeypairResponse,
  type MobileServiceProxy,
} from '../cloud_keys.ts'

/** Its client signs for no session. */
export class AuthService implements AuthServiceProxy {
  readonly #client: ServiceClient
  readonly #baseAddress: string

  constructor(client: ServiceClient, baseAddress: string) {
    this.#client = client
    this.#baseAddress = baseAddress
  }

  auth(request: AuthMobileAppRequest): Promise<AuthMobileAppResponse> {
    const path = '1/auth/lumov2'
    return loggedCall(
      `POST request to ${UrlHelpers.combine(this.#baseAddress, path)}`,
      () => this.#client.post(path, HttpContent.fromJson(request), { query: { format: 'json' } }),
      response => response.json(AuthMobileAppResponse),
    )
  }

  close(): void {
    this.#client.close()
  }
}

/** Its client signs for the session whose keypairs are asked for. */
export class MobileService implements MobileServiceProxy {
  readonly #client: ServiceClient

  constructor(client: ServiceClient) {
    this.#client = client
  }

  keypair(coreId: string): Promise<KeypairResponse> {
    const path = `lumo/${encodeURIComponent(coreId)}/keypair`
    return loggedCall(
      `GET request to ${path}`,
      () => this.#client.get(path).catch(noteLateness),
      response => response.json(KeypairResponse),
    )
  }

  close(): void {
    this.#client.close()
  }
}

/** Of the native client, which fails with this error at its limit. */
function noteLateness(error: unknown): never {
  if (error instanceof TimeoutError)
    Logger.named('MobileServiceProxy').warning('the keypair request timed out')
  throw error
}
