import { isEqual } from '#common/equality.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import { sessionSignedIn } from './predicates.ts'

/** What a change of the session means for the bound server. */
export interface SessionChange {
  /** Also when another account has taken the place of the one before. */
  readonly signedOut: boolean
  /** Not when the stored session was only read. */
  readonly signedIn: boolean
  readonly dropsProfile: boolean
  /** The bound server has begun to refuse this phone. */
  readonly deviceRefused: boolean
}

/** Follows the session for the connectivity controller. */
export class SessionTracker {
  #seen: SessionSnapshot
  #told: { readonly foreground: boolean; readonly networkUsable: boolean } | undefined

  constructor(session: SessionSnapshot) {
    this.#seen = session
  }

  /** None when nothing has changed. */
  follow(next: SessionSnapshot, boundId: string | undefined): SessionChange | undefined {
    const last = this.#seen
    if (isEqual(last, next)) return undefined
    this.#seen = next
    const [wasIn, isIn] = [sessionSignedIn(last), sessionSignedIn(next)]
    const accountChanged = wasIn && isIn && last.account?.userId !== next.account?.userId
    const { refusingServer } = next
    return {
      signedOut: (wasIn && !isIn) || accountChanged,
      signedIn: !wasIn && isIn && last.state !== 'loading',
      dropsProfile: accountChanged || next.state === 'loggedOut',
      deviceRefused:
        refusingServer !== undefined && refusingServer !== last.refusingServer && refusingServer === boundId,
    }
  }

  /** Whether the session has yet to be told of this. */
  tells(foreground: boolean, networkUsable: boolean): boolean {
    const environment = { foreground, networkUsable }
    if (isEqual(environment, this.#told)) return false
    this.#told = environment
    return true
  }
}
