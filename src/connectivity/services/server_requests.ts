import type { Readable } from 'node:stream'
import { clock, TimeoutError } from '#common/clock.ts'
import type { HttpContent } from '#src/connectivity/http/http_content.ts'
import { ResponseAbortedException } from '#src/connectivity/network/gate_exceptions.ts'
import {
  isGood,
  type RawResponse,
  type RawResult,
  type RawStream,
} from '#src/connectivity/network/raw_result.ts'
import { type RequestMethod, RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { ServerAnswerException, ServerResponse, type ServerStream } from './server_response.ts'

const explanationLimit = 5000
const longestExplanation = 2 ** 20

interface CallOptions {
  readonly signal?: AbortSignal | undefined
  /** Milliseconds that it may take without any progress; none: 10 seconds. */
  readonly timeout?: number | undefined
}

interface GetOptions extends CallOptions {
  readonly query?: Readonly<Record<string, string>>
}

export interface OpenOptions {
  readonly method?: RequestMethod
  readonly content?: HttpContent | undefined
  /** Makes the body at the moment of sending. */
  readonly contentAtSend?: (() => HttpContent | undefined) | undefined
  /** May wait for the server for as long as there is hope. */
  readonly holdsWithNoLimit?: boolean
  readonly signal?: AbortSignal | undefined
}

/** The path on the server of a text with or without "api:" before it; none for any other address. */
export function serverPathOf(text: string): string | undefined {
  const path = text.startsWith('api:') ? text.slice(4) : text
  return /^([a-z][a-z0-9+.-]*:|[/\\]{2})/i.test(path) ? undefined : path
}

/**
 * The one face through which the bound server is asked for content, in the main thread as in workers. An answer other
 * than 200 to 299 fails with a `ServerAnswerException`, a request that could not go with one of the gate's exceptions.
 */
export class ServerRequests {
  readonly #probe: () => void
  readonly #open: (spec: RequestSpec, signal?: AbortSignal) => Promise<RawStream>
  readonly #send: (spec: RequestSpec, signal?: AbortSignal) => Promise<RawResponse>

  /** `probe` has the connectivity look whether the server is still there. */
  constructor(
    probe: () => void,
    open: (spec: RequestSpec, signal?: AbortSignal) => Promise<RawStream>,
    send: (spec: RequestSpec, signal?: AbortSignal) => Promise<RawResponse>,
  ) {
    this.#probe = probe
    this.#open = open
    this.#send = send
  }

  async post(
    path: string,
    content?: HttpContent,
    { signal, timeout }: CallOptions = {},
  ): Promise<ServerResponse> {
    return this.#request(specOf('post', path, { content, timeout }), signal)
  }

  async get(path: string, { query, signal, timeout }: GetOptions = {}): Promise<ServerResponse> {
    return this.#request(specOf('get', path, { query, timeout }), signal)
  }

  async open(path: string, { method = 'get', signal, ...options }: OpenOptions = {}): Promise<ServerStream> {
    const spec = specOf(method, path, options)
    const { result, headers, body } = await logged(spec, 'opened', () => this.#open(spec, signal))
    const status = result.status ?? 0
    if (!isGood(result))
      throw new ServerAnswerException(new ServerResponse(status, headers, await explanationIn(body)))
    body.once('error', error => {
      if (error instanceof ResponseAbortedException && !signal?.aborted) this.#onBodyBroke()
    })
    return { status, headers, body }
  }

  async #request(spec: RequestSpec, signal: AbortSignal | undefined): Promise<ServerResponse> {
    const answer = await logged(spec, 'returned', () => this.#send(spec, signal))
    const response = ServerResponse.of(answer)
    if (!isGood(answer.result)) throw new ServerAnswerException(response)
    return response
  }

  #onBodyBroke(): void {
    try {
      this.#probe()
    } catch (error) {
      Loggers.httpRequest.warning(`  the report of a body break failed: ${errorNameOf(error)}`)
    }
  }
}

function specOf(
  method: RequestMethod,
  address: string,
  { content, contentAtSend, ...options }: Omit<OpenOptions, 'method' | 'signal'> & Omit<GetOptions, 'signal'>,
): RequestSpec {
  const path = serverPathOf(address)
  if (path === undefined) throw new TypeError('path: is not a path under the endpoint')
  return new RequestSpec({
    source: 'server',
    method,
    path,
    headers: content?.contentType === undefined ? {} : { 'Content-Type': content.contentType },
    body: content?.body,
    bodyAtSend: contentAtSend && (() => contentAtSend()?.body ?? new Uint8Array()),
    ...options,
  })
}

/** Names what is asked for, without the values of its parameters. */
function lineOf({ method, path, query }: RequestSpec): string {
  const [pathname = '', ownQuery = ''] = path.split('?')
  const names = new Set([...new URLSearchParams(ownQuery).keys(), ...Object.keys(query)])
  return `${method.toUpperCase()} ${pathname} [${[...names].join(', ')}]`
}

async function logged<A extends { result: RawResult }>(
  spec: RequestSpec,
  word: string,
  call: () => Promise<A>,
): Promise<A> {
  const line = lineOf(spec)
  Loggers.httpRequest.info(line)
  try {
    const answer = await call()
    Loggers.httpRequest.info(`  ${line} ${word} ${answer.result.status ?? 0}`)
    return answer
  } catch (error) {
    Loggers.httpRequest.warning(`  ${line} failed: ${errorNameOf(error)}`)
    throw error
  }
}

/** What a refusal says, or as much of it as comes in reasonable time. */
async function explanationIn(body: Readable): Promise<Uint8Array> {
  const chunks: Uint8Array[] = []
  let length = 0
  const limit = clock.after(explanationLimit, () => body.destroy(new TimeoutError('The rest took too long')))
  try {
    for await (const chunk of body as AsyncIterable<Uint8Array>) {
      chunks.push(chunk)
      length += chunk.length
      if (length > longestExplanation) break
    }
  } catch (error) {
    Loggers.httpRequest.fine(`  a body broke: ${errorNameOf(error)}`)
  } finally {
    limit.cancel()
  }
  return Buffer.concat(chunks)
}
