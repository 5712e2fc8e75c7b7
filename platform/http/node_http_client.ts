import * as plain from 'node:http'
import * as secure from 'node:https'
import type { Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import { Readable } from 'node:stream'
import { type ConnectOptions, connect } from './connect.ts'
import {
  ClientClosedError,
  HttpProtocolFailure,
  networkFailureOf,
  RequestAborted,
  SocketFailure,
} from './failures.ts'
import type {
  HeaderLines,
  HttpClient,
  HttpClientAnswer,
  HttpClientRequest,
  HttpClientSettings,
} from './http_client.ts'
import { readWhole } from './read_whole.ts'
import { Slots } from './slots.ts'

interface ExchangeOptions extends plain.RequestOptions {
  opening: ConnectOptions & { url: URL }
}

type OnConnected = (error: Error | null, socket: Duplex) => void

/** Old radio stations answer with ICY in place of HTTP, which Node.js takes for nonsense. */
function understandingStations(socket: Socket): Socket {
  const { push } = socket
  socket.push = (chunk: Buffer | null, encoding) => {
    socket.push = push
    const isStation = chunk?.toString('latin1', 0, 4) === 'ICY '
    const asHttp = isStation ? Buffer.concat([Buffer.from('HTTP/1.0'), chunk.subarray(3)]) : chunk
    return push.call(socket, asHttp, encoding)
  }
  return socket
}

function openFor(options: plain.RequestOptions, onConnected: OnConnected | undefined): undefined {
  const { url, ...opening } = (options as ExchangeOptions).opening
  connect(url, opening).then(
    socket => onConnected?.(null, understandingStations(socket)),
    // Node.js gives no socket along with a failure, whatever its types say.
    error => onConnected?.(error, undefined as unknown as Duplex),
  )
}

class PlainAgent extends plain.Agent {
  /** Read each time a connection becomes idle. */
  declare readonly options: { timeout?: number }

  override createConnection(options: plain.RequestOptions, onConnected?: OnConnected): undefined {
    return openFor(options, onConnected)
  }
}

class SecureAgent extends secure.Agent {
  declare readonly options: secure.AgentOptions & { timeout?: number }

  override createConnection(options: plain.RequestOptions, onConnected?: OnConnected): undefined {
    return openFor(options, onConnected)
  }
}

/** One request and its answer on one connection. */
class Exchange {
  readonly request: plain.ClientRequest
  readonly connected: Promise<void>
  readonly answered: Promise<HttpClientAnswer>
  readonly closed: Promise<void>

  constructor(request: plain.ClientRequest, url: URL, signal: AbortSignal) {
    const failureOf = (error: unknown) => (signal.aborted ? signal.reason : networkFailureOf(error, url))
    this.request = request
    this.closed = new Promise(resolve => {
      request.once('close', resolve)
    })
    this.connected = new Promise((resolve, reject) => {
      request.once('socket', () => resolve())
      request.on('error', error => reject(failureOf(error)))
    })
    let isAnswered = false
    this.answered = new Promise((resolve, reject) => {
      request.once('response', message => {
        isAnswered = true
        // The rest of a request whose answer is complete is of no use to anyone.
        message.once('end', () => {
          if (!request.writableFinished) request.destroy()
        })
        // Made at once: a connection may end in the same moment, and its end is told only once.
        resolve(new ReceivedAnswer(url, message, failureOf))
      })
      request.on('error', error => reject(failureOf(error)))
      request.once('close', () => {
        // An answer that nobody has asked for, such as a change of protocol, closes without an error.
        if (!isAnswered) reject(new SocketFailure('closed', 'Connection closed without an answer'))
      })
    })
    // A connection may be cut before anyone waits for the answer.
    this.answered.catch(() => {})
  }
}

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
  readonly #headers = new Map<string, { name: string; values: string[] }>()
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
    this.#headers.set(name.toLowerCase(), { name, values: [value] })
  }

  addHeader(name: string, value: string): void {
    const present = this.#headers.get(name.toLowerCase())
    if (!present) return this.setHeader(name, value)
    plain.validateHeaderValue(name, value)
    present.values.push(value)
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
    for (const { name, values } of this.#headers.values()) {
      request.setHeader(name, values.length === 1 ? (values[0] as string) : values)
    }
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

class BodyStream extends Readable {
  readonly #source: plain.IncomingMessage

  constructor(source: plain.IncomingMessage, failureOf: (error: unknown) => Error) {
    super()
    this.#source = source
    // A cut connection must not end the phone when nobody reads this body.
    this.on('error', () => {})
    source.on('data', chunk => {
      if (!this.push(chunk)) source.pause()
    })
    source.on('end', () => this.push(null))
    source.on('error', error => this.destroy(failureOf(error)))
    source.on('close', () => {
      if (!source.readableEnded) this.destroy(failureOf(new SocketFailure('closed', 'Connection closed')))
    })
  }

  override _read(): void {
    this.#source.resume()
  }

  override _destroy(error: Error | null, done: (error?: Error | null) => void): void {
    this.#source.destroy()
    done(error)
  }
}

class ReceivedAnswer implements HttpClientAnswer {
  readonly url: URL
  readonly status: number
  readonly reason: string
  readonly headers: HeaderLines
  readonly body: Readable

  constructor(url: URL, message: plain.IncomingMessage, failureOf: (error: unknown) => Error) {
    this.url = url
    this.status = message.statusCode ?? 0
    this.reason = message.statusMessage ?? ''
    this.headers = pairs(message.rawHeaders)
    this.body = new BodyStream(message, failureOf)
  }

  header(name: string): string | undefined {
    const wanted = name.toLowerCase()
    const values = this.headers
      .filter(([present]) => present.toLowerCase() === wanted)
      .map(([, value]) => value)
    return values.length > 0 ? values.join(',') : undefined
  }

  async bytes(): Promise<Uint8Array> {
    return readWhole(this.body)
  }

  async text(): Promise<string> {
    return new TextDecoder().decode(await this.bytes())
  }
}

function pairs(flat: readonly string[]): [string, string][] {
  const lines: [string, string][] = []
  for (let at = 0; at + 1 < flat.length; at += 2) lines.push([flat[at] as string, flat[at + 1] as string])
  return lines
}
