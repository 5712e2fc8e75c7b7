import { describeHttpFailure } from '#src/connectivity/http/failure_mapper.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { RevocationVerdict } from '../key_protocol.ts'
import type { TarnAccount } from '../tarn_account.ts'
import type { DoviAccountServerProxy } from './account_server.ts'

const logger = () => LoggingCategory.connection.child('offerLogInAgain')

/** What one service says of the login token. */
export type LoginTokenCheck = 'alive' | 'dead' | { readonly inconclusive: string }

export interface StuckSessionVerdict {
  readonly verdict: RevocationVerdict
  /** Why there is none. */
  readonly reason?: string
}

/** Only when both services say that the token is gone, it is. */
export function stuckSessionVerdict(
  userInfo: LoginTokenCheck,
  authLumo: LoginTokenCheck,
): StuckSessionVerdict {
  if (userInfo === 'alive' || authLumo === 'alive') return { verdict: 'tokenUsable' }
  if (userInfo !== 'dead')
    return { verdict: 'unavailable', reason: `user-info reached no verdict (${userInfo.inconclusive})` }
  if (authLumo === 'dead') return { verdict: 'revoked' }
  const reason = `user-info says the token is gone but auth-lumo could not confirm it (${authLumo.inconclusive}) — the account server is unwell, not the session`
  return { verdict: 'unavailable', reason }
}

async function checkOf(
  account: TarnAccount | undefined,
  ask: (token: string) => Promise<{ status: string }>,
  who: string,
): Promise<LoginTokenCheck> {
  if (!account) return { inconclusive: 'no account stored on device' }
  try {
    const { status } = await ask(account.token)
    if (status === 'Success') return 'alive'
    return status === 'Unauthorized' ? 'dead' : { inconclusive: `${who} returned "${status}"` }
  } catch (error) {
    return { inconclusive: describeHttpFailure(error) }
  }
}

const textOf = (check: LoginTokenCheck) =>
  typeof check === 'string' ? check : `inconclusive: ${check.inconclusive}`

const verdictNames: Record<RevocationVerdict, string> = {
  revoked: 'SessionRevoked',
  tokenUsable: 'SessionTokenUsable',
  unavailable: 'SessionVerdictUnavailable',
}

/** Tells a sign-in that was ended elsewhere from an account server that is unwell. Never fails. */
export async function checkSessionRevoked(
  accountServer: Pick<DoviAccountServerProxy, 'userInfo' | 'authLumo'>,
  account: TarnAccount | undefined,
): Promise<RevocationVerdict> {
  const [userInfo, authLumo] = await Promise.all([
    checkOf(account, token => accountServer.userInfo(token), 'account server'),
    checkOf(account, token => accountServer.authLumo(token), 'auth-lumo'),
  ])
  const { verdict, reason } = stuckSessionVerdict(userInfo, authLumo)
  logger().info(
    `account server said user-info=${textOf(userInfo)}, auth-lumo=${textOf(authLumo)} -> ${verdictNames[verdict]}${reason ? `: ${reason}` : ''}`,
  )
  return verdict
}

const lastDecisionByTopic = new Map<string, string>()

/** Logs what was decided about offering to log in again, unless it is the same as before. */
export function logDecisionOnChange(topic: string, decision: string): void {
  if (lastDecisionByTopic.get(topic) === decision) return
  lastDecisionByTopic.set(topic, decision)
  logger().info(`${topic}: ${decision}`)
}
