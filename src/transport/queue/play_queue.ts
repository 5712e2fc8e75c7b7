import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import type { PauseMode } from '#src/engine/engine_types.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { pq2log, transportLog } from '#src/engine/transport_loggers.ts'
import type { VOSKConfig } from '#src/engine/vosk_config.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { Logger } from '#src/logging/logger.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { PlayActionAgent } from '#src/records/play_action_agent.ts'
import type { PlaybackStartTrigger } from '../analytics/playback_startup_profiler.ts'
import { MediaSession, type TransportStatusChange } from '../media_session.ts'
import type { PlaybackControl, PlaybackServices, SignalPath } from '../playback_services.ts'
import { onTransportControl } from '../system_buttons.ts'
import { groupTracksIntoItems } from '../tracks/group_tracks.ts'
import type { TransportItem } from '../tracks/transport_item.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import type { Transport } from '../transport.ts'
import type { TransportControl } from '../transport_control.ts'
import type { TransportCore } from '../transport_core.ts'
import { TransportError } from '../transport_errors.ts'
import { TransportEvent } from '../transport_event.ts'
import { moveItem } from './move_item.ts'
import { PlayOrder } from './play_order.ts'
import type {
  ClearMode,
  InsertionPoint,
  LoopMode,
  NextTransitionType,
  PlayQueueError,
  PlayQueueReadyState,
  PlayQueueRetryValue,
  PlayQueueState,
} from './play_queue_state.ts'
import { type HeldTrack, PlaybackReports } from './playback_reports.ts'
import { describeQueue } from './queue_description.ts'
import { QueuePlayer } from './queue_player.ts'
import { QueueListenerLists, QueueSubscriptions } from './queue_subscriptions.ts'
import { StoredPlayQueue } from './stored_play_queue.ts'
import { longestQueue, type TarnQueue } from './tarn_queue.ts'

/** `previous` goes back only while less than this has played, in milliseconds. */
const restartsAfter = 5000
/** A seek closer to the end, in milliseconds, means the next track. */
const seekMargin = 3000

export interface QueuePlaybackFailure {
  /** Playing had not begun yet. */
  readonly startup: boolean
  readonly type: string
  /** One of those after which nobody is asked for a review. */
  readonly problem?: boolean
}

/**
 * The phone's own play queue, as it is commanded and followed. Its order knows what follows what, its player has that
 * played, and the playback manager's reports bring it to where the music is.
 */
export class PlayQueue extends QueueSubscriptions {
  readonly transport: Transport
  readonly core: TransportCore
  readonly playbackEngine: PlaybackEngine
  readonly playbackManager: PlaybackControl
  readonly playbackFailureEvent = new TransportEvent<QueuePlaybackFailure>('playback_failure')
  readonly lostEndpointEvent = new TransportEvent<{ resuming: boolean; reason: unknown }>('lost_endpoint')
  readonly transportControlEvent = new TransportEvent<{ control: TransportControl }>('transport_control')
  readonly transportStatusEvent = new TransportEvent<TransportStatusChange>('transport_status')
  readonly listeners = new QueueListenerLists()
  /** For the reports of the playback manager. */
  readonly player: QueuePlayer
  /** How many commands came from outside. */
  listenerCommands = 0
  readonly #order = new PlayOrder()
  readonly #reports = new PlaybackReports(this)
  readonly #stored = new StoredPlayQueue()
  readonly #mediaSession = new MediaSession(this)
  readonly #logger = Logger.named('PlayQueue')
  #readyState: PlayQueueReadyState = 'busy'
  #toldReadyState: PlayQueueReadyState = 'busy'
  /** Operations within operations. */
  #depth = 0
  #destroying = false

  constructor(
    transport: Transport,
    engine: PlaybackEngine,
    core: TransportCore,
    { playbackManager }: Pick<PlaybackServices, 'playbackManager'>,
  ) {
    super()
    this.transport = transport
    this.playbackEngine = engine
    this.core = core
    this.playbackManager = playbackManager(core, engine, this.#reports)
    this.player = new QueuePlayer(this.#order, this.playbackManager, isPlaying =>
      this.#reports.onTrackChange(isPlaying),
    )
    this.#reports.listenTo(this.playbackManager)
    engine.whenInitialised(() => {
      engine.subscribeTransportControl(json => onTransportControl(this, json))
      if (!core.disposer.disposed) core.disposer.timer(clock.every(500, () => this.updateTransportStatus()))
    })
    core.disposer.subscription(
      core.connectivity.screenChanges.subscribe(() => this.processConnectionChange()),
    )
  }

  get destroying(): boolean {
    return this.#destroying
  }

  /** Nobody hears of the queue from then on. */
  destroy(): void {
    if (this.#destroying) return
    this.#destroying = true
    this.listeners.end()
    this.player.destroy()
    this.transportStatusEvent.destroy()
    this.lostEndpointEvent.destroy()
    this.transportControlEvent.destroy()
  }

  /** For each new answer of the connectivity, since other tracks may be at hand now. */
  processConnectionChange(): void {
    if (this.#destroying) return
    pq2log.fine('connection change; recheck queue')
    this.#mediaSession.retryArtwork()
    this.#reports.onTrackChange(false)
  }

  // — What it is —

  get queue(): TarnQueue {
    return this.#order.queue
  }

  get state(): PlayQueueState {
    return this.player.state
  }

  get readyState(): PlayQueueReadyState {
    return this.#readyState
  }

  get pausedDueToInterruption(): boolean {
    return this.player.pausedDueToInterruption
  }

  set pausedDueToInterruption(isPaused: boolean) {
    this.player.pausedDueToInterruption = isPaused
  }

  get shuffleModeActive(): boolean {
    return this.queue.shuffleActive
  }

  /** Where the current entry is in the queue, if there is one. */
  get currentTrackIndex(): number | undefined {
    return this.queue.current && this.queue.currentIndex
  }

  /** There is something to play, and it can be had at present. */
  get canPlay(): boolean {
    return this.isPlayingRadioStream || this.#order.canPlay
  }

  /** The queue ends with the playing track; the radio may go on. */
  get isLastTrack(): boolean {
    return this.#order.isLastTrack
  }

  findTransportItemInQueueById(id: string): TransportItem | undefined {
    return this.queue.findTransportItemById(id)
  }

  /** How often a changed queue was stored. */
  get queueStateToken(): number {
    return this.#stored.count
  }

  // — What plays —

  get currentlyPlaying(): TransportTrack | undefined {
    return this.playbackManager.current?.track
  }

  /** What the player has ready to follow without a gap. */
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

  /** What the playing station last said of its programme. */
  get radioSubtitle(): string | undefined {
    return this.#mediaSession.radioSubtitle
  }

  get isPlayingRadioStream(): boolean {
    return this.player.isPlayingRadioStream
  }

  get isClipping(): boolean {
    return this.playbackManager.clipping
  }

  /** Of the playing track and all that follow; -1 when there is no end. */
  get lengthSecondsRemaining(): number {
    if (this.loopMode !== 'off' || this.isPlayingRadioStream) return -1
    const position = this.currentTrackPosition
    const left =
      this.currentlyPlaying && position >= 0 ? Math.round((this.currentTrackDuration - position) / 1000) : 0
    return Math.max(left, 0) + this.queue.upcomingSeconds
  }

  // — Playing —

  playTracks(
    sourceId: string | undefined,
    action: PlayAction,
    agent: PlayActionAgent,
    sourceObjectType: string,
    startSeekMs: number | undefined,
    tracks: readonly TrackWithSourcePlaylistItemId[],
  ): void {
    const details = `(track count:${tracks.length}) who:${agent} sourceObjectType:${sourceObjectType} objectId:${sourceId}`
    this.#run('playTracks', details, () => {
      const profileId = this.core.profileManager.selectedProfile?.profileId
      if (tracks.length === 0) pq2log.severe('_groupTracksIntoItems called with empty track list; ignoring')
      else if (profileId === undefined) pq2log.severe('_groupTracksIntoItems: no selected profile; ignoring')
      else {
        const source = { profileId, sourceId, sourceObjectType, agent }
        this.#playItems(action, groupTracksIntoItems(tracks, source), startSeekMs)
      }
    })
  }

  /** For the radio: the user's wish to hear music holds on. */
  playItem(action: PlayAction, item: TransportItem): void {
    this.#run('playItem', '', () => {
      if (this.#playItems(action, [item])) this.transport.notifyUserPlayAction()
    })
  }

  /** False when none of them can be played. `startSeekMs` is a place in the first track. */
  #playItems(action: PlayAction, items: readonly TransportItem[], startSeekMs?: number): boolean {
    const { queue } = this
    switch (action) {
      case 'playNow':
      case 'shuffle':
        if (!this.#playNow(action === 'shuffle' ? random.shuffled(items) : items, startSeekMs)) return false
        break
      case 'addNext':
        queue.addFirstUpcoming(items)
        break
      case 'queue':
        queue.addLastUpcoming(items)
        break
      case 'startRadio':
        pq2log.severe(`PlayAction.${action} not implemented`)
        break
      default:
        pq2log.severe(`PlayAction.${action} not supported`)
    }
    this.adjustQueueSizeForCriticalLimit()
    this.#loadFirst()
    return true
  }

  #playNow(items: readonly TransportItem[], startSeekMs: number | undefined): boolean {
    const { queue } = this
    queue.shuffleActive = false
    this.pausedDueToInterruption = false
    const index = queue.length
    queue.addLastUpcoming(items)
    if (items.some(({ hasAvailableTracks }) => hasAvailableTracks))
      return this.#playFromHereIndex(index, { seekP: startSeekMs })
    this.displayError(TransportError.playbackFailedOther)
    return false
  }

  /** What has come behind the end of a queue waits there, paused; also while a station plays on. */
  #loadFirst(): void {
    if (this.queue.current || this.queue.upcomingLength === 0) return
    this.queue.shiftOneToHistory()
    if (this.isPlayingRadioStream) return
    this.playbackManager.setPause(true)
    this.player.load()
  }

  /** False when nothing has changed. */
  playFromHere(item: TransportItem, trackIndex: number): boolean {
    return this.#run('playFromHere', `(${item},trackIndex:${trackIndex})`, () => {
      if (!item.hasAvailableTracks) {
        this.displayError(TransportError.playbackFailedOther)
        return false
      }
      const index = this.queue.findIndex(item)
      if (!item.tracks[trackIndex]) pq2log.severe(`invalid track index: ${trackIndex}`)
      else if (index === undefined) pq2log.severe('item not in queue')
      else return this.#playFromHereIndex(index, { trackIndex })
      return false
    })
  }

  #playFromHereIndex(
    index: number,
    { seekP, trackIndex = 0 }: { seekP?: number | undefined; trackIndex?: number },
  ): boolean {
    const { queue } = this
    const item = queue.at(index)
    const track = item?.tracks[trackIndex]
    if (!item) {
      pq2log.severe(`itemIndex out of range (${index})`)
      return false
    }
    const isThere =
      item === queue.current && trackIndex === item.currentTrackIndex && !this.isPlayingRadioStream
    if (!track || isThere) {
      pq2log.severe(`trackIndex out of range (ii:${index}, ti:${trackIndex})`)
      return false
    }
    queue.goTo(index)
    this.pausedDueToInterruption = false
    if (track.isAvailableForPlayback) {
      item.currentTrackIndex = trackIndex
      if (seekP !== undefined) track.resumedFromContinueListening = true
      this.player.load({ seekP, startPlayback: true })
    } else {
      // Not `next`, which leaves a station that plays alone.
      this.#move(() => this.#order.advance())
      this.playbackManager.setPause(false)
    }
    return true
  }

  playRadioStream(station: StationInfo, stream?: RadioStream): void {
    this.#run('playRadioStream', '', () => {
      const chosen = stream ?? station.streams.find(({ isDefault }) => isDefault) ?? station.streams[0]
      if (!chosen) return pq2log.severe(`no stream of ${station.station.name}`)
      this.queue.shuffleActive = false
      this.#mediaSession.radioSubtitle = undefined
      this.playbackManager.setRadioStream(station, chosen)
      this.pausedDueToInterruption = false
      this.playbackManager.setPause(false)
    })
  }

  /** With whether it is what the queue is at now. None when its entry is gone. */
  takeHeldTrack(): (HeldTrack & { readonly isCurrent: boolean }) | undefined {
    const held = this.#reports.takeHeldTrack()
    if (!held || !this.findTransportItemInQueueById(held.item.transportItemId)) return undefined
    const { current } = this.queue
    return { ...held, isCurrent: current === held.item && current.currentTrackIndex === held.trackIndex }
  }

  // — The radio that continues the queue —

  /** What is to play when nothing in the queue follows. */
  get tarnRadioNext(): TransportItem | undefined {
    return this.#order.radioNext
  }

  setTarnRadioNext(item: TransportItem | undefined): void {
    if (item === this.#order.radioNext) return
    this.#run('setTarnRadioNext', String(item), () => {
      this.#order.radioNext = item
    })
  }

  /** In a tunnel, it waits in the queue as everything else does. `then` is there to go on with after a long one. */
  keepTarnRadioNext(then: TransportItem | undefined): void {
    const item = this.tarnRadioNext
    // A loop goes on without the radio.
    if (!item || this.loopMode !== 'off') return
    this.#run('keepTarnRadioNext', String(item), () => {
      this.#order.radioNext = undefined
      this.queue.addLastUpcoming(then ? [item, then] : [item])
    })
  }

  /** The engine can prepare while the radio's session starts. */
  aboutToStartTarnRadio(): void {
    this.playbackEngine.aboutToPlay()
  }

  // — Moving through the queue —

  next(): void {
    this.#run('next', '', () => {
      if (this.isPlayingRadioStream) return pq2log.severe('next called when isPlayingRadioStream=true')
      if (this.nextAllowed) this.#move(() => this.#order.advance())
    })
  }

  get nextAllowed(): boolean {
    const { isLoopOfOne, hasMore } = this.#order
    // What can't be had in a tunnel is still wanted after it.
    if (!this.queue.current || isLoopOfOne || (hasMore && this.isCutOff)) return false
    return this.player.next !== undefined || this.transport.tarnRadio.autoRadio
  }

  /** Without a network, nothing else can be played, and no radio begins. */
  get isCutOff(): boolean {
    return !this.core.availabilityManager.hasConnectivity && !this.#order.canGoOn
  }

  #move(move: () => void): void {
    const { currentlyPlaying, currentSignalPath } = this
    move()
    this.player.goOn()
    this.notifyNext('user', currentlyPlaying, currentSignalPath)
  }

  previous(): void {
    this.#run('previous', `currentSeekPosition:${this.currentTrackPosition}`, () => {
      if (this.isPlayingRadioStream) return pq2log.severe('previous called when isPlayingRadioStream=true')
      if (!this.#restartsOnPrevious && this.#order.goBack()) {
        this.player.load()
        this.noteListenerCommand('previous')
      } else if (this.currentlyPlaying) this.playbackManager.seek(0)
    })
  }

  get prevAllowed(): boolean {
    const { current, historyLength } = this.queue
    return historyLength > 0 || (current !== undefined && current.currentTrackIndex > 0)
  }

  get #restartsOnPrevious(): boolean {
    const { currentlyPlaying } = this
    if (!currentlyPlaying) return false
    const isAtStart = this.queue.historyLength === 0 && currentlyPlaying.index === 0
    return isAtStart || this.currentTrackPosition >= restartsAfter
  }

  seek(ms: number): void {
    this.#run('seek', '', () => {
      const duration = this.currentTrackDuration
      if (this.isPlayingRadioStream) pq2log.severe('seek called when isPlayingRadioStream=true')
      else if (duration > 0 && duration - ms < seekMargin) this.next()
      else this.playbackManager.seek(ms)
    })
  }

  /** False when there is nothing to play. */
  setPause(
    mode: PauseMode,
    { reason, trigger = 'initial' }: { reason?: string | undefined; trigger?: PlaybackStartTrigger } = {},
  ): boolean {
    // Nobody hears of it, or whoever wants music would ask again at once.
    if (mode === 'Unpause' && !this.canPlay) return false
    return this.#run('setPause', `PauseMode.${mode} reason:${reason ?? null}`, () => {
      const pause = mode === 'TogglePause' ? !this.playbackManager.desiredPause : mode === 'Pause'
      bus.emit(new Event('playback.user_paused', pause))
      this.pausedDueToInterruption = false
      this.playbackManager.setPause(pause, { trigger })
      return true
    })
  }

  /** Where the sound goes changes; what plays goes on there. */
  async reconfigureVOSK(config: VOSKConfig, avoidResumingPlayback: boolean): Promise<void> {
    const { currentlyPlaying: track, currentTrackPosition: seekP, currentTrackDuration: duration } = this
    const resumes = this.state === 'loading' || (track !== undefined && this.state === 'playing')
    pq2log.info(`reconfigureVOSK track: ${track} seekp: ${seekP} duration: ${duration} resume:${resumes}`)
    const { playbackManager } = this
    playbackManager.setPause(true)
    playbackManager.prepareForVOSKReconfiguration()
    await this.playbackEngine.reconfigureVOSK(config)
    if (this.#destroying) return
    // Somebody may have chosen another one meanwhile.
    if (track && track === this.currentlyPlaying)
      playbackManager.setTrack(track, { seekP, duration, nextTrack: this.player.next })
    if (resumes && !avoidResumingPlayback) playbackManager.setPause(false)
  }

  // — Order —

  get loopMode(): LoopMode {
    return this.#order.loopMode
  }

  set loopMode(mode: LoopMode) {
    this.#run('setLoopMode', `LoopMode.${mode}`, () => {
      this.#order.loopMode = mode
    })
  }

  setShuffleMode(isOn: boolean): void {
    this.#run('setShuffleMode', `(${isOn}) prev:${this.shuffleModeActive}`, () => {
      this.queue.shuffleActive = isOn
    })
  }

  /** What is to come plays on in its present order, while later moves change only the shuffled one. */
  setShuffleKeepingOrder(): void {
    this.#run('setShuffleKeepingOrder', `prev:${this.shuffleModeActive}`, () =>
      this.queue.shuffleKeepingOrder(),
    )
  }

  /** They keep their order. */
  moveItems(items: readonly TransportItem[], point: InsertionPoint, reference?: TransportItem): void {
    this.#run('moveItems', String(items.length), () => {
      const inTurn = point === 'start' || point === 'after' ? items.toReversed() : items
      for (const item of inTurn) moveItem(this.queue, item, point, reference)
      this.#loadFirst()
    })
  }

  removeItems(items: readonly TransportItem[]): void {
    this.#run('removeItems', String(items.length), () => {
      const { queue } = this
      const { current } = queue
      const removed = new Set(items)
      const losesCurrent = current !== undefined && removed.delete(current)
      queue.removeAll(removed)
      if (!losesCurrent) return
      const leave = () => {
        // Its other tracks go with it, and under `loop` it must not come back at the end.
        current.currentTrackIndex = current.tracks.length - 1
        this.#order.advance({ repeats: false })
        queue.removeAll(new Set([current]))
      }
      if (this.isPlayingRadioStream) return leave()
      this.player.stop({ forceStop: true })
      this.#move(leave)
    })
  }

  clear(mode: ClearMode): void {
    this.#run('clear', `ClearMode.${mode}`, () => {
      if (mode === 'upcoming' || (mode === 'auto' && this.queue.upcomingLength > 0))
        return this.queue.clearUpcoming()
      // It would go on with the next track as soon as nothing plays.
      this.transport.tarnRadio.endSession()
      this.queue.clear()
      this.player.stop()
    })
  }

  /** Drops the oldest entries and, if they aren't enough, the last ones. */
  adjustQueueSizeForCriticalLimit(): void {
    const { length } = this.queue
    this.queue.limitLength(longestQueue)
    if (this.queue.length < length)
      transportLog.warning(`Large play queue reduced from ${length} items to ${this.queue.length} items.`)
  }

  // — After a restart —

  storeState(): void {
    if (!this.#destroying) this.#stored.store(this.player)
  }

  async loadState(): Promise<void> {
    const end = this.#begin('loadState', '')
    try {
      const { station, loopMode, place } = await this.#stored.load(this.queue, this.core)
      if (this.#destroying) return
      this.act(() => {
        this.pausedDueToInterruption = false
        this.playbackManager.setPause(true)
        this.#order.radioNext = undefined
        this.#order.loopMode = loopMode
        if (station) this.playbackManager.setRadioStream(station.stationInfo, station.radioStream)
        else if (!this.player.load(place)) this.playbackManager.clearTracks()
      })
    } finally {
      end()
    }
  }

  // — Whatever happens —

  /**
   * Everything that changes the queue runs in here. Once it has ended, what follows now is prepared, and everybody hears
   * of the queue as it is.
   */
  act<T>(action: () => T): T {
    this.#order.forgetNext()
    this.#depth++
    try {
      return action()
    } finally {
      this.#depth--
      if (this.#depth === 0 && !this.#destroying) {
        this.player.prepareNext({ isOffline: !this.core.availabilityManager.hasConnectivity })
        this.notifyChange()
        this.notifySeekChange()
        this.updateTransportStatus()
      }
    }
  }

  /** A command: the queue is busy meanwhile, and the log shows how it was left. */
  #run<T>(name: string, details: string, action: () => T): T {
    const end = this.#begin(name, details)
    try {
      return this.act(action)
    } finally {
      end()
    }
  }

  /** Gives what is to be called at the command's end. */
  #begin(name: string, details: string): () => void {
    pq2log.info(`-->>>-- playqueue op start: ${name} (${details})`)
    this.#setReadyState('busy')
    return () => {
      pq2log.info(() => describeQueue(this, `--<<<-- playqueue op end: ${name} (${details})`))
      this.#setReadyState('ready')
    }
  }

  #setReadyState(state: PlayQueueReadyState): void {
    this.#readyState = state
    if (this.#toldReadyState === state) return
    this.#toldReadyState = state
    // Most operations have ended by the time that anybody hears of them.
    this.listeners.readyState.notifyOf(() => [this.transport, this.#readyState])
  }

  noteListenerCommand(command: string): void {
    this.listenerCommands++
    this.#logger.fine(`listener command: ${command}`)
  }

  // — News —

  notifyChange(): void {
    this.listeners.change.notify(this.transport)
  }

  notifySeekChange(): void {
    const { track } = this.#order
    if (track) this.listeners.seek.notify(this.transport, track, this.currentTrackPosition)
  }

  notifyNext(
    transition: NextTransitionType,
    from: TransportTrack | undefined,
    signalPath: SignalPath | undefined,
  ): void {
    this.listeners.next.notify(this.transport, transition, from, signalPath)
  }

  notifyError(error: PlayQueueError, retryValue: PlayQueueRetryValue, extra?: unknown): void {
    pq2log.severe(`PLAYBACK_ERROR: "PlayQueueError.${error}" retryValue:${retryValue} extra:${extra}\n`)
    this.listeners.error.notify(this.transport, error, retryValue)
  }

  notifyDevError(error: TransportError): void {
    pq2log.severe(`PLAYBACK_ERROR: "${error}"`)
    this.listeners.devError.notify(this.transport, error)
  }

  /** Tells everybody, also those who decide whether playing stops. */
  displayError(error: TransportError): void {
    bus.emit(new Event('playback.error', error))
    this.notifyDevError(error)
  }

  /** Of a station. */
  notifyMetadata(key: string, value: string): void {
    if (key === 'subtitle') this.#mediaSession.radioSubtitle = value
    this.listeners.metadata.notify(this.transport, key, value)
  }

  notifyClipping(isClipping: boolean): void {
    this.listeners.clipping.notify(this.transport, isClipping)
  }

  updateTransportStatus(): void {
    if (!this.#destroying) this.#mediaSession.update()
  }

  /** The system's player may have lost it with the endpoint. */
  showArtworkAgain(): void {
    this.#mediaSession.forgetArtwork()
    this.updateTransportStatus()
  }
}
