import { longestRetryPause, type RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import type { ProtocolResult } from './key_protocol.ts'
import type { ServerKeypair } from './session_records.ts'

const secondFetchAfter = 5000

/** How long to wait after that many failures, which began to matter at `since`. */
export type WaitAfter = (count: number, since: number | undefined) => number

/** Keeps count of the fetches of a server's keypair. All times are on the clock that only grows. */
export class KeypairLane {
  /** After a failed fetch the session has no keypair that may still be used. */
  lacksKeypair = false
  readonly #policy: RetryPolicy
  readonly #open = new Set<number>()
  #lastAttempt = 0
  #startedAt = 0
  /** The latest fetch went out although the cloud hadn't answered anything since the one before. */
  #isBlind = false
  #failures = 0
  #failingSince: number | undefined
  #isRefused = false
  #retriesOnAnswer = false
  #cloudAnsweredAt: number | undefined
  #hasCloudAnswered = false

  constructor(policy: RetryPolicy) {
    this.#policy = policy
  }

  get isFetching(): boolean {
    return this.#open.size > 0
  }

  get failures(): number {
    return this.#failures
  }

  /** The cloud refuses a keypair, and the session has none. */
  get isRefused(): boolean {
    return this.#isRefused
  }

  /** The cloud answered while a fetch was out: another may bring what that one doesn't. */
  get retriesOnAnswer(): boolean {
    return this.#retriesOnAnswer
  }

  /** When a second fetch may join one that probably went nowhere. */
  get nextFetchAt(): number | undefined {
    return this.isFetching && this.#retriesOnAnswer && this.#isBlind
      ? this.#startedAt + secondFetchAfter
      : undefined
  }

  mayStart(now: number): boolean {
    const { nextFetchAt } = this
    return nextFetchAt === undefined ? !this.isFetching : now >= nextFetchAt
  }

  /** Gives the fetch's id. */
  start(now: number): number {
    this.#isBlind = !this.#hasCloudAnswered
    this.#hasCloudAnswered = false
    this.#startedAt = now
    this.#retriesOnAnswer = false
    this.#open.add(++this.#lastAttempt)
    return this.#lastAttempt
  }

  /**
   * Whether the result is to be used: of fetches that overlap the first good one counts. `isCurrent`: the session still
   * has the key that the fetch was made with.
   */
  ends(id: number, { kind }: ProtocolResult<ServerKeypair>, isCurrent: boolean): boolean {
    if (!this.#open.delete(id)) return false
    const isUsed = kind === 'granted' || (kind === 'denied' && isCurrent) || !this.isFetching
    if (!isUsed) return false
    this.#open.clear()
    if (kind === 'noAnswer') this.#isRefused = false
    return true
  }

  /** Counts a failed fetch; gives how long to wait before the next. `isInGap`: the session is stuck for want of one. */
  waitAfterFailure(now: number, isInGap: boolean, isLacking: boolean, waitAfter: WaitAfter): number {
    this.#failures++
    if (isLacking) this.#failingSince ??= now
    const hasCloud = this.#cloudAnsweredAt !== undefined && now - this.#cloudAnsweredAt <= longestRetryPause
    return this.lacksKeypair && isInGap && hasCloud
      ? this.#policy.spreadUpward(this.#policy.backoff(0))
      : waitAfter(this.#failures, this.#failingSince)
  }

  refused(): void {
    this.#isRefused ||= this.lacksKeypair
    this.lacksKeypair = false
  }

  endEpisode(): void {
    this.#failures = 0
    this.#failingSince = undefined
    this.lacksKeypair = false
    this.#isRefused = false
  }

  reset({ keepsGap = false } = {}): void {
    const lacks = keepsGap && (this.lacksKeypair || this.#isRefused)
    const isRefused = keepsGap && this.#isRefused
    this.#open.clear()
    this.endEpisode()
    this.lacksKeypair = lacks
    this.#isRefused = isRefused
  }

  /** The cloud answered something else. True when that is reason to fetch at once. */
  cloudAnswered(now: number): boolean {
    this.#cloudAnsweredAt = now
    this.#hasCloudAnswered = true
    if (!this.lacksKeypair) return false
    if (this.isFetching) this.#retriesOnAnswer = true
    return this.mayStart(now)
  }

  forgetCloudAnswer(): void {
    this.#cloudAnsweredAt = undefined
    this.#hasCloudAnswered = false
  }
}
