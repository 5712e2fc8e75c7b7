import { clock } from '#common/clock.ts'

/** Something that holds until a certain moment. */
export class Deadline {
  #at = Number.NEGATIVE_INFINITY

  get isAhead(): boolean {
    return this.remaining > 0
  }

  /** In milliseconds. */
  get remaining(): number {
    return Math.max(0, this.#at - clock.elapsed())
  }

  set(milliseconds: number): void {
    this.#at = clock.elapsed() + milliseconds
  }

  clear(): void {
    this.#at = Number.NEGATIVE_INFINITY
  }
}
