import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { SessionAccount } from './session_records.ts'

class LogoutAnalyticsEvent extends AnalyticsEvent {
  constructor() {
    super('tarnmobile.logout', { properties: { is_user_initiated: true } })
  }
}

interface Root {
  readonly sessionAccount: SessionAccount | undefined
  logout(): Promise<void>
}

/** What happens when the user logs out. */
export class ConnectivityLogout {
  readonly #root: Root
  readonly #report: (event: AnalyticsEvent) => void

  constructor(root: Root, report: (event: AnalyticsEvent) => void) {
    this.#root = root
    this.#report = report
  }

  async logout(): Promise<void> {
    const { sessionAccount } = this.#root
    await this.#root.logout()
    if (sessionAccount) this.#report(new LogoutAnalyticsEvent())
  }
}

/** Somebody else has logged in than the one whose session it is. */
export class AccountMismatchException extends Error {
  override name = 'AccountMismatchException'
  /** User ids, as `actual`. */
  readonly expected: string
  readonly actual: string

  constructor(expected: string, actual: string) {
    super(`expected: ${expected}, actual: ${actual}`)
    this.expected = expected
    this.actual = actual
  }
}
