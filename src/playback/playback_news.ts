import type { PlayFeedback } from '#src/engine/play_feedback.ts'
import { pbmlog } from '#src/engine/transport_loggers.ts'
import type { PlaybackStartupProfiler } from '#src/transport/analytics/playback_startup_profiler.ts'
import { isSamePlayable, type Playable, type PlayableLoadState } from '#src/transport/playable.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { PlaybackCallbacks, SignalPath } from '#src/transport/playback_services.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'
import { TransportEvent } from '#src/transport/transport_event.ts'
import type { EngineSlots } from './engine_slots.ts'
import { LatestEngineFailure } from './latest_engine_failure.ts'
import { isLoadProblem } from './review_problems.ts'

interface LoadFailureDetails {
  /** Of the engine's request that has failed, if it was one. */
  readonly requestId?: number
  /** It spoils the user's evening. */
  readonly problem?: boolean
}

/**
 * Tells the play queue what has become of its wishes. It is told at once, and may answer with new commands, which run
 * passes of their own: whoever has told it anything looks at the slots anew.
 */
export class PlaybackNews {
  readonly callbacks: PlaybackCallbacks
  readonly startupProfiler: PlaybackStartupProfiler
  readonly startupFailureEvent = new TransportEvent<{ type: string }>('playback_startup_failure')
  readonly failureEvent = new TransportEvent<{ type: string; problem: boolean }>('playback_failure')
  readonly latestEngineFailure = new LatestEngineFailure()
  readonly #core: Pick<PlaybackCore, 'reviewReadiness'>
  readonly #slots: EngineSlots
  #isClipping = false
  /** What the queue was told last. */
  #told: {
    paused: boolean
    playable: Playable | undefined
    loadState: PlayableLoadState
    signalPath: SignalPath | undefined
  } = { paused: true, playable: undefined, loadState: 'none', signalPath: undefined }
  /** None when the position is to be told in any case. */
  #toldPosition: number | undefined = 0

  constructor(
    core: Pick<PlaybackCore, 'reviewReadiness'>,
    slots: EngineSlots,
    callbacks: PlaybackCallbacks,
    startupProfiler: PlaybackStartupProfiler,
  ) {
    this.#core = core
    this.#slots = slots
    this.callbacks = callbacks
    this.startupProfiler = startupProfiler
  }

  destroy(): void {
    this.startupFailureEvent.destroy()
    this.failureEvent.destroy()
  }

  tellStatus(): void {
    const { playing, queued, desiredPause: paused } = this.#slots
    const { target: playable, actualLoadState: loadState, stableSignalPath: signalPath } = playing
    const last = this.#told
    const isSame =
      playable && last.playable ? isSamePlayable(playable, last.playable) : playable === last.playable
    if (isSame && loadState === last.loadState && signalPath === last.signalPath && paused === last.paused)
      return
    this.#told = { paused, playable, loadState, signalPath }
    this.callbacks.onStatusChange(paused, loadState, queued.actualLoadState)
  }

  tellPosition(): void {
    const { isStable, isTrack, currentLoadState, targetSeekP } = this.#slots.playing
    if (!isStable || !isTrack || currentLoadState !== 'ready') return
    if (targetSeekP < 0 || targetSeekP === this.#toldPosition) return
    this.#toldPosition = targetSeekP
    this.callbacks.onSeekChange()
  }

  /** The queue is told where the track is even if it is where it was. */
  tellPositionAgain(): void {
    this.#toldPosition = undefined
  }

  get isClipping(): boolean {
    return this.#isClipping
  }

  tellClipping(isClipping: boolean): void {
    if (isClipping) pbmlog.fine('clipping')
    this.#isClipping = isClipping
    this.callbacks.onClipping(isClipping)
  }

  loadFailed(
    error: TransportError,
    { requestId, problem = isLoadProblem(error) }: LoadFailureDetails = {},
  ): void {
    if (problem) this.#core.reviewReadiness?.recordProblem()
    const engineFailure = this.latestEngineFailure.takeFor(requestId)
    const track = this.#slots.playing.target?.track
    if (track) {
      const { playbackTrackId } = track.track.state
      track.failure = { errorCode: error, playbackTrackId, engineFailure }
    }
    this.callbacks.onLoadFailed(error)
  }

  completeStartup(success: boolean, type: PlayFeedback['type']): void {
    this.startupProfiler.reportResult(success)
    if (!success) this.startupFailureEvent.trigger({ type })
  }
}
