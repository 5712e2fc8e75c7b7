import { StateHolder } from '#common/state_holder.ts'

/** Tells the connectivity whether music plays: the one thing that it learns from playback. */
export class PlaybackRelay extends StateHolder<boolean> {
  constructor() {
    super(false)
  }

  report(isPlaying: boolean): void {
    if (!this.isClosed) this.emit(isPlaying)
  }
}
