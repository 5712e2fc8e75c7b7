/*
 * Keeps the queue's position in step with a playback manager that moves from track to track by
 * itself. Each status report first moves the queue to where the engine is, or past an entry that
 * has ended, then derives the state, queues what follows and notifies listeners. Load failures
 * either skip to the next track or end in a pause or a displayed error. Button messages from the
 * system are announced as an event before the queue acts on them. Position, loop mode, radio
 * station and the queue's text are kept in preferences, from which `loadState` restores them
 * paused.
 */
import { clock } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { pq2log } from '#src/engine/transport_loggers.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { MediaSession } from './media_session.ts'
import { findNextAvailableTrack } from './next_track.ts'
import type { QueuePlaybackFailure } from './play_queue_base.ts'
import { loopModes } from './play_queue_state.ts'
import type { PlayableLoadState } from './playable.ts'
import type { PlaybackControl, PlaybackServices } from './playback_services.ts'
import { longestQueue, QueueEdits } from './queue_edits.ts'
import type { Transport } from './transport.ts'
import { TransportControl } from './transport_control.ts'
import type { TransportCore } from './transport_core.ts'
import { TransportError } from './transport_errors.ts'
import type { TransportTrack } from './transport_track.ts'

/** Milliseconds after which a track counts as heard. */
const heardAfter = 30_000
/** Milliseconds before its end at which a track begins again at the latest. */
const resumeMargin = 2000
/** Tracks in a row that are passed over since the service plays on another device. */
const mostHeldTracks = 5

/**
 * The phone's own play queue. The playback manager plays what it says, and tells it what has become of that; this class
 * follows those reports, and the buttons of headsets, cars and the lock screen.
 */
export class PlayQueue extends QueueEdits {
  readonly playbackManager: PlaybackControl
  /**
   * Made before the constructor sets `playbackManager`; that works because `MediaSession` merely
   * keeps the reference when it is constructed.
   */
  protected readonly mediaSession = new MediaSession(this)
  readonly #preferences = di.get(PreferencesManager).playQueuePreferences

  constructor(
    transport: Transport,
    engine: PlaybackEngine,
    core: TransportCore,
    { playbackManager }: Pick<PlaybackServices, 'playbackManager'>,
  ) {
    super(transport, engine, core)
    // The playback manager is made by a factory that gets these callbacks, through which it
    // reports back to the queue.
    this.playbackManager = playbackManager(core, engine, {
      onStatusChange: (...status) => this.#onStatusChange(...status),
      onLoadFailed: error => this.#onLoadFailed(error),
      onSeekChange: () => this.#onSeekChange(),
      onMetadataString: (key, value) => this.#onMetadata(key, value),
      onEndpointLost: (...loss) => this.#onEndpointLost(...loss),
      onSignalPathUpdated: () => this.notifyChange(),
      onTrackChange: playingChanged => this.onTrackChange(playingChanged),
      onClipping: isClipping => this.#onClipping(isClipping),
    })
    this.playbackManager.playbackStartupFailureEvent.subscribe(({ type }) => {
      pq2log.fine(`_cbPlaybackStartupFailure: ${type}`)
      this.#fail({ startup: true, type })
    })
    this.playbackManager.playbackFailureEvent.subscribe(({ type, problem }) => {
      pq2log.fine(`_cbPlaybackFailure: ${type}`)
      this.#fail({ startup: false, type, problem })
    })
    engine.whenInitialised(() => {
      engine.subscribeTransportControl(json => this.onTransportControl(json))
      // The engine may become ready after this queue has been disposed of; no timer is started
      // then.
      if (!core.disposer.disposed) core.disposer.timer(clock.every(500, () => this.updateTransportStatus()))
    })
    core.disposer.subscription(
      core.connectivity.screenChanges.subscribe(() => this.processConnectionChange()),
    )
  }

  /** For each new answer of the connectivity, since other tracks may be at hand now. */
  processConnectionChange(): void {
    if (this.destroying) return
    pq2log.fine('connection change; recheck queue')
    // Must come before the status is next updated, so that a picture that couldn't be had before
    // is asked for again.
    this.mediaSession.retryArtwork()
    this.onTrackChange(false)
  }

  // — What the playback manager reports —

  #onStatusChange(paused: boolean, playing: PlayableLoadState, queued: PlayableLoadState): void {
    // The order matters here: the queue must have moved before the state is derived and the next
    // track is queued, and listeners hear of it last. `from` is read first because moving the
    // queue replaces its current entry.
    if (this.destroying) return
    const { queue, playbackManager, currentlyPlaying: track } = this
    const from = queue.current?.currentTrack
    // The signal path belongs to what the engine plays, so it is passed on for the track being
    // left only if the engine is still on that track.
    const signalPath = from === track ? this.currentSignalPath : undefined
    pq2log.fine(
      () =>
        `_onStatusChangeCallback enter ${this.state} p:${paused} ${playing} ${queued} LoopMode.${this.loopMode}\n` +
        `  currently playing:${track}\n  queue current:    ${queue.current}`,
    )
    this.invalidateNextTrackCache()
    DeveloperInfo.write(`pq status paused=${paused} curr=${playing} next=${queued}`)

    const hasMoved = track ? this.#followEngine(track) : this.#goOnAfterEnd(playing, queued)
    this.adjustQueueSizeForCriticalLimit()
    this.#updateState()
    if (!this.isPlayingRadioStream) this.requeue()
    if (hasMoved) this.notifyNext('automatic', from, signalPath)
    this.updateTracksDueToAvailability()
    this.notifyChangeAndSeek()
    this.updateTransportStatus()
    pq2log.fine(
      () =>
        `_onStatusChangeCallback exit  ${this.state} p:${playbackManager.desiredPause} ${playing} ${queued} ` +
        `cp:${this.currentlyPlaying} qc:${queue.current}`,
    )
  }

  /** Brings the queue to where the engine is. True when that is another entry. */
  #followEngine(track: TransportTrack): boolean {
    const { queue, loopMode } = this
    const { item } = track
    const { current } = queue
    // Same entry, perhaps another of its tracks. When the engine goes from the 4th to the 5th
    // track of an album entry, the index changes from 3 to 4 and is stored, but the result is
    // false, so `notifyNext` isn't called.
    if (item === current) {
      if (current.currentTrackIndex !== track.index) {
        current.currentTrackIndex = track.index
        queue.dirty = true
        this.storeState()
      }
      return false
    }
    if (loopMode !== 'off' && !current) {
      pq2log.severe(`_onStatusChangeCallback error LoopMode.${loopMode} ct:${track} _queue.current=null`)
      return false
    }
    if (loopMode === 'loopOne') return false
    // The radio's track isn't among the queue's entries yet; it has to be added first, or
    // `findIndex` below couldn't find it.
    if (item === this.radioNext) {
      queue.addFirstUpcoming([item])
      this.radioNext = undefined
    } else if (loopMode === 'loop') {
      if (queue.upcomingLength === 0) {
        pq2log.severe(`_onStatusChangeCallback error LoopMode.loop ct:${track} _queue.current:${current}`)
        return false
      }
      // A clone of the entry being left goes to the end, which is what makes the queue go round:
      // with A current and B, C upcoming, the engine's move to B leaves C, A to follow.
      if (current && item.queuePosition === 'Upcoming') queue.addLastUpcoming([current.clone()])
    }
    const index = queue.findIndex(item)
    if (index === undefined) pq2log.severe('_onStatusChangeCallback could not reconcile queue status')
    else item.currentTrackIndex = track.index
    // An item that can't be found sends the queue to its last entry.
    queue.goTo(index ?? queue.length - 1)
    return queue.current !== current
  }

  /** The engine has nothing more of the current entry, and nothing that follows. True when the queue has gone on. */
  #goOnAfterEnd(playing: PlayableLoadState, queued: PlayableLoadState): boolean {
    const { queue, playbackManager } = this
    if (!queue.current || this.isPlayingRadioStream) return false
    // The last entry has ended with nothing to follow. It goes to the history, and the result is
    // false because there is no next track to announce.
    if (queue.upcomingLength === 0 && playing === 'none' && !this.radioNext) {
      queue.shiftOneToHistory()
      return false
    }
    // The current entry stays in place in one case only: playback is wanted, the engine holds
    // nothing, and the entry's track can't be played. Passing over then starts from that entry
    // instead of from the one after it.
    const waits = !playbackManager.desiredPause && playing === 'none' && queued === 'none'
    if (!waits || this.#canPlayCurrent) queue.shiftOneToHistory()
    if (queue.current && !this.#canPlayCurrent) this.#passOverUnavailable(playing)
    this.goOnWithRadio()
    if (this.#canPlayCurrent) this.loadCurrentTrack()
    else this.#fail({ startup: false, type: 'queue unavailability' })
    return true
  }

  /**
   * Worked out anew at each use, since `#goOnAfterEnd` moves the queue between its checks; a
   * stored answer would be about an earlier entry.
   */
  get #canPlayCurrent(): boolean {
    return this.queue.current?.currentTrack?.isAvailableForPlayback === true
  }

  /**
   * With a playable track further on, the queue advances to it. Otherwise the entry goes to the
   * history, and what is current after that, if anything, is loaded paused and without a next
   * track, so that playback doesn't run on into further unavailable tracks.
   */
  #passOverUnavailable(playing: PlayableLoadState): void {
    if (playing === 'ready') return pq2log.severe('_onStatusChangeCallback unavailable; scenario 1')
    const next = findNextAvailableTrack(this.queue, this.loopMode)
    pq2log.severe(`_onStatusChangeCallback unavailable; scenario 2; will skip: ${next !== undefined}`)
    if (next) return this.advance()
    this.queue.shiftOneToHistory()
    const track = this.queue.current?.currentTrack
    if (!track) return
    this.playbackManager.setPause(true)
    this.playbackManager.setTrack(track, { nextTrack: undefined })
  }

  /**
   * A wanted pause outranks loading and readiness. When the engine holds nothing but the queue has
   * a current entry and no pause is wanted, no branch applies and the state stays as it was.
   */
  #updateState(): void {
    const { currentLoadState, desiredPause } = this.playbackManager
    if (currentLoadState === 'none' && !this.queue.current) this.setState('stopped')
    else if (desiredPause) this.setState('paused')
    else if (currentLoadState !== 'none') this.setState(currentLoadState === 'ready' ? 'playing' : 'loading')
  }

  #onLoadFailed(error: TransportError): void {
    this.invalidateNextTrackCache()
    switch (error) {
      case TransportError.notAvailableForStreaming:
        // While paused, a track that can't be streamed is left alone if there is a next one;
        // skipping would move the queue although nobody is listening.
        if (this.nextAllowed && this.playbackManager.desiredPause) return
        return this.#skipUnavailable(error)
      case TransportError.playbackUriNotAvailableForStreamingTidal:
      case TransportError.playbackUriNotAvailableForStreamingQobuz:
        return this.#skipUnavailable(error)
      case TransportError.playbackUriKKBoxPlayingOnAnotherDevice:
        // When the track isn't passed over, control leaves the switch and the error is displayed
        // like those without a case of their own.
        if (this.#passOverHeldTrack(error)) return
    }
    this.#updateState()
    const { currentRadioStream, currentStationInfo } = this
    const playing = currentRadioStream
      ? `${currentRadioStream.streamId} ${currentStationInfo?.station.name}`
      : this.currentlyPlaying
    pq2log.fine(
      `_onLoadFailedCallback(${error}) ${this.state} p:${this.playbackManager.desiredPause} cp:${playing} qc:${this.queue.current}`,
    )
    DeveloperInfo.write(`pq load failed: ${error}`)
    this.displayError(error)
  }

  /**
   * On the last track there is nowhere to skip to, so playback is paused and the failure
   * announced.
   */
  #skipUnavailable(error: TransportError): void {
    if (this.nextAllowed) {
      pq2log.fine(`_onLoadFailedCallback(${error}) --> skipping due to track not available error`)
      return this.next()
    }
    pq2log.fine(`_onLoadFailedCallback(${error}) --> track not available error on last track; pause`)
    this.#fail({ startup: false, type: error.name })
  }

  /** The user may want to have it back, with all that were passed over after it. False when it was one too many. */
  #passOverHeldTrack(error: TransportError): boolean {
    const { current } = this.queue
    // Only the first failure of a row is remembered, with its track index, so that going back
    // returns to where the skipping began.
    if (this.heldTrackFailures === 0)
      this.heldTrack = current && { item: current, trackIndex: current.currentTrackIndex }
    // The count rises before it is compared: failures 1 to 4 are skipped, and the 5th sets it back
    // to 0 and gives false. Without a next track the count isn't raised, just reset.
    if (!this.nextAllowed || ++this.heldTrackFailures === mostHeldTracks) {
      this.heldTrackFailures = 0
      return false
    }
    pq2log.fine(`_onLoadFailedCallback(${error}) --> skipping the held track`)
    this.next()
    this.notifyDevError(error)
    return true
  }

  /**
   * Pauses before the event, so that subscribers are told when the pause has already been asked
   * for.
   */
  #fail(failure: QueuePlaybackFailure): void {
    this.playbackManager.setPause(true)
    this.playbackFailureEvent.trigger(failure)
  }

  #onSeekChange(): void {
    const { currentlyPlaying } = this
    // Once set, `played` isn't taken back here, even if the listener seeks to before the 30
    // seconds.
    if (currentlyPlaying && this.playbackManager.currentPlayTime >= heardAfter) currentlyPlaying.played = true
    this.notifySeekChange()
  }

  #onMetadata(key: string, value: string): void {
    // Kept for the media session, which shows it as the second line of a radio station at its next
    // update.
    if (key === 'subtitle') this.mediaSession.radioSubtitle = value
    if (!this.destroying) this.listeners.metadata.notify(this.transport, key, value)
  }

  #onClipping(isClipping: boolean): void {
    if (!this.destroying) this.listeners.clipping.notify(this.transport, isClipping)
  }

  #onEndpointLost(resuming: boolean, reason: unknown): void {
    pq2log.fine(
      `_onEndpointLostCallback resuming:${resuming} state:${this.state} paused:${this.playbackManager.desiredPause}` +
        ` pausedDueToInterruption:${this.pausedDueToInterruption} reason:${JSON.stringify(reason)}`,
    )
    this.invalidateNextTrackCache()
    this.lostEndpointEvent.trigger({ resuming, reason })
    // Runs after the code now on the stack has finished. Forgetting the picture before the status
    // update makes that update send it again.
    queueMicrotask(() => {
      this.mediaSession.forgetArtwork()
      this.updateTransportStatus()
    })
  }

  // — Buttons of the system —

  onTransportControl(json: string): void {
    pq2log.info(`onTransportControl:\n${json} pausedDueToInterruption:${this.pausedDueToInterruption}`)
    let control: TransportControl
    try {
      control = TransportControl.fromJSON(json)
    } catch (error) {
      // A message that can't be read is logged and dropped, with neither the event nor any action.
      return pq2log.severe(`error parsing transport control message "${json}"; error: ${error}`)
    }
    // Comes before the event and the queue's own handling, so that the takeover is confirmed
    // before either may start playback.
    if (this.#startsPlaying(control)) this.core.api.confirmDeviceTakeover()
    this.transportControlEvent.trigger({ control })
    this.onTransportControlInternalHandler(control)
  }

  /** Whether the user wants to hear the music here, wherever it plays now. */
  #startsPlaying({ type, reason }: TransportControl): boolean {
    // A play message caused by regained audio focus comes from the system and not from the user.
    // Play/pause counts only if nothing plays or loads, because otherwise the button means pause.
    if (type === 'buttonPlay') return reason !== 'audioFocusGain'
    if (type === 'buttonPlayPause') return this.state !== 'playing' && this.state !== 'loading'
    return type === 'buttonNext' || type === 'buttonPrevious'
  }

  /** The others are for those who decide whether the music plays. */
  onTransportControlInternalHandler({ type }: TransportControl): void {
    switch (type) {
      case 'buttonNext':
        this.noteListenerCommand('next button')
        return this.next()
      case 'buttonPrevious':
        return this.previous()
      case 'buttonToggleShuffle':
        return this.setShuffleMode(!this.shuffleModeActive)
      case 'buttonEnableShuffle':
        return this.setShuffleMode(true)
      case 'buttonDisableShuffle':
        return this.setShuffleMode(false)
    }
  }

  // — After a restart —

  storeState(): void {
    if (this.destroying) return
    const { queue } = this
    const preferences = this.#preferences
    // A queue that is too long keeps its `dirty` mark, so it is stored once it has become short
    // enough. The position and the other values below are written in either case.
    if (queue.dirty && queue.length > longestQueue)
      pq2log.warning(
        `Attempt to store a large play queue (${queue.length} entries) - the play queue will not be stored.`,
      )
    else if (queue.dirty) {
      preferences.queue = queue.jsonText
      queue.dirty = false
      this.queueStateToken++
    }
    preferences.duration = this.currentlyPlaying && this.currentTrackDuration
    preferences.seekP = this.currentTrackPosition
    // Stored as a position in `loopModes`, so reordering that list would change the meaning of
    // what is already stored.
    preferences.loopMode = loopModes.indexOf(this.loopMode)
    preferences.radioStream = this.currentRadioStream
    preferences.stationInfo = this.currentStationInfo
  }

  async loadState(): Promise<void> {
    const end = this.pqlogOp('loadState', '')
    const { queue: stored, duration, seekP, loopMode, radioStream, stationInfo } = this.#preferences
    const { playbackManager, queue } = this
    const readTrack = (id: string) => this.core.objects.readObject('track', id, { fetchOnDemand: true })
    try {
      if (stored !== undefined) await queue.fromJsonText(stored, readTrack)
      // Reading the queue takes time, in which it may have been destroyed. `end` still runs
      // through `finally`, but no change is notified.
      if (this.destroying) return
      this.pausedDueToInterruption = false
      // Set before a station or track is handed over, so that nothing starts to sound on its own
      // after a restart.
      playbackManager.setPause(true)
      this.setState('paused')
      this.radioNext = undefined
      this.currentLoopMode = loopModes[loopMode] ?? 'off'
      this.invalidateNextTrackCache()
      const track = queue.current?.currentTrack
      // A stored station takes precedence over the queue's current track.
      if (radioStream && stationInfo) playbackManager.setRadioStream(stationInfo, radioStream)
      else if (track) {
        // Keeps the start at least 2 seconds before the end: with a duration of 180000, a stored
        // 179500 becomes 178000. For a track of 1500 the limit would be -500, which is raised to
        // 0. Without a known duration the track begins at 0.
        const position = duration === undefined ? 0 : Math.max(Math.min(seekP, duration - resumeMargin), 0)
        playbackManager.setTrack(track, { seekP: position, duration, nextTrack: this.nextTrack })
      } else playbackManager.clearTracks()
    } finally {
      end()
    }
    this.notifyChangeAndSeek()
  }
}
