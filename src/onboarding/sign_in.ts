/*
 * Runs a single sign-on through a web page and turns the way it ended into something the caller
 * can act on. The first sign-in and the later re-login both ask on the page in the same way, then
 * hand the verifier and the returned code to the login. They differ in failure: `signIn` reports
 * it as a value, while the re-login logs a cancel or a wrong account and throws on anything else.
 */
import { randomUUID } from 'node:crypto'
import { PlatformException } from '#platform/platform_exception.ts'
import {
  accountForUserOf,
  type ConnectivityAppStart,
} from '#src/connectivity/launch/connectivity_app_start.ts'
import { AccountMismatchException } from '#src/connectivity/session/connectivity_logout.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { type ConnectivityLogin, ssoLoginOver } from './connectivity_login.ts'

/**
 * Shows the sign-in page at this address, and gives the address that it ends with: a text without a code when the user has
 * closed it.
 */
export type WebSignIn = (address: string) => Promise<string>

/** As the analytics name them. */
export type SignInError = 'network_error' | 'missing_sso_code' | 'sign_in_refused'

interface SignInPageResult {
  readonly verifier: string
  readonly code: string | undefined
}

async function askOnPage(login: ConnectivityLogin, signInAt: WebSignIn): Promise<SignInPageResult> {
  // Made anew for each attempt. The page's address carries only the challenge derived from it, so
  // the verifier has to be returned beside the code for the exchange.
  const verifier = randomUUID()
  const end = await signInAt(login.ssoLoginUrl(login.challengeOf(verifier)))
  // `URL.parse` gives null rather than throwing on text that is no address, so a closed page and
  // an address without `code` both end as undefined, which both callers test for.
  return { verifier, code: URL.parse(end)?.searchParams.get('code') ?? undefined }
}

/** Gives why it came to nothing, or none. */
export async function signIn(
  login: ConnectivityLogin | undefined,
  signInAt: WebSignIn,
): Promise<SignInError | undefined> {
  if (!login) return 'network_error'
  try {
    const { verifier, code } = await askOnPage(login, signInAt)
    if (code === undefined) return 'missing_sso_code'
    const result = await login.ssoLogin(verifier, code)
    if (result === 'signedIn') return undefined
    return result === 'refused' ? 'sign_in_refused' : 'network_error'
  } catch (error) {
    // Failures of the page land here as well as those of the exchange.
    Logger.named('Connectivity.login').warning(`SSO login failed: ${errorNameOf(error)}`)
    return 'network_error'
  }
}

/** Renews the sign-in of the same user, after it was ended elsewhere. */
export async function performSsoRelogin(login: ConnectivityLogin, signInAt: WebSignIn): Promise<void> {
  const logger = Logger.named('SsoRelogin')
  logger.info('Auth: re-login requested')
  try {
    const { verifier, code } = await askOnPage(login, signInAt)
    if (code === undefined) return logger.info('Auth: re-login returned no code, so it is a cancel')
    await login.reauthSilently(verifier, code)
    logger.info('Auth: re-login replaced the credential')
  } catch (error) {
    // These two endings resolve normally, so a caller can't tell them from a replaced credential.
    if (error instanceof AccountMismatchException)
      logger.warning(`Auth: re-login was for another account: ${error.name}`)
    else if (error instanceof PlatformException && error.code === 'CANCELED')
      logger.info('Auth: re-login was cancelled at the browser sheet')
    else throw error
  }
}

export async function logInAgainOver(appStart: ConnectivityAppStart, signInAt: WebSignIn): Promise<void> {
  const root = await accountForUserOf(appStart)
  if (root) await performSsoRelogin(ssoLoginOver(appStart, root), signInAt)
}
