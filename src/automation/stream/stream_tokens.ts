import { createHash, randomBytes } from 'node:crypto'
import { clock } from '#common/clock.ts'

const lifetime = 30_000
const mostTokens = 32

const digestOf = (token: string) => createHash('sha256').update(token).digest('hex')

/** Each opens one stream, soon, for a program that can't send a header: a page in a browser. */
export class DrellLumoStreamTokens {
  /** By the digests of the tokens, the oldest first. */
  readonly #expiries = new Map<string, number>()

  issue(): { token: string; expiry: number } {
    this.#forgetOld()
    const [oldest] = this.#expiries.keys()
    if (oldest !== undefined && this.#expiries.size === mostTokens) this.#expiries.delete(oldest)
    const token = randomBytes(24).toString('base64url')
    const expiry = clock.now() + lifetime
    this.#expiries.set(digestOf(token), expiry)
    return { token, expiry }
  }

  /** Whether it is good, which it is once. */
  consume(token: string): boolean {
    this.#forgetOld()
    return this.#expiries.delete(digestOf(token))
  }

  clear(): void {
    this.#expiries.clear()
  }

  #forgetOld(): void {
    const now = clock.now()
    for (const [digest, expiry] of this.#expiries) if (expiry < now) this.#expiries.delete(digest)
  }
}
