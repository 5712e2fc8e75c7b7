import { clock } from '#common/clock.ts'

/** Lets one line in a while through about each thing, however often it happens. */
export class LogLimit {
  readonly #window: number
  readonly #lastLines = new Map<string, number>()

  constructor(window: number) {
    this.#window = window
  }

  allows(subject = ''): boolean {
    const now = clock.elapsed()
    const last = this.#lastLines.get(subject)
    if (last !== undefined && now < last + this.#window) return false
    this.#lastLines.set(subject, now)
    return true
  }
}
