/*
 * Turns what the engine reports into moves of the play queue. A status change either makes the
 * queue follow the track the engine now plays or, when nothing plays, steps on past the end and
 * loads what comes next. Load failures and tracks that became unavailable lead to a skip, or to a
 * pause with a failure event when no skip is possible. Status and track changes run inside
 * `queue.act`, and listeners hear of an automatic move after the state has been told. A small
 * counter and one remembered entry span successive failures on a held service.
 */
import { pq2log } from '#src/engine/transport_loggers.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import type { PlayableLoadState } from '../playable.ts'
import type { PlaybackCallbacks, PlaybackControl } from '../playback_services.ts'
import type { TransportItem } from '../tracks/transport_item.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import { TransportError } from '../transport_errors.ts'
import type { PlayQueue, QueuePlaybackFailure } from './play_queue.ts'
import type { QueuePlayer } from './queue_player.ts'

/** Milliseconds after which a track counts as heard, though it may not be heard to its end. */
const heardAfter = 30_000
/** Tracks in a row that are passed over since the service plays on another device. */
const mostHeldTracks = 5

/** A track that was passed over since the service plays on another device. */
export interface HeldTrack {
  readonly item: TransportItem
  readonly trackIndex: number
}

/** Brings the play queue to where the playback manager is, and past what can't be played. */
export class PlaybackReports implements PlaybackCallbacks {
  readonly #queue: PlayQueue
  /**
   * Set at the first failure of a run and kept after the run ends, until it is taken or a new run
   * overwrites it.
   */
  #held: HeldTrack | undefined
  /**
   * Length of the present run of held tracks. Zero means that the next such failure starts a new
   * run.
   */
  #heldFailures = 0

  constructor(queue: PlayQueue) {
    this.#queue = queue
  }

  listenTo({ playbackStartupFailureEvent, playbackFailureEvent }: PlaybackControl): void {
    playbackStartupFailureEvent.subscribe(({ type }) => {
      pq2log.fine(`_cbPlaybackStartupFailure: ${type}`)
      this.#fail({ startup: true, type })
    })
    playbackFailureEvent.subscribe(({ type, problem }) => {
      pq2log.fine(`_cbPlaybackFailure: ${type}`)
      this.#fail({ startup: false, type, problem })
    })
  }

  get #player(): QueuePlayer {
    return this.#queue.player
  }

  #fail(failure: QueuePlaybackFailure): void {
    // The pause comes before the event, so listeners that look at the manager don't find it still
    // asked to play.
    this.#player.manager.setPause(true)
    this.#queue.playbackFailureEvent.trigger(failure)
  }

  #tellState(): void {
    this.#player.tellState()
    // Read after the state has been told, since a track that really plays ends the run of held
    // ones.
    if (this.#player.state === 'playing') this.#heldFailures = 0
  }

  // — The track that plays —

  onStatusChange(paused: boolean, playing: PlayableLoadState, queued: PlayableLoadState): void {
    const queue = this.#queue
    if (queue.destroying) return
    const { order, manager } = this.#player
    const { currentlyPlaying: track } = queue
    // Taken before the queue moves, because `#follow` and `#goOnAfterEnd` change `order.track`,
    // and `notifyNext` needs the track that was left.
    const from = order.track
    // The signal path belongs to the track the engine plays, so it is passed on as that of `from`
    // only if both are the same track.
    const signalPath = from === track ? queue.currentSignalPath : undefined
    pq2log.fine(
      () =>
        `_onStatusChangeCallback enter ${queue.state} p:${paused} ${playing} ${queued} LoopMode.${order.loopMode}\n` +
        `  currently playing:${track}\n  queue current:    ${order.queue.current}`,
    )
    DeveloperInfo.write(`pq status paused=${paused} curr=${playing} next=${queued}`)
    queue.act(() => {
      const hasMoved = track ? this.#follow(track) : this.#goOnAfterEnd(playing, queued)
      queue.adjustQueueSizeForCriticalLimit()
      this.#tellState()
      if (hasMoved) queue.notifyNext('automatic', from, signalPath)
    })
    pq2log.fine(
      () =>
        `_onStatusChangeCallback exit  ${queue.state} p:${manager.desiredPause} ${playing} ${queued} ` +
        `cp:${queue.currentlyPlaying} qc:${order.queue.current}`,
    )
  }

  /** True when the engine has gone on to another entry. */
  #follow(track: TransportTrack): boolean {
    const { order } = this.#player
    const from = order.track
    const hasMoved = order.follow(track)
    // Compares tracks, not entries: going from the first to the second movement of one entry marks
    // the first as played although `hasMoved` is false.
    if (from && order.track !== from) from.played = true
    // Where somebody is in a long work is kept at once.
    if (!hasMoved && order.track !== from) this.#queue.storeState()
    return hasMoved
  }

  /** The engine has nothing more of the current entry, and nothing that follows. True when the queue has gone on. */
  #goOnAfterEnd(playing: PlayableLoadState, queued: PlayableLoadState): boolean {
    const { order, manager, isPlayingRadioStream } = this.#player
    const { queue } = order
    if (!queue.current || isPlayingRadioStream) return false
    // The end of the queue with no radio to go on with. The last entry becomes history, and false
    // keeps `notifyNext` from announcing a next track.
    if (queue.upcomingLength === 0 && playing === 'none' && !order.radioNext) {
      if (order.track) order.track.played = true
      queue.shiftOneToHistory()
      return false
    }
    const ended = order.track
    // Nothing plays or is queued although no pause was asked for. If the current track can't be
    // played either, the step is left out here, and `#passOverUnavailable` chooses where to go.
    const waits = !manager.desiredPause && playing === 'none' && queued === 'none'
    if (!waits || order.canPlay) order.step()
    if (queue.current && !order.canPlay) this.#passOverUnavailable(playing, ended)
    order.goOnWithRadio()
    // Checked afresh, since the step, the skip or the radio may each have changed the current
    // entry.
    if (order.canPlay) this.#player.load()
    else this.#fail({ startup: false, type: 'queue unavailability' })
    return true
  }

  #passOverUnavailable(playing: PlayableLoadState, ended: TransportTrack | undefined): void {
    if (playing === 'ready') return pq2log.severe('_onStatusChangeCallback unavailable; scenario 1')
    const { order, manager } = this.#player
    const { nextAvailable } = order
    // A next available track that is the one just ended doesn't count, or a queue with one
    // playable track could start it over and over.
    const canSkip = nextAvailable !== undefined && nextAvailable !== ended
    pq2log.severe(`_onStatusChangeCallback unavailable; scenario 2; will skip: ${canSkip}`)
    if (canSkip) return order.advance()
    order.step()
    if (!order.track) return
    // Nothing to skip to: the step is still made and the engine gets that track, paused and with
    // no next one, so that both stand at the same place.
    manager.setPause(true)
    manager.setTrack(order.track, { nextTrack: undefined })
  }

  /** False when the queue has moved on, since the playing track can't be played any more. */
  onTrackChange(playingChanged: boolean): boolean {
    const queue = this.#queue
    if (queue.destroying) return true
    return queue.act(() => {
      const { currentlyPlaying: playing } = queue
      const { desiredPause, isWaiting } = this.#player.manager
      const isHeard = queue.state === 'playing' || isWaiting
      // A track that is heard or waited for is left alone, even if it has become unavailable
      // meanwhile.
      const isStuck = playing && !playing.isAvailableForPlayback && !isHeard
      if (!playingChanged || !isStuck || desiredPause || queue.isCutOff) return true
      pq2log.fine('_updateTracksDueToAvailability result in next()')
      queue.next()
      return false
    })
  }

  onSeekChange(): void {
    const { currentlyPlaying } = this.#queue
    // At 29,999 ms the track isn't marked yet, at 30,000 ms it is.
    if (currentlyPlaying && this.#player.manager.currentPlayTime >= heardAfter) currentlyPlaying.played = true
    this.#queue.notifySeekChange()
  }

  // — Tracks that can't be played —

  onLoadFailed(error: TransportError): void {
    const queue = this.#queue
    const { manager, order } = this.#player
    // Done for whatever error came, before any branch below can skip or return.
    order.forgetNext()
    switch (error) {
      case TransportError.notAvailableForStreaming:
        // While paused, this error neither skips nor shows anything; the two service errors below
        // skip even then.
        if (queue.nextAllowed && manager.desiredPause) return
        return this.#skipUnavailable(error)
      case TransportError.playbackUriNotAvailableForStreamingTidal:
      case TransportError.playbackUriNotAvailableForStreamingQobuz:
        return this.#skipUnavailable(error)
      case TransportError.playbackUriKKBoxPlayingOnAnotherDevice:
        if (this.#passOverHeldTrack(error)) return
    }
    this.#tellState()
    const { currentRadioStream, currentStationInfo } = queue
    const playing = currentRadioStream
      ? `${currentRadioStream.streamId} ${currentStationInfo?.station.name}`
      : queue.currentlyPlaying
    pq2log.fine(
      `_onLoadFailedCallback(${error}) ${queue.state} p:${manager.desiredPause} cp:${playing} qc:${order.queue.current}`,
    )
    DeveloperInfo.write(`pq load failed: ${error}`)
    queue.displayError(error)
  }

  #skipUnavailable(error: TransportError): void {
    if (this.#queue.nextAllowed && !this.#queue.isCutOff) {
      pq2log.fine(`_onLoadFailedCallback(${error}) --> skipping due to track not available error`)
      return this.#queue.next()
    }
    pq2log.fine(`_onLoadFailedCallback(${error}) --> track not available error on last track; pause`)
    this.#fail({ startup: false, type: error.name })
  }

  /** The user may want to have it back, with all that were passed over after it. False when it was one too many. */
  #passOverHeldTrack(error: TransportError): boolean {
    const { current } = this.#player.order.queue
    // The index is copied now, because the entry's own current track may change later. Later
    // failures of the run leave this first one in place.
    if (this.#heldFailures === 0)
      this.#held = current && { item: current, trackIndex: current.currentTrackIndex }
    // With a limit of 5, the first four failures skip and the fifth returns false, so the caller
    // displays the error. When no next is allowed, the count isn't raised and the first failure is
    // already displayed.
    if (!this.#queue.nextAllowed || ++this.#heldFailures === mostHeldTracks) {
      this.#heldFailures = 0
      return false
    }
    pq2log.fine(`_onLoadFailedCallback(${error}) --> skipping the held track`)
    this.#queue.next()
    this.#queue.notifyDevError(error)
    return true
  }

  /** The first of those that were passed over, once. */
  takeHeldTrack(): HeldTrack | undefined {
    const held = this.#held
    this.#held = undefined
    return held
  }

  // — The rest —

  onMetadataString(key: string, value: string): void {
    this.#queue.notifyMetadata(key, value)
  }

  onClipping(isClipping: boolean): void {
    this.#queue.notifyClipping(isClipping)
  }

  onSignalPathUpdated(): void {
    this.#queue.notifyChange()
  }

  onEndpointLost(resuming: boolean, reason: unknown): void {
    const { state, pausedDueToInterruption, lostEndpointEvent } = this.#queue
    pq2log.fine(
      `_onEndpointLostCallback resuming:${resuming} state:${state} paused:${this.#player.manager.desiredPause}` +
        ` pausedDueToInterruption:${pausedDueToInterruption} reason:${JSON.stringify(reason)}`,
    )
    lostEndpointEvent.trigger({ resuming, reason })
    // Waits until the code now running has returned, so the artwork isn't touched in the middle of
    // handling the loss.
    queueMicrotask(() => this.#queue.showArtworkAgain())
  }
}
