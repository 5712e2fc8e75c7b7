/** What the user wants. */
export type PlaybackState = 'active' | 'paused'

/** Keeps what the user wanted while the speech assistant is asked something. */
export class SiriPlaybackHold {
  desiredPlaybackState: PlaybackState | undefined
  /** Something has set the wanted state since the hold began. */
  overridden = false

  begin(state: PlaybackState): void {
    this.desiredPlaybackState = state
    this.overridden = false
  }

  /** What will be wanted after it, given what is wanted at present. */
  after(current: PlaybackState): PlaybackState {
    return this.desiredPlaybackState === 'active' && !this.overridden ? 'active' : current
  }

  /** Ends it, and gives what is wanted from now on. */
  restore(current: PlaybackState): PlaybackState {
    const wanted = this.after(current)
    this.desiredPlaybackState = undefined
    return wanted
  }
}
