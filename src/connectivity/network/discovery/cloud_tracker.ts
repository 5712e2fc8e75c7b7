import { clock } from '#common/clock.ts'
import type { Evidence } from '#src/connectivity/network/answers/evidence.ts'
import type { Epoch } from '#src/connectivity/network/epochs.ts'
import type { CloudHint, Reach } from '#src/connectivity/network/facts.ts'
import type { DiscoverResult } from '#src/connectivity/network/transport.ts'
import {
  type Backoff,
  longestRetryPause,
  type RetryPolicy,
  waitBeforeRetry,
} from '#src/connectivity/timing/retry_policy.ts'
import { cloudHintOf } from './account_lock.ts'
import type { DiscoveredServer } from './discovered_server.ts'
import { discoveredOfRecord } from './discovery_entry.ts'
import { UpdateWatchTracker } from './update_watch_tracker.ts'

const watchPause = 5000
const keypairGapPause = 1350
const lossBackoff: Backoff = { floor: 30_000, max: 60_000 }

/** One network with one bound server. */
const eraOf = ({ network, binding }: Epoch) => `${network}/${binding}`

/** Remembers what the cloud said of the bound server, and decides when to ask it again. It asks nothing itself. */
export class CloudTracker {
  readonly updateWatch = new UpdateWatchTracker()
  readonly #policy: RetryPolicy
  #reach: Reach = 'unknown'
  #hint: CloudHint = 'none'
  #discovered: DiscoveredServer | undefined
  #signOuts = 0
  #cancel = new AbortController()
  #isInFlight = false
  #lastSentAt: number | undefined
  #plannedAt: number | undefined
  /** In which the first success of the server has already led to a discovery. */
  #plannedEra: string | undefined
  /** How many discoveries have failed in a row; none while there is no reason to repeat them. */
  #ladder: number | undefined
  #lockedCount = 0
  #refusalCount = 0
  #refusalEnds = 0
  #isInKeypairGap = false
  #lossEra: string | undefined
  #lossDiscovers = 0

  constructor(policy: RetryPolicy) {
    this.#policy = policy
  }

  get reach(): Reach {
    return this.#reach
  }

  get hint(): CloudHint {
    return this.#hint
  }

  get discovered(): DiscoveredServer | undefined {
    return this.#discovered
  }

  get isInFlight(): boolean {
    return this.#isInFlight
  }

  /** Tells an answer that was asked for before a sign-out. */
  get signOuts(): number {
    return this.#signOuts
  }

  /** When a discovery without a special reason may follow the last. */
  get gapEnd(): number {
    return Math.max(this.#sinceLast(longestRetryPause), this.#refusalEnds)
  }

  apply(evidence: Evidence): void {
    if (evidence.kind === 'reached') this.#reach = 'reachable'
    if (evidence.kind !== 'transportFailure') return
    this.#reach = 'unreachable'
    if (this.#ladder === undefined) this.#startLadder()
  }

  /** Plans what follows a discovery. `isTaken`: its result was good and has been taken. */
  next(
    evidence: Evidence | undefined,
    { isInKeypairGap, isTaken }: { isInKeypairGap: boolean; isTaken: boolean },
  ): void {
    const now = clock.elapsed()
    if (!isTaken) return this.#afterFailure(evidence?.kind === 'authRefused', isInKeypairGap)
    this.#forgetRefusals()
    if (this.#hint === 'accountIssue') {
      this.#ladder = 0
      this.#plannedAt = (this.#lastSentAt ?? now) + this.#policy.lockedDiscoverWait(this.#lockedCount++)
      return
    }
    this.#lockedCount = 0
    this.#ladder = isInKeypairGap ? 0 : undefined
    this.#plannedAt = isInKeypairGap ? now + longestRetryPause : undefined
  }

  take({ hint, discovered }: DiscoverResult): void {
    this.#reach = 'reachable'
    this.#hint = cloudHintOf(hint, discovered)
    this.#discovered = discovered
    this.updateWatch.took(discovered)
  }

  /** What was stored of the server when it was last seen. */
  takeRecord(record: string | undefined): void {
    const discovered = discoveredOfRecord(record)
    if (!discovered) return
    this.#discovered = discovered
    this.#hint = cloudHintOf('none', discovered)
  }

  /** Gives the signal that ends the discovery when it is no longer wanted. */
  noteSent(): AbortSignal {
    this.#isInFlight = true
    this.#lastSentAt = clock.elapsed()
    this.#plannedAt = undefined
    this.#cancel = new AbortController()
    return this.#cancel.signal
  }

  noteDone({ isCurrent }: { isCurrent: boolean }): void {
    this.#isInFlight = false
    if (!isCurrent && this.#ladder !== undefined) this.#plannedAt ??= clock.elapsed()
  }

  cancel(): void {
    this.#cancel.abort()
  }

  /** The first success with a network and a server is reason to ask for all that the cloud knows. */
  serverSucceeded(epoch: Epoch): void {
    this.#lossEra = undefined
    if (this.#plannedEra === eraOf(epoch)) return
    this.#plannedEra = eraOf(epoch)
    this.#startLadder()
  }

  /** The session lacks a keypair, which an answering cloud may bring. */
  noteKeypairGap(isInGap: boolean): void {
    const wasInGap = this.#isInKeypairGap
    this.#isInKeypairGap = isInGap
    if (isInGap) {
      if (!wasInGap || this.#ladder === undefined) this.#startLadder()
    } else if (
      wasInGap &&
      !this.#isInFlight &&
      this.#reach === 'reachable' &&
      this.#hint !== 'accountIssue'
    ) {
      this.#ladder = undefined
      this.#plannedAt = undefined
    }
  }

  /** `isLossy`: the server has lost hellos. `isWanted`: a planned discovery would be of use now. */
  dueAt({ isLossy, isWanted }: { isLossy: boolean; isWanted: boolean }): number | undefined {
    const earliestWatch = this.#lastSentAt === undefined ? clock.elapsed() : this.#lastSentAt + watchPause
    const times = [this.updateWatch.dueAt(Math.max(earliestWatch, this.#refusalEnds))]
    if (isWanted && this.#plannedAt !== undefined) {
      const keepsGap = isLossy && !this.#isInKeypairGap
      times.push(keepsGap ? Math.max(this.#plannedAt, this.gapEnd) : this.#plannedAt)
    }
    const known = times.filter(time => time !== undefined)
    return known.length > 0 ? Math.min(...known) : undefined
  }

  /** Whether the loss of the server is reason to ask now. */
  isLossDiscoverDue(epoch: Epoch): boolean {
    const count = this.#lossEra === eraOf(epoch) ? this.#lossDiscovers : 0
    const wait = waitBeforeRetry(lossBackoff, Math.max(count - 1, 0))
    return clock.elapsed() >= Math.max(this.#sinceLast(wait), this.#refusalEnds)
  }

  noteLossDiscover(epoch: Epoch): void {
    this.#lossDiscovers = this.#lossEra === eraOf(epoch) ? this.#lossDiscovers + 1 : 1
    this.#lossEra = eraOf(epoch)
  }

  restartLossBackoff(): void {
    this.#lossEra = undefined
  }

  /** Another server, or none. */
  forgetDiscover(): void {
    this.#hint = 'none'
    this.#discovered = undefined
    this.#plannedEra = undefined
    this.#ladder = undefined
    this.#lockedCount = 0
    this.#forgetRefusals()
    this.#plannedAt = undefined
    this.#isInKeypairGap = false
    this.#lossEra = undefined
    this.updateWatch.forget()
  }

  signedOut(): void {
    this.#reach = 'unknown'
    this.#signOuts++
  }

  paused(): void {
    this.updateWatch.paused()
  }

  resumed(): void {
    this.#plannedAt = clock.elapsed()
    this.#lossEra = undefined
    this.updateWatch.resumed()
  }

  #afterFailure(isRefused: boolean, isInKeypairGap: boolean): void {
    const now = clock.elapsed()
    if (isRefused) this.#refusalEnds = now + this.#policy.refusedDiscoverWait(this.#refusalCount++)
    if (this.#ladder === undefined) return
    const pause = isInKeypairGap ? keypairGapPause : this.#policy.backoff(this.#ladder)
    this.#ladder++
    this.#plannedAt = isRefused ? this.#refusalEnds : now + this.#policy.spreadUpward(pause)
  }

  #startLadder(): void {
    this.#ladder = 0
    this.#plannedAt = clock.elapsed()
  }

  #forgetRefusals(): void {
    this.#refusalCount = 0
    this.#refusalEnds = 0
  }

  #sinceLast(wait: number): number {
    return this.#lastSentAt === undefined ? 0 : this.#lastSentAt + wait
  }
}
