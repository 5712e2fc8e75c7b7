import { timeOf } from '#src/logging/format_error.ts'
import { KeyMaterial, type SessionAccount } from '../session_records.ts'
import type { TarnAccount } from '../tarn_account.ts'
import { type Grant, openAppEntitlement } from './opened_keys.ts'

export const sessionAccountOf = ({ userId, email, firstName, lastName }: TarnAccount): SessionAccount => ({
  userId,
  email,
  firstName,
  lastName,
})

/** Fails like the opening of the entitlement. */
export function keyMaterialOf(account: TarnAccount, grant: Grant): KeyMaterial {
  return new KeyMaterial({
    account: sessionAccountOf(account),
    token: grant.answer.servicesEntitlement,
    validUntil: Math.round(openAppEntitlement(grant).end * 1000),
    refreshAt: timeOf(grant.answer.refreshTime),
  })
}

/** For an account whose key is lost: the session gets a new one. */
export const endedKeyOf = (account: TarnAccount): KeyMaterial =>
  new KeyMaterial({ account: sessionAccountOf(account), token: '', validUntil: 0 })

/** What the key protocol and the key store both need to know about who is signed in. */
export class AuthRecords {
  account: TarnAccount | undefined
  /** The account's login token has been found good since the start. */
  isConfirmed = false
  #generation = 0
  /** By their tokens: those that aren't stored yet. */
  readonly #grants = new Map<string, Grant>()

  /** Gives a function that tells whether nobody has signed out since now. */
  follow(): () => boolean {
    const generation = this.#generation
    return () => generation === this.#generation
  }

  addGrant(grant: Grant): void {
    this.#grants.set(grant.answer.servicesEntitlement, grant)
  }

  pendingGrant(token: string): Grant | undefined {
    return this.#grants.get(token)
  }

  /** Forgets this one and all that came before it. */
  forgetGrantsUntil(token: string): void {
    if (!this.#grants.has(token)) return
    for (const earlier of this.#grants.keys()) {
      this.#grants.delete(earlier)
      if (earlier === token) return
    }
  }

  clear(): void {
    this.#generation++
    this.account = undefined
    this.isConfirmed = false
    this.#grants.clear()
  }
}
