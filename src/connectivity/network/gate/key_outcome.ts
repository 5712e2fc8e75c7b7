import type { Source } from '#src/connectivity/network/request_spec.ts'
import type { Credentials, SessionSnapshot } from '#src/connectivity/session/session_records.ts'

/** What has become of the session since a key was refused. */
export type KeyOutcome = 'freshKey' | 'keyRefused' | 'keyServiceDown'

export interface Refusal {
  readonly keyGeneration: number
  /** Failed renewals at that time. */
  readonly attempt: number
  readonly accountId: string | undefined
}

/** None while nothing is decided. */
export function keyOutcome(session: SessionSnapshot, refusal: Refusal): KeyOutcome | undefined {
  const { state, credentials, account, attempt } = session
  if (!credentials || account?.userId !== refusal.accountId) return 'keyRefused'
  if (state === 'valid' && attempt > refusal.attempt) return 'keyRefused'
  const isNewer = credentials.keyGeneration > refusal.keyGeneration
  switch (state) {
    case 'valid':
    case 'refreshingScheduled':
      return isNewer ? 'freshKey' : undefined
    case 'refreshingAfter401':
      return undefined
    case 'expired':
      return 'keyServiceDown'
    default:
      return 'keyRefused'
  }
}

/**
 * The generation that a refusal counts against: the present one when the session has moved on without changing what was
 * refused.
 */
export function refusedGeneration(
  source: Source,
  used: Credentials,
  current: Credentials | undefined,
): number {
  if (!current || current.keyGeneration <= used.keyGeneration) return used.keyGeneration
  const isUnchanged =
    current.token === used.token &&
    (source === 'cloud' || current.keypair?.serverId === used.keypair?.serverId)
  return isUnchanged ? current.keyGeneration : used.keyGeneration
}
