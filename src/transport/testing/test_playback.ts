/*
 * Imitates playback with a timer instead of sound. The position is a stored base plus the clock
 * time since playing began, so each change first stops the run at a position and then asks for a
 * pass, which starts the current item again in a microtask if no pause is wanted. While it runs,
 * the timer reports the position and, at the end of a track, moves the queued one up. The owner
 * hears of all this through the callbacks.
 */
import { clock, type Timer } from '#common/clock.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { Playable, PlayableLoadState } from '../playable.ts'
import type { PlaybackCallbacks, PlaybackControl, SetTrackOptions } from '../playback_services.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import { TransportError } from '../transport_errors.ts'
import { TransportEvent } from '../transport_event.ts'

/** Tells of its position this often. */
const tellsEvery = 15_000

/** A playback manager without an engine: each track plays for as long as it is, and the queued one follows at once. */
export class TestPlayback implements PlaybackControl {
  current: Playable | undefined
  queued: Playable | undefined
  /**
   * Nothing plays until setTrack gets `startPlayback` or setPause gets false.
   */
  desiredPause = true
  clipping = false
  currentSignalPath: undefined
  currentLoadState: PlayableLoadState = 'none'
  readonly isWaiting = false
  /** The titles of all that was heard, in order. */
  readonly heard: string[] = []
  readonly engine: PlaybackEngine
  /**
   * Declared for the interface only; `declare` creates no field at run time.
   */
  declare readonly startupProfiler: PlaybackControl['startupProfiler']
  readonly trackIdPrefix = ''
  readonly playbackStartupFailureEvent = new TransportEvent<{ type: string }>('playback_startup_failure')
  readonly playbackFailureEvent = new TransportEvent<{ type: string; problem: boolean }>('playback_failure')
  readonly callbacks: PlaybackCallbacks
  #position = 0
  /**
   * The clock's reading when the run began, undefined while it stands still.
   */
  #runsSince: number | undefined
  #timer: Timer | undefined
  #isPassDue = false

  constructor(engine: PlaybackEngine, callbacks: PlaybackCallbacks) {
    this.engine = engine
    this.callbacks = callbacks
  }

  get ready(): TransportTrack | undefined {
    return this.queued?.track
  }

  get currentDuration(): number {
    const { current } = this
    // A length of 200 seconds gives 200,000. A station or an unknown length gives -1, which #wait
    // never takes for an end.
    return current ? (current.track?.track.lengthSeconds ?? -0.001) * 1000 : 0
  }

  get currentSeekPosition(): number {
    // Stopped at 40,000 and running since 5,000, at clock time 12,000 it gives 47,000.
    return this.#position + (this.#runsSince === undefined ? 0 : clock.elapsed() - this.#runsSince)
  }

  get currentPlayTime(): number {
    return this.currentSeekPosition
  }

  setTrack(track: TransportTrack, { seekP = 0, nextTrack, startPlayback = false }: SetTrackOptions): void {
    // Compared before `current` is replaced. For another track the callback's answer decides
    // whether a pass follows; the same track skips the callback.
    const isOther = track !== this.current?.track
    this.current = { track }
    this.queued = nextTrack && { track: nextTrack }
    this.currentLoadState = 'none'
    this.#stopAt(seekP)
    if (startPlayback) this.desiredPause = false
    if (!isOther || this.callbacks.onTrackChange(true)) this.#pass()
  }

  setQueued(track: TransportTrack | undefined): void {
    if (track === this.queued?.track) return
    this.queued = track && { track }
    // Deferred, so that the caller finishes before the callback reacts.
    queueMicrotask(() => this.callbacks.onTrackChange(false))
  }

  setPause(pause: boolean): void {
    if (pause === this.desiredPause) return
    this.desiredPause = pause
    this.#stopAt(this.currentSeekPosition)
    this.#pass()
  }

  clearTracks({ forceStop = false } = {}): void {
    this.current = undefined
    this.queued = undefined
    this.currentLoadState = 'none'
    this.#stopAt(0)
    // Without `forceStop` the wish to play remains, and the next track set starts by itself.
    if (forceStop) this.desiredPause = true
    this.#pass()
  }

  seek(positionMs: number): void {
    this.#stopAt(positionMs)
    this.#pass()
  }

  setRadioStream(stationInfo: StationInfo, radioStream: RadioStream): void {
    this.current = { stationInfo, radioStream }
    this.queued = undefined
    this.#pass()
  }

  prepareForVOSKReconfiguration(): void {
    this.desiredPause = true
    this.#stopAt(this.currentSeekPosition)
  }

  invalidateCache(): void {}

  showState(): string {
    return 'test playback'
  }

  destroy(): void {
    this.#stopAt(0)
  }

  /**
   * Callers work out the position first, because afterwards the running time is gone.
   */
  #stopAt(position: number): void {
    this.#timer?.cancel()
    this.#position = position
    this.#runsSince = undefined
  }

  /** Goes on with what is wanted, once whoever wants it has ended. */
  #pass(): void {
    if (this.#isPassDue) return
    this.#isPassDue = true
    queueMicrotask(() => {
      this.#isPassDue = false
      const { current } = this
      // An unavailable track is reported instead of run. The check of #runsSince below keeps a
      // running item from getting a second timer.
      if (current?.track && !current.track.isAvailableForPlayback && !this.desiredPause)
        this.callbacks.onLoadFailed(TransportError.notAvailableForStreaming)
      else if (current && !this.desiredPause && this.#runsSince === undefined) this.#run(current)
      this.#report()
    })
  }

  #run({ track }: Playable): void {
    // Only a start from 0 is noted, so resuming at 40,000 doesn't list the title twice.
    if (track && this.#position === 0) this.heard.push(track.track.state.title)
    this.currentLoadState = 'ready'
    this.#runsSince = clock.elapsed()
    this.#wait()
  }

  #wait(): void {
    const left = this.currentDuration - this.currentSeekPosition
    // A track of 200,000 ms reports 13 times, up to 195,000; then 5,000 are left and the last
    // timer ends it.
    const end = left > 0 && left <= tellsEvery
    this.#timer = clock.after(end ? left : tellsEvery, () => {
      this.callbacks.onSeekChange()
      if (end) this.#goOn()
      else this.#wait()
    })
  }

  #goOn(): void {
    this.current = this.queued
    this.queued = undefined
    this.currentLoadState = 'none'
    this.#stopAt(0)
    // Run directly, not through a pass, so the queued track follows without a gap.
    if (this.current) this.#run(this.current)
    this.#report()
  }

  #report(): void {
    this.callbacks.onStatusChange(this.desiredPause, this.currentLoadState, 'none')
  }
}
