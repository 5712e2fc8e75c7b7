import {
  type RequestOutcome,
  serverRequestAnswer,
} from '#src/connectivity/network/answers/request_answers.ts'
import type { Epoch } from '#src/connectivity/network/epochs.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'

/** All that decides whether a request may go. */
export interface RequestView {
  /** For requests to the server. */
  readonly outcome: RequestOutcome
  /** For requests to the cloud. */
  readonly cloud: RequestOutcome
  readonly session: SessionSnapshot
  /** The bound server. */
  readonly serverId: string | undefined
  readonly endpoint: string | undefined
  /** Requests to the bound server can be sealed. */
  readonly hasKeypair: boolean
  /** In a worker: names the keypair whose keys it wasn't given. */
  readonly keypairId: string | undefined
  readonly epoch: Epoch
}

export function requestViewOf(facts: Facts): RequestView {
  const { outcome, cloud, endpoint, networkEpoch, bindingEpoch } = serverRequestAnswer(facts)
  const { session, connection } = facts
  const serverId = connection.binding?.coreId
  return {
    outcome,
    cloud,
    session,
    serverId,
    endpoint,
    hasKeypair: serverId !== undefined && session.credentials?.keypair?.serverId === serverId,
    keypairId: undefined,
    epoch: { network: networkEpoch, binding: bindingEpoch, sequence: 0 },
  }
}

/** Somebody is signed in to a server for which there are no keys (yet). */
export const lacksKeypair = ({ serverId, session, hasKeypair }: RequestView): boolean =>
  serverId !== undefined && session.credentials !== undefined && !hasKeypair
