import type { CloudHint } from '#src/connectivity/network/facts.ts'
import { type AccountStatus, type DiscoveredServer, discoveredOfEntry } from './discovered_server.ts'
import type { DiscoveryEntry } from './discovery_entry.ts'

const lockedOut: readonly AccountStatus[] = [
  'noAccountConfigured',
  'unauthorized',
  'banned',
  'tokenExpired',
  'pendingLogin',
]

/** The hint, unless the server itself is not signed in: nothing else matters then. */
export const cloudHintOf = (hint: CloudHint, server: DiscoveredServer | undefined): CloudHint =>
  server && lockedOut.includes(server.accountStatus) ? 'accountIssue' : hint

export const entryLocksServer = (entry: DiscoveryEntry): boolean =>
  cloudHintOf('none', discoveredOfEntry(entry)) === 'accountIssue'
