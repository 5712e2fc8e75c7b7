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

  /** What is wanted from now on, given what is wanted at present. */
  restore(current: PlaybackState): PlaybackState {
    const held = this.desiredPlaybackState
    this.desiredPlaybackState = undefined
    return held === 'active' && !this.overridden ? held : current
  }
}
