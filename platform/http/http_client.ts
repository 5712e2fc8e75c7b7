import type { Readable } from 'node:stream'
import { NodeHttpClient } from './node_http_client.ts'

export interface HttpClientSettings {
  /** Milliseconds that a connection is kept without use. */
  idleTimeout: number
  /** More calls to one host at a time wait for a free connection. */
  connectionsPerHost: number
  /** Milliseconds that opening a connection may take, the TLS handshake included; none: as long as the system tries. */
  connectionTimeout: number | undefined
  /** Asked about a certificate that doesn't pass; true takes it all the same. None: never. */
  acceptsBadCertificate: ((host: string, port: number) => boolean) | undefined
}

/** Names as the server wrote them, in the order in which they came; a name may come more than once. */
export type HeaderLines = readonly (readonly [name: string, value: string])[]

export interface HttpClient {
  readonly settings: Readonly<HttpClientSettings>
  /** Holds for the connections that are opened from now on. */
  configure(changes: Partial<HttpClientSettings>): void
  /** Resolves when the connection stands. `signal` ends the call at any time, the reading of the body included. */
  open(method: string, url: string | URL, signal?: AbortSignal): Promise<HttpClientRequest>
  /** Takes no more calls. Those under way go on to their end, or are aborted at once by `force`. */
  close(force?: boolean): void
}

/** An open connection that waits for its request. Whoever opened it sends or aborts it; else it stays taken. */
export interface HttpClientRequest {
  readonly method: string
  readonly url: URL
  /** For GET and HEAD only. */
  followRedirects: boolean
  maxRedirects: number
  persistentConnection: boolean
  /** In place of an earlier value. Throws for a name or value that no header can have. */
  setHeader(name: string, value: string): void
  /** Resolves with the head of the answer, whatever its status. Sends "content-length" for bytes and text. */
  send(body?: Uint8Array | string | AsyncIterable<Uint8Array>): Promise<HttpClientAnswer>
  abort(reason?: unknown): void
}

export interface HttpClientAnswer {
  /** Where the answer came from, after redirects. */
  readonly url: URL
  readonly status: number
  readonly reason: string
  readonly headers: HeaderLines
  /** All values of this name, joined by ","; none when it didn't come. */
  header(name: string): string | undefined
  /** Pausable; fails with one of the failures of this folder. Read it to the end or destroy it. */
  readonly body: Readable
  /** The whole body. */
  bytes(): Promise<Uint8Array>
  text(): Promise<string>
}

export interface HttpOverrides {
  createHttpClient(): HttpClient
}

let overrides: HttpOverrides | undefined

/** Decides from now on how the clients of this thread are made. */
export function setHttpOverrides(next: HttpOverrides | undefined): void {
  overrides = next
}

/** A new client, made by the overrides when there are some. */
export function createHttpClient(): HttpClient {
  return overrides ? overrides.createHttpClient() : createOrdinaryHttpClient()
}

/** The phone's ordinary client, for the overrides to start from. */
export function createOrdinaryHttpClient(settings: Partial<HttpClientSettings> = {}): HttpClient {
  return new NodeHttpClient(settings)
}
