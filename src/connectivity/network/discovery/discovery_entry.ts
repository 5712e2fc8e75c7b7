import { type JsonObject, jsonObject } from '#common/json_records.ts'
import type { CloudHint } from '#src/connectivity/network/facts.ts'
import { type DiscoveredServer, discoveredOfEntry } from './discovered_server.ts'
import { usableEndpoints } from './endpoints.ts'

/** One server as the cloud's answer has it. It is kept as it came, since much in it is for others. */
export type DiscoveryEntry = JsonObject

/** The entry in a binding's record; none when the record isn't one. */
export function recordEntryOf(record: string | undefined): DiscoveryEntry | undefined {
  if (record === undefined) return undefined
  try {
    return jsonObject.safeParse(JSON.parse(record)).data
  } catch (error) {
    if (error instanceof SyntaxError) return undefined
    throw error
  }
}

export function discoveredOfRecord(record: string | undefined): DiscoveredServer | undefined {
  const entry = recordEntryOf(record)
  return entry && discoveredOfEntry(entry)
}

/** The result of the server's last port test. */
export function entryPortTestStatus({ lastPortTestStatus }: DiscoveryEntry): string | undefined {
  return typeof lastPortTestStatus === 'string' && lastPortTestStatus !== '' ? lastPortTestStatus : undefined
}

export function entryHintOf(entry: DiscoveryEntry): CloudHint {
  const isReachable = entryPortTestStatus(entry) === 'success' || entry['sameNetworkAsDevice'] === true
  return isReachable ? 'none' : 'portForwarding'
}

export const entryLocalEndpoints = (entry: DiscoveryEntry): string[] =>
  usableEndpoints(entry['localEndpoints'])

export const entryPublicEndpoints = (entry: DiscoveryEntry): string[] =>
  usableEndpoints(entry['publicEndpoints'])

/** Those in the server's own network first, each once. */
export const entryEndpoints = (entry: DiscoveryEntry): string[] => [
  ...new Set([...entryLocalEndpoints(entry), ...entryPublicEndpoints(entry)]),
]
