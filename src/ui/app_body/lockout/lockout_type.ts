import { ValueNotifier } from '#common/change_notifier.ts'
import type { DiscoveredServer } from '#src/connectivity/network/discovery/discovered_server.ts'
import type { LockoutReason } from '#src/connectivity/network/facts.ts'

/** The pages that can stand in place of the application. */
export type LockoutType =
  'standardLockout' | 'coreSyncVersionMismatch' | 'tarnServerOfflinePC' | 'tarnServerOfflineOS'

/** A developer wants to see this one, whatever is the case. */
export const forcedLockout = new ValueNotifier<LockoutType | undefined>(undefined)

const isPc = (server: DiscoveredServer | undefined) => /pc/i.test(server?.deviceType ?? '')

function typeOf(reason: LockoutReason, server: DiscoveredServer | undefined): LockoutType {
  if (reason === 'serverUpdateRequired') return 'coreSyncVersionMismatch'
  if (reason === 'serverOffline') return isPc(server) ? 'tarnServerOfflinePC' : 'tarnServerOfflineOS'
  return 'standardLockout'
}

/** `hasMismatch`: server and application speak different versions, and nobody has chosen to go on without the server. */
export function lockoutTypesOf(
  reason: LockoutReason | undefined,
  server: DiscoveredServer | undefined,
  hasMismatch: boolean,
): ReadonlySet<LockoutType> {
  const types = new Set<LockoutType>()
  if (reason) types.add(typeOf(reason, server))
  if (hasMismatch) types.add('coreSyncVersionMismatch')
  return types
}
