import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'

/** In milliseconds. */
const pause = 150

/** Does something soon after it was asked for: once for a burst, and never twice at a time. */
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
    else if (!this.#timer?.isActive)
      this.#timer = clock.after(pause, () => unawaited(this.#run(), 'an update of the car'))
  }

  /** What runs goes on to its end. */
  cancel(): void {
    this.#timer?.cancel()
    this.#isAskedAgain = false
  }

  async #run(): Promise<void> {
    this.#isRunning = true
    this.#isAskedAgain = false
    try {
      await this.#action()
    } finally {
      this.#isRunning = false
      if (this.#isAskedAgain) this.schedule()
    }
  }
}
