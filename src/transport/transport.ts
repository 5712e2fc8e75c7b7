/*
 * Turns the application's requests to play, pause, skip and change the queue into calls on the
 * play queue, the radio, the interruption handling and the engine's configuration. Constructing a
 * transport starts the engine; when that is ready the stored state is loaded after a short delay,
 * and lateInit() then configures the engine and runs the commands that came too early. Until then
 * #ensureInitialised collects commands in #pendingCommands, while getters and some direct changes
 * go straight to the queue. After destroy() commands are dropped, and the asynchronous steps of
 * the start give up at their next look at `destroying`.
 */
import type { ValueListenable } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { random } from '#common/random.ts'
import { di } from '#common/service_locator.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { Bits } from '#src/bits/bits.ts'
import type { PauseMode, VolumeState } from '#src/engine/engine_types.ts'
import { adoptNativeEngineFacade } from '#src/engine/native_engine_facade.ts'
import { PlaybackEngine } from '#src/engine/playback_engine.ts'
import type { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'
import type { Event } from '#src/events/event_bus.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { countStart } from '#src/library/play_requests/latest_wish.ts'
import { reportPlayActionAnalyticsEvent } from '#src/library/play_requests/play_action_analytics.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { PlayActionAgent } from '#src/records/play_action_agent.ts'
import type { PlaybackStartupProfiler } from './analytics/playback_startup_profiler.ts'
import { EngineConfiguration } from './engine_configuration.ts'
import type {
  AudioDeviceChange,
  AudioDevices,
  Interruptions,
  PlaybackServices,
  UsageReports,
} from './playback_services.ts'
import { PlayQueue } from './queue/play_queue.ts'
import type {
  ClearMode,
  InsertionPoint,
  LoopMode,
  PlayQueueState,
  TransportMode,
} from './queue/play_queue_state.ts'
import { type QueueListenerLists, QueueSubscriptions } from './queue/queue_subscriptions.ts'
import { TarnRadio, type TarnRadioPlayMode } from './radio/tarn_radio.ts'
import type { TransportItem } from './tracks/transport_item.ts'
import type { TransportControl } from './transport_control.ts'
import type { TransportCore } from './transport_core.ts'

/** Milliseconds between the engine's start and the reading of the stored queue. */
const loadsAfter = 200
/**
 * Milliseconds between two storings of the queue, the radio and the usage reports, counted from
 * the end of loading.
 */
const storesEvery = 3000

type VolumeListener = (transport: Transport, muted: boolean, volume: number) => void

/**
 * These add to the queue without asking for music now: playTracks confirms no takeover for them
 * and leaves the wish for playback as it is. Any action not listed here counts as a start.
 */
const queueingActions: readonly PlayAction[] = ['queue', 'queueFromHere', 'addNext', 'addNextFromHere']

/**
 * By which the rest of the application plays music on the phone. Commands that change what plays wait until the stored
 * queue is there and the engine is configured, and then run in their order; everything else answers at once.
 */
export class Transport extends QueueSubscriptions {
  readonly core: TransportCore
  readonly playbackEngine = new PlaybackEngine()
  readonly transportPreferences = di.get(PreferencesManager).transportPreferences
  readonly playQueue: PlayQueue
  readonly tarnRadio: TarnRadio
  readonly usageReportMgr: UsageReports
  readonly audioDeviceManager: AudioDevices
  readonly interruptionManager: Interruptions
  readonly volumeListeners = new Set<VolumeListener>()
  /**
   * Made after playbackEngine and transportPreferences but before the constructor's body runs, so
   * core and playQueue are still undefined when its own constructor is given this transport.
   */
  readonly #configuration = new EngineConfiguration(this)
  /** Set by whoever tests without a sound device. */
  readonly #nullOutputOverride: ValueListenable<VOSKNullOutput | undefined> | undefined
  /**
   * Resolved by #load after its last step, even if steps failed, and by destroy(), so that nobody
   * waits for a queue that won't come.
   */
  readonly #stateLoaded = Promise.withResolvers<void>()
  readonly #ready = Promise.withResolvers<void>()
  /** Commands run at once. */
  #isReady = false
  /**
   * First in, first out. Filled by #ensureInitialised while #isReady is false and emptied by
   * #finishInit.
   */
  #pendingCommands: (() => unknown)[] = []
  #lateInit: Promise<void> | undefined
  #storeStateTimer: Timer | undefined

  constructor(
    core: TransportCore,
    nullOutputOverride: ValueListenable<VOSKNullOutput | undefined> | undefined,
    services: PlaybackServices,
  ) {
    super()
    this.core = core
    this.#nullOutputOverride = nullOutputOverride
    // The queue comes first, because the radio and the three services below are handed it.
    this.playQueue = new PlayQueue(this, this.playbackEngine, core, services)
    this.tarnRadio = new TarnRadio(core, this.playQueue)
    this.usageReportMgr = services.usageReportManager(this.playQueue, core)
    this.audioDeviceManager = services.audioDeviceManager(this.playQueue, core)
    this.interruptionManager = services.interruptionManager(this, this.playQueue)
    // These two handlers belong to the core's disposer and aren't removed by destroy(), so they
    // can still be called after it; #reportPlayback therefore looks at `destroying` itself.
    core.disposer.busHandler('playback.playqueue.state', this.#reportPlayback)
    core.disposer.busHandler('playback.playqueue.state', this.#dropUnusedDeviceTakeover)
    // Has to be set before #startEngine, which hands this configuration to the engine. Later
    // changes arrive through the listener.
    this.#configuration.voskConfig.nullOutput = nullOutputOverride?.value
    nullOutputOverride?.addListener(this.#useNullOutputOverride)
    unawaited(this.#startEngine(), 'starting the playback engine')
  }

  // — Start and end —

  async #startEngine(): Promise<void> {
    const usesFacade = Bits.get('tarnmobile.playback.native_facade.enabled').getBool(true)
    // Registered before initialise() is called, so that an engine which becomes ready during that
    // call isn't missed.
    this.playbackEngine.whenInitialised(() => unawaited(this.#onEngineReady(), 'preparing to play'))
    await this.playbackEngine.initialise(
      Loggers.playback,
      this.#configuration.voskConfig,
      this.transportPreferences.usbDeviceVolumeLevelTableAndroid,
      usesFacade ? adoptNativeEngineFacade : undefined,
      position => this.playQueue.seek(position),
    )
  }

  /**
   * Prepares what playing needs: a zone id, kept once it exists, then the interruption handling,
   * then the subscriptions to the engine, and last the timer for loading. Engine events therefore
   * reach this transport only after the interruption handling is initialised.
   */
  async #onEngineReady(): Promise<void> {
    if (this.destroying) return
    this.transportPreferences.zoneId ??= random.uuid()
    await this.interruptionManager.initialize(this.audioDeviceManager)
    // destroy() may have come during the wait. Subscribing now would leave listeners on the engine
    // that nothing removes any more.
    if (this.destroying) return
    this.playbackEngine.subscribeVolumeStateChanged(this.#notifyVolumeChanged)
    this.playbackEngine.subscribeStatusFeedback(this.#configuration.onStatusFeedback)
    clock.after(loadsAfter, () => unawaited(this.#load(), 'loading the stored play queue'))
  }

  /**
   * Loads the three states strictly one after another. A step that fails is logged and passed
   * over, so a play queue that can't be read still lets the radio load and the commands run.
   */
  async #load(): Promise<void> {
    if (this.destroying) return
    const steps: [what: string, step: { loadState(): Promise<void> }][] = [
      ['Usage report', this.usageReportMgr],
      ['Play queue', this.playQueue],
      ['Tarn Radio', this.tarnRadio],
    ]
    for (const [what, step] of steps) {
      try {
        await step.loadState()
      } catch (error) {
        Loggers.playback.severe(`${what} state load failed`, error, stackOf(error))
      }
      // Leaves without resolving #stateLoaded, which destroy() has seen to, and without starting a
      // timer that nobody would cancel.
      if (this.destroying) return
    }
    this.#stateLoaded.resolve()
    // Storing begins only after loading; earlier, the still empty queue could be written over the
    // stored one.
    this.#storeStateTimer = clock.every(storesEvery, () => this.#storeState())
  }

  #storeState(): void {
    this.playQueue.storeState()
    this.tarnRadio.storeState()
    this.usageReportMgr.storeState()
  }

  /** Resolves once the stored queue is there, or can't be had. */
  get queueRestored(): Promise<void> {
    return this.#stateLoaded.promise
  }

  /** Resolves when commands run, and never if that doesn't come about. */
  get ready(): Promise<void> {
    return this.#ready.promise
  }

  /** To be called when the sound-processing presets exist. Resolves when commands run. */
  lateInit(): Promise<void> {
    // Further calls share the first run, since a second one would register the handlers again.
    this.#lateInit ??= this.#finishInit()
    return this.#lateInit
  }

  /**
   * The second half of the start, in a fixed order: stored state, engine preferences, sound
   * settings, waiting commands, and only then #isReady. If the transport ends meanwhile, this
   * returns early, so lateInit() resolves although `ready` stays pending.
   */
  async #finishInit(): Promise<void> {
    await this.#stateLoaded.promise
    if (this.destroying) return
    const { disposer } = this.core
    disposer.busHandler('dsp.settings.change', this.#configuration.onDspSettingsChange)
    // Awaited so that the sound settings and the first commands meet an engine that already
    // follows the preferences. A failure is logged inside and doesn't hold up the commands.
    await this.#updateTransportPreferences()
    if (this.destroying) return
    this.#configuration.updateDSPPreferences()
    // Added after the first update, so only later changes come this way. The disposer may keep the
    // listener longer than this transport lives, hence the check.
    disposer.listen(this.transportPreferences, () => {
      if (!this.destroying) unawaited(this.#updateTransportPreferences(), 'configuring the engine')
    })
    // Takes commands one at a time while #isReady is still false: a seek() that arrives while a
    // playTracks() and a next() are being worked off is appended and runs third, instead of
    // overtaking them. No await lies between finding the list empty and setting #isReady, so no
    // command can slip in between and be left behind.
    for (let command = this.#pendingCommands.shift(); command; command = this.#pendingCommands.shift()) {
      try {
        // Awaited so that a command that returns a promise is finished before the next begins. One
        // that fails is logged, and the rest still run.
        await command()
      } catch (error) {
        Loggers.playback.severe('Queued transport command failed', error, stackOf(error))
      }
      if (this.destroying) return
    }
    this.#isReady = true
    this.#ready.resolve()
  }

  async #updateTransportPreferences(): Promise<void> {
    try {
      await this.#configuration.updateTransportPreferences()
    } catch (error) {
      Loggers.playback.severe('Transport preferences update failed', error, stackOf(error))
    }
  }

  /**
   * Drops the command after the end, runs it at once when ready, and otherwise puts it aside. Run
   * at once, its exceptions reach the caller; put aside, they are logged by #finishInit. Values a
   * command reads inside its function are those of the time it runs, not of the time it was asked
   * for.
   */
  #ensureInitialised(command: () => unknown): void {
    if (this.destroying) return
    if (this.#isReady) command()
    else this.#pendingCommands.push(command)
  }

  /**
   * The queue keeps this state, so the steps of destroy() that come before playQueue.destroy()
   * still run with it false.
   */
  get destroying(): boolean {
    return this.playQueue.destroying
  }

  /**
   * May be called again; the second call returns at once. The queue ends before the radio that
   * works on it, and the engine is disposed of last, because the lines before still unsubscribe
   * from it.
   */
  destroy(): void {
    if (this.destroying) return
    this.#nullOutputOverride?.removeListener(this.#useNullOutputOverride)
    this.interruptionManager.cleanup()
    this.#configuration.destroy()
    this.playQueue.destroy()
    // Told directly, so that the relay learns of the end without depending on a last event from
    // the queue.
    this.core.connectivityAppStart.playbackRelay.report(false)
    this.usageReportMgr.destroy()
    this.tarnRadio.destroy()
    this.#storeStateTimer?.cancel()
    // Frees those who wait for queueRestored and lets #finishInit go on to its check of
    // `destroying`. Without effect if loading was already over.
    this.#stateLoaded.resolve()
    this.playbackEngine.unsubscribeVolumeStateChanged(this.#notifyVolumeChanged)
    this.playbackEngine.unsubscribeStatusFeedback(this.#configuration.onStatusFeedback)
    this.playbackEngine.dispose()
  }

  /**
   * A field and not a method, so that addListener and removeListener get the same function. The
   * output is read when the change is told: two changes before the start is over are both applied,
   * in their order.
   */
  readonly #useNullOutputOverride = (): void => {
    const output = this.#nullOutputOverride?.value
    this.#ensureInitialised(() => this.#configuration.useNullOutput(output))
  }

  readonly #notifyVolumeChanged = ({ muted, level }: VolumeState): void => {
    for (const listener of this.volumeListeners) listener(this, muted, level)
  }

  readonly #reportPlayback = ({ payload }: Event<PlayQueueState>): void => {
    // 'loading' counts as playing, so that a track being loaded isn't reported as a stop.
    const isPlaying = !this.destroying && (payload === 'playing' || payload === 'loading')
    this.core.connectivityAppStart.playbackRelay.report(isPlaying)
  }

  /** Once it plays here, a consent that wasn't needed must not serve another time. */
  readonly #dropUnusedDeviceTakeover = ({ payload }: Event<PlayQueueState>): void => {
    // Waits for 'playing'; while the state is still 'loading' the consent is kept.
    if (payload === 'playing') this.core.api.dropDeviceTakeover()
  }

  /**
   * Called before the queue is told to start or skip, so that the consent is already there when
   * playing begins.
   */
  #confirmDeviceTakeover(): void {
    this.core.api.confirmDeviceTakeover()
  }

  // — Playing —

  playTracks(
    sourceObjectId: string | undefined,
    action: PlayAction,
    sourceObjectType: string,
    tracks: readonly TrackWithSourcePlaylistItemId[],
    { mixId, playActionAgent = 'user', startSeekMs }: PlayTracksOptions = {},
  ): void {
    // This and notePlay run at once, even if the command below is put aside, so they follow the
    // order in which things were asked for.
    countStart(action)
    this.tarnRadio.notePlay(action)
    this.#ensureInitialised(() => {
      const { interruptionManager, playQueue } = this
      const available = tracks.filter(({ track }) => track.isAvailableForPlayback)
      const isQueueing = queueingActions.includes(action)
      // With nothing playable the queue stays untouched: no takeover is confirmed, no error is
      // told and nothing is reported. Only the wish is passed on.
      if (available.length === 0) {
        // What plays goes on for whoever only wanted more of it.
        const desiredPlaybackState = isQueueing ? interruptionManager.desiredPlaybackState : 'paused'
        return interruptionManager.notifyUserPlayAction({ desiredPlaybackState })
      }
      // Some tracks are left out but the others play: of 'a gone' only a is queued, and the
      // listeners are told once.
      if (available.length < tracks.length)
        playQueue.notifyError('someTracksNotAvailableForPlayback', 'notApplicable')
      if (!isQueueing) this.#confirmDeviceTakeover()
      playQueue.noteListenerCommand(`play tracks: ${action}`)
      playQueue.playTracks(sourceObjectId, action, playActionAgent, sourceObjectType, startSeekMs, available)
      const desiredPlaybackState = isQueueing ? interruptionManager.desiredPlaybackState : 'active'
      interruptionManager.notifyUserPlayAction({ desiredPlaybackState })
      // Single tracks are counted one by one, and only those available; anything else counts as
      // one. Two playable tracks offered as 'track' give 2, an album of twelve gives 1.
      const itemCount = sourceObjectType === 'track' ? available.length : 1
      this.#reportPlayAction(itemCount, sourceObjectType, action, mixId)
    })
  }

  playFromHere(item: TransportItem, { trackIndex = 0 } = {}): void {
    countStart()
    this.#ensureInitialised(() => {
      const { interruptionManager, playQueue } = this
      // Also true for an index outside the item's tracks, which is treated like a track that isn't
      // available: the queue is left alone and the wish becomes 'paused'.
      if (!item.tracks[trackIndex]?.isAvailableForPlayback)
        return interruptionManager.notifyUserPlayAction({ desiredPlaybackState: 'paused' })
      this.#confirmDeviceTakeover()
      playQueue.noteListenerCommand('play from here')
      this.tarnRadio.forgetAwaited()
      // Before the wish for music is known, which would start the track that was paused and give it the consent.
      playQueue.playFromHere(item, trackIndex)
      interruptionManager.notifyUserPlayAction()
      this.#reportPlayAction(1, 'track', 'playFromHere')
    })
  }

  #reportPlayAction(itemCount: number, itemType: string, action: PlayAction, mixId?: string): void {
    const { selectedProfile } = this.core.profileManager
    // Without a selected profile there is nobody to report for, and the action goes unreported.
    if (selectedProfile)
      reportPlayActionAnalyticsEvent(itemCount, itemType, action, selectedProfile.profileId, { mixId })
  }

  setPause(
    mode: PauseMode,
    { reason, userPlay = true }: { reason?: string | undefined; userPlay?: boolean } = {},
  ): void {
    this.#ensureInitialised(() => {
      // Worked out when the command runs and before setPause changes the state: TogglePause is a
      // start only if a pause is wanted at that moment. With userPlay false playback may start,
      // but no takeover is confirmed.
      const starts = mode === 'Unpause' || (mode === 'TogglePause' && this.pauseRequested)
      if (userPlay && starts) this.#confirmDeviceTakeover()
      // The interruption handling hears of it only if the queue accepted the change.
      if (this.playQueue.setPause(mode, { reason })) this.interruptionManager.notifyUserPauseAction(mode)
    })
  }

  resume(): void {
    this.#ensureInitialised(() => {
      this.#confirmDeviceTakeover()
      if (this.playQueue.setPause('Unpause'))
        this.interruptionManager.notifyUserPauseAction('Unpause', {
          clearPauseToglePreventionDeadline: true,
        })
    })
  }

  next(): void {
    this.#ensureInitialised(() => {
      this.#confirmDeviceTakeover()
      this.playQueue.noteListenerCommand('next')
      this.playQueue.next()
    })
  }

  previous(): void {
    this.#ensureInitialised(() => {
      this.#confirmDeviceTakeover()
      this.playQueue.previous()
    })
  }

  /** Milliseconds from the track's beginning. */
  seek(ms: number): void {
    this.#ensureInitialised(() => this.playQueue.seek(ms))
  }

  /** The wish of those who start something to play by other ways. */
  notifyUserPlayAction(): void {
    this.#ensureInitialised(() => this.interruptionManager.notifyUserPlayAction())
  }

  /** What was passed over since the service plays on another device. */
  playHeldTrack(): void {
    // Taken at once and not as a command; only the resume() or playFromHere() that follows may
    // have to wait. A held track that is still current just goes on, any other is played from its
    // item, with `held` supplying the trackIndex.
    const held = this.playQueue.takeHeldTrack()
    if (held?.isCurrent) this.resume()
    else if (held) this.playFromHere(held.item, held)
  }

  playRadioStream(station: StationInfo, stream?: RadioStream): void {
    countStart()
    this.#ensureInitialised(() => {
      this.playQueue.noteListenerCommand('play radio stream')
      this.tarnRadio.forgetAwaited()
      this.playQueue.playRadioStream(station, stream)
      // As in playFromHere, the wish is made known only after the queue has what is to be played.
      this.interruptionManager.notifyUserPlayAction()
    })
  }

  playGenreRadio(mode: TarnRadioPlayMode, profileId: string, objectId: string): void {
    this.#playRadio('playGenreRadio', () => this.tarnRadio.playGenreRadio(mode, profileId, objectId))
  }

  playArtistRadio(mode: TarnRadioPlayMode, profileId: string, objectId: string): void {
    this.#playRadio('playArtistRadio', () => this.tarnRadio.playArtistRadio(mode, profileId, objectId))
  }

  playTrackRadio(profileId: string, objectId: string): void {
    this.#playRadio('playTrackRadio', () => this.tarnRadio.playTrackRadio(profileId, objectId))
  }

  playAlbumRadio(profileId: string, objectId: string): void {
    this.#playRadio('playAlbumRadio', () => this.tarnRadio.playAlbumRadio(profileId, objectId))
  }

  playArtist(profileId: string, artistId: string, artistName: string): void {
    this.#playRadio('playArtist', () => this.tarnRadio.playArtist(profileId, artistId, artistName))
  }

  /**
   * The common frame of the radio commands. The start is counted at once, while noting the command
   * and starting the radio form one pending command, so no other can come between them.
   */
  #playRadio(command: string, play: () => void): void {
    countStart()
    this.#ensureInitialised(() => {
      this.playQueue.noteListenerCommand(command)
      play()
    })
  }

  // — The queue —

  clear(mode: ClearMode): void {
    this.#ensureInitialised(() => this.playQueue.clear(mode))
  }

  setShuffleMode(isOn: boolean): void {
    this.#ensureInitialised(() => this.playQueue.setShuffleMode(isOn))
  }

  setShuffleKeepingOrder(): void {
    this.#ensureInitialised(() => this.playQueue.setShuffleKeepingOrder())
  }

  get loopMode(): LoopMode {
    return this.playQueue.loopMode
  }

  set loopMode(mode: LoopMode) {
    // Set at once, even before commands run, so the getter doesn't have to lag behind a waiting
    // command.
    this.playQueue.loopMode = mode
  }

  moveItems(
    items: readonly TransportItem[],
    point: InsertionPoint,
    { reference }: { reference?: TransportItem } = {},
  ): void {
    // Not put aside either, and the same goes for removeItems: both act on the queue as it is now,
    // even while commands are still waiting.
    this.playQueue.moveItems(items, point, reference)
  }

  removeItems(items: readonly TransportItem[]): void {
    this.playQueue.removeItems(items)
  }

  /** By its place in the queue; none outside it. */
  getItem(index: number): TransportItem | undefined {
    return this.playQueue.queue.at(index)
  }

  get getItemCount(): number {
    return this.playQueue.queue.length
  }

  findTransportItemById(id: string): TransportItem | undefined {
    return this.playQueue.findTransportItemInQueueById(id)
  }

  get hasCurrentTrack(): boolean {
    return this.playQueue.queue.current !== undefined
  }

  get currentTrackIndex(): number | undefined {
    return this.playQueue.currentTrackIndex
  }

  get isLastTrack(): boolean {
    return this.playQueue.isLastTrack
  }

  get nextAllowed(): boolean {
    return this.playQueue.nextAllowed
  }

  get prevAllowed(): boolean {
    return this.playQueue.prevAllowed
  }

  get lengthSecondsRemaining(): number {
    return this.playQueue.lengthSecondsRemaining
  }

  // — What plays —

  get mode(): TransportMode {
    return this.playQueue.isPlayingRadioStream ? 'InternetRadioChannel' : 'Track'
  }

  get currentStationInfo(): StationInfo | undefined {
    return this.playQueue.currentStationInfo
  }

  /** In milliseconds, like the duration. */
  get currentTrackPosition(): number {
    return this.playQueue.currentTrackPosition
  }

  get currentTrackDuration(): number {
    return this.playQueue.currentTrackDuration
  }

  get isClipping(): boolean {
    return this.playQueue.isClipping
  }

  /** Of the time that tracks take to start. */
  get playbackStartupProfiler(): PlaybackStartupProfiler {
    return this.playQueue.playbackManager.startupProfiler
  }

  get pauseRequested(): boolean {
    return this.playQueue.playbackManager.desiredPause
  }

  get keptPauses(): number {
    return this.interruptionManager.keptPauses
  }

  get audioDeviceResumes(): number {
    return this.interruptionManager.audioDeviceResumes
  }

  get listenerCommands(): number {
    return this.playQueue.listenerCommands
  }

  get listeners(): QueueListenerLists {
    return this.playQueue.listeners
  }

  // — Devices and the rest of the phone —

  subscribeOnAudioDeviceChange(listener: (change: AudioDeviceChange) => void): void {
    this.audioDeviceManager.audioDeviceChangeEvent.subscribe(listener)
  }

  unsubscribeOnAudioDeviceChange(listener: (change: AudioDeviceChange) => void): void {
    this.audioDeviceManager.audioDeviceChangeEvent.unsubscribe(listener)
  }

  get reconfigureEvent() {
    return this.#configuration.reconfigureEvent
  }

  wantFullAudioDeviceData(): void {
    this.#ensureInitialised(() => this.audioDeviceManager.wantFullAudioDeviceData())
  }

  /** Nothing that the engine has kept is played any more. */
  invalidateCache(): void {
    this.#ensureInitialised(() => this.playQueue.playbackManager.invalidateCache())
  }

  notifyCarTransportControl(control: TransportControl): void {
    this.#ensureInitialised(() => this.playQueue.transportControlEvent.trigger({ control }))
  }

  notifyDidChangeAppLifecycleState(state: LifecycleState): void {
    // Passed on at once, like the car's connection and the holds for the speech assistant, because
    // told later it would describe a state that is past. It can therefore arrive before the
    // interruption handling is initialised.
    this.interruptionManager.notifyDidChangeAppLifecycleState(state)
  }

  notifyCarConnectionStatus(isConnected: boolean): void {
    this.interruptionManager.notifyCarConnectionStatus(isConnected)
  }

  /** The speech assistant is being asked something. */
  holdForSiriRequest(): void {
    this.interruptionManager.holdForSiriRequest()
  }

  releaseAfterSiriRequest(): void {
    this.interruptionManager.releaseAfterSiriRequest()
  }
}

/**
 * All optional. mixId goes only into the analytics event, while the agent, 'user' if left out, and
 * the seek position go to the queue.
 */
interface PlayTracksOptions {
  readonly mixId?: string | undefined
  readonly playActionAgent?: PlayActionAgent
  /** In the first track, in milliseconds. */
  readonly startSeekMs?: number | undefined
}
