/*
 * Brings the engine in line with what the play queue asks for. Commands such as setTrack, seek or
 * setPause only change what is wanted; the pass then compares it with what the engine has, lets
 * the loader take the next step for the playing and then the queued slot, sends a pause if needed,
 * and tells the news. A pass follows commands, feedback from the engine and its answers to a
 * pause, and a timer adds one every second. The slots are the state shared by the loader, the
 * feedback handler and the news. After destroy nothing more is passed on.
 */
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
import {
  type PlaybackStartTrigger,
  PlaybackStartupProfiler,
} from '#src/transport/analytics/playback_startup_profiler.ts'
import type { Playable, PlayableLoadState } from '#src/transport/playable.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type {
  PlaybackCallbacks,
  PlaybackControl,
  SetTrackOptions,
  SignalPath,
} from '#src/transport/playback_services.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { EngineEndpoint } from './engine_endpoint.ts'
import { EngineFeedbackHandler } from './engine_feedback_handler.ts'
import { EngineSlots } from './engine_slots.ts'
import { PlaybackNews } from './playback_news.ts'
import { PlaybackDataRetrieverCache } from './retrieval/playback_data_retriever_cache.ts'
import type { SlotData, TrackRemovedListener } from './slot_data.ts'
import { SlotLoader } from './slot_loader.ts'

/**
 * In milliseconds, as is the limit below. The limit is checked only during a pass, so without
 * other events a time-out is noticed up to about a second late, between 30 and 31 seconds.
 */
const passInterval = 1000
const loadTimeLimit = 30_000

/**
 * Plays what the play queue wants. Each of the engine's two slots has a target, which the queue sets, and a current,
 * which the engine has taken; after whatever happens a pass takes the next step that brings them together.
 */
export class PlaybackManager implements PlaybackControl {
  readonly core: PlaybackCore
  readonly engine: PlaybackEngine
  readonly startupProfiler: PlaybackStartupProfiler
  readonly #trackRemovedListeners = new Set<TrackRemovedListener>()
  readonly #cache: PlaybackDataRetrieverCache
  readonly #endpoint: EngineEndpoint
  readonly #slots: EngineSlots
  readonly #news: PlaybackNews
  readonly #loader: SlotLoader
  readonly #feedback: EngineFeedbackHandler
  /**
   * Both the mark that the manager has ended and the signal the loader gets, so the two can't
   * disagree.
   */
  readonly #ending = new AbortController()
  #cacheInvalidationId: string | undefined

  constructor(core: PlaybackCore, engine: PlaybackEngine, callbacks: PlaybackCallbacks) {
    this.core = core
    this.engine = engine
    this.startupProfiler = new PlaybackStartupProfiler(core)
    this.#cache = new PlaybackDataRetrieverCache(core)
    this.#endpoint = new EngineEndpoint(core.connectivity, engine)
    // The helpers are made in this order because the later ones are given the earlier ones. The
    // callbacks passed along are arrow functions in fields, which exist before the constructor's
    // body runs and keep their "this".
    this.#slots = new EngineSlots(engine, this.#notifyTrackRemovedFromSlot)
    this.#news = new PlaybackNews(core, this.#slots, callbacks, this.startupProfiler)
    this.#feedback = new EngineFeedbackHandler(this.#slots, this.#news, this.#pass)
    this.#loader = new SlotLoader(this.#slots, this.#news, {
      player: this,
      cache: this.#cache,
      ending: this.#ending.signal,
      onFeedback: this.#onPlayFeedback,
      goOn: this.#pass,
    })
    engine.whenInitialised(() => {
      // The engine may be ready only after the manager has been destroyed. Without this check a
      // failure listener and a timer would then be left behind.
      if (this.#isDestroyed) return
      engine.subscribePlaybackFailure(this.#onEngineFailure)
      const { disposer } = core
      // The timer belongs to the core's disposer and not to destroy(). If it still ticks after
      // destroy, the pass returns at once.
      if (!disposer.disposed) disposer.timer(clock.every(passInterval, this.#watch))
      this.#endpoint.engineReady()
    })
  }

  destroy(): void {
    // First, so that whatever the following steps set off already finds the manager ended.
    this.#ending.abort()
    this.#news.destroy()
    this.engine.unsubscribePlaybackFailure(this.#onEngineFailure)
    this.#endpoint.close()
  }

  get #isDestroyed(): boolean {
    return this.#ending.signal.aborted
  }

  get playbackStartupFailureEvent(): PlaybackControl['playbackStartupFailureEvent'] {
    return this.#news.startupFailureEvent
  }

  get playbackFailureEvent(): PlaybackControl['playbackFailureEvent'] {
    return this.#news.failureEvent
  }

  // — What plays —

  get current(): Playable | undefined {
    return this.#slots.playing.target
  }

  get queued(): Playable | undefined {
    return this.#slots.queued.target
  }

  /**
   * The queued track, once the engine has really taken it. While the slot still changes or its
   * latest feedback is "Loading", there is none.
   */
  get ready(): TransportTrack | undefined {
    const { isStable, currentFeedbackType } = this.#slots.queued
    return isStable && currentFeedbackType !== 'Loading' ? this.queued?.track : undefined
  }

  get desiredPause(): boolean {
    return this.#slots.desiredPause
  }

  get clipping(): boolean {
    return this.#news.isClipping
  }

  get currentDuration(): number {
    const { target, isStable, currentDuration, targetDuration } = this.#slots.playing
    if (!target) return 0
    // The engine's own duration counts only when it belongs to the target and isn't negative.
    // Until then the one that came with the target has to do.
    return isStable && currentDuration >= 0 ? currentDuration : targetDuration
  }

  get currentSeekPosition(): number {
    const { isTrack, targetSeekP } = this.#slots.playing
    return isTrack ? targetSeekP : 0
  }

  get currentPlayTime(): number {
    const { target, targetSeekP, currentStartPosition } = this.#slots.playing
    // In milliseconds: a track begun at 60 000 that has come to 75 000 gives 15 000. A seek moves
    // the target position too.
    return target ? targetSeekP - currentStartPosition : 0
  }

  get currentLoadState(): PlayableLoadState {
    return this.#slots.playing.actualLoadState
  }

  get isWaiting(): boolean {
    const { isStable, isWaiting } = this.#slots.playing
    return isStable && isWaiting
  }

  get currentSignalPath(): SignalPath | undefined {
    return this.#slots.playing.stableSignalPath
  }

  get latestPlayParams(): PlayParameters | undefined {
    return this.#slots.playing.lastPlayParams
  }

  get trackIdPrefix(): string {
    // Empty until the first invalidation, then a new random id and a hyphen. Ids built with this
    // prefix differ from all earlier ones, so nothing stored under those is found for them.
    return this.#cacheInvalidationId === undefined ? '' : `${this.#cacheInvalidationId}-`
  }

  subscribeOnTrackRemovedFromSlot(listener: TrackRemovedListener): void {
    this.#trackRemovedListeners.add(listener)
  }

  readonly #notifyTrackRemovedFromSlot: TrackRemovedListener = (...removal) => {
    for (const listener of this.#trackRemovedListeners) {
      // Caught for each listener by itself, so that one that throws keeps neither the others from
      // hearing of the removal nor the caller from going on.
      try {
        listener(...removal)
      } catch (error) {
        pbmlog.severe(`notifyTrackRemovedFromSlot: uncaught exception in callback:\n${error}`)
      }
    }
  }

  // — What the queue wants —

  setTrack(
    track: TransportTrack,
    { seekP, duration, nextTrack, startPlayback = false }: SetTrackOptions,
  ): void {
    // Only if sound is to follow. A track that is set during a pause, without startPlayback, is
    // not measured as a start.
    if (!this.desiredPause || startPlayback) {
      this.#startPlaybackStartupProcess(track)
      this.engine.aboutToPlay({ clear: true })
    }
    pbmlog.fine(`setTrack ${track} seekP:${seekP} duration:${duration} nextTrack:${nextTrack}`)
    this.#feedback.forgetRetries()
    const { playing, queued, seekTiming } = this.#slots
    // Has to be found out before the target is replaced below, after which the two would be the
    // same. The comparison is by object: another object for the same recording counts as another
    // track.
    const isOther = track !== playing.target?.track
    if (isOther) seekTiming.drop()
    playing.setTargetTrack(track, { seekP, duration })
    if (nextTrack) queued.setTargetTrack(nextTrack)
    else queued.clearTarget()
    // The queue's answer decides whether the pass runs now. For the same track it isn't asked, and
    // the pass runs. When startPlayback ends a pause, the pass runs whatever the answer was.
    const goesOn = !isOther || this.#news.callbacks.onTrackChange(true)
    if (this.desiredPause && startPlayback) {
      this.#slots.changePause(false)
      this.#pass()
    } else if (goesOn) this.#pass()
  }

  setQueued(track: TransportTrack | undefined): void {
    const { queued } = this.#slots
    const { target } = queued
    // Nothing to do if this is the queued track already, or if there is none and none is wanted. A
    // station in the slot has to be replaced in any case.
    if (track === target?.track && !target?.stationInfo) return
    pbmlog.fine(`setQueued ${track}`)
    if (track) queued.setTargetTrack(track)
    else queued.clearTarget()
    this.#soon(() => {
      // Compares with the target from before the call, which was read above, as the slot holds the
      // new one by now.
      if (track !== target?.track) this.#news.callbacks.onTrackChange(false)
      this.#pass()
    })
  }

  setRadioStream(stationInfo: StationInfo, radioStream: RadioStream): void {
    const { stationId, name } = stationInfo.station
    pbmlog.fine(`setRadioStream ${stationId} ${name}`)
    this.#slots.playing.setTargetRadioStation(stationInfo, radioStream)
    // Nothing follows a station by itself, so a track prepared earlier must not stay queued.
    this.#slots.queued.clearTarget()
    this.#soon(this.#pass)
  }

  setPause(pause: boolean, { trigger }: { trigger?: PlaybackStartTrigger } = {}): void {
    const { playing } = this.#slots
    // Going on with an empty slot starts nothing, so nothing is measured and the engine isn't
    // warned. A station warns the engine but has no track to measure.
    if (!pause && !playing.isEmpty) {
      const track = playing.target?.track
      if (track) this.#startPlaybackStartupProcess(track, trigger)
      this.engine.aboutToPlay()
    }
    if (this.#slots.changePause(pause)) this.#soon(this.#pass)
  }

  seek(positionMs: number): void {
    // Position and state change only in the microtask. With seeks to 1000, 2000 and 6000 in one
    // turn, each overwrites the one before, and 6000 remains.
    this.#soon(() => {
      pbmlog.fine(`seek(${positionMs})`)
      const { playing } = this.#slots
      playing.seekState = 'SeekReceived'
      playing.targetSeekP = positionMs
      playing.resetTargetTimestamp()
      this.#pass()
    })
  }

  clearTracks({ forceStop = false } = {}): void {
    pbmlog.fine('clearTracks')
    this.#slots.seekTiming.drop()
    this.#slots.playing.clearTarget({ reason: forceStop ? 'userStopped' : 'legacy' })
    this.#slots.queued.clearTarget()
    // A forced stop silences the engine at once and leaves the player paused. Otherwise only the
    // targets go, and the pass that follows deals with what the engine still has.
    if (forceStop) {
      this.#slots.changePause(true)
      this.engine.clearBothSlots()
    }
    this.#soon(this.#pass)
  }

  prepareForVOSKReconfiguration(): void {
    // Only what the engine has taken is forgotten, while the targets stay. When the pause is
    // lifted after the change, the passes load the same music again. Lifting it is up to the
    // caller.
    this.#slots.clearCurrentOf(this.#slots.playing)
    this.#slots.clearCurrentOf(this.#slots.queued)
    this.#slots.changePause(true)
  }

  invalidateCache(): void {
    this.#cacheInvalidationId = random.uuid()
  }

  /** Commands that are given together all hold before any of them is carried out. */
  #soon(action: () => void): void {
    queueMicrotask(() => {
      // Checked when the action runs and not when it is given, because destroy may come in
      // between.
      if (!this.#isDestroyed) action()
    })
  }

  #startPlaybackStartupProcess(track: TransportTrack, trigger: PlaybackStartTrigger = 'initial'): void {
    this.startupProfiler.reportStart(track, trigger)
    this.engine.checkFacadeThreadMismatches(Loggers.playback)
    this.core.preventSync()
    // Whoever needs the address in earnest will hear of a failure.
    track.prefetchMediaURL(this.#cache).catch(error => pbmlog.fine(`prefetching ${track}: ${error}`))
  }

  // — The pass —

  readonly #pass = (): void => {
    if (this.#isDestroyed) return
    const { playing } = this.#slots
    this.#feedback.settleLostEndpoint()
    // Before the loader, and the end of this pass if it strikes: the engine has just been emptied
    // and the player paused, so there is nothing left to step forward.
    if (this.#handleLoadTimeout()) return
    this.#loader.managePlayingSlot()
    this.#loader.manageQueuedSlot()
    // Sent only while the wish differs from what the engine last confirmed. The confirmation
    // arrives in #onPauseResponse, which runs another pass, so a wish that changed meanwhile is
    // sent then.
    if (this.desiredPause !== this.#slots.isPaused && playing.canPause)
      this.engine.pause(this.desiredPause ? 'Pause' : 'Unpause', this.#onPauseResponse)
    // Last, so that the queue hears of the state after this pass's steps and not before them.
    this.#news.tellStatus()
    this.#news.tellPosition()
  }

  readonly #watch = (): void => {
    this.#pass()
    this.engine.checkFacadeThreadMismatches(Loggers.playback)
  }

  readonly #onPlayFeedback = (feedback: PlayFeedback): void => {
    if (this.#isDestroyed) return
    // Clipping changes nothing about the slots, so no pass follows. Any value but "0" means that
    // the sound clips.
    if (feedback.key === 'clipping') return this.#news.tellClipping(feedback.value !== '0')
    if (feedback.type === 'Time') {
      this.#feedback.handle(feedback)
      return this.#pass()
    }
    pbmlog.info(() => String(feedback))
    // The pass runs even if the handler throws, so one bad message doesn't stop the player from
    // moving on. The error still reaches the caller.
    try {
      this.#feedback.handle(feedback)
    } finally {
      pbmlog[feedback.isLastMessage ? 'info' : 'fine'](() => `-->> manage\n${this.#slots}`)
      this.#pass()
      pbmlog.fine(() => `--<< manage\n${this.#slots}`)
    }
  }

  readonly #onPauseResponse = (status: PauseStatus): void => {
    pbmlog.fine(`_onPauseResponse PauseStatus.${status}`)
    const isPaused = status === 'Pause'
    this.#slots.isPaused = isPaused
    bus.emit(new Event('playback_performance_testing.pause_response', isPaused))
    if (!isPaused) this.#slots.resetTargetTimestamps()
    this.#pass()
  }

  /**
   * Only kept for the news. The failure by itself changes no slot and starts no pass.
   */
  readonly #onEngineFailure = (failure: PlaybackFailure): void => this.#news.latestEngineFailure.keep(failure)

  /** True when the playing slot's target has taken too long. */
  #handleLoadTimeout(): boolean {
    const { playing } = this.#slots
    const { target, isStable, currentLoadState, targetLoadState, ellapsedMs } = playing
    // The limit doesn't count during a pause or without a target. Exactly 30 000 ms is already too
    // long.
    if (this.desiredPause || !target || targetLoadState === 'None' || ellapsedMs < loadTimeLimit) return false
    // A slot that has its target and is past loading can't time out. Music that merely waits for
    // the network may therefore wait as long as it must.
    if (isStable && currentLoadState !== 'loading') return false
    // Worked out first, because it depends on the target's load state and payload, and the lines
    // below change the slot.
    const error = timeoutErrorOf(playing)
    playing.currentLoadState = 'error'
    playing.restartTarget()
    // With the pause wanted, the next pass leaves this method at its first check, so the error is
    // told once and not every second.
    this.#slots.changePause(true)
    this.engine.clearBothSlots()
    this.#news.loadFailed(error)
    return true
  }

  showState({ doLog }: { doLog: boolean }): string {
    const text = String(this.#slots)
    if (doLog) pbmlog.fine(text)
    return text
  }
}

function timeoutErrorOf({ target, targetLoadState }: SlotData): TransportError {
  // The order matters: a station has no track and is settled first, then a try from the cache. For
  // the rest the payload decides. With one, the address was there and the engine got no sound from
  // it; without one, the wait was for the address itself.
  if (!target?.track) return TransportError.timeoutPlaybackEngineOther
  if (targetLoadState === 'TestingCachePlayback') return TransportError.timeoutPlaybackEngineTrackCache
  return target.track.payload
    ? TransportError.timeoutPlaybackEngineTrackOnline
    : TransportError.timeoutMissingMetadata
}
