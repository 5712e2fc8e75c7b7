import { clock, type Timer } from './clock.ts'

const longestPause = 10 * 60_000

/** Tries again what has failed: soon at first, and then less and less often until it succeeds. */
export class LaterTry {
  readonly #tryAgain: () => void
  readonly #firstPause: number
  #timer: Timer | undefined
  #pause: number

  /** `firstPause`: in milliseconds. */
  constructor(tryAgain: () => void, { firstPause = 5000 } = {}) {
    this.#tryAgain = tryAgain
    this.#firstPause = firstPause
    this.#pause = firstPause
  }

  /** Nothing more happens when the next try is due already. */
  failed(): void {
    if (this.#timer?.isActive) return
    this.#timer = clock.after(this.#pause, this.#tryAgain)
    this.#pause = Math.min(this.#pause * 2, longestPause)
  }

  succeeded(): void {
    this.#pause = this.#firstPause
  }

  cancel(): void {
    this.#timer?.cancel()
  }
}
