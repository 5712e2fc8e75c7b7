import * as z from 'zod'
import { orNone, wholeNumber } from '#common/json_records.ts'
import { UrlHelpers } from '#common/url_paths.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { HttpEnv } from '#src/connectivity/http/http_env.ts'
import type { HttpResponse } from '#src/connectivity/http/http_response.ts'
import { loggedCall } from '#src/connectivity/http/logged_call.ts'

const LoginResult = z.object({
  /** "Success", "Unauthorized" or another word. */
  status: z.string(),
  token: orNone(z.string()),
  userid: orNone(z.string()),
  /** In days. */
  expiration: orNone(wholeNumber),
  email: orNone(z.string()),
})
export type LoginResult = z.infer<typeof LoginResult>

const UserInfoResult = z.object({
  status: z.string(),
  user: orNone(z.object({ email: z.string(), firstname: z.string(), lastname: z.string() })),
})
export type UserInfoResult = z.infer<typeof UserInfoResult>

const AuthLumoResult = z.object({ status: z.string().catch('') }).catch({ status: '' })
export type AuthLumoResult = z.infer<typeof AuthLumoResult>

/** The maker's account server, which knows whether a login token still holds. */
export class DoviAccountServerProxy {
  readonly #baseUrl: string
  readonly #env: HttpEnv

  constructor(address: string) {
    this.#baseUrl = UrlHelpers.combine(address, 'accounts/3/')
    this.#env = new HttpEnv({ baseUrl: this.#baseUrl, timeout: 5000 })
  }

  /** Exchanges a login token for a newer one. */
  loginToken(token: string): Promise<LoginResult> {
    return this.#post('login', token, response => response.json(LoginResult))
  }

  userInfo(token: string): Promise<UserInfoResult> {
    return this.#post('userinfo', token, response => response.json(UserInfoResult))
  }

  authLumo(token: string): Promise<AuthLumoResult> {
    return loggedCall(
      `GET request to ${this.#baseUrl}authlumo`,
      () => this.#env.get('authlumo', { query: { token } }),
      response => response.json(AuthLumoResult),
      'token=<<redacted>>',
    )
  }

  async logout(token: string): Promise<void> {
    await this.#post('logout', token, () => {})
  }

  #post<T>(path: string, token: string, read: (response: HttpResponse) => T): Promise<T> {
    const form = new URLSearchParams({ token }).toString()
    const content = HttpContent.fromString(form, 'application/x-www-form-urlencoded;charset=utf-8')
    return loggedCall(
      `POST request to ${this.#baseUrl}${path}`,
      () => this.#env.post(path, content),
      read,
      'content token=<<redacted>>',
    )
  }
}
