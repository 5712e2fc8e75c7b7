import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import type { PauseStatus, PlaybackFailure } from '#src/engine/engine_types.ts'
import type { PlayFeedback } from '#src/engine/play_feedback.ts'
import type { PlayParameters } from '#src/engine/play_parameters.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { pbmlog } from '#src/engine/transport_loggers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import { isSamePlayable, type Playable, type PlayableLoadState } from '#src/transport/playable.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type {
  PlaybackCallbacks,
  PlaybackControl,
  PlaybackStartTrigger,
  SetTrackOptions,
  SignalPath,
} from '#src/transport/playback_services.ts'
import { PlaybackStartupProfiler } from '#src/transport/startup/playback_startup_profiler.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { TransportEvent } from '#src/transport/transport_event.ts'
import type { TransportTrack } from '#src/transport/transport_track.ts'
import { EngineEndpoint } from './engine_endpoint.ts'
import { EngineFeedbackHandler } from './engine_feedback_handler.ts'
import { LatestEngineFailure } from './latest_engine_failure.ts'
import { isLoadProblem } from './playback_problems.ts'
import { PlaybackDataRetrieverCache } from './retrieval/playback_data_retriever_cache.ts'
import { noRequest, SlotData, type TrackRemovedListener } from './slot_data.ts'
import { SlotLoader } from './slot_loader.ts'

const passInterval = 1000
const loadTimeLimit = 30_000

interface LoadFailureDetails {
  /** Of the engine's request that has failed, if it was one. */
  readonly requestId?: number
  /** It spoils the user's evening. */
  readonly problem?: boolean
}

/**
 * Plays what the play queue wants. Each of the engine's two slots has a target, which the queue sets, and a current,
 * which the engine has taken; after whatever happens a pass (`manage`) takes the next step that brings them together.
 *
 * What the queue is told it is told at once, and it may answer with new commands, which run passes of their own. So
 * whoever has told it anything looks at the slots anew.
 */
export class PlaybackManager implements PlaybackControl {
  readonly core: PlaybackCore
  readonly engine: PlaybackEngine
  readonly callbacks: PlaybackCallbacks
  readonly cache: PlaybackDataRetrieverCache
  readonly startupProfiler: PlaybackStartupProfiler
  readonly playbackStartupFailureEvent = new TransportEvent<{ type: string }>('playback_startup_failure')
  readonly playbackFailureEvent = new TransportEvent<{ type: string; problem: boolean }>('playback_failure')
  readonly #trackRemovedListeners = new Set<TrackRemovedListener>()
  readonly #notifyTrackRemovedFromSlot: TrackRemovedListener = (...removal) => {
    for (const listener of this.#trackRemovedListeners) {
      try {
        listener(...removal)
      } catch (error) {
        pbmlog.severe(`notifyTrackRemovedFromSlot: uncaught exception in callback:\n${error}`)
      }
    }
  }
  readonly pSlot = new SlotData('p', this.#notifyTrackRemovedFromSlot)
  readonly qSlot = new SlotData('q', this.#notifyTrackRemovedFromSlot)
  readonly #endpoint: EngineEndpoint
  readonly #loader = new SlotLoader(this)
  readonly #feedback = new EngineFeedbackHandler(this)
  readonly #latestEngineFailure = new LatestEngineFailure()
  #desiredPause = true
  /** As the engine says. */
  currentPause = true
  clipping = false
  #nextRequestId = 1
  /** Of the request for whose seek a test takes the time. */
  #seekTimingRequestId = noRequest
  #lostEndpoint: { readonly resuming: boolean; readonly info: unknown } | undefined
  #cacheInvalidationId: string | undefined
  #destroyed = false
  /** What the queue was told last. */
  #reported: {
    paused: boolean
    playable: Playable | undefined
    loadState: PlayableLoadState
    signalPath: SignalPath | undefined
  } = { paused: true, playable: undefined, loadState: 'none', signalPath: undefined }
  /** None when the position is to be told in any case. */
  #reportedPosition: number | undefined = 0

  constructor(core: PlaybackCore, engine: PlaybackEngine, callbacks: PlaybackCallbacks) {
    this.core = core
    this.engine = engine
    this.callbacks = callbacks
    this.cache = new PlaybackDataRetrieverCache(core)
    this.startupProfiler = new PlaybackStartupProfiler(core)
    this.#endpoint = new EngineEndpoint(core.connectivity, engine)
    engine.whenInitialised(() => {
      if (this.#destroyed) return
      engine.subscribePlaybackFailure(this.#onEngineFailure)
      const { disposer } = core
      if (!disposer.disposed) disposer.timer(clock.every(passInterval, this.#watch))
      this.#endpoint.engineReady()
    })
  }

  destroy(): void {
    this.#destroyed = true
    this.playbackStartupFailureEvent.destroy()
    this.playbackFailureEvent.destroy()
    this.engine.unsubscribePlaybackFailure(this.#onEngineFailure)
    this.#endpoint.close()
  }

  get isDestroyed(): boolean {
    return this.#destroyed
  }

  readonly #onEngineFailure = (failure: PlaybackFailure): void => this.#latestEngineFailure.keep(failure)

  readonly #watch = (): void => {
    this.manage()
    this.engine.checkFacadeThreadMismatches(Loggers.playback)
  }

  // — What plays —

  get current(): Playable | undefined {
    return this.pSlot.target
  }

  get queued(): Playable | undefined {
    return this.qSlot.target
  }

  get desiredPause(): boolean {
    return this.#desiredPause
  }

  get currentDuration(): number {
    const { target, isStable, currentDuration, targetDuration } = this.pSlot
    if (!target) return 0
    return isStable && currentDuration >= 0 ? currentDuration : targetDuration
  }

  get currentSeekPosition(): number {
    return this.pSlot.isTrack ? this.pSlot.targetSeekP : 0
  }

  get currentPlayTime(): number {
    return this.pSlot.target ? this.pSlot.targetSeekP - this.pSlot.currentStartPosition : 0
  }

  get currentLoadState(): PlayableLoadState {
    return this.pSlot.actualLoadState
  }

  get currentSignalPath(): SignalPath | undefined {
    return this.pSlot.isStable ? this.pSlot.signalPath : undefined
  }

  get latestPlayParams(): PlayParameters | undefined {
    return this.pSlot.lastPlayParams
  }

  get trackIdPrefix(): string {
    return this.#cacheInvalidationId === undefined ? '' : `${this.#cacheInvalidationId}-`
  }

  subscribeOnTrackRemovedFromSlot(listener: TrackRemovedListener): void {
    this.#trackRemovedListeners.add(listener)
  }

  // — What the queue wants —

  setTrack(
    track: TransportTrack,
    { seekP, duration, nextTrack, startPlayback = false }: SetTrackOptions,
  ): void {
    if (!this.#desiredPause || startPlayback) {
      this.#startPlaybackStartupProcess(track)
      this.engine.aboutToPlay({ clear: true })
    }
    pbmlog.fine(`setTrack ${track} seekP:${seekP} duration:${duration} nextTrack:${nextTrack}`)
    this.#feedback.forgetRetries()
    const isOther = track !== this.pSlot.target?.track
    if (isOther) this.#seekTimingRequestId = noRequest
    this.pSlot.setTargetTrack(track, { seekP, duration })
    if (nextTrack) this.qSlot.setTargetTrack(nextTrack)
    else this.qSlot.clearTarget()
    const goesOn = !isOther || this.callbacks.onTrackChange(true)
    if (this.#desiredPause && startPlayback) {
      this.changePause(false)
      this.manage()
    } else if (goesOn) this.manage()
  }

  setQueued(track: TransportTrack | undefined): void {
    const { target } = this.qSlot
    if (track === target?.track && !target?.stationInfo) return
    pbmlog.fine(`setQueued ${track}`)
    if (track) this.qSlot.setTargetTrack(track)
    else this.qSlot.clearTarget()
    this.#soon(() => {
      if (track !== target?.track) this.callbacks.onTrackChange(false)
      this.manage()
    })
  }

  setRadioStream(stationInfo: StationInfo, radioStream: RadioStream): void {
    const { stationId, name } = stationInfo.station
    pbmlog.fine(`setRadioStream ${stationId} ${name}`)
    this.pSlot.setTargetRadioStation(stationInfo, radioStream)
    this.qSlot.clearTarget()
    this.#soon(() => this.manage())
  }

  setPause(pause: boolean, { trigger }: { trigger?: PlaybackStartTrigger } = {}): void {
    if (!pause && !this.pSlot.isEmpty) {
      const track = this.pSlot.target?.track
      if (track) this.#startPlaybackStartupProcess(track, trigger)
      this.engine.aboutToPlay()
    }
    if (this.changePause(pause)) this.#soon(() => this.manage())
  }

  seek(positionMs: number): void {
    this.#soon(() => {
      pbmlog.fine(`seek(${positionMs})`)
      this.pSlot.seekState = 'SeekReceived'
      this.pSlot.targetSeekP = positionMs
      this.pSlot.resetTargetTimestamp()
      this.manage()
    })
  }

  clearTracks({ forceStop = false } = {}): void {
    pbmlog.fine('clearTracks')
    this.#seekTimingRequestId = noRequest
    this.pSlot.clearTarget()
    this.qSlot.clearTarget()
    if (forceStop) {
      this.changePause(true)
      this.engine.clearBothSlots()
    }
    this.#soon(() => this.manage())
  }

  prepareForVOSKReconfiguration(): void {
    this.pSlot.clearCurrent()
    this.qSlot.clearCurrent()
    this.changePause(true)
  }

  invalidateCache(): void {
    this.#cacheInvalidationId = random.uuid()
  }

  /** Commands that are given together all hold before any of them is carried out. */
  #soon(action: () => void): void {
    queueMicrotask(() => {
      if (!this.#destroyed) action()
    })
  }

  #startPlaybackStartupProcess(track: TransportTrack, trigger: PlaybackStartTrigger = 'initial'): void {
    this.startupProfiler.reportStart(track, trigger)
    this.engine.checkFacadeThreadMismatches(Loggers.playback)
    this.core.preventSync()
    // Whoever needs the address in earnest will hear of a failure.
    track.prefetchMediaURL(this.cache).catch(error => pbmlog.fine(`prefetching ${track}: ${error}`))
  }

  // — The pass —

  manage({ log = false, debugLevel = true } = {}): void {
    if (this.#destroyed) return
    if (log) this.logState('-->> manage', { debugLevel })
    this.#handleLostEndpoint()
    if (this.#handleLoadTimeout()) return
    this.#loader.managePlayingSlot()
    this.#loader.manageQueuedSlot()
    if (this.#desiredPause !== this.currentPause && this.pSlot.canPause)
      this.engine.pause(this.#desiredPause ? 'Pause' : 'Unpause', this.#onPauseResponse)
    this.#reportStatus()
    this.#reportPosition()
    if (log) this.logState('--<< manage')
  }

  #reportStatus(): void {
    const { target: playable, actualLoadState: loadState } = this.pSlot
    const { currentSignalPath: signalPath } = this
    const paused = this.#desiredPause
    const last = this.#reported
    const isSame =
      playable && last.playable ? isSamePlayable(playable, last.playable) : playable === last.playable
    if (isSame && loadState === last.loadState && signalPath === last.signalPath && paused === last.paused)
      return
    this.#reported = { paused, playable, loadState, signalPath }
    this.callbacks.onStatusChange(paused, loadState, this.qSlot.actualLoadState)
  }

  #reportPosition(): void {
    const { isStable, isTrack, currentLoadState, targetSeekP } = this.pSlot
    if (!isStable || !isTrack || currentLoadState !== 'ready') return
    if (targetSeekP < 0 || targetSeekP === this.#reportedPosition) return
    this.#reportedPosition = targetSeekP
    this.callbacks.onSeekChange()
  }

  /** The queue is told where the track is even if it is where it was. */
  reportPositionAgain(): void {
    this.#reportedPosition = undefined
  }

  // — Pausing —

  /** True when that is something new. */
  changePause(pause: boolean): boolean {
    pbmlog.fine(`setPause(${pause}) desired:${this.#desiredPause} current:${this.currentPause}`)
    if (pause === this.#desiredPause) return false
    this.#desiredPause = pause
    if (!pause) this.#resetTargetTimestamps()
    else {
      this.#seekTimingRequestId = noRequest
      // A stream doesn't wait for its listener.
      if (this.pSlot.isRadio) {
        this.pSlot.restartTarget()
        this.engine.stop()
      }
    }
    return true
  }

  readonly #onPauseResponse = (status: PauseStatus): void => {
    pbmlog.fine(`_onPauseResponse PauseStatus.${status}`)
    this.currentPause = status === 'Pause'
    bus.emit(new Event('playback_performance_testing.pause_response', this.currentPause))
    if (!this.currentPause) this.#resetTargetTimestamps()
    this.manage()
  }

  #resetTargetTimestamps(): void {
    this.pSlot.resetTargetTimestamp()
    this.qSlot.resetTargetTimestamp()
  }

  // — The time that seeks take, for tests —

  openSeekTiming(requestId: number): void {
    if (requestId === this.#seekTimingRequestId) return
    this.#seekTimingRequestId = requestId
    bus.emit(new Event('playback_performance_testing.seek_start'))
  }

  dropSeekTiming(requestId = this.#seekTimingRequestId): void {
    if (requestId === this.#seekTimingRequestId) this.#seekTimingRequestId = noRequest
  }

  /** Something is heard of this request. */
  closeSeekTiming(requestId: number): void {
    if (requestId < 0 || requestId !== this.#seekTimingRequestId || this.pSlot.seekState !== 'None') return
    this.#seekTimingRequestId = noRequest
    bus.emit(new Event('playback_performance_testing.seek_done'))
  }

  // — What goes wrong —

  noteLostEndpoint(resuming: boolean, info: unknown): void {
    this.#lostEndpoint = { resuming, info }
  }

  #handleLostEndpoint(): void {
    const lost = this.#lostEndpoint
    if (!lost) return
    this.#lostEndpoint = undefined
    if (!lost.resuming) {
      this.pSlot.clearCurrent({ reason: 'interruption' })
      this.qSlot.clearCurrent()
      this.changePause(true)
    }
    this.callbacks.onEndpointLost(lost.resuming, lost.info)
    if (lost.resuming) this.pSlot.resetTargetTimestamp()
  }

  /** True when the playing slot's target has taken too long. */
  #handleLoadTimeout(): boolean {
    const { target, isStable, currentLoadState, targetLoadState, ellapsedMs } = this.pSlot
    if (this.#desiredPause || !target || targetLoadState === 'None' || ellapsedMs < loadTimeLimit)
      return false
    if (isStable && currentLoadState !== 'loading') return false
    const error = timeoutErrorOf(this.pSlot)
    this.pSlot.currentLoadState = 'error'
    this.pSlot.restartTarget()
    this.changePause(true)
    this.engine.clearBothSlots()
    this.loadFailed(error)
    return true
  }

  loadFailed(
    error: TransportError,
    { requestId, problem = isLoadProblem(error) }: LoadFailureDetails = {},
  ): void {
    if (problem) this.core.reviewReadiness?.recordProblem()
    const engineFailure = this.#latestEngineFailure.takeFor(requestId)
    const track = this.pSlot.target?.track
    if (track) {
      const { playbackTrackId } = track.track.state
      track.failure = { errorCode: error, playbackTrackId, engineFailure }
    }
    this.callbacks.onLoadFailed(error)
  }

  completePlaybackStartup(success: boolean, type: PlayFeedback['type']): void {
    this.startupProfiler.reportResult(success)
    if (!success) this.playbackStartupFailureEvent.trigger({ type })
  }

  // — For the slots' loading —

  readonly onPlayFeedback = (feedback: PlayFeedback): void => {
    if (!this.#destroyed) this.#feedback.handle(feedback)
  }

  takeRequestId(): number {
    return this.#nextRequestId++
  }

  /** The log writes it only where somebody reads it. */
  logState(title: string, { debugLevel = true } = {}): void {
    pbmlog[debugLevel ? 'fine' : 'info'](() => `${title}\n${this.showState({ doLog: false })}`)
  }

  showState({ doLog }: { doLog: boolean }): string {
    const { resuming = false } = this.#lostEndpoint ?? {}
    const text = [
      `pause:(desired:${this.#desiredPause} current:${this.currentPause}) lep:${!!this.#lostEndpoint} r:${resuming}`,
      `p:${this.pSlot}`,
      `q:${this.qSlot}`,
    ].join('\n')
    if (doLog) pbmlog.fine(text)
    return text
  }
}

function timeoutErrorOf({ target, targetLoadState }: SlotData): TransportError {
  if (!target?.track) return TransportError.timeoutPlaybackEngineOther
  if (targetLoadState === 'TestingCachePlayback') return TransportError.timeoutPlaybackEngineTrackCache
  return target.track.payload
    ? TransportError.timeoutPlaybackEngineTrackOnline
    : TransportError.timeoutMissingMetadata
}
