import { clock } from '#common/clock.ts'
import { intmgrlog } from '#src/engine/transport_loggers.ts'

/** Something that holds until a certain moment. */
export class Deadline {
  /** By which the log tells of it, if at all. */
  readonly #name: string | undefined
  #at = Number.NEGATIVE_INFINITY

  constructor(name?: string) {
    this.#name = name
  }

  get isAhead(): boolean {
    return this.remaining > 0
  }

  /** In milliseconds. */
  get remaining(): number {
    return Math.max(0, this.#at - clock.elapsed())
  }

  set(milliseconds: number): void {
    this.#at = clock.elapsed() + milliseconds
    if (this.#name === undefined) return
    intmgrlog.fine(`set ${this.#name} to ${new Date(clock.now() + milliseconds).toISOString()}`)
  }

  clear(): void {
    this.#at = Number.NEGATIVE_INFINITY
    if (this.#name !== undefined) intmgrlog.fine(`cleared ${this.#name}`)
  }
}
