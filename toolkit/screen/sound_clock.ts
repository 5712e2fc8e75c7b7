/** In milliseconds: so long a clock may stand that has run, and one that starts. Some loudspeakers take five seconds. */
const longestStand = 1000
const longestStart = 6000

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
  /** When it counts as lost, unless it moves. */
  #lostAt = 0
  /** It has lost the loudspeaker, or found none, and looks for one only when it starts anew. */
  #hasFailed = false

  constructor(context: AudioContext) {
    this.#context = context
    context.addEventListener('error', () => {
      this.#hasFailed = true
    })
  }

  /** As far as the browser allows it, which has to be asked again when the page is touched. */
  run(isWanted: boolean): void {
    const { state } = this.#context
    // It may have waited for a touch, and starts only now; for a loudspeaker it waits however often it is touched.
    const begins = !this.#isWanted || (state !== 'running' && !this.#hasFailed)
    if (isWanted && begins) this.#lostAt = performance.now() + longestStart
    this.#isWanted = isWanted
    if (state === 'closed' || (isWanted && state === 'running')) return
    if (this.#told === undefined || (isWanted && this.#told)) this.#tell(isWanted)
  }

  /** To be called again and again: starts it anew where it stands though it should run. */
  watch(): void {
    const { state, currentTime } = this.#context
    const now = performance.now()
    // It may move once and stand again before the loudspeaker has started.
    if (currentTime !== this.#seenTime) this.#lostAt = Math.max(this.#lostAt, now + longestStand)
    this.#seenTime = currentTime
    if (!this.#isWanted || now < this.#lostAt) return
    this.#lostAt = now + longestStart
    if (state === 'running' || this.#hasFailed) this.#tell(false)
    // Nobody but the page's user can help where it was told to run already.
    else if (!this.#told) this.#tell(true)
  }

  #tell(isWanted: boolean): void {
    this.#told = isWanted
    if (!isWanted) this.#hasFailed = false
    const onAnswer = () => {
      this.#told = undefined
      if (this.#isWanted !== isWanted) this.run(this.#isWanted)
    }
    const answer = isWanted ? this.#context.resume() : this.#context.suspend()
    answer.then(onAnswer, onAnswer)
  }
}
