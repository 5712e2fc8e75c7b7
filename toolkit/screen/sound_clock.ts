/** So many turns in a row a clock may stand that says it runs. */
const turnsStanding = 10

/**
 * Lets the clock of an audio context run or stand. A browser that is told to stop one while it still starts it may say
 * from then on that it runs, while it stands and nothing is heard.
 */
export class SoundClock {
  readonly #context: AudioContext
  #isWanted = false
  #isStarting = false
  #seenTime = 0
  #stoodFor = 0

  constructor(context: AudioContext) {
    this.#context = context
  }

  /** As far as the browser allows it: it may want the page to be touched first, and to be asked again then. */
  run(isWanted: boolean): void {
    this.#isWanted = isWanted
    const { state } = this.#context
    if (state === 'closed') return
    if (!isWanted) {
      if (!this.#isStarting) void this.#context.suspend()
    } else if (state !== 'running') {
      this.#isStarting = true
      this.#context.resume().then(
        () => {
          this.#isStarting = false
          this.run(this.#isWanted)
        },
        () => {
          this.#isStarting = false
        },
      )
    }
  }

  /** To be called again and again: starts it anew where it stands though it says that it runs. */
  watch(): void {
    const { state, currentTime } = this.#context
    this.#stoodFor = state === 'running' && currentTime === this.#seenTime ? this.#stoodFor + 1 : 0
    this.#seenTime = currentTime
    if (this.#stoodFor < turnsStanding) return
    this.#stoodFor = 0
    void this.#context.suspend().then(() => this.run(this.#isWanted))
  }
}
