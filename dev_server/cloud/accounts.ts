/*
 * Leads a phone from a password to a session. The sign-in form checks the password and redirects
 * with a code; the code and its verifier buy a login token; that token answers the account calls
 * and is traded, together with a public key, for a session entitlement, which the guards look up
 * through `sessionOf`. Logins and sessions sit in one stored object, so a method that alters them
 * must call `changed()` on it afterwards. Codes are kept in memory alone and end with the process.
 */
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto'
import { z } from 'zod'
import { closeBox, isBoxKey } from '#common/boxes.ts'
import { clock } from '#common/clock.ts'
import { bytes, json, Refusal, redirect } from '../http/answers.ts'
import type { Account, Settings } from '../settings.ts'
import { Stored } from '../stored.ts'
import { openTo } from './guards.ts'
import type { Secrets } from './secrets.ts'
import { signInPage } from './sign_in_page.ts'

const hour = 60 * 60 * 1000

const sessionSchema = z.object({ userId: z.string(), mobileId: z.string(), end: z.number() })
const stateSchema = z.object({
  /** Login token to who it stands for. */
  logins: z.record(z.string(), z.object({ userId: z.string(), logoutToken: z.string() })),
  /** Services entitlement to its session. */
  sessions: z.record(z.string(), sessionSchema),
})

/**
 * Both texts are hashed first because `timingSafeEqual` throws when its inputs differ in length,
 * and two SHA-256 digests are both 32 bytes long.
 */
const isSame = (a: string, b: string) => {
  const digest = (text: string) => createHash('sha256').update(text).digest()
  return timingSafeEqual(digest(a), digest(b))
}

export class Accounts {
  readonly all: Account[]
  /** How long a session's key holds and when the phone should renew it; a test may shorten both. */
  sessionLength = 24 * hour
  refreshAfter = 12 * hour
  readonly #secrets: Secrets
  /**
   * By code. The challenge is the hash that the verifier must produce later, so a code is of use
   * only to the phone that began the sign-in.
   */
  readonly #codes = new Map<string, { userId: string; challenge: string; end: number }>()
  readonly #stored: Stored<z.infer<typeof stateSchema>>

  constructor(settings: Settings, secrets: Secrets) {
    this.all = settings.accounts
    this.#secrets = secrets
    this.#stored = new Stored(settings.folder, 'accounts', stateSchema, () => ({ logins: {}, sessions: {} }))
  }

  accountOf(token: string): Account | undefined {
    // The tokens are keys of a plain object, so a token such as `constructor` would find an
    // inherited property without the check for an own one.
    const login = Object.hasOwn(this.#stored.value.logins, token)
      ? this.#stored.value.logins[token]
      : undefined
    // An unknown token matches no account. Neither does a stored login whose user is no longer in
    // the settings, so taking an account out there is enough to stop its tokens here.
    return this.all.find(({ userId }) => userId === login?.userId)
  }

  withPassword(email: string, password: string): Account | undefined {
    // Blanks around the typed address and its case don't matter, but the password must match
    // exactly.
    return this.all.find(
      account =>
        account.email.toLowerCase() === email.trim().toLowerCase() && isSame(account.password, password),
    )
  }

  /** A code that the phone exchanges for a login token, once and within ten minutes. */
  newCode(userId: string, challenge: string): string {
    const code = this.#newToken()
    // A sixth of an hour is 600,000 ms, the ten minutes.
    this.#codes.set(code, { userId, challenge, end: clock.now() + hour / 6 })
    return code
  }

  exchange(code: string, verifier: string) {
    const entry = this.#codes.get(code)
    // Deleted before the checks, so a wrong verifier or a late try uses up the code too, and the
    // phone has to sign in again.
    this.#codes.delete(code)
    // This is the S256 method of PKCE: the challenge is the SHA-256 of the verifier in base64url
    // without padding. Another encoding here would never equal what the phone sent.
    const challenge = createHash('sha256').update(verifier).digest('base64url')
    if (!entry || entry.end < clock.now() || entry.challenge !== challenge) return undefined
    return { userId: entry.userId, ...this.logIn(entry.userId) }
  }

  /** A login token without the sign-in page, for tests that start signed in. */
  logIn(userId: string): { token: string; logoutToken: string } {
    const token = this.#newToken()
    const logoutToken = this.#newToken()
    // A user may have several logins at once, since a new one leaves the earlier ones in place.
    this.#stored.value.logins[token] = { userId, logoutToken }
    this.#stored.changed()
    return { token, logoutToken }
  }

  /** Ends a login by its token or its logout token, and all sessions of its user. */
  logOut(token: string): void {
    const { logins, sessions } = this.#stored.value
    // `Object.entries` makes a list beforehand, so entries can be deleted while the loop runs.
    for (const [key, login] of Object.entries(logins)) {
      if (key !== token && login.logoutToken !== token) continue
      delete logins[key]
      // Sessions note their user but not the login they came from, so those begun through another
      // login of the same user end as well.
      for (const [id, session] of Object.entries(sessions)) {
        if (session.userId === login.userId) delete sessions[id]
      }
    }
    this.#stored.changed()
  }

  newSession(userId: string, mobileId: string) {
    const start = clock.now()
    const entitlement = this.#newToken()
    const { sessions } = this.#stored.value
    // Ended sessions are cleared out whenever a new one begins, which keeps the stored object from
    // growing without end.
    for (const [id, { end }] of Object.entries(sessions)) if (end < start) delete sessions[id]
    sessions[entitlement] = { userId, mobileId, end: start + this.sessionLength }
    this.#stored.changed()
    // All times are in milliseconds. With the default lengths, a session begun at 0 is to be
    // renewed at 43,200,000 and ends at 86,400,000, so the phone has twelve hours in which to
    // renew it.
    return { entitlement, start, end: start + this.sessionLength, refreshAt: start + this.refreshAfter }
  }

  sessionOf(entitlement: string) {
    const { sessions } = this.#stored.value
    const session = Object.hasOwn(sessions, entitlement) ? sessions[entitlement] : undefined
    // At exactly its end a session no longer holds, whether or not it has been cleared out yet.
    return session && session.end > clock.now() ? session : undefined
  }

  flush(): void {
    this.#stored.flush()
  }

  #newToken(): string {
    // The 24 random bytes become 32 characters without padding. Codes, login tokens, logout tokens
    // and entitlements all come through here, so each of them is noted with the secrets.
    return this.#secrets.note(randomBytes(24).toString('base64url'))
  }
}

const tokenForm = z.object({ token: z.string() })
const unauthorized = json({ status: 'Unauthorized' })

const grantRequest = z.object({
  product: z.literal('TarnLumo'),
  mobileId: z.string(),
  token: z.string(),
  userId: z.string(),
  publicKey: z.base64(),
})

/** Single sign-on, the account server and the auth service. */
export const accountRoutes = [
  openTo.anybody.get('/account-login', ({ query }) =>
    bytes('text/html; charset=utf-8', signInPage({ challenge: query.get('challenge') ?? '' })),
  ),
  openTo.anybody.form(
    '/account-login',
    z.object({ email: z.string(), password: z.string(), challenge: z.string() }),
    ({ home, body: { email, password, challenge } }) => {
      const account = home.accounts.withPassword(email, password)
      if (!account) {
        // The challenge goes back into the form, because the next try must still make a code that
        // fits the phone's verifier.
        const page = signInPage({ challenge, email, failed: true })
        return bytes('text/html; charset=utf-8', page, {}, 403)
      }
      return redirect(`tarnlumo://login?code=${home.accounts.newCode(account.userId, challenge)}`)
    },
  ),
  openTo.anybody.get('/api/token', ({ home, query }) => {
    const login = home.accounts.exchange(query.get('code') ?? '', query.get('verifier') ?? '')
    if (!login) throw new Refusal(403, 'The code is not valid')
    return json({
      v: 1,
      userid: login.userId,
      groups: [],
      access_token: login.token,
      logout_token: login.logoutToken,
      confirmed: {},
    })
  }),
  openTo.anybody.get('/api/logout', ({ home, query }) => {
    home.accounts.logOut(query.get('logout_token') ?? '')
    return json({ status: 'Success' })
  }),

  openTo.anybody.form('/accounts/3/login', tokenForm, ({ home, body }) => {
    const account = home.accounts.accountOf(body.token)
    if (!account) return unauthorized
    return json({
      status: 'Success',
      token: body.token,
      userid: account.userId,
      expiration: 365,
      email: account.email,
    })
  }),
  openTo.anybody.form('/accounts/3/userinfo', tokenForm, ({ home, body }) => {
    const account = home.accounts.accountOf(body.token)
    if (!account) return unauthorized
    const { email, firstName, lastName } = account
    return json({ status: 'Success', user: { email, firstname: firstName, lastname: lastName } })
  }),
  openTo.anybody.form('/accounts/3/logout', tokenForm, ({ home, body }) => {
    home.accounts.logOut(body.token)
    return json({ status: 'Success' })
  }),
  openTo.anybody.get('/accounts/3/authlumo', ({ home, query }) =>
    home.accounts.accountOf(query.get('token') ?? '') ? json({ status: 'Success' }) : unauthorized,
  ),

  openTo.theApplication.post('/1/auth/lumov2', grantRequest, ({ home, body }) => {
    const account = home.accounts.accountOf(body.token)
    // Without an account the left side is undefined, which never equals the text in the body, so
    // one test covers both an unknown token and somebody else's.
    if (account?.userId !== body.userId) throw new Refusal(403, 'The login is not valid')
    const recipient = Buffer.from(body.publicKey, 'base64')
    if (!isBoxKey(recipient)) throw new Refusal(400, 'The key is too short')
    const session = home.accounts.newSession(body.userId, body.mobileId)
    // The boxed times are in seconds, whereas the session counts milliseconds: 86,400,000 becomes
    // 86,400.
    const entitlement = JSON.stringify({ start: session.start / 1000, end: session.end / 1000 })
    const sender = Buffer.from(home.keys.entitlementSender.privateKey, 'hex')
    // Two things go out under similar names: the box, made for the phone's key and holding only
    // the start and end, and the plain token that signed calls name afterwards.
    return json({
      mobileAppEntitlement: closeBox(Buffer.from(entitlement), recipient, sender).toString('base64'),
      servicesEntitlement: session.entitlement,
      refreshTime: new Date(session.refreshAt).toISOString(),
    })
  }),
]
