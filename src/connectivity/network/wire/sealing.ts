import { openSealed, seal } from '#common/boxes.ts'
import { boxKeyOf, isUnreadable, withSecretKey } from '#src/connectivity/box_keys.ts'
import type { HttpInterceptor, HttpRequest } from '#src/connectivity/http/http_env.ts'
import type { AnswerHeaders } from '#src/connectivity/network/raw_result.ts'
import type { KeypairResponse } from '#src/connectivity/session/cloud_keys.ts'

/** Names the keypair that a request or an answer is sealed with. */
const keypairHeader = 'X-TarnMobile-Keypair-Id'
export const keypairHeaderKey = keypairHeader.toLowerCase()

/** The keys of a keypair, opened; none when they aren't known (any more). */
export type KeypairLookup = (keypairId: string) => KeypairResponse | undefined

/** Seals requests so that only the server can read them. */
export class ServerAuthPlugin implements HttpInterceptor {
  readonly #keypairId: string
  readonly #publicKey: Buffer

  /** Fails with a `FormatError` for a key that is none. */
  constructor({ keypairId, transmitKey }: KeypairResponse) {
    this.#keypairId = keypairId
    this.#publicKey = boxKeyOf(transmitKey.publicKey)
  }

  onRequest(request: HttpRequest): void {
    if (request.body) request.body = seal(request.body, this.#publicKey)
    request.headers.set(keypairHeader, this.#keypairId)
  }
}

/** The server seals whole answers in JSON, and no others. `TarnTransport` opens them. */
export const comesSealed = (headers: AnswerHeaders): boolean =>
  headers['content-type']?.toLowerCase().includes('json') === true

/** What a server has sealed for this phone; none when it wasn't sealed for the keypair, or was changed. */
export function openedAnswer(body: Uint8Array, keypair: KeypairResponse | undefined): Uint8Array | undefined {
  if (!keypair) return undefined
  const { publicKey, privateKey } = keypair.receiveKey
  try {
    return withSecretKey(boxKeyOf(privateKey), secretKey => openSealed(body, boxKeyOf(publicKey), secretKey))
  } catch (error) {
    if (isUnreadable(error)) return undefined
    throw error
  }
}
