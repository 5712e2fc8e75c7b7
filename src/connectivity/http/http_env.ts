import { clock } from '#common/clock.ts'
import { withoutTrailingSlashes } from '#common/url_paths.ts'
import {
  createHttpClient,
  type HttpClient,
  type HttpClientAnswer,
  type HttpClientRequest,
} from '#platform/http/http_client.ts'
import { isSuccess } from '#src/connectivity/network/raw_result.ts'
import type { HttpContent } from './http_content.ts'
import { HttpError } from './http_error.ts'
import { HttpResponse } from './http_response.ts'

/** A request on its way out. */
export interface HttpRequest {
  /** In upper case. */
  readonly method: string
  readonly url: URL
  readonly headers: Headers
  body: Uint8Array | undefined
}

export interface HttpInterceptor {
  /** May change the headers and the body of a request before it leaves. */
  onRequest?(request: HttpRequest): void
  /** Hears of every answer as soon as its head is there, whatever its status. */
  onAnswer?(answer: HttpClientAnswer): void
}

export interface HttpCallOptions {
  /** In place of what the path itself asks for. */
  readonly query?: Readonly<Record<string, string>> | undefined
  readonly headers?: Readonly<Record<string, string>> | undefined
}

export interface HttpCall extends HttpCallOptions {
  readonly method: string
  /** A whole address, or what follows the base address. */
  readonly path: string | URL
  readonly content?: HttpContent | undefined
  readonly signal?: AbortSignal | undefined
}

/** What the clients of the maker's services make their calls with, whichever stack was chosen. */
export interface ServiceClient {
  get(path: string, options?: HttpCallOptions): Promise<HttpResponse>
  post(path: string, content: HttpContent, options?: HttpCallOptions): Promise<HttpResponse>
  close(): void
}

export interface HttpEnvOptions {
  readonly baseUrl?: string
  /** None: the one that all share in this thread. */
  readonly httpClient?: HttpClient | undefined
  /** In their order. */
  readonly interceptors?: readonly HttpInterceptor[]
  /** Milliseconds until `send` must be connected, and as many again for the rest. */
  readonly timeout?: number
}

/** The path follows the base as it stands; one that begins with a slash replaces those at the base's end. */
export const joinedUrl = (base: string, path: string): string =>
  (path.startsWith('/') ? withoutTrailingSlashes(base) : base) + path

/** One way to make HTTP calls. Whatever goes wrong is an `HttpError`. */
export class HttpEnv implements ServiceClient {
  static #defaultHttpClient: HttpClient | undefined
  readonly #options: HttpEnvOptions

  constructor(options: HttpEnvOptions = {}) {
    this.#options = options
  }

  static get defaultHttpClient(): HttpClient {
    HttpEnv.#defaultHttpClient ??= createHttpClient()
    return HttpEnv.#defaultHttpClient
  }

  /** Calls under way end on the old client. */
  static resetDefaultHttpClient(): void {
    HttpEnv.#defaultHttpClient?.close()
    HttpEnv.#defaultHttpClient = undefined
  }

  /** Resolves with the head of the answer, whatever its status. Read its body to the end or destroy it. */
  async open(call: HttpCall): Promise<HttpClientAnswer> {
    try {
      return await this.#exchange(call, call.signal)
    } catch (error) {
      throw HttpError.of(error)
    }
  }

  /** Resolves with the whole answer; a status outside 200 to 299 is a failure. */
  async send(call: HttpCall): Promise<HttpResponse> {
    const limit = new AbortController()
    const { timeout } = this.#options
    const startTimer = () =>
      timeout === undefined ? undefined : clock.after(timeout, () => limit.abort('the call took too long'))
    let timer = startTimer()
    try {
      const signal = call.signal ? AbortSignal.any([call.signal, limit.signal]) : limit.signal
      const answer = await this.#exchange(call, signal, () => {
        timer?.cancel()
        timer = startTimer()
      })
      const response = await HttpResponse.read(answer)
      if (!isSuccess(response.status)) throw HttpError.ofResponse(response)
      return response
    } catch (error) {
      throw HttpError.of(error)
    } finally {
      timer?.cancel()
    }
  }

  get(path: string, options?: HttpCallOptions): Promise<HttpResponse> {
    return this.send({ ...options, method: 'GET', path })
  }

  post(path: string, content: HttpContent, options?: HttpCallOptions): Promise<HttpResponse> {
    return this.send({ ...options, method: 'POST', path, content })
  }

  close(): void {
    this.#options.httpClient?.close()
  }

  async #exchange(call: HttpCall, signal: AbortSignal | undefined, onConnected?: () => void) {
    const request = this.#requestOf(call)
    const { interceptors = [] } = this.#options
    // Nothing may wait before the client has the call: it may be closed for others at any time.
    for (const interceptor of interceptors) interceptor.onRequest?.(request)
    const connection = await this.#connect(request, signal)
    onConnected?.()
    for (const [name, value] of request.headers) connection.setHeader(name, value)
    const answer = await connection.send(request.body)
    for (const interceptor of interceptors) interceptor.onAnswer?.(answer)
    return answer
  }

  #requestOf({ method, path, query, headers, content }: HttpCall): HttpRequest {
    const request = {
      method: method.toUpperCase(),
      url: this.#urlOf(path, query),
      headers: new Headers(headers),
      body: content?.body,
    }
    if (content?.contentType !== undefined) request.headers.set('content-type', content.contentType)
    return request
  }

  #urlOf(path: HttpCall['path'], query: HttpCall['query']): URL {
    const url =
      path instanceof URL
        ? path
        : (URL.parse(path) ?? URL.parse(joinedUrl(this.#options.baseUrl ?? '', path)))
    if (!url) throw new TypeError('path: is no whole address and follows none')
    if (!query) return url
    const asked = new URL(url)
    asked.search = new URLSearchParams(query).toString()
    return asked
  }

  async #connect({ method, url }: HttpRequest, signal?: AbortSignal): Promise<HttpClientRequest> {
    const client = this.#options.httpClient ?? HttpEnv.defaultHttpClient
    try {
      return await client.open(method, url, signal)
    } catch (error) {
      throw signal?.aborted ? HttpError.ofConnecting(error) : error
    }
  }
}
