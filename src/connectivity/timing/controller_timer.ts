import { clock, type Timer } from '#common/clock.ts'

/** Wakes a controller at the moments that it asks for, and never before them. */
export class ControllerTimer {
  readonly #wakeUp: () => void
  readonly #timers = new Map<number, Timer>()
  #closed = false

  constructor(wakeUp: () => void) {
    this.#wakeUp = wakeUp
  }

  /** `instant` is on the clock that only grows; asked for twice, it wakes once. */
  wakeAt(instant: number): void {
    if (!this.#closed && !this.#timers.has(instant)) this.#arm(instant)
  }

  close(): void {
    this.#closed = true
    for (const timer of this.#timers.values()) timer.cancel()
    this.#timers.clear()
  }

  #arm(instant: number): void {
    const wait = Math.ceil(instant - clock.elapsed())
    const onTime = () => {
      // The runtime's timers may come a fraction of a millisecond early.
      if (clock.elapsed() < instant) return this.#arm(instant)
      this.#timers.delete(instant)
      this.#wakeUp()
    }
    this.#timers.set(instant, clock.after(wait, onTime))
  }
}
