import { type PlaybackState, SiriPlaybackHold } from '#src/transport/siri_playback_hold.ts'

/** Whether there should be music, as far as the user's wishes and what happened since go. */
export class DesiredPlayback {
  #state: PlaybackState = 'paused'
  /** How many pauses were meant to last. */
  keptPauses = 0
  #isCounted = true
  /** The next start repeats one that has failed. */
  retryOnNextStart = false
  readonly #hold = new SiriPlaybackHold()

  get state(): PlaybackState {
    return this.#state
  }

  set state(state: PlaybackState) {
    if (state === 'active') this.#isCounted = false
    else this.retryOnNextStart = false
    this.#state = state
    this.countKeptPause()
    this.#hold.overridden = true
  }

  /** Also when it only waits for the speech assistant. */
  get afterHold(): PlaybackState {
    return this.#hold.after(this.#state)
  }

  get isActive(): boolean {
    return this.#state === 'active'
  }

  /** The present pause, if it is one, is to last after all. */
  countKeptPause(): void {
    if (this.isActive || this.#isCounted) return
    this.keptPauses++
    this.#isCounted = true
  }

  /** Until we go on by ourselves. */
  pauseForOwnResume(): void {
    const wasCounted = !this.isActive && this.#isCounted
    this.#isCounted = true
    this.state = 'paused'
    this.#isCounted = wasCounted
  }

  /** For good, unless it is a pause already after which we go on by ourselves. */
  pauseKeepingOwnResume(): void {
    if (this.isActive) this.state = 'paused'
    else this.pauseForOwnResume()
  }

  /** Remembers what is wanted until `release`, whatever `pause` does to it. */
  holdWhile(pause: () => void): void {
    const state = this.#state
    pause()
    this.#hold.begin(state)
  }

  /** What was wanted is wanted again, unless something else has been said meanwhile. */
  release(): void {
    this.#state = this.#hold.restore(this.#state)
    if (this.isActive) this.#isCounted = false
  }
}
