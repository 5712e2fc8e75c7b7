import { Observable } from 'rxjs'
import { WebSocket } from 'ws'
import { clock, type Timer } from '#common/clock.ts'
import { connect } from './connect.ts'
import { HttpProtocolFailure, NetworkFailure, networkFailureOf, RequestAborted } from './failures.ts'
import { createHttpClient } from './http_client.ts'

export interface WebSocketOptions {
  headers?: Record<string, string>
  /** Ends the opening only; an open connection is closed with `close`. */
  signal?: AbortSignal
}

/** Text frames are text, all others bytes. */
export type Frame = string | Uint8Array

/** Connects as this thread's HTTP clients do, certificates included. Resolves when the connection is open. */
export async function openWebSocket(
  address: string | URL,
  { headers, signal = new AbortController().signal }: WebSocketOptions = {},
): Promise<WebSocketConnection> {
  const url = new URL(address)
  if (url.protocol !== 'ws:' && url.protocol !== 'wss:') {
    throw new HttpProtocolFailure(`Unsupported scheme '${url.protocol.slice(0, -1)}'`, url)
  }
  const { connectionTimeout, acceptsBadCertificate } = createHttpClient().settings
  let socket: WebSocket | undefined
  const onAbort = () => socket?.terminate()
  signal.addEventListener('abort', onAbort, { once: true })
  try {
    const connection = await connect(url, { signal, timeout: connectionTimeout, acceptsBadCertificate })
    socket = new WebSocket(url, { headers, createConnection: () => connection })
    const opening = socket
    // Frames may come along with the handshake's answer; they wait until someone listens.
    opening.once('open', () => opening.pause())
    await new Promise<void>((resolve, reject) => {
      opening.once('open', resolve)
      opening.on('error', reject)
    })
    signal.throwIfAborted()
    return new WebSocketConnection(opening)
  } catch (error) {
    socket?.terminate()
    if (signal.aborted) throw new RequestAborted('The connection was aborted', { cause: signal.reason })
    const failure = networkFailureOf(error, url)
    if (failure instanceof NetworkFailure) throw failure
    throw new HttpProtocolFailure(failure.message, url, { cause: error })
  } finally {
    signal.removeEventListener('abort', onAbort)
  }
}

export class WebSocketConnection {
  /** Completes when the connection ends, fails when it is cut. For one listener; frames wait for it. */
  readonly frames: Observable<Frame>
  readonly #socket: WebSocket
  readonly #ended: Promise<void>
  #pings: Timer | undefined
  #pingInterval: number | undefined
  #isPingAnswered = true

  constructor(socket: WebSocket) {
    this.#socket = socket
    socket.on('pong', () => {
      this.#isPingAnswered = true
    })
    this.#ended = new Promise(resolve => {
      socket.once('close', () => {
        this.#pings?.cancel()
        resolve()
      })
    })
    this.frames = new Observable<Frame>(listener => {
      socket.on('message', (data: Buffer, isBinary) => listener.next(isBinary ? data : data.toString()))
      socket.on('error', error => listener.error(error))
      socket.on('close', () => listener.complete())
      if (socket.readyState === WebSocket.CLOSED) listener.complete()
      else socket.resume()
    })
  }

  get isOpen(): boolean {
    return this.#socket.readyState === WebSocket.OPEN
  }

  get pingInterval(): number | undefined {
    return this.#pingInterval
  }

  /** Milliseconds between pings; one that isn't answered until the next ends the connection. None: no pings. */
  set pingInterval(interval: number | undefined) {
    this.#pings?.cancel()
    this.#pingInterval = interval
    if (interval === undefined || !this.isOpen) return
    this.#isPingAnswered = true
    this.#pings = clock.every(interval, () => {
      if (!this.#isPingAnswered) return this.#socket.terminate()
      this.#isPingAnswered = false
      this.#socket.ping()
    })
  }

  /** Fails when the connection is no longer open. */
  send(frame: Frame): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#socket.send(frame, error => (error ? reject(error) : resolve()))
    })
  }

  /** Resolves when the connection has ended; a peer that doesn't answer is given a few seconds. */
  close(code?: number, reason?: string): Promise<void> {
    this.#socket.resume()
    this.#socket.close(code, reason)
    return this.#ended
  }
}
