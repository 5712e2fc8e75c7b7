import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { pbmlog } from '#src/engine/transport_loggers.ts'
import { SeekTiming } from './seek_timing.ts'
import { SlotData, type TrackRemovedListener } from './slot_data.ts'

/** The engine's two slots and its pause: what is wanted of them, and what the engine has made of it. */
export class EngineSlots {
  readonly engine: PlaybackEngine
  readonly playing: SlotData
  /** What follows without a gap. */
  readonly queued: SlotData
  readonly seekTiming = new SeekTiming()
  /** As the engine says. */
  isPaused = true
  /** The output has gone, which the next pass deals with. */
  lostEndpoint: { readonly resuming: boolean; readonly info: unknown } | undefined
  #desiredPause = true
  #lastRequestId = 0

  constructor(engine: PlaybackEngine, onTrackRemoved: TrackRemovedListener) {
    this.engine = engine
    this.playing = new SlotData('p', onTrackRemoved)
    this.queued = new SlotData('q', onTrackRemoved)
  }

  newRequestId(): number {
    return ++this.#lastRequestId
  }

  get desiredPause(): boolean {
    return this.#desiredPause
  }

  /** True when that is something new. */
  changePause(pause: boolean): boolean {
    pbmlog.fine(`setPause(${pause}) desired:${this.#desiredPause} current:${this.isPaused}`)
    if (pause === this.#desiredPause) return false
    this.#desiredPause = pause
    if (!pause) this.resetTargetTimestamps()
    else {
      this.seekTiming.drop()
      // A stream doesn't wait for its listener.
      if (this.playing.isRadio) {
        this.playing.restartTarget()
        this.engine.stop()
      }
    }
    return true
  }

  resetTargetTimestamps(): void {
    this.playing.resetTargetTimestamp()
    this.queued.resetTargetTimestamp()
  }

  /** What is queued goes with what plays. */
  clearCurrentOf(slot: SlotData): void {
    if (!slot.current) return
    slot.clearCurrent()
    if (slot === this.queued) return this.engine.clearQueuedMedia()
    this.queued.clearCurrent()
    this.engine.clearBothSlots()
  }

  /** The engine has gone on to what was queued. */
  moveOn(): void {
    const { playing, queued } = this
    const { isStable } = playing
    playing.copyCurrentFrom(queued, isStable)
    // What plays now hasn't left.
    if (queued.isStable) queued.clearTarget({ notify: !isStable })
    queued.clearCurrent({ notify: false })
  }

  toString(): string {
    const { resuming = false } = this.lostEndpoint ?? {}
    return [
      `pause:(desired:${this.#desiredPause} current:${this.isPaused}) lep:${!!this.lostEndpoint} r:${resuming}`,
      `p:${this.playing}`,
      `q:${this.queued}`,
    ].join('\n')
  }
}
