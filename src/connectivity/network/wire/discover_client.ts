/*
 * Fetches the cloud's list of servers, picks the bound one by its id and turns its entry into
 * endpoints, a hint and a record. A failed call, an unreadable answer and a server that isn't
 * listed all give no endpoints and the hint `none`; the result tells them apart. The client
 * remembers signs of life between calls, so the hint depends on earlier answers and one instance
 * has to be kept.
 */
import { clock } from '#common/clock.ts'
import { timeFrom } from '#common/iso_time.ts'
import { jsonObject } from '#common/json_records.ts'
import { FailureMapper } from '#src/connectivity/http/failure_mapper.ts'
import { discoveredOfEntry } from '#src/connectivity/network/discovery/discovered_server.ts'
import {
  type DiscoveryEntry,
  entryEndpoints,
  entryHintOf,
} from '#src/connectivity/network/discovery/discovery_entry.ts'
import { isGood, type RawResponse } from '#src/connectivity/network/raw_result.ts'
import type { DiscoverResult } from '#src/connectivity/network/transport.ts'
import { FormatError, readJson } from '#src/logging/format_error.ts'
import type { TarnHttpCloud } from './cloud_signing.ts'

const silentMs = 30_000

/**
 * Checks only that there is a list. Its entries are parsed one by one later, so a malformed one is
 * passed over and doesn't spoil the others.
 */
const Discovery = jsonObject.refine(
  ({ cores }) => Array.isArray(cores),
  'a discover answer with no server list',
)

function entryIn(answer: RawResponse, serverId: string): DiscoveryEntry | undefined {
  const { cores } = readJson(Discovery, answer.body)
  const entries = (cores as unknown[]).map(entry => jsonObject.safeParse(entry).data)
  return entries.find(entry => entry?.['coreId'] === serverId)
}

/** Asks the cloud where the bound server is, and how it is. */
export class DiscoverClient {
  readonly #cloud: TarnHttpCloud
  readonly #url: URL
  /** When the server's latest sign of life became known, and the cloud's time of it. */
  readonly #signsOfLife = new Map<string, { since: number; lastSeen: number }>()

  constructor(cloud: TarnHttpCloud, mobileService: string) {
    this.#cloud = cloud
    // The path is relative, so the base needs its closing slash: "/api/" gives
    // "/api/lumo/discover", but "/api" loses its last part and gives "/lumo/discover".
    this.#url = new URL('lumo/discover?refresh=true', mobileService)
  }

  async discover(serverId: string, token: string, signal: AbortSignal): Promise<DiscoverResult> {
    const answer = await this.#cloud.send(token, 'GET', this.#url, signal)
    const { result } = answer
    const none: DiscoverResult = { result, endpoints: [], hint: 'none' }
    if (!isGood(result)) return none
    try {
      const entry = entryIn(answer, serverId)
      return entry ? { ...none, ...this.#read(entry, serverId) } : none
    } catch (error) {
      // The call itself went well, but its body is of no use, so the result is replaced by a
      // failure that keeps the status. Other errors are passed on.
      if (error instanceof FormatError)
        return { ...none, result: FailureMapper.unreadable(result.status ?? 0, error) }
      throw error
    }
  }

  #read(entry: DiscoveryEntry, serverId: string) {
    const isSilent = this.#isSilent(serverId, timeFrom(String(entry['lastSeen'])))
    return {
      endpoints: entryEndpoints(entry),
      hint: isSilent ? ('notOnline' as const) : entryHintOf(entry),
      discovered: discoveredOfEntry(entry),
      record: JSON.stringify(entry),
    }
  }

  /** The cloud has seen nothing new of the server for a while, by the phone's own clock. */
  #isSilent(serverId: string, lastSeen: number): boolean {
    // Without a readable time nothing can be compared, so the entry's own hint stands.
    if (Number.isNaN(lastSeen)) return false
    const known = this.#signsOfLife.get(serverId)
    // Cloud times are compared only with each other, and the wait is measured by the phone, so the
    // two clocks needn't agree. If a time became known at 5 000 and is still the latest, the
    // server is not silent at 34 999 but is at 35 000. A first answer never counts as silence,
    // however old its time.
    if (known && lastSeen <= known.lastSeen) return clock.elapsed() - known.since >= silentMs
    this.#signsOfLife.set(serverId, { since: clock.elapsed(), lastSeen })
    return false
  }
}
