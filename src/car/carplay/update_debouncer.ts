import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'

/** In milliseconds. */
const pause = 150

/** Does something soon after it was asked for last: once for a burst, and never twice at a time. */
export class UpdateDebouncer {
  readonly #action: () => Promise<void>
  #timer: Timer | undefined
  #isRunning = false
  #isAskedAgain = false

  constructor(action: () => Promise<void>) {
    this.#action = action
  }

  schedule(): void {
    if (this.#isRunning) this.#isAskedAgain = true
    else this.#runAfter(pause)
  }

  /** What runs goes on to its end. */
  cancel(): void {
    this.#timer?.cancel()
    this.#isAskedAgain = false
  }

  #runAfter(milliseconds: number): void {
    this.#timer?.cancel()
    this.#timer = clock.after(milliseconds, () => unawaited(this.#run(), 'an update of the car'))
  }

  async #run(): Promise<void> {
    this.#isRunning = true
    this.#isAskedAgain = false
    try {
      await this.#action()
    } finally {
      this.#isRunning = false
      if (this.#isAskedAgain) this.#runAfter(0)
    }
  }
}
