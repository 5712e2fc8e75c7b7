import type { Facts, NetworkType } from '#src/connectivity/network/facts.ts'
import { hasNetwork, isBound, isPositive, sessionSignedIn } from '#src/connectivity/network/predicates.ts'
import type { Credentials, SessionSnapshot } from '#src/connectivity/session/session_records.ts'

/** Whether a request may go. */
export type RequestOutcome =
  /** No network, no server or nobody signed in: it fails at once. */
  | 'blocked'
  /** The session is of no use, or the server refuses this phone. */
  | 'sessionError'
  /** The session is loading or being renewed. */
  | 'sessionWait'
  /** Nobody knows yet whether the server answers. */
  | 'awaitVerdict'
  | 'send'
  /** The server doesn't answer, but the next hello may change that. */
  | 'awaitProbe'

export interface ServerRequestAnswer {
  /** Of the facts. */
  readonly version: number
  readonly outcome: RequestOutcome
  /** For requests to the cloud. */
  readonly cloud: RequestOutcome
  /** Only when requests to the server may go. */
  readonly endpoint: string | undefined
  readonly credentials: Credentials | undefined
  readonly networkEpoch: number
  readonly bindingEpoch: number
}

export function serverRequestAnswer(facts: Facts): ServerRequestAnswer {
  const { connection, session, revision } = facts
  const outcome = serverOutcomeOf(facts)
  const goes = outcome === 'send'
  return {
    version: revision,
    outcome,
    cloud: cloudRequestAnswer(facts),
    endpoint: goes ? connection.binding?.connectivityEndpoints[0] : undefined,
    credentials: goes ? session.credentials : undefined,
    networkEpoch: connection.networkEpoch,
    bindingEpoch: connection.bindingEpoch,
  }
}

function serverOutcomeOf(facts: Facts): RequestOutcome {
  const { connection, session } = facts
  if (!hasNetwork(facts) || !connection.binding) return 'blocked'
  if (session.state === 'loading') return 'sessionWait'
  if (!sessionSignedIn(session)) return 'blocked'
  if (!isBound(facts) || session.state === 'refused' || session.state === 'expired') return 'sessionError'
  if (session.state === 'refreshingAfter401') return 'sessionWait'
  if (isPositive(connection.verdict)) return connection.recheckDue === 'afterLoss' ? 'awaitVerdict' : 'send'
  return connection.verdict === 'unknown' || connection.verdict === 'unconfirmed'
    ? 'awaitVerdict'
    : 'awaitProbe'
}

export const cloudRequestAnswer = (facts: Facts): RequestOutcome =>
  hasNetwork(facts) ? cloudSessionAnswer(facts.session) : 'blocked'

function cloudSessionAnswer(session: SessionSnapshot): RequestOutcome {
  const { state, credentials } = session
  if (state === 'loading') return 'sessionWait'
  if (!sessionSignedIn(session)) return 'blocked'
  if (state === 'refused' || (state === 'expired' && !session.expiredByKeypair)) return 'sessionError'
  if (state === 'refreshingAfter401' || credentials?.token === '') return 'sessionWait'
  return 'send'
}

/** Signs calls to the cloud; none while they can't go. */
export const cloudTokenOf = (session: SessionSnapshot): string | undefined =>
  cloudSessionAnswer(session) === 'send' ? session.credentials?.token || undefined : undefined

export interface NetworkAnswer {
  readonly online: boolean
  readonly type: NetworkType
}

export const networkAnswer = (facts: Facts): NetworkAnswer => ({
  online: hasNetwork(facts),
  type: facts.connection.networkType,
})

/** Where the server's images are to come from; `disk`: only from what has been kept. */
export type ImageSource = 'currentEndpoint' | 'lastEndpoint' | 'disk'

function imageSourceOf(facts: Facts): ImageSource {
  if (facts.connection.recheckDue === 'afterLoss') return 'disk'
  switch (serverOutcomeOf(facts)) {
    case 'send':
      return 'currentEndpoint'
    case 'awaitVerdict':
    case 'sessionWait':
      return 'lastEndpoint'
    default:
      return 'disk'
  }
}

/** The endpoint for requests now, or the one that they last went to. */
export const endpointToUseOf = (facts: Facts): string | undefined =>
  serverRequestAnswer(facts).endpoint ?? facts.connection.lastSendTo

export const imageEndpointOf = (facts: Facts): string | undefined =>
  imageSourceOf(facts) === 'disk' ? undefined : endpointToUseOf(facts)
