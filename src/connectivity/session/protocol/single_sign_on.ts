import * as z from 'zod'
import { listOf, orElse, wholeNumber } from '#common/json_records.ts'
import { UrlHelpers } from '#common/url_paths.ts'
import { HttpEnv } from '#src/connectivity/http/http_env.ts'
import { loggedCall } from '#src/connectivity/http/logged_call.ts'

export const LoginInformation = z.object({
  v: orElse(wholeNumber, () => 1),
  userid: z.string(),
  groups: listOf(z.string()),
  access_token: z.string(),
  logout_token: z.string(),
  confirmed: orElse(z.record(z.string(), z.unknown()), () => ({})),
})
export type LoginInformation = z.infer<typeof LoginInformation>

/** The maker's single sign-on. */
export class SSOServiceProxy {
  readonly #baseUrl: string
  readonly #env: HttpEnv

  constructor(address: string) {
    this.#baseUrl = UrlHelpers.combine(address, '/api')
    this.#env = new HttpEnv({ baseUrl: this.#baseUrl, timeout: 5000 })
  }

  /** Exchanges the code of a sign-in for the account's tokens. */
  verifyLogin(verifier: string, code: string): Promise<LoginInformation> {
    return loggedCall(
      `GET request to ${this.#baseUrl}/token`,
      () => this.#env.get('/token', { query: { code, verifier } }),
      response => response.json(LoginInformation),
      'query verifier=<<redacted>>&code=<<redacted>>',
    )
  }

  async logout(logoutToken: string): Promise<void> {
    await loggedCall(
      `GET request to ${this.#baseUrl}/logout`,
      () => this.#env.get('/logout', { query: { logout_token: logoutToken } }),
      () => {},
    )
  }
}
