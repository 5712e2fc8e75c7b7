/** In milliseconds: so long a clock may stand that should run, and after a new start, since some loudspeakers are slow. */
const longestStand = 1000
const longestStart = 5000

/**
 * Lets the clock of an audio context run or stand. Browsers take their time for both. One that is told the opposite
 * meanwhile may not hear it, or may say from then on that the clock runs, while it stands and nothing is heard.
 */
export class SoundClock {
  readonly #context: AudioContext
  #isWanted = false
  /** To run or to stand, until the browser has answered; to run it may want the page to be touched first. */
  #told: boolean | undefined
  #seenTime = 0
  #movedAt = 0
  #patience = longestStand

  constructor(context: AudioContext) {
    this.#context = context
  }

  /** As far as the browser allows it, which has to be asked again when the page is touched. */
  run(isWanted: boolean): void {
    if (isWanted && !this.#isWanted) this.#movedAt = performance.now()
    this.#isWanted = isWanted
    const { state } = this.#context
    if (state === 'closed' || (isWanted && state === 'running')) return
    if (this.#told === undefined || (isWanted && this.#told)) this.#tell(isWanted)
  }

  /** To be called again and again: starts it anew where it stands though it should run. */
  watch(): void {
    const { state, currentTime } = this.#context
    const now = performance.now()
    const hasMoved = currentTime !== this.#seenTime
    if (hasMoved) this.#patience = longestStand
    if (hasMoved || !this.#isWanted) this.#movedAt = now
    this.#seenTime = currentTime
    if (now - this.#movedAt < this.#patience) return
    this.#movedAt = now
    if (state === 'running') {
      this.#patience = longestStart
      this.#tell(false)
    } else if (!this.#told) {
      // Nobody but the page's user can help where it was told to run already.
      this.#tell(true)
    }
  }

  #tell(isWanted: boolean): void {
    this.#told = isWanted
    const onAnswer = () => {
      this.#told = undefined
      if (this.#isWanted !== isWanted) this.run(this.#isWanted)
    }
    const answer = isWanted ? this.#context.resume() : this.#context.suspend()
    answer.then(onAnswer, onAnswer)
  }
}
