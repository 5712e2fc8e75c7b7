import { isEqual } from '#common/equality.ts'
import type { Credentials, SessionSnapshot } from '#src/connectivity/session/session_records.ts'

/** Notices when the session's keypair is missing or of no use for hellos, to tell the session once. */
export class KeypairWait {
  #isWaiting = false
  #unsent = 0

  /** `isNews`: the credentials have no keypair for the bound server, for the first time. */
  keyFor(credentials: Credentials, boundId: string): { key: Credentials | undefined; isNews: boolean } {
    const isFitting = credentials.keypair?.serverId === boundId
    const isNews = !isFitting && !this.#isWaiting
    this.#isWaiting = !isFitting
    return { key: isFitting ? credentials : undefined, isNews }
  }

  /** A hello couldn't be sealed. Names the server when that is the second in a row with the present keypair. */
  notSent({ keypair }: Credentials, session: SessionSnapshot): string | undefined {
    const isSecond = ++this.#unsent === 2
    return isSecond && isEqual(keypair, session.credentials?.keypair) ? keypair?.serverId : undefined
  }

  went({ keypair }: Credentials, session: SessionSnapshot): void {
    if (isEqual(keypair, session.credentials?.keypair)) this.#unsent = 0
  }

  reset(): void {
    this.#isWaiting = false
    this.#unsent = 0
  }
}
