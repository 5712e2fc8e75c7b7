import { clock } from '#common/clock.ts'
import type { RecheckDue } from '#src/connectivity/network/facts.ts'

const settleMs = 3000
const settleAfterLossMs = 5000
const earlyMs = 1000
const recentMs = 10_000

/**
 * Asks all endpoints anew after the network has changed or come back: once it has settled, and once early on the chance
 * that it already has.
 */
export class RecheckRound {
  #due: RecheckDue = 'none'
  #windowEnd: number | undefined
  #earlyAt: number | undefined
  #isEarly = false
  #isRunning = false
  #round = 0
  #left = 0
  #lastPassAt: number | undefined
  #previousPassAt: number | undefined
  /** An early pass turned out to be worth nothing. */
  #isPassUndone = false
  /** The network went soon after a pass: it comes and goes. */
  #isRecentlyLost = false

  get due(): RecheckDue {
    return this.#due
  }

  /** When the next round may start; none while the regular one runs. */
  get startsAt(): number | undefined {
    if (this.#isRunning && !this.#isEarly) return undefined
    return this.#earlyAt ?? this.#windowEnd
  }

  isRunningRound(round: number): boolean {
    return this.#isRunning && round === this.#round
  }

  networkChanged(): void {
    if (this.#due === 'none') this.#due = 'afterChange'
    this.#undoEarlyPass()
    this.#openWindow(this.#settleTime)
  }

  networkLost(): void {
    if (this.#undoEarlyPass()) this.#isPassUndone = true
    if (this.#lastPassAt !== undefined && clock.elapsed() - this.#lastPassAt < recentMs)
      this.#isRecentlyLost = true
  }

  /** `immediately`: it was there all the time, and only not to be used. */
  networkBack({ immediately }: { immediately: boolean }): void {
    this.#due = 'afterLoss'
    this.#openWindow(immediately ? 0 : this.#settleTime)
  }

  /** Gives the round's number. */
  startRound(endpointCount: number): number {
    this.#isEarly =
      this.#earlyAt !== undefined && this.#windowEnd !== undefined && clock.elapsed() < this.#windowEnd
    this.#earlyAt = undefined
    this.#isRunning = true
    this.#left = endpointCount
    return ++this.#round
  }

  /** One endpoint doesn't answer. True when that ends the recheck without any answer. */
  missedIn(round: number): boolean {
    if (!this.isRunningRound(round) || --this.#left > 0) return false
    if (this.#isEarly) {
      this.#isRunning = false
      return false
    }
    this.end()
    return true
  }

  passed(): void {
    // The network may still go on changing until the window ends.
    const passAt = this.#isRunning && this.#isEarly ? this.#windowEnd : undefined
    this.#previousPassAt = this.#lastPassAt
    this.#lastPassAt = passAt ?? clock.elapsed()
    this.#isPassUndone = false
    this.end()
    this.#isRecentlyLost = false
  }

  end(): void {
    this.#due = 'none'
    this.#windowEnd = undefined
    this.#earlyAt = undefined
    this.#isRunning = false
  }

  stop(): void {
    this.#isRunning = false
  }

  get #settleTime(): number {
    return this.#isRecentlyLost ? settleAfterLossMs : settleMs
  }

  #openWindow(settleTime: number): void {
    const now = clock.elapsed()
    const hasEarlyRound = settleTime > earlyMs && !this.#isRecentlyLost && !this.#isPassUndone
    this.#isRunning = false
    this.#windowEnd = now + settleTime
    this.#earlyAt = hasEarlyRound ? now + earlyMs : undefined
  }

  #undoEarlyPass(): boolean {
    if (this.#lastPassAt === undefined || this.#lastPassAt <= clock.elapsed()) return false
    this.#lastPassAt = this.#previousPassAt
    return true
  }
}
