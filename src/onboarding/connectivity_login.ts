/*
 * Turns the code from a sign-in page into an account, and signs the application in with it. The
 * caller keeps a verifier, opens the page with the challenge made from it, and hands the same
 * verifier back with the code. Both ways to sign in build the account alike, but `ssoLogin`
 * answers with a result when that fails, while `reauthSilently` throws.
 */
import { createHash } from 'node:crypto'
import { clock } from '#common/clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { buildSetting } from '#src/connectivity/build_setting.ts'
import { ConnectionLab } from '#src/connectivity/lab/connection_lab.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import type { ConnectivityAccount } from '#src/connectivity/launch/connectivity_root.ts'
import { AccountMismatchException } from '#src/connectivity/session/connectivity_logout.ts'
import { DoviAccountServerProxy } from '#src/connectivity/session/protocol/account_server.ts'
import { SSOServiceProxy } from '#src/connectivity/session/protocol/single_sign_on.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { FormatError } from '#src/logging/format_error.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

/** `refused`: the account is real, but gets no session. */
export type SsoLoginResult = 'signedIn' | 'refused' | 'ssoFailed'

/** In milliseconds. The tokens of the single sign-on hold until they are revoked. */
const hundredYears = 36_500 * 24 * 60 * 60 * 1000

const logger = Logger.named('Connectivity.login')

class LoginAnalyticsEvent extends AnalyticsEvent {
  constructor() {
    super('tarnmobile.login')
  }
}

interface SsoAccounts {
  readonly sso: Pick<SSOServiceProxy, 'verifyLogin'>
  readonly accountServer: Pick<DoviAccountServerProxy, 'userInfo'>
}

/**
 * One sign-in. The sign-in page is given a challenge, and what it answers is worth something only to who knows the
 * verifier behind that.
 */
export class ConnectivityLogin {
  readonly #root: Pick<ConnectivityAccount, 'signIn' | 'sessionAccount'>
  readonly #accounts: SsoAccounts

  constructor(root: Pick<ConnectivityAccount, 'signIn' | 'sessionAccount'>, accounts: SsoAccounts) {
    this.#root = root
    this.#accounts = accounts
  }

  challengeOf(verifier: string): string {
    // The 32 bytes of the hash become 43 characters without `+`, `/` or `=`, which is why
    // `ssoLoginUrl` can put them into the address unescaped.
    return createHash('sha256').update(verifier).digest('base64url')
  }

  ssoLoginUrl(challenge: string): string {
    return `${ConnectionLab.addressOf('ssoLogin')}?id=${buildSetting('SSO_CLIENT_ID')}&challenge=${challenge}`
  }

  async ssoLogin(verifier: string, code: string): Promise<SsoLoginResult> {
    let account: TarnAccount
    try {
      // Only the making of the account is inside the `try`. What `signIn` throws further down
      // reaches the caller and is not turned into `ssoFailed`.
      account = await this.#accountFor(verifier, code)
    } catch (error) {
      logger.warning(`an SSO login that failed: ${errorNameOf(error)}`, undefined, stackOf(error))
      return 'ssoFailed'
    }
    // Reported before the root has answered, so a login that ends as `refused` is counted too.
    Analytics.report(new LoginAnalyticsEvent())
    return (await this.#root.signIn(account)) ? 'signedIn' : 'refused'
  }

  /** Fails with an `AccountMismatchException`, and changes nothing, when somebody else has signed in. */
  async reauthSilently(verifier: string, code: string): Promise<void> {
    const account = await this.#accountFor(verifier, code)
    const expected = this.#root.sessionAccount?.userId
    // Checked before `signIn`, so a mismatch leaves the session untouched. Without a session there
    // is nobody to compare with, and any account passes.
    if (expected && expected !== account.userId) throw new AccountMismatchException(expected, account.userId)
    if (!(await this.#root.signIn(account))) logger.warning('a silent relogin that the root did not sign in')
  }

  async #accountFor(verifier: string, code: string): Promise<TarnAccount> {
    // The order is fixed: the account server is asked with the access token that this answer
    // brings.
    const { userid, access_token, logout_token } = await this.#accounts.sso.verifyLogin(verifier, code)
    const { user } = await this.#accounts.accountServer.userInfo(access_token)
    if (!user) throw new FormatError('a user info with no user')
    // The expiration lies 36,500 days ahead, which leaves out leap days: a login on 2000-01-01
    // gives 2099-12-07.
    return {
      token: access_token,
      userId: userid,
      tokenExpiration: new Date(clock.now() + hundredYears).toISOString(),
      requiresTokenRefresh: false,
      logoutToken: logout_token,
      email: user.email,
      firstName: user.firstname,
      lastName: user.lastname,
    }
  }
}

export function ssoLoginOver({ starts }: ConnectivityAppStart, root: ConnectivityAccount): ConnectivityLogin {
  // Read once, here: a login that has been made keeps these addresses.
  const { ssoBase, accountsServer } = starts.parts.endpoints
  return new ConnectivityLogin(root, {
    sso: new SSOServiceProxy(ssoBase),
    accountServer: new DoviAccountServerProxy(accountsServer),
  })
}
