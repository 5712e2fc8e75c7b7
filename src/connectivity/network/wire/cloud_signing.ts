import { createHash } from 'node:crypto'
import { MIMEType } from 'node:util'
import { authenticate } from '#common/boxes.ts'
import { clock } from '#common/clock.ts'
import type { HttpClient, HttpClientAnswer } from '#platform/http/http_client.ts'
import { boxKeyOf, withSecretKey } from '#src/connectivity/box_keys.ts'
import { buildSetting } from '#src/connectivity/build_setting.ts'
import { sendTarnHttp } from '#src/connectivity/http/http_calls.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { HttpEnv, type HttpInterceptor, type HttpRequest } from '#src/connectivity/http/http_env.ts'
import type { RawResponse } from '#src/connectivity/network/raw_result.ts'

function cloudSignatureOf(text: string): string {
  const key = boxKeyOf(buildSetting('CLOUD_SIGNING_KEY'))
  return withSecretKey(key, key => authenticate(text, key).toString('base64'))
}

/** What proves to the cloud that a request comes from this application, now, and whose session it belongs to. */
function signedHeaders({ method, url, headers, body }: HttpRequest, entitlement: string) {
  const date = new Date(clock.now()).toUTCString()
  const signature = cloudSignatureOf(
    [
      method,
      createHash('sha1')
        .update(body ?? '')
        .digest('hex'),
      headers.get('content-type') ?? '',
      date,
      url.pathname + url.search,
    ].join('\n'),
  )
  return {
    Authorization: `TARNv1 ${buildSetting('CLOUD_CLIENT_ID')}:${entitlement}:${signature}`,
    'Tarn-Date': date,
  }
}

/** Signs every request of a cloud client. Comes last among those that change the request. */
export class TarnDistributedAuthPlugin implements HttpInterceptor {
  readonly #entitlement: () => string

  /** `entitlement` names the session and is asked for each request; empty for calls that need none. */
  constructor(entitlement: () => string) {
    this.#entitlement = entitlement
  }

  onRequest(request: HttpRequest): void {
    for (const [name, value] of Object.entries(signedHeaders(request, this.#entitlement())))
      request.headers.set(name, value)
  }
}

/** Tells what time the cloud says it is. */
export class TarnHttpCloudDate implements HttpInterceptor {
  readonly #onDate: (date: string) => void

  constructor(onDate: (date: string) => void) {
    this.#onDate = onDate
  }

  onAnswer(answer: HttpClientAnswer): void {
    const date = answer.header('date')
    if (date !== undefined) this.#onDate(date)
  }
}

interface CloudCall {
  readonly headers?: Readonly<Record<string, string>>
  readonly body?: Uint8Array | undefined
}

/** Calls to the cloud that carry the session's token. */
export class TarnHttpCloud {
  readonly #httpClient: HttpClient | undefined

  /** Goes over the shared client unless one is given, such as that of the phone's native engine. */
  constructor(httpClient?: HttpClient) {
    this.#httpClient = httpClient
  }

  send(
    token: string,
    method: string,
    url: URL,
    signal: AbortSignal,
    { headers, body }: CloudCall = {},
  ): Promise<RawResponse> {
    const env = new HttpEnv({
      httpClient: this.#httpClient,
      interceptors: [normalisedType, new TarnDistributedAuthPlugin(() => token)],
    })
    return sendTarnHttp(env, { method, path: url, headers, content: body && new HttpContent(body), signal })
  }
}

/** Makes sure that what is signed is what the cloud reads. */
const normalisedType: HttpInterceptor = {
  onRequest({ headers }) {
    const type = headers.get('content-type')
    if (type !== null) headers.set('content-type', String(new MIMEType(type)))
  },
}
