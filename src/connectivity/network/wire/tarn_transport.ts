/*
 * Carries calls to music servers and to the cloud, and turns what comes back into results that
 * tell how far a call got. A server call has its URL checked, gets an `HttpEnv` that seals with
 * the keypair's keys, and has its answer opened with the keys that the answer names. A cloud call
 * goes to `TarnHttpCloud` with the token and skips all of that. Every server call also reports to
 * one shared `EndpointBytes`, from which a hello that got no answer can learn that other bytes
 * were arriving. The noted hosts and the HTTP client outlive single calls, until `newBinding` or
 * `resetClient` clears them.
 */
import { Readable } from 'node:stream'
import { closeIdleConnections } from '#platform/http/exchange.ts'
import { FailureMapper } from '#src/connectivity/http/failure_mapper.ts'
import { answerWithoutBody, openTarnHttp, wholeAnswer } from '#src/connectivity/http/http_calls.ts'
import { type HttpClientOwner, ServerHosts } from '#src/connectivity/http/http_clients.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { HttpEnv, joinedUrl } from '#src/connectivity/http/http_env.ts'
import { relayed } from '#src/connectivity/http/relayed_body.ts'
import {
  isSuccess,
  noUsableKeypair,
  type RawResponse,
  type RawResult,
  type RawStream,
} from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { DiscoverResult, Transport } from '#src/connectivity/network/transport.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import { FormatError } from '#src/logging/format_error.ts'
import type { TarnHttpCloud } from './cloud_signing.ts'
import { DiscoverClient } from './discover_client.ts'
import { type BytesTeller, EndpointBytes } from './endpoint_bytes.ts'
import {
  comesSealed,
  type KeypairLookup,
  keypairHeaderKey,
  openedAnswer,
  ServerAuthPlugin,
} from './sealing.ts'

interface TransportParts {
  readonly owner: HttpClientOwner
  readonly cloud: TarnHttpCloud
  readonly keypairOf: KeypairLookup
  /** The address of the cloud's mobile service, with a slash at its end. */
  readonly mobileService: string
  /** In a worker: tells the main thread of bytes from an origin. */
  readonly tellerOf?: (origin: string) => BytesTeller
}

const nothing = new Uint8Array()

/** Server calls go out sealed, calls to the cloud signed. */
export class TarnTransport implements Transport {
  readonly #owner: HttpClientOwner
  readonly #cloud: TarnHttpCloud
  readonly #keypairOf: KeypairLookup
  readonly #discovery: DiscoverClient
  readonly #bytes: EndpointBytes

  constructor({ owner, cloud, keypairOf, mobileService, tellerOf }: TransportParts) {
    this.#owner = owner
    this.#cloud = cloud
    this.#keypairOf = keypairOf
    this.#discovery = new DiscoverClient(cloud, mobileService)
    this.#bytes = new EndpointBytes(tellerOf)
  }

  /**
   * Asks whether the endpoint is the server of the keypair. Whatever answers in its place is
   * reported as `refused` without a status, so callers don't take it for an answer.
   */
  async hello(endpoint: string, credentials: Credentials, signal: AbortSignal): Promise<RawResult> {
    const { keypair } = credentials
    const env = this.#envFor(endpoint, credentials)
    if (!keypair || !env) return noUsableKeypair
    const call = {
      method: 'POST',
      path: joinedUrl(endpoint, 'hello'),
      content: HttpContent.fromJson({ coreId: keypair.serverId }),
      signal,
    }
    // Runs inside the byte counter, which can add to a result without an answer whether the
    // endpoint or the server sent other bytes meanwhile.
    return this.#bytes.hello(endpoint, async () => {
      const { result, headers } = await answerWithoutBody(await openTarnHttp(env, call), signal)
      const { status } = result
      const namesKeypair = headers[keypairHeaderKey] === keypair.keypairId
      // Without a status the call itself failed, and that result already says why.
      if (status === undefined || isOfServer(status, namesKeypair)) return result
      const error = `the answer ${status} to a hello is not of the server`
      // Keeps the one thing a 401 or 403 may tell, since the status is left out of the result: a
      // 401 gives `refusesKeypair: true`, a 200 naming another keypair gives `false`.
      const refusesKeypair = status === 401 || status === 403
      return { firstByteReceived: false, cause: 'refused', error, refusesKeypair }
    })
  }

  discover(serverId: string, credentials: Credentials, signal: AbortSignal): Promise<DiscoverResult> {
    return this.#discovery.discover(serverId, credentials.token, signal)
  }

  async send(
    spec: RequestSpec,
    credentials: Credentials,
    signal: AbortSignal,
    endpoint: string | undefined,
    moved: () => void,
  ): Promise<RawResponse> {
    // `endpoint` and `moved` play no part for the cloud: the spec's path is the whole address.
    if (spec.source === 'cloud') {
      const { method, headers, body } = spec
      return this.#cloud.send(credentials.token, method, cloudUrlOf(spec), signal, { headers, body })
    }
    const answer = await this.#open(spec, credentials, signal, endpoint, moved)
    return this.#opened(await wholeAnswer(answer, signal, answer.onBytes))
  }

  async open(
    spec: RequestSpec,
    credentials: Credentials,
    signal: AbortSignal,
    endpoint: string | undefined,
    moved: () => void,
  ): Promise<RawStream> {
    // Comes before any request, so a spec of the cloud rejects without traffic.
    checkOpenable(spec)
    const answer = await this.#open(spec, credentials, signal, endpoint, moved)
    const { result, headers } = answer
    // An answer in the clear is passed on while it comes. A box can't be checked before its last
    // byte is there, so a sealed answer is read whole first.
    if (!comesSealed(headers))
      return { result, headers, body: relayed(answer.body, { onChunk: answer.onBytes }) }
    const opened = this.#opened(await wholeAnswer(answer, signal, answer.onBytes))
    // An empty body becomes a stream that ends at once, not one with an empty chunk.
    return { ...opened, body: Readable.from(opened.body.length > 0 ? [opened.body] : []) }
  }

  /**
   * For a change of network: later calls get new connections, while those under way may end on the
   * old ones. The new era keeps bytes of the old network from speaking for a hello on the new one.
   */
  resetClient(): void {
    this.#owner.reset()
    this.#bytes.startEra()
    HttpEnv.resetDefaultHttpClient()
    // Pictures, music and the phone's native engine have clients of their own.
    closeIdleConnections()
  }

  /**
   * Until a server call notes a host again, its certificate gets no exception. The client stays,
   * unlike in `resetClient`.
   */
  newBinding(): void {
    ServerHosts.forget()
    this.#bytes.startEra()
  }

  noteIsolateBytes(endpoint: string): void {
    this.#bytes.noteOfIsolate(endpoint)
  }

  /** None without keys for the keypair: nothing can be sealed then. */
  #envFor(endpoint: string, { keypair }: Credentials): HttpEnv | undefined {
    const keys = keypair && this.#keypairOf(keypair.keypairId)
    if (!keys) return undefined
    // A `FormatError` in here counts as having no usable keys; other errors go on to the caller.
    // The plugin is made before the host is noted, so keys that fail leave no exception for the
    // host behind.
    try {
      const interceptors = [new ServerAuthPlugin(keys)]
      ServerHosts.note(endpoint)
      return new HttpEnv({ httpClient: this.#owner.client, interceptors })
    } catch (error) {
      if (error instanceof FormatError) return undefined
      throw error
    }
  }

  async #open(
    spec: RequestSpec,
    credentials: Credentials,
    signal: AbortSignal,
    endpoint: string | undefined,
    moved: () => void,
  ): Promise<RawStream & { onBytes: () => void }> {
    // Checked before the keys are looked up, so a bad path throws even where the call would have
    // ended as `noUsableKeypair`.
    const url = serverUrlOf(spec, endpoint)
    const env = endpoint === undefined ? undefined : this.#envFor(endpoint, credentials)
    if (endpoint === undefined || !env)
      return { result: noUsableKeypair, headers: {}, body: Readable.from([]), onBytes: moved }
    const bytes = this.#bytes.callTo(endpoint)
    // Goes back with the answer as well, because the callers read the body and have to report its
    // chunks the same way.
    const onBytes = () => {
      bytes.note()
      moved()
    }
    const { method, headers, body } = spec
    const call = { method, path: url, headers, content: body && new HttpContent(body), signal }
    const answer = await openTarnHttp(env, call, {
      onStatus: status => bytes.status(status),
      onProgress: onBytes,
    })
    return { ...answer, onBytes }
  }

  #opened(answer: RawResponse): RawResponse {
    const { result, headers, body } = answer
    // Failed and half-read answers keep their own cause; trying to open them would hide it behind
    // a sealing error.
    if (result.status === undefined || result.cause || !comesSealed(headers)) return answer
    const keypairId = headers[keypairHeaderKey]
    // The keypair is the one the answer names, not the one of the credentials. An id without keys
    // here ends as an unreadable answer.
    const opened = openedAnswer(body, keypairId === undefined ? undefined : this.#keypairOf(keypairId))
    if (opened) return { result, headers, body: opened }
    const failure = new FormatError('the answer is not sealed for a known keypair')
    // The status stays in the result: a 200 that can't be opened is still a 200, with an error and
    // no body.
    return { result: FailureMapper.unreadable(result.status, failure), headers, body: nothing }
  }
}

/**
 * 200 counts with the keypair named, 404 and 503 count without it, and 302 or 401 don't count even
 * with it.
 */
const isOfServer = (status: number, namesKeypair: boolean): boolean =>
  (isSuccess(status) && namesKeypair) || status === 404 || (status >= 500 && status <= 599)

/** Only what a server answers can be read as it comes. */
export function checkOpenable({ source }: RequestSpec): void {
  if (source !== 'server') throw new TypeError('spec: is not of the server')
}

/** Without an endpoint it is only checked. */
function serverUrlOf(spec: RequestSpec, endpoint = 'http://unknown/'): URL {
  const { path } = spec
  const url = URL.parse(joinedUrl(endpoint, path))
  // Looks at the path as given, before joining can hide how it began. Backslashes count because
  // URL parsing takes them for slashes in http addresses. A relative path that begins like a
  // scheme, such as `a:b`, is refused too.
  const isWholeAddress = /^([a-z][a-z0-9+.-]*:|[/\\]{2})/i.test(path)
  // An endpoint without a slash at its end could become part of another host's name.
  if (!url || isWholeAddress || url.origin !== new URL(endpoint).origin)
    throw new TypeError('path: is not a path under the endpoint')
  return withQuery(url, spec)
}

function cloudUrlOf(spec: RequestSpec): URL {
  // `URL.parse` gives null where the constructor would throw, so `/a` ends in the same error as a
  // URL without a host.
  const url = URL.parse(spec.path)
  if (!url?.host || !/^https?:$/.test(url.protocol))
    throw new TypeError('path: is not an http or https URL with a host')
  return withQuery(url, spec)
}

function withQuery(url: URL, { query }: RequestSpec): URL {
  // `set` replaces: a name already in the path loses all its old values, and a new one is added at
  // the end.
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value)
  return url
}
