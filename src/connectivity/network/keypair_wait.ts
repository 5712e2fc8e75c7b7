import { isEqual } from '#common/equality.ts'
import type { Credentials, SessionSnapshot } from '#src/connectivity/session/session_records.ts'

/** Notices when the session's keypair is missing or of no use for hellos, to tell the session once. */
export class KeypairWait {
  #isWaiting = false
  #unsent = 0
  #isRefused = false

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

  /** The server is lost, and refuses the keypair of a hello. Names it the first time: it may have forgotten the keypair. */
  refused({ keypair }: Credentials, session: SessionSnapshot): string | undefined {
    if (this.#isRefused || !isEqual(keypair, session.credentials?.keypair)) return undefined
    this.#isRefused = true
    return keypair?.serverId
  }

  /** The server has taken a keypair; or another network may lead to another one. */
  endRefusal(): void {
    this.#isRefused = false
  }

  reset(): void {
    this.#isWaiting = false
    this.#unsent = 0
    this.endRefusal()
  }
}
