/*
 * Builds the sign-in form, which posts the challenge back along with the address and password.
 */
import { webPage } from './web_page.ts'

/**
 * Both values stand in quoted attributes, so quotes are replaced too: " becomes &#34;. One pass
 * handles all signs, so the ampersands it writes are not replaced again.
 */
const escaped = (text: string) => text.replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`)

export interface SignInPage {
  challenge: string
  email?: string
  failed?: boolean
}

/** The page on which a person signs in; it ends on the application's own address. */
export const signInPage = ({ challenge, email = '', failed = false }: SignInPage) =>
  webPage(
    'Sign in to Tarn',
    `  <p>Your music is waiting.</p>
  ${failed ? '<p role="alert">That e-mail address and password don’t belong together.</p>' : ''}
  <form method="post" action="/account-login">
    <input type="hidden" name="challenge" value="${escaped(challenge)}">
    <label for="email">E-mail address</label>
    <input id="email" name="email" type="email" autocomplete="username" required value="${escaped(email)}">
    <label for="password">Password</label>
    <input id="password" name="password" type="password" autocomplete="current-password" required>
    <button>Sign in</button>
  </form>
`,
  )
