import { Readable } from 'node:stream'
import { clock } from '#common/clock.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import { discoveredOfEntry } from '../discovery/discovered_server.ts'
import { type DiscoveryEntry, entryEndpoints, entryHintOf } from '../discovery/discovery_entry.ts'
import type { RawResponse, RawResult, RawStream } from '../raw_result.ts'
import type { DiscoverResult, Transport } from '../transport.ts'

/** How one end behaves: it answers with success or another status, or not at all. */
export type Behaviour = 'usual' | 'silent' | number

export const entryOf = (coreId: string, fields: DiscoveryEntry = {}): DiscoveryEntry => ({
  coreId,
  name: `Server ${coreId}`,
  sameNetworkAsDevice: true,
  localEndpoints: ['http://home/'],
  ...fields,
})

/** A server and a cloud that a test can switch off, on virtual time. */
export class TestTransport implements Transport {
  /** By endpoint; the others are silent. */
  readonly servers = new Map<string, Behaviour>([['http://home/', 'usual']])
  cloud: Behaviour = 'usual'
  /** What the cloud knows of the servers. */
  entries: DiscoveryEntry[] = [entryOf('core')]
  latency = 10
  /** What was sent: the endpoint of a hello, "discover" or "reset". */
  readonly calls: string[] = []
  /** Of the answers of hellos that get none. */
  serverSentBytes = false

  hello(endpoint: string, _: Credentials, signal: AbortSignal): Promise<RawResult> {
    this.calls.push(endpoint)
    return this.#answer(this.servers.get(endpoint) ?? 'silent', signal)
  }

  async discover(serverId: string, _: Credentials, signal: AbortSignal): Promise<DiscoverResult> {
    this.calls.push('discover')
    const result = await this.#answer(this.cloud, signal)
    const entry = this.entries.find(({ coreId }) => coreId === serverId)
    if (result.status !== 200 || !entry) return { result, endpoints: [], hint: 'none' }
    const hint = entry['isOnline'] === false ? 'notOnline' : entryHintOf(entry)
    const discovered = discoveredOfEntry(entry)
    return { result, endpoints: entryEndpoints(entry), hint, discovered, record: JSON.stringify(entry) }
  }

  async send(): Promise<RawResponse> {
    return { result: { status: 200, firstByteReceived: true }, headers: {}, body: new Uint8Array() }
  }

  async open(): Promise<RawStream> {
    return { result: { status: 200, firstByteReceived: true }, headers: {}, body: Readable.from([]) }
  }

  resetClient(): void {
    this.calls.push('reset')
  }

  newBinding(): void {}
  noteIsolateBytes(): void {}

  #answer(behaviour: Behaviour, signal: AbortSignal): Promise<RawResult> {
    const { promise, resolve } = Promise.withResolvers<RawResult>()
    const onAbort = () => {
      const { serverSentBytes } = this
      resolve({ firstByteReceived: false, cause: 'timeout', serverSentBytes })
    }
    signal.addEventListener('abort', onAbort)
    if (behaviour !== 'silent') {
      const status = behaviour === 'usual' ? 200 : behaviour
      clock.after(this.latency, () => resolve({ status, firstByteReceived: true }))
    }
    return promise.finally(() => signal.removeEventListener('abort', onAbort))
  }
}
