import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'

const longestGapMs = 30 * 60 * 1000

/** A run of activity without a gap of more than 30 minutes. */
export class Session {
  readonly sessionId = random.uuid()
  readonly start = clock.now()
  lastActivity = this.start

  /** In milliseconds. */
  get duration(): number {
    return clock.now() - this.start
  }
}

export class SessionManager {
  #current: Session | undefined

  /** The session of something that happens now. */
  getSession(): Session {
    const now = clock.now()
    if (!this.#current || now - this.#current.lastActivity > longestGapMs) this.#current = new Session()
    this.#current.lastActivity = now
    return this.#current
  }
}

/** One drive: from the car's connection to its end. It tells the drive's first playback from later ones. */
export class CarSession {
  readonly carSessionId = random.uuid()
  readonly start = clock.now()
  #played = false
  #firstPlayHold: PromiseWithResolvers<void> | undefined

  /** In milliseconds. */
  get duration(): number {
    return clock.now() - this.start
  }

  get played(): boolean {
    return this.#played
  }

  markPlayed(): void {
    this.#played = true
  }

  /** True for the one playback that may become the first; its outcome is to be settled. */
  claimFirstPlay(): boolean {
    if (this.#played || this.#firstPlayHold) return false
    this.#firstPlayHold = Promise.withResolvers()
    return true
  }

  settleFirstPlay(started: boolean): void {
    const hold = this.#firstPlayHold
    this.#firstPlayHold = undefined
    if (started) this.#played = true
    hold?.resolve()
  }

  /** Whether a playback that has started is the first, once the outcome of the claimed one is known. */
  async takeFirstPlayAfterHold(): Promise<boolean> {
    if (this.#firstPlayHold) {
      await this.#firstPlayHold.promise
      if (this.#firstPlayHold) return false
    }
    const isFirst = !this.#played
    this.#played = true
    return isFirst
  }
}
