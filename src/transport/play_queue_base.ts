import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { pq2log } from '#src/engine/transport_loggers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { MediaSession, TransportStatusChange } from './media_session.ts'
import { findNextTrack } from './next_track.ts'
import type {
  LoopMode,
  NextTransitionType,
  PlayQueueError,
  PlayQueueReadyState,
  PlayQueueRetryValue,
  PlayQueueState,
} from './play_queue_state.ts'
import type { PlaybackControl, SignalPath } from './playback_services.ts'
import { describeQueue } from './queue_description.ts'
import { QueueListenerLists, QueueSubscriptions } from './queue_subscriptions.ts'
import { TarnQueue } from './tarn_queue.ts'
import type { Transport } from './transport.ts'
import type { TransportControl } from './transport_control.ts'
import type { TransportCore } from './transport_core.ts'
import type { TransportError } from './transport_errors.ts'
import { TransportEvent } from './transport_event.ts'
import type { TransportItem } from './transport_item.ts'
import type { TransportTrack } from './transport_track.ts'

export interface QueuePlaybackFailure {
  /** Playing had not begun yet. */
  readonly startup: boolean
  readonly type: string
  /** One of those after which nobody is asked for a review. */
  readonly problem?: boolean
}

/** What the play queue is and tells. What it does stands in the classes that build on this one. */
export abstract class PlayQueueBase extends QueueSubscriptions {
  readonly transport: Transport
  readonly core: TransportCore
  readonly playbackEngine: PlaybackEngine
  abstract readonly playbackManager: PlaybackControl
  readonly queue = new TarnQueue()
  readonly playbackFailureEvent = new TransportEvent<QueuePlaybackFailure>('playback_failure')
  readonly lostEndpointEvent = new TransportEvent<{ resuming: boolean; reason: unknown }>('lost_endpoint')
  readonly transportControlEvent = new TransportEvent<{ control: TransportControl }>('transport_control')
  readonly transportStatusEvent = new TransportEvent<TransportStatusChange>('transport_status')
  /** How often a changed queue was stored. */
  queueStateToken = 0
  /** How many commands came from outside. */
  listenerCommands = 0
  readonly listeners = new QueueListenerLists()
  protected abstract readonly mediaSession: MediaSession
  /** What the radio offers to play when the queue has run out. */
  protected radioNext: TransportItem | undefined
  protected heldTrackFailures = 0
  protected currentLoopMode: LoopMode = 'off'
  readonly #logger = Logger.named('PlayQueue')
  #state: PlayQueueState = 'stopped'
  #readyState: PlayQueueReadyState = 'busy'
  #toldReadyState: PlayQueueReadyState = 'busy'
  #pausedDueToInterruption = false
  #foundNextTrack: { readonly track: TransportTrack | undefined } | undefined
  #destroying = false

  constructor(transport: Transport, engine: PlaybackEngine, core: TransportCore) {
    super()
    this.transport = transport
    this.playbackEngine = engine
    this.core = core
  }

  get destroying(): boolean {
    return this.#destroying
  }

  /** Nobody hears of the queue from then on. */
  destroy(): void {
    if (this.#destroying) return
    this.#destroying = true
    this.playbackManager.destroy()
    this.transportStatusEvent.destroy()
    this.lostEndpointEvent.destroy()
    this.transportControlEvent.destroy()
  }

  // — State —

  get state(): PlayQueueState {
    return this.#state
  }

  /** Tells of it also when it is the same. */
  protected setState(state: PlayQueueState): void {
    this.#state = state
    if (state === 'playing') this.heldTrackFailures = 0
    bus.emit(new Event('playback.playqueue.state', state))
  }

  /** Until the engine reports. */
  protected setStateWhileLoading(): void {
    this.setState(this.playbackManager.desiredPause ? 'paused' : 'loading')
  }

  get readyState(): PlayQueueReadyState {
    return this.#readyState
  }

  get pausedDueToInterruption(): boolean {
    return this.#pausedDueToInterruption
  }

  set pausedDueToInterruption(isPaused: boolean) {
    this.#pausedDueToInterruption = isPaused
    pq2log.info(`pausedDueToInterruption set to ${isPaused}`)
  }

  get shuffleModeActive(): boolean {
    return this.queue.shuffleActive
  }

  /** Where the current entry is in the queue, if there is one. */
  get currentTrackIndex(): number | undefined {
    return this.queue.current && this.queue.currentIndex
  }

  // — What plays —

  get currentlyPlaying(): TransportTrack | undefined {
    return this.playbackManager.current?.track
  }

  get currentlyQueued(): TransportTrack | undefined {
    return this.playbackManager.queued?.track
  }

  /** In milliseconds. */
  get currentTrackPosition(): number {
    return this.playbackManager.currentSeekPosition
  }

  /** In milliseconds. */
  get currentTrackDuration(): number {
    return this.playbackManager.currentDuration
  }

  get currentSignalPath(): SignalPath | undefined {
    return this.currentlyPlaying && this.playbackManager.currentSignalPath
  }

  get currentStationInfo(): StationInfo | undefined {
    return this.playbackManager.current?.stationInfo
  }

  get currentRadioStream(): RadioStream | undefined {
    return this.playbackManager.current?.radioStream
  }

  get isPlayingRadioStream(): boolean {
    return this.currentRadioStream !== undefined
  }

  get isClipping(): boolean {
    return this.playbackManager.clipping
  }

  /** Of the playing track and all that follow; -1 when there is no end. */
  get lengthSecondsRemaining(): number {
    if (this.currentLoopMode !== 'off' || this.isPlayingRadioStream) return -1
    const position = this.currentTrackPosition
    const left =
      this.currentlyPlaying && position >= 0 ? Math.round((this.currentTrackDuration - position) / 1000) : 0
    return Math.max(left, 0) + this.queue.upcomingSeconds
  }

  // — What follows —

  protected get nextTrack(): TransportTrack | undefined {
    if (this.isPlayingRadioStream) return undefined
    return this.#nextInQueue ?? this.radioNext?.currentTrack
  }

  /** The queue ends with the playing track; the radio may go on. */
  get isLastTrack(): boolean {
    return this.currentLoopMode === 'off' && !this.#nextInQueue
  }

  /** Remembered until anything happens to the queue, since finding it may take a walk through all of it. */
  get #nextInQueue(): TransportTrack | undefined {
    this.#foundNextTrack ??= { track: findNextTrack(this.queue, this.currentLoopMode) }
    return this.#foundNextTrack.track
  }

  invalidateNextTrackCache(): void {
    this.#foundNextTrack = undefined
  }

  /** Has the playback manager prepare what follows now. */
  protected requeue(): void {
    this.invalidateNextTrackCache()
    this.playbackManager.setQueued(this.nextTrack)
  }

  // — News —

  notifyChange(): void {
    if (!this.#destroying) this.listeners.change.notify(this.transport)
  }

  protected notifySeekChange(): void {
    const { current } = this.queue
    if (this.#destroying || !current) return
    this.listeners.seek.notify(this.transport, current.currentTrack, this.currentTrackPosition)
  }

  protected notifyNext(
    transition: NextTransitionType,
    from: TransportTrack | undefined,
    signalPath: SignalPath | undefined,
  ): void {
    if (!this.#destroying) this.listeners.next.notify(this.transport, transition, from, signalPath)
  }

  notifyError(error: PlayQueueError, retryValue: PlayQueueRetryValue, extra?: unknown): void {
    pq2log.severe(`PLAYBACK_ERROR: "PlayQueueError.${error}" retryValue:${retryValue} extra:${extra}\n`)
    if (!this.#destroying) this.listeners.error.notify(this.transport, error, retryValue)
  }

  notifyDevError(error: TransportError): void {
    pq2log.severe(`PLAYBACK_ERROR: "${error}"`)
    if (!this.#destroying) this.listeners.devError.notify(this.transport, error)
  }

  /** Tells everybody, also those who decide whether playing stops. */
  displayError(error: TransportError): void {
    bus.emit(new Event('playback.error', error))
    this.notifyDevError(error)
  }

  /** After most changes. */
  protected notifyChangeAndSeek(): void {
    this.notifyChange()
    this.notifySeekChange()
  }

  updateTransportStatus(): void {
    if (!this.#destroying) this.mediaSession.update()
  }

  // — The log —

  /** Frames what changes the queue: it is busy meanwhile, and the log shows how it was left. */
  protected run<T>(name: string, details: string, action: () => T): T {
    const end = this.pqlogOp(name, details)
    try {
      return action()
    } finally {
      end()
    }
  }

  /** Gives what is to be called at the operation's end. */
  protected pqlogOp(name: string, details: string): () => void {
    this.invalidateNextTrackCache()
    pq2log.info(`-->>>-- playqueue op start: ${name} (${details})`)
    this.#setReadyState('busy')
    return () => {
      pq2log.info(() => this.describe(`--<<<-- playqueue op end: ${name} (${details})`))
      this.#setReadyState('ready')
    }
  }

  #setReadyState(state: PlayQueueReadyState): void {
    this.#readyState = state
    if (this.#destroying || this.#toldReadyState === state) return
    this.#toldReadyState = state
    // Most operations have ended by the time that anybody hears of them.
    this.listeners.readyState.notifyOf(() => [this.transport, this.#readyState])
  }

  /** All of the queue's state that helps to understand the log. */
  protected describe(message: string): string {
    const { change, seek, readyState, metadata, error, devError } = this.listeners
    const uri = this.currentRadioStream?.uri
    return [
      `------ playqueue state ${this.state} LoopMode.${this.currentLoopMode} current:${this.currentlyPlaying} duration:${this.currentTrackDuration}ms rem:${this.lengthSecondsRemaining}s`,
      ...(uri === undefined ? [] : [`playing radio stream: '${uri}'`]),
      `callbacks change:${change.size} seek:${seek.size} ready:${readyState.size} metadata:${metadata.size} error:${error.size} deverror:${devError.size}`,
      this.playbackManager.showState({ doLog: false }),
      ...describeQueue(this.queue, this.radioNext),
      message,
    ].join('\n')
  }

  noteListenerCommand(command: string): void {
    this.listenerCommands++
    this.#logger.fine(`listener command: ${command}`)
  }
}
