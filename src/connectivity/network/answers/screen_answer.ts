/*
 * Reduces one snapshot of facts to what screens and callers of the server ask, without keeping any
 * state. screenAnswer weighs start, session and network in a fixed order and leaves the rest to
 * connectionAnswer, while the answers about the server's availability start from the outcome of
 * serverRequestAnswer. The two paths read different things, so they need not agree for the same
 * facts.
 */
import type { ConnectivitySnapshot, Facts } from '#src/connectivity/network/facts.ts'
import { isPositive } from '#src/connectivity/network/predicates.ts'
import { type RequestOutcome, serverRequestAnswer } from './request_answers.ts'

/** What the screens say about the connection. */
export type ScreenAnswer =
  | 'connected'
  | 'connecting'
  | 'offline'
  | 'cloudUnreachable'
  | 'serverUnreachable'
  | 'loggedOut'
  | 'loggingIn'
  | 'renewingSession'
  | 'sessionExpired'
  | 'unauthorized'
  | 'unpaired'

/**
 * The first match wins: a logged-out user without network gets 'loggedOut', but a refused session
 * without network gets 'offline'.
 */
export function screenAnswer({ rootStarted, session, connection }: Facts): ScreenAnswer {
  if (!rootStarted || session.state === 'loading') return 'connecting'
  if (session.state === 'loggedOut' || session.state === 'loggingIn') return session.state
  if (!connection.online || connection.offlineMode) return 'offline'
  switch (session.state) {
    case 'refused':
      return 'unauthorized'
    case 'refreshingAfter401':
      return 'renewingSession'
    case 'expired':
      // An expiry that didn't come from the keypair, or that happens with no server bound, ends
      // here; otherwise the reach of the cloud picks the answer.
      if (!session.expiredByKeypair || !connection.binding) return 'sessionExpired'
      if (connection.cloudReach === 'unknown') return 'connecting'
      return connection.cloudReach === 'reachable' && session.keypairRefused
        ? 'serverUnreachable'
        : 'cloudUnreachable'
    default:
      // Without a token the answer stays 'connecting', even when the verdict on the server is
      // positive.
      return session.credentials?.token ? connectionAnswer(connection) : 'connecting'
  }
}

function connectionAnswer({ binding, verdict, cloudReach }: ConnectivitySnapshot): ScreenAnswer {
  if (!binding) return 'unpaired'
  if (isPositive(verdict)) return 'connected'
  if (verdict === 'unknown' || verdict === 'unconfirmed') return 'connecting'
  return cloudReach === 'unreachable' ? 'cloudUnreachable' : 'serverUnreachable'
}

/** The same, but a renewal of the session doesn't show. */
export function renewalHeldAnswer(facts: Facts): ScreenAnswer {
  // screenAnswer reports a renewal after its offline checks have passed, so connectionAnswer,
  // which looks at neither online nor offlineMode, can stand in for it.
  const answer = screenAnswer(facts)
  return answer === 'renewingSession' ? connectionAnswer(facts.connection) : answer
}

export type ConnectivityStatus = 'available' | 'serverUnavailable' | 'offline'

export function connectivityStatusFor(outcome: RequestOutcome): ConnectivityStatus {
  if (outcome === 'blocked' || outcome === 'sessionError') return 'offline'
  return outcome === 'awaitProbe' ? 'serverUnavailable' : 'available'
}

export const connectivityStatusOf = (facts: Facts): ConnectivityStatus =>
  connectivityStatusFor(serverRequestAnswer(facts).outcome)

export const serverAvailable = (facts: Facts): boolean => connectivityStatusOf(facts) === 'available'

export type ServerAnswering = 'no' | 'onPoorLink' | 'well'

export function serverAnsweringOf(facts: Facts): ServerAnswering {
  if (!serverAnswers(facts)) return 'no'
  return facts.connection.poorLink ? 'onPoorLink' : 'well'
}

/**
 * Stricter than serverAvailable, which accepts any outcome but 'blocked', 'sessionError' and
 * 'awaitProbe'.
 */
export const serverAnswers = (facts: Facts): boolean =>
  serverRequestAnswer(facts).outcome === 'send' &&
  facts.connection.verdict === 'reachable' &&
  !facts.connection.heldByTraffic

/**
 * showsOfflineContent tests the network and offline mode itself too, because screenAnswer can
 * return 'connecting' or 'loggedOut' before it looks at them.
 */
const offlineAnswers: readonly ScreenAnswer[] = ['offline', 'serverUnreachable', 'cloudUnreachable']

/** Pages show what is on the phone. */
export const showsOfflineContent = (facts: Facts): boolean =>
  !facts.connection.online || facts.connection.offlineMode || offlineAnswers.includes(screenAnswer(facts))

export const showsPoorConnectivity = (answer: ScreenAnswer, poorLink: boolean): boolean =>
  answer === 'cloudUnreachable' || (answer === 'connected' && poorLink)

export const sessionRevokedAt = (facts: Facts): boolean =>
  facts.session.revoked && screenAnswer(facts) === 'unauthorized'

export const offlineModeOn = ({ connection }: Facts): boolean => connection.offlineMode
