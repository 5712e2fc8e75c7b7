/*
 * Posts a JSON body to a path made of the prefixes and gives back the object in the answer. Being
 * forced offline, or an answer that is no object, ends in an exception for the caller.
 */
import { parseTypedJson } from '#common/typed_json.ts'
import type { BitsServiceProxy } from '#src/bits/bits_service.ts'
import type { DirectConnection } from '#src/connectivity/direct_connection.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { loggedCall } from '#src/connectivity/http/logged_call.ts'

export class HttpBitsService implements BitsServiceProxy {
  readonly #connection: DirectConnection

  constructor(connection: DirectConnection) {
    this.#connection = connection
  }

  async fetchBits(
    prefixes: ReadonlySet<string>,
    body: Record<string, unknown>,
    authToken: string | undefined,
  ): Promise<Record<string, unknown>> {
    const { address, client, isForcedOffline } = this.#connection
    if (isForcedOffline) throw new Error('Force offline mode')
    // A set keeps the order of insertion, so 'a' added before 'b' gives 'a,b'.
    const path = [...prefixes].join(',')
    // The token travels in the query, and the line given for the log names the address and path
    // without it.
    const query = authToken === undefined ? undefined : { tarn_auth_token: authToken }
    return loggedCall(
      `POST request to ${address}${path}`,
      () => client.post(path, HttpContent.fromJson(body), { query }),
      response => bitsOf(response.text),
      `content ${JSON.stringify(body)}`,
    )
  }
}

function bitsOf(text: string): Record<string, unknown> {
  const answer = parseTypedJson(text)
  // `typeof` gives 'object' for null and for arrays too, so both need a check of their own.
  if (typeof answer !== 'object' || answer === null || Array.isArray(answer))
    throw new TypeError('the bits service answered with no object')
  return answer as Record<string, unknown>
}
