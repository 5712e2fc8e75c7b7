/*
 * Calls `refresh` in a loop in which each read starts the timer for the next. Nothing runs until
 * the first `readNow` or a return to the screen.
 */
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

const usualWait = 30_000
const longestWait = 300_000

/**
 * Failures in a row wait 60, 120, 240 and then 300 seconds; one success goes back to 30.
 */
export const nextContinueListeningPollWait = (wait: number, wasGood: boolean): number =>
  wasGood ? usualWait : Math.min(2 * wait, longestWait)

export interface ContinueListeningPollOptions {
  /** Says whether it went well. */
  readonly refresh: () => Promise<boolean>
  /** Whether anybody would see what it brings. */
  readonly isShowing: () => boolean
}

/** Looks again and again for something to go on with, less often while the server doesn't answer. */
export class ContinueListeningPoll {
  readonly #options: ContinueListeningPollOptions
  #wait = usualWait
  #timer: Timer | undefined
  #reading: Promise<void> | undefined
  #isOnScreen = true
  #isDisposed = false

  constructor(options: ContinueListeningPollOptions) {
    this.#options = options
  }

  /** Joins a read that is under way. */
  readNow(): Promise<void> {
    this.#reading ??= this.#read().finally(() => {
      this.#reading = undefined
    })
    return this.#reading
  }

  setOnScreen(isOnScreen: boolean): void {
    // Only the change from hidden to shown reads; it starts as shown, so a first true does
    // nothing.
    const hasCome = isOnScreen && !this.#isOnScreen
    this.#isOnScreen = isOnScreen
    if (hasCome) this.#readSoon()
  }

  dispose(): void {
    // Cancelling isn't enough: a read under way would start a new timer when it ends.
    this.#isDisposed = true
    this.#timer?.cancel()
  }

  async #read(): Promise<void> {
    // An early read replaces the planned one, so two timers never run side by side.
    this.#timer?.cancel()
    let wasGood = false
    try {
      wasGood = await this.#options.refresh()
    } catch (error) {
      Logger.named('ContinueListeningPoll').warning('read failed', error, stackOf(error))
    }
    this.#wait = nextContinueListeningPollWait(this.#wait, wasGood)
    this.#startTimer()
  }

  #startTimer(): void {
    if (this.#isDisposed) return
    // While nobody looks, the timer goes round with the same wait and reads nothing.
    this.#timer = clock.after(this.#wait, () =>
      this.#options.isShowing() ? this.#readSoon() : this.#startTimer(),
    )
  }

  #readSoon(): void {
    unawaited(this.readNow(), 'looking for something to go on with')
  }
}
