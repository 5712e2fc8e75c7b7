import { clock } from '#common/clock.ts'

/** So long a changed output may take to settle, in milliseconds. */
const changeTime = 2000

type State = 'audioDeviceChangeInProgress' | 'interruptionInProgress' | 'available'

/** Whether the output can be had: it may be changing, or somebody else may be using it. */
export class OutputState {
  #value: State = 'audioDeviceChangeInProgress'
  #since = clock.elapsed()
  #isInterrupted = false
  #interruptedSince = clock.elapsed()

  get value(): State {
    return this.#value
  }

  /** In milliseconds, like the next. */
  get age(): number {
    return clock.elapsed() - this.#since
  }

  get interruptedFor(): number {
    return clock.elapsed() - this.#interruptedSince
  }

  get isChanging(): boolean {
    return this.#value === 'audioDeviceChangeInProgress'
  }

  /** Nobody waits for a change of the output first. */
  get isWithSomebodyElse(): boolean {
    return this.#value === 'interruptionInProgress'
  }

  get isAvailable(): boolean {
    return this.#value === 'available'
  }

  /** An interruption has begun and not ended, also while the output changes. */
  get isInterrupted(): boolean {
    return this.#isInterrupted
  }

  beginChange(): void {
    this.#set('audioDeviceChangeInProgress')
  }

  beginInterruption(): void {
    if (!this.isChanging) this.#set('interruptionInProgress')
    this.#setInterrupted(true)
  }

  endInterruption(): void {
    this.regain()
    this.forgetInterruption()
  }

  /** We have the output although the interruption hasn't ended. */
  regain(): void {
    if (this.isWithSomebodyElse) this.#set('available')
  }

  forgetInterruption(): void {
    this.#setInterrupted(false)
  }

  /** A change has had its time. */
  settle(): void {
    if (this.isChanging && this.age > changeTime)
      this.#set(this.#isInterrupted ? 'interruptionInProgress' : 'available')
    if (this.isAvailable) this.forgetInterruption()
  }

  #set(value: State): void {
    if (value === this.#value) return
    this.#value = value
    this.#since = clock.elapsed()
  }

  #setInterrupted(isInterrupted: boolean): void {
    this.#isInterrupted = isInterrupted
    this.#interruptedSince = clock.elapsed()
  }
}
