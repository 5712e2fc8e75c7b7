import { isEqual } from '#common/equality.ts'
import { eraOf } from '#src/connectivity/network/binding/legacy_restore.ts'
import type { DiscoveredServer } from '#src/connectivity/network/discovery/discovered_server.ts'
import type { Facts, LockoutReason } from '#src/connectivity/network/facts.ts'
import { hasNetwork, isBound, isSignedIn } from '#src/connectivity/network/predicates.ts'
import { serverRequestAnswer } from './request_answers.ts'
import { serverAvailable, sessionRevokedAt } from './screen_answer.ts'
import { ServerInfo } from './server_info.ts'

/** Why a lockout page stands in place of the application, if one does. */
export function lockoutAnswer(facts: Facts): LockoutReason | undefined {
  const { binding, keptLockout, cloudHint, verdict, unreachableLong } = facts.connection
  if (!isSignedIn(facts) || !binding) return undefined
  if (!hasNetwork(facts)) return keptLockout
  if (!isBound(facts)) return 'pairingRefused'
  if (cloudHint === 'accountIssue') return 'serverAccountIssue'
  if (verdict === 'incompatible') return 'serverUpdateRequired'
  const isMissing = verdict === 'unknown' || verdict === 'unconfirmed' || verdict === 'unreachable'
  if (cloudHint === 'updateRequired' && isMissing) return 'serverUpdateRequired'
  if (cloudHint === 'notOnline' && verdict === 'unreachable' && unreachableLong) return 'serverOffline'
  return undefined
}

/** The lockout that goes on while there is no network to tell whether it is over. */
export function keptLockoutOf(previous: Facts, next: Facts): LockoutReason | undefined {
  if (hasNetwork(next) || !isSignedIn(next) || !isEqual(eraOf(previous), eraOf(next))) return undefined
  const kept = hasNetwork(previous)
    ? previous.rootStarted
      ? lockoutAnswer(previous)
      : undefined
    : previous.connection.keptLockout
  // Their pages offer to go offline; whoever has done so wants to see the application.
  const isLeftByGoingOffline = kept === 'serverOffline' || kept === 'serverUpdateRequired'
  return next.connection.offlineMode && isLeftByGoingOffline ? undefined : kept
}

export const updateUnderWatch = ({ connection: { updateWatch } }: Facts): boolean =>
  updateWatch === 'watching' || updateWatch === 'timedOut'

/** What the lockout gate goes by. */
export interface LockoutFacts {
  readonly reason: LockoutReason | undefined
  readonly discovered: DiscoveredServer | undefined
  readonly offlineMode: boolean
  readonly updateUnderWatch: boolean
  readonly updateWatchEnded: boolean
  readonly serverRequestsSend: boolean
  /** It speaks the same version, and requests may go. */
  readonly serverUsable: boolean
  readonly sessionRevoked: boolean
}

export function lockoutFactsOf(facts: Facts, appSyncApiVersion: number): LockoutFacts {
  const { discovered, offlineMode, updateWatch } = facts.connection
  const info = new ServerInfo(discovered, appSyncApiVersion)
  const isOutOfDate = info.isAppSyncOutOfDate || info.isServerSyncOutOfDate
  return {
    reason: lockoutAnswer(facts),
    discovered,
    offlineMode,
    updateUnderWatch: updateUnderWatch(facts),
    updateWatchEnded: updateWatch === 'ended',
    serverRequestsSend: serverRequestAnswer(facts).outcome === 'send',
    serverUsable: discovered !== undefined && !isOutOfDate && serverAvailable(facts),
    sessionRevoked: sessionRevokedAt(facts),
  }
}
