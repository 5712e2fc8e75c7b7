import { toBookEndpoint } from '#src/connectivity/network/binding/endpoint_book.ts'
import type { ServerBinding } from '#src/connectivity/network/binding/server_binding.ts'
import {
  entryLocalEndpoints,
  entryPortTestStatus,
  entryPublicEndpoints,
  recordEntryOf,
} from '#src/connectivity/network/discovery/discovery_entry.ts'
import type { ConnectivitySnapshot } from '#src/connectivity/network/facts.ts'
import type { HelloRecord } from '#src/connectivity/network/probing/hello_record.ts'
import type { PortForwarding, UsualConnection } from './probe_properties.ts'

/** None when nobody can tell. */
export function readUsualConnection({
  verdict,
  lastSendTo,
  binding,
}: ConnectivitySnapshot): UsualConnection | undefined {
  if (verdict !== 'reachable') return 'none'
  const entry = recordEntryOf(binding?.record)
  if (lastSendTo === undefined || !entry) return undefined
  if (holdsEndpoint(entryLocalEndpoints(entry), lastSendTo)) return 'local'
  return holdsEndpoint(entryPublicEndpoints(entry), lastSendTo) ? 'port_forwarding' : undefined
}

const holdsEndpoint = (endpoints: readonly string[], address: string) =>
  endpoints.some(endpoint => toBookEndpoint(endpoint) === toBookEndpoint(address))

/** By the latest hello to one of the server's public endpoints. */
export function readPortForwarding({ coreId, record }: ServerBinding, hellos: HelloRecord): PortForwarding {
  const entry = recordEntryOf(record)
  const endpoints = entry ? entryPublicEndpoints(entry) : []
  if (endpoints.length === 0) return 'none'
  const outcomes = hellos.outcomesOf(coreId)
  const [latest] = endpoints
    .map(endpoint => outcomes.get(toBookEndpoint(endpoint)))
    .filter(outcome => outcome !== undefined)
    .sort((a, b) => b.at - a.at)
  if (!latest) return 'not_tried'
  return latest.answered ? 'works' : 'fails'
}

/** The result of the server's last port test. */
export function readLookupPortTest({ record }: ServerBinding): string | undefined {
  const entry = recordEntryOf(record)
  return entry && entryPortTestStatus(entry)
}
