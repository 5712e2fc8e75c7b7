/*
 * Condenses the main thread's facts into the one object from which a worker makes its own calls.
 * The request view is worked out first, because its outcomes decide whether credentials, and with
 * them the keypair, go along. Of the account only the `userId` is passed on.
 */
import { imageEndpointOf, networkAnswer } from '#src/connectivity/network/answers/request_answers.ts'
import type { Facts, NetworkType } from '#src/connectivity/network/facts.ts'
import { type RequestView, requestViewOf } from '#src/connectivity/network/gate/request_view.ts'
import type { KeypairLookup } from '#src/connectivity/network/wire/sealing.ts'
import type { KeypairResponse } from '#src/connectivity/session/cloud_keys.ts'
import { initialSession } from '#src/connectivity/session/session_records.ts'

/** All that a worker needs to know to make its own calls. It travels as it is, and is never logged. */
export interface IsolateContext extends RequestView {
  readonly networkType: NetworkType
  readonly forcedOffline: boolean
  readonly imageEndpoint: string | undefined
  /** The keys of the session's keypair. */
  readonly keypair: KeypairResponse | undefined
}

/** Keys travel only while requests may go. */
export function isolateContextOf(facts: Facts, keypairOf: KeypairLookup): IsolateContext {
  const view = requestViewOf(facts)
  const { state, expiredByKeypair, account, credentials: held } = facts.session
  // Either outcome is enough: with the server at 'awaitProbe' and the cloud at 'send' the
  // credentials still travel. With neither, the keypair below is undefined too and `hasKeypair` is
  // false.
  const credentials = view.outcome === 'send' || view.cloud === 'send' ? held : undefined
  const keypair = credentials?.keypair && keypairOf(credentials.keypair.keypairId)
  // Without the first check, a missing server and a missing keypair would match as undefined on
  // both sides. `keypairId` is set only when the keypair is of this server but the lookup found no
  // keys.
  const isOfServer = view.serverId !== undefined && credentials?.keypair?.serverId === view.serverId
  return {
    ...view,
    session: {
      ...initialSession,
      state,
      expiredByKeypair,
      credentials,
      account: account && {
        userId: account.userId,
        email: undefined,
        firstName: undefined,
        lastName: undefined,
      },
    },
    hasKeypair: isOfServer && keypair !== undefined,
    keypairId: isOfServer && !keypair ? credentials?.keypair?.keypairId : undefined,
    networkType: networkAnswer(facts).type,
    forcedOffline: facts.connection.offlineMode,
    imageEndpoint: imageEndpointOf(facts),
    keypair,
  }
}
