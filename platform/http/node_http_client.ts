import * as plain from 'node:http'
import * as secure from 'node:https'
import { Readable } from 'node:stream'
import { Exchange, type ExchangeOptions, PlainAgent, SecureAgent } from './exchange.ts'
import { ClientClosedError, HttpProtocolFailure, RequestAborted, SocketFailure } from './failures.ts'
import type { HttpClient, HttpClientAnswer, HttpClientRequest, HttpClientSettings } from './http_client.ts'
import { Slots } from './slots.ts'

export class NodeHttpClient implements HttpClient {
  #settings: HttpClientSettings
  readonly #agents: Record<string, PlainAgent | SecureAgent>
  readonly #slots = new Slots(() => this.#settings.connectionsPerHost)
  readonly #calls = new Set<Call>()
  #isClosed = false

  constructor(settings: Partial<HttpClientSettings>) {
    this.#settings = {
      idleTimeout: 15_000,
      connectionsPerHost: Number.POSITIVE_INFINITY,
      connectionTimeout: undefined,
      acceptsBadCertificate: undefined,
      ...settings,
    }
    const options = { keepAlive: true, timeout: this.#settings.idleTimeout }
    this.#agents = { 'http:': new PlainAgent(options), 'https:': new SecureAgent(options) }
  }

  get settings(): Readonly<HttpClientSettings> {
    return this.#settings
  }

  configure(changes: Partial<HttpClientSettings>): void {
    this.#settings = { ...this.#settings, ...changes }
    for (const agent of Object.values(this.#agents)) agent.options.timeout = this.#settings.idleTimeout
  }

  async open(method: string, address: string | URL, signal?: AbortSignal): Promise<HttpClientRequest> {
    if (this.#isClosed) throw new ClientClosedError()
    const url = typeof address === 'string' ? new URL(address) : address
    const call = new Call(method.toUpperCase(), url, signal, (hopUrl, callSignal) =>
      this.#exchange(method.toUpperCase(), hopUrl, callSignal),
    )
    this.#calls.add(call)
    call.onEnd = () => {
      this.#calls.delete(call)
      this.#releaseWhenDone()
    }
    await call.connect()
    return call
  }

  close(force = false): void {
    this.#isClosed = true
    if (force) for (const call of [...this.#calls]) call.abort(new ClientClosedError())
    this.#releaseWhenDone()
  }

  #releaseWhenDone(): void {
    if (this.#isClosed && this.#calls.size === 0) {
      for (const agent of Object.values(this.#agents)) agent.destroy()
    }
  }

  async #exchange(method: string, url: URL, signal: AbortSignal): Promise<Exchange> {
    const agent = this.#agents[url.protocol]
    if (!agent) throw new HttpProtocolFailure(`Unsupported scheme '${url.protocol.slice(0, -1)}'`, url)
    const release = await this.#slots.take(url.origin, signal)
    const { connectionTimeout, acceptsBadCertificate } = this.#settings
    const options: ExchangeOptions = {
      method,
      agent,
      opening: { url, signal, timeout: connectionTimeout, acceptsBadCertificate },
    }
    try {
      signal.throwIfAborted()
      const request = (url.protocol === 'https:' ? secure : plain).request(url, options)
      const onAbort = () => request.destroy(signal.reason)
      signal.addEventListener('abort', onAbort, { once: true })
      request.once('close', () => {
        signal.removeEventListener('abort', onAbort)
        // The agent gets the connection back just after this event; only then can the next in line have it.
        queueMicrotask(release)
      })
      const exchange = new Exchange(request, url, signal)
      await exchange.connected
      return exchange
    } catch (error) {
      release()
      throw error
    }
  }
}

type Body = Uint8Array | string | AsyncIterable<Uint8Array> | undefined

const redirects = new Set([301, 302, 303, 307, 308])
const forOneOriginOnly = ['authorization', 'cookie', 'proxy-authorization', 'host']

/** One call from its opening until its answer has been read, over as many connections as redirects ask for. */
class Call implements HttpClientRequest {
  readonly method: string
  url: URL
  followRedirects = true
  maxRedirects = 5
  persistentConnection = true
  onEnd = () => {}
  readonly #open: (url: URL, signal: AbortSignal) => Promise<Exchange>
  /** By their names in lower case. */
  readonly #headers = new Map<string, readonly [name: string, value: string]>()
  readonly #aborting = new AbortController()
  readonly #callerSignal: AbortSignal | undefined
  readonly #onCallerAbort = () => this.abort(this.#callerSignal?.reason)
  #exchange: Exchange | undefined
  #isSent = false

  constructor(
    method: string,
    url: URL,
    callerSignal: AbortSignal | undefined,
    open: (url: URL, signal: AbortSignal) => Promise<Exchange>,
  ) {
    this.method = method
    this.url = url
    this.#callerSignal = callerSignal
    this.#open = open
    if (callerSignal?.aborted) this.#onCallerAbort()
    callerSignal?.addEventListener('abort', this.#onCallerAbort, { once: true })
  }

  async connect(): Promise<void> {
    try {
      this.#exchange = await this.#open(this.url, this.#aborting.signal)
    } catch (error) {
      this.#end()
      throw error
    }
    this.#exchange.closed.then(() => {
      if (!this.#isSent) this.#end()
    })
  }

  setHeader(name: string, value: string): void {
    plain.validateHeaderName(name)
    plain.validateHeaderValue(name, value)
    this.#headers.set(name.toLowerCase(), [name, value])
  }

  abort(reason?: unknown): void {
    const failure =
      reason instanceof ClientClosedError
        ? reason
        : new RequestAborted('The request was aborted', { cause: reason })
    this.#aborting.abort(failure)
  }

  async send(body?: Body): Promise<HttpClientAnswer> {
    if (this.#isSent || !this.#exchange) throw new Error('This request has been sent already')
    this.#isSent = true
    try {
      let answer = await this.#sendOn(this.#exchange, body)
      for (let hops = 0; ; hops++) {
        const next = this.#redirectOf(answer)
        if (!next) break
        answer.body.destroy()
        if (hops >= this.maxRedirects) throw new HttpProtocolFailure('Redirect limit exceeded', this.url)
        if (next.origin !== this.url.origin) for (const name of forOneOriginOnly) this.#headers.delete(name)
        this.url = next
        answer = await this.#sendOn(await this.#open(next, this.#aborting.signal), undefined)
      }
      this.#exchange.closed.then(() => this.#end())
      return answer
    } catch (error) {
      this.#exchange.request.destroy()
      this.#end()
      throw error
    }
  }

  async #sendOn(exchange: Exchange, body: Body): Promise<HttpClientAnswer> {
    this.#exchange = exchange
    this.#write(exchange.request, body)
    try {
      return await exchange.answered
    } catch (error) {
      // The server may have given up a kept connection in the same moment. Asking again is safe where nothing changes.
      const isCut = error instanceof SocketFailure && error.kind === 'closed'
      if (!isCut || !exchange.request.reusedSocket || body !== undefined || !this.#isReading()) throw error
      return this.#sendOn(await this.#open(this.url, this.#aborting.signal), body)
    }
  }

  #write(request: plain.ClientRequest, body: Body): void {
    for (const [name, value] of this.#headers.values()) request.setHeader(name, value)
    if (!this.persistentConnection) request.setHeader('connection', 'close')
    if (body === undefined || typeof body === 'string' || body instanceof Uint8Array) {
      request.end(body)
      return
    }
    const source = Readable.from(body, { objectMode: false })
    source.on('error', error => request.destroy(error))
    request.once('close', () => source.destroy())
    source.pipe(request)
  }

  #isReading(): boolean {
    return this.method === 'GET' || this.method === 'HEAD'
  }

  #redirectOf(answer: HttpClientAnswer): URL | undefined {
    const target = answer.header('location')
    if (!this.followRedirects || !this.#isReading() || !target) return undefined
    if (!redirects.has(answer.status)) return undefined
    const url = URL.parse(target, this.url)
    if (!url) throw new HttpProtocolFailure('Redirect to an unreadable address', this.url)
    return url
  }

  #end(): void {
    this.#callerSignal?.removeEventListener('abort', this.#onCallerAbort)
    this.onEnd()
  }
}
