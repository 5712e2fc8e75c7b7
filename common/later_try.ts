import { clock, type Timer } from './clock.ts'

const firstPause = 5000
const longestPause = 10 * 60_000

/** Tries again what has failed: soon at first, and then less and less often until it succeeds. */
export class LaterTry {
  readonly #tryAgain: () => void
  #timer: Timer | undefined
  #pause = firstPause

  constructor(tryAgain: () => void) {
    this.#tryAgain = tryAgain
  }

  /** Nothing more happens when the next try is due already. */
  failed(): void {
    if (this.#timer?.isActive) return
    this.#timer = clock.after(this.#pause, this.#tryAgain)
    this.#pause = Math.min(this.#pause * 2, longestPause)
  }

  succeeded(): void {
    this.#pause = firstPause
  }

  cancel(): void {
    this.#timer?.cancel()
  }
}
