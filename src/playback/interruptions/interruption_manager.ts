import { clock, type Timer } from '#common/clock.ts'
import type { JsonObject } from '#common/json_records.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { Event } from '#src/events/event_bus.ts'
import type { PlayQueue } from '#src/transport/play_queue.ts'
import type { AudioDeviceChange, AudioDevices, Interruptions } from '#src/transport/playback_services.ts'
import type { PlaybackState } from '#src/transport/siri_playback_hold.ts'
import type { Transport } from '#src/transport/transport.ts'
import { TransportControl } from '#src/transport/transport_control.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'
import type { AudioOutputDevice } from '../audio_output_device.ts'
import { routeChangeOf } from '../audio_route_change.ts'
import type { PauseMode } from '../engine/engine_types.ts'
import type { PlaybackCore } from '../playback_core.ts'
import { intmgrlog } from '../transport_loggers.ts'
import { Deadline } from './deadline.ts'
import { DesiredPlayback } from './desired_playback.ts'

/** What the manager takes the output for. */
type AudioDeviceState = 'audioDeviceChangeInProgress' | 'interruptionInProgress' | 'available'

type SpeechAssistantState = 'inactive' | 'active'

const clockInterval = 250
/** So long a changed output may take to settle. */
const deviceChangeTime = 2000
/** An interruption this soon after a change of the output is only a part of it. */
const echoTime = 100
/** Nothing is started within an interruption sooner than this. */
const earliestResume = 500
const togglePreventionTime = 4000
const submixTogglePreventionTime = 8000
const resumeBanTime = 2000
const retryResumingTime = 5000
const permanentLossTime = 1000
/** A background application that asks to play after this long must have missed the end of an interruption. */
const forgottenInterruption = 60_000
/** After this long nobody expects the music to go on. */
const longestInterruption = 900_000

const background: readonly LifecycleState[] = ['paused', 'hidden', 'detached']

/**
 * Decides whether there should be music: calls, other applications, unplugged headphones, cars and the speech assistant
 * interrupt it, and when they are over it goes on. Whatever happens is noted first; then `#evaluate` compares what is
 * wanted with what the play queue does, and starts or pauses it.
 */
export class InterruptionManager implements Interruptions {
  readonly #transport: Transport
  readonly #playQueue: PlayQueue
  #audioDeviceManager: AudioDevices | undefined
  readonly #desired = new DesiredPlayback()
  readonly #pendingControls: TransportControl[] = []
  #clock: Timer | undefined
  #isEvaluating = false
  #isWantedAgain = false
  #lastStateKey = ''

  // — The output —

  #device: AudioOutputDevice | undefined
  #previousDevice: AudioOutputDevice | undefined
  #deviceState: AudioDeviceState = 'audioDeviceChangeInProgress'
  #deviceStateSince = clock.elapsed()
  /** The engine is being asked for formats. */
  #requestingFormats = false
  /** Another application has it; the music goes on once it is released. */
  #awaitingDeviceRelease = false
  #usbDriverEnabled = false
  #usbDevicePresent = true

  // — Interruptions —

  #isInterrupted = false
  #interruptedSince = clock.elapsed()
  /** The last one was announced as a short one. */
  #isTransient = false
  #permanentLossAt = Number.NEGATIVE_INFINITY
  /** How often the output has come back to us, in all and until the last start. */
  #focusReturns = 0
  #focusReturnsAtStart = 0
  /** Somebody insists on music in the middle of an interruption. */
  #isResumingMidInterruption = false
  /** The music goes on when the sound comes out of something made for music again. */
  #resumeArmed = false
  audioDeviceResumes = 0
  #pausedByBecomingNoisy = false

  // — For how long something holds —

  /** Play and pause buttons count for nothing: cars press them by themselves. */
  readonly #togglePrevention = new Deadline()
  readonly #resumeBan = new Deadline()
  readonly #retryResuming = new Deadline()

  // — Around the phone —

  #speechAssistant: SpeechAssistantState = 'inactive'
  #lifecycle: LifecycleState = 'resumed'
  #carConnected = false

  constructor(transport: Transport, playQueue: PlayQueue) {
    this.#transport = transport
    this.#playQueue = playQueue
  }

  async initialize(audioDeviceManager: AudioDevices): Promise<void> {
    clock.after(2000, () => {
      this.#carConnected = Analytics.carSession !== undefined
    })
    this.#audioDeviceManager = audioDeviceManager
    this.#playQueue.lostEndpointEvent.subscribe(this.#onLostEndpoint)
    this.#playQueue.transportControlEvent.subscribe(this.#onTransportControl)
    this.#playQueue.playbackFailureEvent.subscribe(this.#onPlaybackFailure)
    audioDeviceManager.audioDeviceChangeEvent.subscribe(this.#onAudioDeviceChanged)
    audioDeviceManager.audioDeviceFormatsEvent.subscribe(this.#onAudioDeviceFormats)
    this.#transport.subscribeOnChange(this.#onTransportChange)
    this.#transport.reconfigureEvent.subscribe(this.#onVOSKReconfigure)
    const { disposer } = this.#core
    if (!disposer.disposed) disposer.busHandler('playback.error', this.#onPlaybackError)
    // The engine may never tell of an output that was there from the beginning.
    this.#startClock()
    this.#evaluate()
  }

  cleanup(): void {
    this.#stopClock()
    const audioDeviceManager = this.#audioDeviceManager
    if (!audioDeviceManager) return
    this.#audioDeviceManager = undefined
    this.#playQueue.lostEndpointEvent.unsubscribe(this.#onLostEndpoint)
    this.#playQueue.transportControlEvent.unsubscribe(this.#onTransportControl)
    this.#playQueue.playbackFailureEvent.unsubscribe(this.#onPlaybackFailure)
    audioDeviceManager.audioDeviceChangeEvent.unsubscribe(this.#onAudioDeviceChanged)
    audioDeviceManager.audioDeviceFormatsEvent.unsubscribe(this.#onAudioDeviceFormats)
    this.#transport.unsubscribeOnChange(this.#onTransportChange)
    this.#transport.reconfigureEvent.unsubscribe(this.#onVOSKReconfigure)
  }

  get desiredPlaybackState(): PlaybackState {
    return this.#desired.state
  }

  get keptPauses(): number {
    return this.#desired.keptPauses
  }

  get #core(): PlaybackCore {
    return this.#transport.core
  }

  // — Evaluation —

  /** Whatever is noted until this one is through is looked at together, once more. */
  #evaluate(): void {
    if (!this.#audioDeviceManager) return
    if (this.#isEvaluating) {
      this.#isWantedAgain = true
      return
    }
    this.#isEvaluating = true
    this.#isWantedAgain = false
    queueMicrotask(() => {
      this.#isEvaluating = false
      if (this.#isWantedAgain) this.#evaluate()
    })
    this.#settleDeviceState()
    const { isInsisting, isBusy } = this.#handleControls()
    const mayStart =
      this.#desired.isActive && !this.#awaitingDeviceRelease && !isBusy && !this.#requestingFormats
    if (this.#deviceState === 'available' && this.#speechAssistant === 'inactive') {
      if (mayStart && !this.#resumeBan.isAhead) {
        this.#startPlayback()
        if (this.#device?.type === 'car') this.#togglePrevention.set(togglePreventionTime)
      }
    } else if (this.#deviceState === 'interruptionInProgress' && mayStart && isInsisting) {
      this.#isResumingMidInterruption = true
      if (this.#deviceStateAge <= earliestResume || this.#resumeBan.isAhead) this.#startClock()
      else this.#startPlayback()
    }
    if (isBusy && (!this.#desired.isActive || this.#deviceState === 'audioDeviceChangeInProgress'))
      this.#playQueue.setPause('Pause')
    this.#logState()
  }

  #settleDeviceState(): void {
    if (this.#isResumingMidInterruption) {
      if (this.#playQueue.state === 'playing') {
        this.#endInterruptionState()
        this.#resumeArmed = false
        this.#isResumingMidInterruption = false
      } else if (this.#deviceState !== 'interruptionInProgress') this.#isResumingMidInterruption = false
    }
    if (this.#deviceState === 'audioDeviceChangeInProgress' && this.#deviceStateAge > deviceChangeTime)
      this.#setDeviceState(this.#isInterrupted ? 'interruptionInProgress' : 'available')
    const isAvailable = this.#deviceState === 'available'
    if (isAvailable) this.#setInterrupted(false)
    if (this.#resumeBan.isAhead) this.#startClock()
    else if (isAvailable) this.#stopClock()
  }

  #handleControls(): { isInsisting: boolean; isBusy: boolean } {
    let lastResult = false
    for (const control of this.#pendingControls.splice(0)) lastResult = this.#processTransportButton(control)
    const { state } = this.#playQueue
    return {
      isInsisting: lastResult || this.#isResumingMidInterruption,
      isBusy: state === 'loading' || state === 'playing',
    }
  }

  #startPlayback(): void {
    this.#focusReturnsAtStart = this.#focusReturns
    const trigger = this.#desired.retryOnNextStart ? 'retry' : 'initial'
    this.#desired.retryOnNextStart = false
    this.#playQueue.setPause('Unpause', { trigger })
  }

  // — Time —

  #startClock(): void {
    if (this.#clock) return
    intmgrlog.debug('clock started')
    this.#clock = clock.every(clockInterval, () => this.#evaluate())
  }

  #stopClock(): void {
    if (!this.#clock) return
    intmgrlog.debug('clock stopped')
    this.#clock.cancel()
    this.#clock = undefined
  }

  #banResuming(): void {
    this.#resumeBan.set(resumeBanTime)
    this.#startClock()
  }

  #setDeviceState(state: AudioDeviceState): void {
    if (state === this.#deviceState) return
    this.#deviceState = state
    this.#deviceStateSince = clock.elapsed()
  }

  get #deviceStateAge(): number {
    return clock.elapsed() - this.#deviceStateSince
  }

  #setInterrupted(isInterrupted: boolean): void {
    this.#isInterrupted = isInterrupted
    this.#interruptedSince = clock.elapsed()
  }

  /** Of an interruption; a change of the output goes on. */
  #endInterruptionState(): void {
    if (this.#deviceState === 'interruptionInProgress') this.#setDeviceState('available')
  }

  #endInterruption(): void {
    this.#endInterruptionState()
    this.#setInterrupted(false)
  }

  // — Buttons —

  readonly #onTransportControl = ({ control }: { control: TransportControl }): void => {
    intmgrlog.info(`received ${control}`)
    this.#pendingControls.push(control)
    this.#evaluate()
  }

  /** True when it is reason enough to play in the middle of an interruption. */
  #processTransportButton({ type, reason }: TransportControl): boolean {
    const wasWaiting = this.#desired.isActive && this.#deviceState === 'interruptionInProgress'
    this.#awaitingDeviceRelease = false
    if (type === 'signalInterrupt' || reason === 'audioFocusGain') this.#focusReturns++
    switch (type) {
      case 'buttonPlay':
        return this.#processPlay(reason, wasWaiting)
      case 'buttonPause':
        return this.#processPause(wasWaiting)
      case 'buttonPlayPause':
        if (this.#togglePrevention.isAhead) return wasWaiting
        this.#desired.state = this.#desired.isActive || this.#resumeArmed ? 'paused' : 'active'
        this.#resumeArmed = this.#desired.isActive
        this.#pausedByBecomingNoisy = false
        return this.#desired.isActive
      case 'buttonStop':
        if (this.#togglePrevention.isAhead) return wasWaiting
        this.#desired.state = 'paused'
        this.#resumeArmed = false
        this.#pausedByBecomingNoisy = false
        if (reason === 'androidAuto') this.#togglePrevention.set(togglePreventionTime)
        return false
      case 'buttonNext':
      case 'buttonPrevious':
        if (reason === 'androidAuto' && this.#isInterrupted) {
          this.#resumeArmed = true
          this.#isResumingMidInterruption = true
          this.#retryResuming.set(retryResumingTime)
        }
        return true
      case 'signalInterrupt':
        if (wasWaiting && reason === 'interruptEndedResume') this.#retryResuming.set(retryResumingTime)
        this.#endInterruption()
        return wasWaiting
      default:
        return wasWaiting
    }
  }

  #processPlay(reason: TransportControl['reason'], wasWaiting: boolean): boolean {
    if (reason === 'audioFocusGain' || reason === 'androidAuto') {
      if (reason === 'audioFocusGain' && this.#deviceState === 'interruptionInProgress')
        this.#endInterruption()
      if (this.#togglePrevention.isAhead) return wasWaiting
      this.#resumeArmed = true
      if (reason === 'androidAuto') {
        if (this.#isInterrupted) this.#isResumingMidInterruption = true
        this.#togglePrevention.set(togglePreventionTime)
        this.#retryResuming.set(retryResumingTime)
      }
    } else {
      const isForgotten = clock.elapsed() - this.#interruptedSince > forgottenInterruption
      if (this.#lifecycle === 'paused' && this.#isInterrupted && isForgotten) this.#setInterrupted(false)
      this.#retryResuming.set(retryResumingTime)
    }
    this.#desired.state = 'active'
    this.#pausedByBecomingNoisy = false
    return reason === 'audioFocusGain' || reason === 'androidAuto' || wasWaiting
  }

  #processPause(wasWaiting: boolean): boolean {
    if (this.#deviceState === 'interruptionInProgress') {
      this.#togglePrevention.set(togglePreventionTime)
      this.#isResumingMidInterruption = false
    } else if (this.#togglePrevention.isAhead) return wasWaiting
    this.#desired.state = 'paused'
    this.#resumeArmed = false
    this.#pausedByBecomingNoisy = false
    return false
  }

  // — What the user does in the application —

  notifyUserPauseAction(mode: PauseMode, { clearPauseToglePreventionDeadline = false } = {}): void {
    const clears = `clearPauseToglePreventionDeadline:${clearPauseToglePreventionDeadline}`
    intmgrlog.info(`user pause action (mode:${mode} ${clears})`)
    this.#awaitingDeviceRelease = false
    this.#desired.retryOnNextStart = false
    if (mode === 'TogglePause') this.#desired.state = this.#desired.isActive ? 'paused' : 'active'
    else {
      this.#desired.state = mode === 'Pause' ? 'paused' : 'active'
      this.#pausedByBecomingNoisy = false
    }
    if (mode === 'Pause') {
      this.#resumeArmed = false
      this.#isResumingMidInterruption = false
      this.#retryResuming.clear()
    }
    if (clearPauseToglePreventionDeadline) this.#togglePrevention.clear()
    if (this.#speechAssistant === 'active') this.#retryResuming.set(retryResumingTime)
    this.#evaluate()
  }

  notifyUserPlayAction({ desiredPlaybackState = 'active' as PlaybackState } = {}): void {
    intmgrlog.info(`user play action (desiredPlaybackState:${desiredPlaybackState})`)
    this.#desired.state = desiredPlaybackState
    this.#desired.retryOnNextStart = false
    this.#awaitingDeviceRelease = false
    this.#pausedByBecomingNoisy = false
    if (this.#speechAssistant === 'active') {
      this.#retryResuming.set(retryResumingTime)
      this.#togglePrevention.clear()
    }
    this.#evaluate()
  }

  notifyDidChangeAppLifecycleState(state: LifecycleState): void {
    intmgrlog.debug(`app lifecycle state (state:${state})`)
    const last = this.#lifecycle
    this.#lifecycle = state
    const comesForward =
      (state === 'resumed' && last !== 'resumed') || (state === 'inactive' && background.includes(last))
    const isWaiting = this.#isTransient && this.#deviceState === 'interruptionInProgress'
    if (comesForward && this.#desired.isActive && !this.#isBusy && !isWaiting)
      if (this.#deviceStateAge > longestInterruption) {
        this.#desired.state = 'paused'
        intmgrlog.debug('desired playback state set to paused due to interruption duration')
      }
    this.#evaluate()
  }

  get #isBusy(): boolean {
    return this.#playQueue.state === 'playing' || this.#playQueue.state === 'loading'
  }

  // — Interruptions —

  notifyInterruption(text: string): void {
    intmgrlog.info(`onInterruption: ${text}`)
    if (text.startsWith('started')) this.#beginInterruption(text)
    else if (text.startsWith('ended')) {
      this.#endInterruption()
      this.#focusReturns++
      const reason = text === 'ended+resume' ? 'interruptEndedResume' : 'interruptEnded'
      this.#pendingControls.push(new TransportControl('signalInterrupt', reason))
    }
    this.#evaluate()
  }

  #beginInterruption(text: string): void {
    const permanent = text.includes('permanent')
    this.#isTransient = text === 'started+transient'
    const isChanging = this.#deviceState === 'audioDeviceChangeInProgress'
    if (isChanging && this.#deviceStateAge < echoTime) {
      const change = `within ${echoTime}ms of an audio device change (permanent:${permanent})`
      return intmgrlog.info(`ignoring interruption ${change}`)
    }
    if (permanent) return this.#pauseForPermanentFocusLoss()
    if (!isChanging) this.#setDeviceState('interruptionInProgress')
    this.#setInterrupted(true)
  }

  /** Somebody else plays from now on, and will not give the output back. */
  #pauseForPermanentFocusLoss(): void {
    intmgrlog.info('permanent focus loss; pausing rather than awaiting a resume')
    this.#desired.state = 'paused'
    this.#permanentLossAt = clock.elapsed()
    this.#pausedByBecomingNoisy = false
    this.#resumeArmed = false
    this.#endInterruption()
  }

  // — Outputs —

  notifyAudioBecameNoisy(): void {
    intmgrlog.info('audio became noisy')
    if (!this.#desired.isActive) return
    if (this.#isInterrupted)
      return intmgrlog.info("audio became noisy; keeping playback (reason:'interruption in progress')")
    this.#pausedByBecomingNoisy = true
    this.#desired.pauseForOwnResume()
    intmgrlog.info("audio became noisy; disabling resume (reason:'the sound left the device')")
    this.#startClock()
    this.#evaluate()
  }

  readonly #onAudioDeviceChanged = ({ device, extraData }: AudioDeviceChange): void => {
    intmgrlog.debug(() => `audio device change (device:${device}, extraData:${JSON.stringify(extraData)})`)
    this.#previousDevice = this.#device
    this.#device = device
    if (device.deviceId === this.#previousDevice?.deviceId) return
    if (routeChangeOf(extraData) === 'removalLeftTheSound') {
      if (this.#pausedByBecomingNoisy) this.#desired.countKeptPause()
      this.#pausedByBecomingNoisy = false
      intmgrlog.info("audio device change; no interruption (reason:'the sound was already on this device')")
    } else this.#changeDevice(device, extraData)
    this.#evaluate()
  }

  #changeDevice(device: AudioOutputDevice, extraData: JsonObject): void {
    this.#setDeviceState('audioDeviceChangeInProgress')
    this.#awaitingDeviceRelease = false
    const output = outputOf(device, extraData)
    const isForMusic = !output.isTelephony && !output.isVoice
    const isResumed = this.#resumeArmed && isForMusic
    if (isResumed) {
      this.#resumeArmed = false
      if (!this.#pausedByBecomingNoisy && !this.#desired.isActive) {
        this.#desired.state = 'active'
        intmgrlog.info('resuming due to resumePlaybackWhenMusicDeviceFlag and non bt voice device')
        this.audioDeviceResumes++
      }
    }
    if (this.#pausedByBecomingNoisy) this.#settleNoisyPause(output)
    if (!isResumed && this.#desired.isActive) this.#pauseForDevice(output)
    this.#startClock()
  }

  /** Now it shows where the sound has gone. */
  #settleNoisyPause({ isSubmix, isInternal, isVoice, isTelephony, change }: Output): void {
    this.#pausedByBecomingNoisy = false
    if (isSubmix) {
      this.#togglePrevention.set(submixTogglePreventionTime)
      this.#desired.countKeptPause()
    } else if (isInternal || isVoice || isTelephony || change === 'removalMovedTheSound') {
      this.#resumeArmed = true
      intmgrlog.info("audio device change; resume armed (reason:'the sound left the device')")
    } else {
      this.#desired.state = 'active'
      intmgrlog.info("audio device change; resuming (reason:'the sound moved to another music device')")
    }
  }

  /** Nobody wants to hear the music through the phone's own speaker, or in the middle of a call. */
  #pauseForDevice({ device, isSubmix, isInternal, isVoice, isTelephony, profile, change }: Output): void {
    if (isSubmix) {
      this.#togglePrevention.set(submixTogglePreventionTime)
      if (this.#isInterrupted) {
        intmgrlog.debug('clearing interruption flag')
        this.#setInterrupted(false)
      } else this.#pauseOnInternalDevice()
    } else if (isInternal) {
      if (change === 'otherLeftTheSound')
        return intmgrlog.info("audio device change; keeping playback (reason:'the sound did not move')")
      this.#resumeArmed = true
      if (!this.#isInterrupted) this.#pauseOnInternalDevice()
    } else if (isVoice || isTelephony) {
      this.#resumeArmed = true
      this.#desired.pauseForOwnResume()
      const reason = isVoice ? `due to bt ${profile} profile` : `due to telephony device (${device})`
      intmgrlog.info(`audio device change; disabling resume (reason:'${reason}')`)
    }
  }

  #pauseOnInternalDevice(): void {
    if (this.#resumeArmed) this.#desired.pauseForOwnResume()
    else this.#desired.state = 'paused'
    intmgrlog.info("audio device change; disabling resume (reason:'internal device')")
  }

  readonly #onAudioDeviceFormats = ({ requesting }: { requesting: boolean }): void => {
    intmgrlog.debug(`audio device formats event (requesting:${requesting})`)
    this.#requestingFormats = requesting
    this.#evaluate()
  }

  readonly #onVOSKReconfigure = (change: {
    usbDriverEnabled: boolean
    usbDeviceUnplugged: boolean
  }): void => {
    intmgrlog.info('vosk reconfigure')
    this.#usbDriverEnabled = change.usbDriverEnabled
    this.#usbDevicePresent = !change.usbDeviceUnplugged
    this.#evaluate()
  }

  // — Failures —

  readonly #onPlaybackFailure = (failure: {
    startup: boolean
    type: string
    problem?: boolean | undefined
  }): void => {
    const { startup, type, problem = false } = failure
    intmgrlog.info(`playback failure (startup:${startup}, type:${type})`)
    if (startup && type === 'StoppedDeviceInUse') this.#handleDeviceInUse()
    else if (!startup && type === 'StoppedLostEndpoint') this.#handleLostEndpoint(problem)
    else if (type !== 'StoppedDeviceOpenFailed') this.#desired.pauseKeepingOwnResume()
    else if (this.#desired.isActive) this.#desired.retryOnNextStart = true
    this.#evaluate()
  }

  #handleDeviceInUse(): void {
    if (this.#focusReturns !== this.#focusReturnsAtStart) {
      intmgrlog.debug('device in use, but released since start; retry')
      this.#desired.retryOnNextStart = true
    } else if (this.#isResumingMidInterruption) {
      this.#isResumingMidInterruption = false
      this.#desired.pauseKeepingOwnResume()
      intmgrlog.debug('device in use on a resume mid-interruption; pausing')
    } else if (
      this.#desired.isActive &&
      (this.#isInterrupted || this.#deviceState === 'interruptionInProgress')
    ) {
      this.#awaitingDeviceRelease = true
      intmgrlog.debug('device in use; resume once it is released')
    } else {
      this.#desired.pauseKeepingOwnResume()
      intmgrlog.debug('device in use outside an interruption; pausing')
    }
  }

  #handleLostEndpoint(problem: boolean): void {
    if (clock.elapsed() - this.#permanentLossAt < permanentLossTime)
      return intmgrlog.info('lost endpoint; not retrying, a permanent focus loss caused it')
    if (problem) this.#core.reviewReadiness?.recordProblem()
    if (this.#deviceState === 'audioDeviceChangeInProgress') return
    this.#desired.state = 'active'
    intmgrlog.debug('lost endpoint; retry')
    this.#desired.retryOnNextStart = true
    this.#banResuming()
  }

  readonly #onLostEndpoint = ({ reason, resuming }: { reason: unknown; resuming: boolean }): void => {
    intmgrlog.info(`lost endpoint (resuming:${resuming}; reason:${JSON.stringify(reason)})`)
    if (!resuming) this.#banResuming()
    this.#evaluate()
  }

  readonly #onPlaybackError = ({ type, payload }: Event<TransportError>): void => {
    if (type !== 'playback.error') return
    const isPassedOver = payload.interruptionClass === 'ignore'
    if (isPassedOver && this.#desired.isActive && this.#hasMusic) return
    intmgrlog.info('pause due to playback error')
    this.#desired.pauseKeepingOwnResume()
    this.#evaluate()
  }

  /** A station plays without an entry in the queue. */
  get #hasMusic(): boolean {
    return this.#playQueue.queue.current !== undefined || this.#playQueue.isPlayingRadioStream
  }

  readonly #onTransportChange = (): void => {
    const { queue, currentTrackIndex } = this.#playQueue
    const current = queue.current
      ? `queue current:${currentTrackIndex} items:${queue.length}`
      : 'no current track'
    intmgrlog.debug(`transport change (${current})`)
    if (!this.#hasMusic && this.#desired.isActive) {
      intmgrlog.debug('desired -> paused (no current track)')
      this.#desired.state = 'paused'
    }
    this.#evaluate()
  }

  // — Cars and the speech assistant —

  notifyCarConnectionStatus(isConnected: boolean): void {
    intmgrlog.debug(`car connection (connected:${isConnected})`)
    this.#carConnected = isConnected
    this.#playQueue.playbackManager.engine.notifyCarConnectionStatus(isConnected)
    this.#evaluate()
  }

  holdForSiriRequest(): void {
    this.#desired.holdWhile(() => this.notifySpeechAssistantState('active'))
  }

  releaseAfterSiriRequest(): void {
    this.#desired.release()
    this.notifySpeechAssistantState('inactive')
  }

  notifySpeechAssistantState(state: SpeechAssistantState): void {
    intmgrlog.debug(`speech assistant state (state:${state})`)
    if (state === 'active') this.#desired.pauseForOwnResume()
    this.#speechAssistant = state
    if (state === 'inactive' && this.#carConnected && this.#desired.isActive)
      this.#togglePrevention.set(togglePreventionTime)
    this.#evaluate()
  }

  // — The log —

  get #voskDriver(): 'usbdriver' | 'aaudio' | undefined {
    if (!this.#usbDevicePresent) return 'aaudio'
    if (this.#usbDriverEnabled && this.#device?.type === 'usbDAC') return 'usbdriver'
    return this.#device && 'aaudio'
  }

  /** One line whenever something has changed besides the time. */
  #logState(): void {
    const device = this.#device?.toShortString()
    const previous = this.#previousDevice?.toShortString()
    const flags = {
      int: this.#isInterrupted,
      rpi: this.#isResumingMidInterruption,
      rmd: this.#resumeArmed,
      tpp: this.#togglePrevention.isAhead,
      rru: this.#retryResuming.isAhead,
      rf: this.#requestingFormats,
      pbn: this.#pausedByBecomingNoisy,
    }
    const shown = Object.entries(flags).flatMap(([flag, isSet]) => (isSet ? ` ${flag}` : []))
    const around = [
      `lfst:${this.#lifecycle} car:${this.#carConnected ? 'y' : 'n'}`,
      ...(this.#speechAssistant === 'active' ? ['vassist:active'] : []),
      ...(this.#clock ? ['clock:active'] : []),
    ].join(' ')
    const states = `(desired:${this.#desired.state}, current:${this.#playQueue.state}) audiodev:${this.#deviceState}`
    const key = [states, device, ...shown, around, this.#voskDriver].join(':')
    if (key === this.#lastStateKey) return
    this.#lastStateKey = key
    const age = Math.trunc(this.#deviceStateAge / 1000)
    const devices = `dev:${device}${previous === device ? '' : ` prev:${previous}`}`
    const ban = this.#resumeBan.isAhead ? ` r-ban(ms:${Math.round(this.#resumeBan.remaining)})` : ''
    intmgrlog.info(
      ` playback state ${states} (tm:${age} ${devices}) flags(${shown.join('')}) ${around}${ban} voskDriver:${this.#voskDriver}`,
    )
  }
}

interface Output {
  readonly device: AudioOutputDevice
  readonly isInternal: boolean
  /** The phone plays to something that records or mirrors it. */
  readonly isSubmix: boolean
  /** Bluetooth, but for speech. */
  readonly isVoice: boolean
  readonly isTelephony: boolean
  readonly profile: unknown
  readonly change: ReturnType<typeof routeChangeOf>
}

function outputOf(device: AudioOutputDevice, extraData: JsonObject): Output {
  const { telephony, btprofile: profile } = extraData
  const isInternal = device.type === 'internal'
  return {
    device,
    isInternal,
    isSubmix: isInternal && device.name === 'remote-submix',
    isVoice: device.type === 'bluetooth' && (profile === 'hfp' || profile === 'sco'),
    isTelephony: telephony === true || telephony === 'true',
    profile,
    change: routeChangeOf(extraData),
  }
}
