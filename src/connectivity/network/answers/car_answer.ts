import type { Facts } from '#src/connectivity/network/facts.ts'
import { hasNetwork, isBound } from '#src/connectivity/network/predicates.ts'

/** What a car shows of the connection. */
export type CarAnswer =
  'chosenOffline' | 'starting' | 'notSignedIn' | 'noServer' | 'noProfile' | 'connecting' | 'online'

/** Whether the server itself can be reached now, as far as that is known. */
export type ZonesAnswer = 'unknown' | 'reachable' | 'unreachable'

export function carAnswer(facts: Facts): CarAnswer {
  const { connection, session, rootStarted } = facts
  if (connection.offlineMode) return 'chosenOffline'
  if (!rootStarted || session.state === 'loading') return 'starting'
  if (session.state === 'loggedOut' || session.state === 'loggingIn' || session.state === 'refused')
    return 'notSignedIn'
  if (session.state !== 'expired' && !session.credentials?.token) return 'connecting'
  if (connection.restoring) return connection.restoring.profileId === undefined ? 'noProfile' : 'connecting'
  if (!isBound(facts)) return 'noServer'
  if (connection.binding?.profileId === undefined) return 'noProfile'
  if (!connection.online || session.state === 'expired') return 'connecting'
  const answers = { unknown: 'starting', reachable: 'online', unreachable: 'connecting' } as const
  return answers[zonesAnswer(facts)]
}

export function zonesAnswer(facts: Facts): ZonesAnswer {
  const { recheckDue, verdict } = facts.connection
  if (!hasNetwork(facts) || recheckDue === 'afterLoss') return 'unreachable'
  if (verdict === 'unknown') return 'unknown'
  return verdict === 'reachable' || verdict === 'failing' ? 'reachable' : 'unreachable'
}
