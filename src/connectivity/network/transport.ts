import type { Credentials } from '#src/connectivity/session/session_records.ts'
import type { DiscoveredServer } from './discovery/discovered_server.ts'
import type { CloudHint } from './facts.ts'
import type { RawResponse, RawResult, RawStream } from './raw_result.ts'
import type { RequestSpec } from './request_spec.ts'

/** Why a hello's signal was aborted: its time was up, or nobody wants its answer any more. The signal's reason. */
export type HelloCancel = 'limit' | 'stop'

/** What the cloud says about the bound server. */
export interface DiscoverResult {
  readonly result: RawResult
  /** Usable ones, those in the server's own network first; each once. */
  readonly endpoints: readonly string[]
  readonly hint: CloudHint
  readonly discovered?: DiscoveredServer | undefined
  /** The server's entry as it came, as JSON. */
  readonly record?: string | undefined
}

/**
 * Puts calls on the wire, and decides nothing about whether they may go. A failure of the network or of the other side
 * is part of the answer; only a malformed request throws. An aborted signal ends the call. (Music has a `Transport` of its own,
 * in `src/transport`.)
 */
export interface Transport {
  /** Asks a server at one of its endpoints whether it is there. */
  hello(endpoint: string, credentials: Credentials, signal: AbortSignal): Promise<RawResult>
  discover(serverId: string, credentials: Credentials, signal: AbortSignal): Promise<DiscoverResult>
  /** `endpoint` is for requests to the server; `moved` is called whenever bytes of the answer arrive. */
  send(
    spec: RequestSpec,
    credentials: Credentials,
    signal: AbortSignal,
    endpoint: string | undefined,
    moved: () => void,
  ): Promise<RawResponse>
  /** For requests to the server alone. */
  open(
    spec: RequestSpec,
    credentials: Credentials,
    signal: AbortSignal,
    endpoint: string | undefined,
    moved: () => void,
  ): Promise<RawStream>
  /** Starts on fresh connections, after the network has changed. Calls under way end on the old ones. */
  resetClient(): void
  /** Another server is bound from now on. */
  newBinding(): void
  /** A worker had bytes from this endpoint. */
  noteIsolateBytes(endpoint: string): void
}
