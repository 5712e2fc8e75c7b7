import { clock } from '#common/clock.ts'
import { type RetryPolicy, waitBeforeRetry } from '#src/connectivity/timing/retry_policy.ts'
import { type Due, type HeldKey, isDue } from './held_key.ts'

/**
 * The server that refuses this phone even with a new key. It may only have been in trouble, so it is tried again after a
 * while, and after a longer one each time that it refuses soon again.
 */
export class RefusingServer {
  #id: string | undefined
  readonly #key: HeldKey
  readonly #policy: RetryPolicy
  #end: Due | undefined
  #pause = 0
  #count = 0

  constructor(key: HeldKey, policy: RetryPolicy) {
    this.#key = key
    this.#policy = policy
  }

  /** None while no server refuses. */
  get id(): string | undefined {
    return this.#id
  }

  refuses(id: string | undefined): void {
    const isSoonAgain = this.#end !== undefined && clock.elapsed() - this.#end.elapsed < this.#pause
    this.#count = isSoonAgain ? this.#count + 1 : 0
    this.#pause = this.#policy.spreadUpward(waitBeforeRetry(this.#policy.auth.deniedRenewal, this.#count))
    this.#end = this.#key.dueAfter(this.#pause)
    this.#id = id
  }

  /** Somebody has chosen this server. */
  forgive(id: string): void {
    if (id !== this.#id) return
    this.#id = undefined
    this.#end = undefined
  }

  run(): void {
    if (isDue(this.#end)) this.#id = undefined
  }
}
