import * as plain from 'node:http'
import * as secure from 'node:https'
import type { Socket } from 'node:net'
import { type Duplex, Readable } from 'node:stream'
import { type ConnectOptions, connect } from './connect.ts'
import { networkFailureOf, SocketFailure } from './failures.ts'
import type { HeaderLines, HttpClientAnswer } from './http_client.ts'
import { readWhole } from './read_whole.ts'

export interface ExchangeOptions extends plain.RequestOptions {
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

/** What all clients of this thread keep for their next calls. */
const idle = new Set<Duplex>()

/** Makes the next calls take new connections: over another network, the old ones look alive but lead nowhere. */
export function closeIdleConnections(): void {
  for (const socket of idle) socket.destroy()
}

function openFor(options: plain.RequestOptions, onConnected: OnConnected | undefined): undefined {
  const { url, ...opening } = (options as ExchangeOptions).opening
  connect(url, opening).then(
    socket => {
      socket.once('close', () => idle.delete(socket))
      onConnected?.(null, understandingStations(socket))
    },
    // Node.js gives no socket along with a failure, whatever its types say.
    error => onConnected?.(error, undefined as unknown as Duplex),
  )
}

// biome-ignore lint/suspicious/noExplicitAny: a mixin's base takes any arguments
type AgentClass = new (...args: any[]) => plain.Agent

/** Connects as each request wants it, and knows which connections are kept. */
const Connecting = <Base extends AgentClass>(base: Base) =>
  class extends base {
    override createConnection(options: plain.RequestOptions, onConnected?: OnConnected): undefined {
      return openFor(options, onConnected)
    }

    override keepSocketAlive(socket: Duplex): void {
      idle.add(socket)
      return super.keepSocketAlive(socket)
    }

    override reuseSocket(socket: Duplex, request: plain.ClientRequest): void {
      idle.delete(socket)
      super.reuseSocket(socket, request)
    }
  }

export class PlainAgent extends Connecting(plain.Agent) {
  /** Read each time a connection becomes idle. */
  declare readonly options: { timeout?: number }
}

export class SecureAgent extends Connecting(secure.Agent) {
  declare readonly options: secure.AgentOptions & { timeout?: number }
}

/** One request and its answer on one connection. */
export class Exchange {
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
