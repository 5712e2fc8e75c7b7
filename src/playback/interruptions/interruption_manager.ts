/*
 * Keeps one shared record of the output, the lifecycle, the car, the speech assistant and the wish
 * for music, and turns it into `setPause` calls on the play queue. Callbacks and notify methods
 * write to that record and then ask for an evaluation, which settles the output, works off the
 * waiting buttons and then starts or pauses. What depends on time, such as a changed output or a
 * ban on resuming, is looked at again by a clock that ticks while it is needed. `initialize` has
 * to come first, since evaluating does nothing without an audio device manager.
 */
import { clock, type Timer } from '#common/clock.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { PauseMode } from '#src/engine/engine_types.ts'
import { intmgrlog } from '#src/engine/transport_loggers.ts'
import type { Event } from '#src/events/event_bus.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { AudioDeviceChange, AudioDevices, Interruptions } from '#src/transport/playback_services.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import type { PlaybackState } from '#src/transport/siri_playback_hold.ts'
import type { Transport } from '#src/transport/transport.ts'
import { TransportControl } from '#src/transport/transport_control.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'
import { routeChangeOf } from '../audio_route_change.ts'
import {
  InterruptionFacts,
  retryResumingTime,
  type SpeechAssistantState,
  togglePreventionTime,
} from './interruption_facts.ts'
import { InterruptionLog } from './interruption_log.ts'
import { changeOutput } from './output_change.ts'
import { processTransportButton } from './transport_buttons.ts'

/**
 * Deadlines are noticed at the next tick: a ban of 2000 ms may hold for up to about 250 ms longer.
 */
const clockInterval = 250
/** An interruption this soon after a change of the output is only a part of it. */
const echoTime = 100
/** Nothing is started within an interruption sooner than this. */
const earliestResume = 500
const resumeBanTime = 2000
/**
 * An endpoint lost within this time of a permanent loss is put down to that loss and not retried.
 */
const permanentLossTime = 1000
/** After this long nobody expects the music to go on. */
const longestInterruption = 900_000

/**
 * Coming from one of these, 'inactive' is a step towards the foreground; coming from 'resumed' it
 * is a step away.
 */
const background: readonly LifecycleState[] = ['paused', 'hidden', 'detached']

/**
 * Decides whether there should be music: calls, other applications, unplugged headphones, cars and the speech assistant
 * interrupt it, and when they are over it goes on. Whatever happens is noted first; then `#evaluate` compares what is
 * wanted with what the play queue does, and starts or pauses it.
 */
export class InterruptionManager implements Interruptions {
  readonly #transport: Transport
  readonly #playQueue: PlayQueue
  /**
   * Set from `initialize` to `cleanup`, and so also the sign that the manager is at work.
   */
  #audioDeviceManager: AudioDevices | undefined
  readonly #facts = new InterruptionFacts()
  /**
   * Fields are initialized in order, so `#facts` must stay above its two shorthands.
   */
  readonly #desired = this.#facts.desired
  readonly #output = this.#facts.output
  readonly #log = new InterruptionLog()
  /**
   * Buttons wait here until the output has settled, and are then judged in the order they came.
   */
  readonly #pendingControls: TransportControl[] = []
  #clock: Timer | undefined
  /** Runs while there is nothing to play for whoever wants music. */
  #refusal: Timer | undefined
  /**
   * Stays true until the microtask after a pass, which also catches what is noted later in the
   * same synchronous run.
   */
  #isEvaluating = false
  #isWantedAgain = false
  /**
   * Minus infinity makes the time since then infinite, so before a first loss no lost endpoint is
   * blamed on one.
   */
  #permanentLossAt = Number.NEGATIVE_INFINITY
  /** How often the output had come back to us by then. */
  #focusReturnsAtStart = 0

  constructor(transport: Transport, playQueue: PlayQueue) {
    this.#transport = transport
    this.#playQueue = playQueue
  }

  async initialize(audioDeviceManager: AudioDevices): Promise<void> {
    clock.after(2000, () => {
      this.#facts.carConnected = Analytics.carSession !== undefined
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
    // An output counts as changing from its construction on. Until more than 2000 ms have passed
    // nothing is started, and a later tick settles it.
    this.#evaluate()
  }

  cleanup(): void {
    this.#stopClock()
    this.#endRefusal()
    const audioDeviceManager = this.#audioDeviceManager
    if (!audioDeviceManager) return
    // Cleared before unsubscribing: a second cleanup ends at the check above, and a pass still
    // waiting in a microtask does nothing.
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
    return this.#desired.afterHold
  }

  get keptPauses(): number {
    return this.#desired.keptPauses
  }

  get audioDeviceResumes(): number {
    return this.#facts.audioDeviceResumes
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
    // Three events in one synchronous run make two passes: the first at once, the second here for
    // the other two together.
    queueMicrotask(() => {
      this.#isEvaluating = false
      if (this.#isWantedAgain) this.#evaluate()
    })
    // The output comes first, because what a button means depends on who has the output now. The
    // facts are read after the buttons, which change them.
    this.#settleOutput()
    const isInsisting = this.#handleControls()
    // Taken before anything is started. A start needs this to be false and the pause below needs
    // it to be true, so one pass can't do both.
    const isBusy = this.#isBusy
    if (isBusy || !this.#desired.isActive) this.#endRefusal()
    const { awaitingDeviceRelease, device, requestingFormats, resumeBan, speechAssistant } = this.#facts
    const mayStart = this.#desired.isActive && !awaitingDeviceRelease && !isBusy && !requestingFormats
    if (this.#output.isAvailable && speechAssistant === 'inactive') {
      if (mayStart && !resumeBan.isAhead) {
        this.#startPlayback()
        // For a while after a start in the car, play/pause and stop buttons are passed over, lest
        // an echo of the start end it again.
        if (device?.type === 'car') this.#facts.togglePrevention.set(togglePreventionTime)
      }
    } else if (this.#output.isWithSomebodyElse && mayStart && isInsisting) {
      // The button is used up by now, so this flag carries its insistence over to the next passes.
      // Pressed 100 ms into an interruption, it starts the clock; the tick at 350 ms still waits,
      // and the one at 600 ms is past `earliestResume` and starts.
      this.#facts.isResumingMidInterruption = true
      if (this.#output.age <= earliestResume || resumeBan.isAhead) this.#startClock()
      else this.#startPlayback()
    }
    // A changing output pauses the queue but leaves the wish alone, so the music goes on once the
    // output has settled. An interruption by itself causes no pause here.
    if (isBusy && (!this.#desired.isActive || this.#output.isChanging)) this.#playQueue.setPause('Pause')
    this.#log.write(this.#facts, this.#playQueue.state, this.#clock !== undefined)
  }

  #settleOutput(): void {
    // Music that plays proves that we have the output, though no end of the interruption was
    // reported. If the output is no longer with somebody else, there is nothing left to insist on.
    if (this.#facts.isResumingMidInterruption) {
      if (this.#playQueue.state === 'playing') {
        this.#output.regain()
        this.#facts.resumeArmed = false
        this.#facts.isResumingMidInterruption = false
      } else if (!this.#output.isWithSomebodyElse) this.#facts.isResumingMidInterruption = false
    }
    // Must follow `regain`: once the output is available, settling also forgets the interruption.
    this.#output.settle()
    // A ban keeps the clock going even with the output available, or nothing would notice that the
    // ban is over.
    if (this.#facts.resumeBan.isAhead) this.#startClock()
    else if (this.#output.isAvailable) this.#stopClock()
  }

  /** True when somebody wants music even in the middle of an interruption. */
  #handleControls(): boolean {
    let isInsisting = false
    const wasActive = this.#desired.isActive
    // The list is emptied before the loop, and the last button decides: next followed by an
    // effective pause gives false.
    for (const control of this.#pendingControls.splice(0))
      isInsisting = processTransportButton(this.#facts, control)
    if (wasActive && !this.#desired.isActive) this.#transport.tarnRadio.forgetAwaited()
    return isInsisting || this.#facts.isResumingMidInterruption
  }

  #startPlayback(): void {
    // `#handleDeviceInUse` compares this later to learn whether the output came back after the
    // start.
    this.#focusReturnsAtStart = this.#facts.focusReturns
    const trigger = this.#desired.retryOnNextStart ? 'retry' : 'initial'
    this.#desired.retryOnNextStart = false
    // The time runs from the first refusal; `??=` keeps further refusals from putting the end off.
    if (!this.#playQueue.setPause('Unpause', { trigger }))
      this.#refusal ??= clock.after(longestInterruption, this.#giveUp)
  }

  #endRefusal(): void {
    this.#refusal?.cancel()
    this.#refusal = undefined
  }

  /** Or the music would begin by itself when there is a network again, hours after somebody has pressed a button. */
  readonly #giveUp = (): void => {
    this.#refusal = undefined
    // If the queue can play by then, the wish is left as it is.
    if (!this.#playQueue.canPlay) this.#desired.pauseKeepingOwnResume()
  }

  // — Time —

  #startClock(): void {
    if (this.#clock) return
    intmgrlog.fine('clock started')
    this.#clock = clock.every(clockInterval, () => this.#evaluate())
  }

  #stopClock(): void {
    if (!this.#clock) return
    intmgrlog.fine('clock stopped')
    this.#clock.cancel()
    this.#clock = undefined
  }

  /**
   * Both are needed: the ban holds the next start back, and the clock brings the pass that makes
   * it up afterwards.
   */
  #banResuming(): void {
    this.#facts.resumeBan.set(resumeBanTime)
    this.#startClock()
  }

  // — Buttons —

  readonly #onTransportControl = ({ control }: { control: TransportControl }): void => {
    intmgrlog.info(`received ${control}`)
    this.#pendingControls.push(control)
    this.#evaluate()
  }

  // — What the user does in the application —

  notifyUserPauseAction(mode: PauseMode, { clearPauseToglePreventionDeadline = false } = {}): void {
    const clears = `clearPauseToglePreventionDeadline:${clearPauseToglePreventionDeadline}`
    intmgrlog.info(`user pause action (mode:${mode} ${clears})`)
    this.#facts.awaitingDeviceRelease = false
    this.#desired.retryOnNextStart = false
    // A toggle turns the wish round, whatever the queue does at the moment. It leaves
    // `pausedByBecomingNoisy` alone, unlike the two outright modes.
    if (mode === 'TogglePause') this.#desired.state = this.#desired.isActive ? 'paused' : 'active'
    else {
      this.#desired.state = mode === 'Pause' ? 'paused' : 'active'
      this.#facts.pausedByBecomingNoisy = false
    }
    if (!this.#desired.isActive) this.#transport.tarnRadio.forgetAwaited()
    // An outright pause also takes back what would start the music again without the user: the
    // armed resume and the attempt in the middle of an interruption.
    if (mode === 'Pause') {
      this.#facts.resumeArmed = false
      this.#facts.isResumingMidInterruption = false
      this.#facts.retryResuming.clear()
    }
    if (clearPauseToglePreventionDeadline) this.#facts.togglePrevention.clear()
    if (this.#facts.speechAssistant === 'active') this.#facts.retryResuming.set(retryResumingTime)
    this.#evaluate()
  }

  notifyUserPlayAction({ desiredPlaybackState = 'active' as PlaybackState } = {}): void {
    intmgrlog.info(`user play action (desiredPlaybackState:${desiredPlaybackState})`)
    this.#desired.state = desiredPlaybackState
    this.#desired.retryOnNextStart = false
    this.#facts.awaitingDeviceRelease = false
    this.#facts.pausedByBecomingNoisy = false
    if (this.#facts.speechAssistant === 'active') {
      this.#facts.retryResuming.set(retryResumingTime)
      this.#facts.togglePrevention.clear()
    }
    this.#evaluate()
  }

  notifyDidChangeAppLifecycleState(state: LifecycleState): void {
    intmgrlog.fine(`app lifecycle state (state:${state})`)
    const last = this.#facts.lifecycle
    this.#facts.lifecycle = state
    const comesForward =
      (state === 'resumed' && last !== 'resumed') || (state === 'inactive' && background.includes(last))
    // A transient interruption may last longer than 15 minutes and still be waited for. Any other
    // state of the output that is older than that, say 1,000,000 ms, ends the wish when the
    // application comes forward with nothing playing.
    const isWaiting = this.#facts.isTransient && this.#output.isWithSomebodyElse
    const isForgotten = this.#output.age > longestInterruption && !isWaiting
    if (comesForward && isForgotten && this.#desired.isActive && !this.#isBusy) {
      this.#desired.state = 'paused'
      intmgrlog.fine('desired playback state set to paused due to interruption duration')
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
      this.#output.endInterruption()
      // Counted at once, since the control below may have to wait for the next pass and a failure
      // could be reported before. Processing it counts again, which does no harm: the number is
      // just compared for being different.
      this.#facts.focusReturns++
      const reason = text === 'ended+resume' ? 'interruptEndedResume' : 'interruptEnded'
      this.#pendingControls.push(new TransportControl('signalInterrupt', reason))
    }
    this.#evaluate()
  }

  #beginInterruption(text: string): void {
    const permanent = text.includes('permanent')
    this.#facts.isTransient = text === 'started+transient'
    // With a change at 0 ms, a 'started' at 60 ms is dropped, even a permanent one. At 150 ms it
    // is noted, and the output goes to somebody else once the change has settled.
    if (this.#output.isChanging && this.#output.age < echoTime) {
      const change = `within ${echoTime}ms of an audio device change (permanent:${permanent})`
      return intmgrlog.info(`ignoring interruption ${change}`)
    }
    if (permanent) return this.#pauseForPermanentFocusLoss()
    this.#output.beginInterruption()
  }

  /** Somebody else plays from now on, and will not give the output back. */
  #pauseForPermanentFocusLoss(): void {
    intmgrlog.info('permanent focus loss; pausing rather than awaiting a resume')
    this.#desired.state = 'paused'
    // The engine may report the lost endpoint after this, and retrying then would set the wish to
    // active again.
    this.#permanentLossAt = clock.elapsed()
    this.#facts.pausedByBecomingNoisy = false
    this.#facts.resumeArmed = false
    // No end will be reported for this loss, so the interruption is closed here; otherwise a later
    // wish to play would find the output still taken.
    this.#output.endInterruption()
  }

  // — Outputs —

  notifyAudioBecameNoisy(): void {
    intmgrlog.info('audio became noisy')
    if (!this.#desired.isActive) return
    if (this.#output.isInterrupted)
      return intmgrlog.info("audio became noisy; keeping playback (reason:'interruption in progress')")
    // Where the sound went isn't known yet. The next change of the device decides whether this
    // pause stays, arms a resume or is undone.
    this.#facts.pausedByBecomingNoisy = true
    this.#desired.pauseForOwnResume()
    intmgrlog.info("audio became noisy; disabling resume (reason:'the sound left the device')")
    this.#startClock()
    this.#evaluate()
  }

  readonly #onAudioDeviceChanged = ({ device, extraData }: AudioDeviceChange): void => {
    intmgrlog.fine(() => `audio device change (device:${device}, extraData:${JSON.stringify(extraData)})`)
    this.#facts.previousDevice = this.#facts.device
    this.#facts.device = device
    // The same device with other data is no change of the output; the new data is kept all the
    // same.
    if (device.deviceId === this.#facts.previousDevice?.deviceId) return
    if (routeChangeOf(extraData) === 'removalLeftTheSound') {
      // The sound has not moved, so no further change will settle the noisy pause. It stays in
      // force and is counted as kept.
      if (this.#facts.pausedByBecomingNoisy) this.#desired.countKeptPause()
      this.#facts.pausedByBecomingNoisy = false
      intmgrlog.info("audio device change; no interruption (reason:'the sound was already on this device')")
    } else {
      changeOutput(this.#facts, device, extraData)
      // A changed output settles by age alone, so something has to look again after 2000 ms.
      this.#startClock()
    }
    this.#evaluate()
  }

  readonly #onAudioDeviceFormats = ({ requesting }: { requesting: boolean }): void => {
    intmgrlog.fine(`audio device formats event (requesting:${requesting})`)
    // While formats are requested nothing is started; the event with false brings the pass that
    // makes up for it.
    this.#facts.requestingFormats = requesting
    this.#evaluate()
  }

  readonly #onVOSKReconfigure = (change: {
    usbDriverEnabled: boolean
    usbDeviceUnplugged: boolean
  }): void => {
    intmgrlog.info('vosk reconfigure')
    this.#facts.usbDriverEnabled = change.usbDriverEnabled
    this.#facts.usbDevicePresent = !change.usbDeviceUnplugged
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
    // Both special cases depend on `startup`: a device in use after the start, or an endpoint lost
    // during it, ends in the plain pause below. A device that failed to open leaves the wish alone
    // and just marks the next start as a retry.
    if (startup && type === 'StoppedDeviceInUse') this.#handleDeviceInUse()
    else if (!startup && type === 'StoppedLostEndpoint') this.#handleLostEndpoint(problem)
    else if (type !== 'StoppedDeviceOpenFailed') this.#desired.pauseKeepingOwnResume()
    else if (this.#desired.isActive) this.#desired.retryOnNextStart = true
    this.#evaluate()
  }

  #handleDeviceInUse(): void {
    if (this.#facts.focusReturns !== this.#focusReturnsAtStart) {
      intmgrlog.fine('device in use, but released since start; retry')
      this.#desired.retryOnNextStart = true
    } else if (this.#facts.isResumingMidInterruption) {
      // Without this the flag would count as insisting, and the next pass would try the same start
      // again.
      this.#facts.isResumingMidInterruption = false
      this.#desired.pauseKeepingOwnResume()
      intmgrlog.fine('device in use on a resume mid-interruption; pausing')
    } else if (this.#desired.isActive && (this.#output.isInterrupted || this.#output.isWithSomebodyElse)) {
      // Holds back further starts until a control, a change of the output or an action of the user
      // clears it.
      this.#facts.awaitingDeviceRelease = true
      intmgrlog.fine('device in use; resume once it is released')
    } else {
      this.#desired.pauseKeepingOwnResume()
      intmgrlog.fine('device in use outside an interruption; pausing')
    }
  }

  #handleLostEndpoint(problem: boolean): void {
    // With the loss at 5000 ms and the endpoint gone at 5400 ms, 400 is below 1000 and the pause
    // stands.
    if (clock.elapsed() - this.#permanentLossAt < permanentLossTime)
      return intmgrlog.info('lost endpoint; not retrying, a permanent focus loss caused it')
    // Recorded before the next check, so that a problem counts even while the output changes.
    if (problem) this.#core.reviewReadiness?.recordProblem()
    // The pass after the change has settled starts the music anyway if it is still wanted.
    if (this.#output.isChanging) return
    this.#desired.state = 'active'
    intmgrlog.fine('lost endpoint; retry')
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
    // Even an error that may be ignored pauses when there is nothing left to play.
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
    intmgrlog.fine(`transport change (${current})`)
    // With the wish left active, music could begin by itself as soon as something is put into the
    // queue.
    if (!this.#hasMusic && this.#desired.isActive) {
      intmgrlog.fine('desired -> paused (no current track)')
      this.#desired.state = 'paused'
    }
    this.#evaluate()
  }

  // — Cars and the speech assistant —

  notifyCarConnectionStatus(isConnected: boolean): void {
    intmgrlog.fine(`car connection (connected:${isConnected})`)
    this.#facts.carConnected = isConnected
    this.#playQueue.playbackManager.engine.notifyCarConnectionStatus(isConnected)
    this.#evaluate()
  }

  holdForSiriRequest(): void {
    this.#desired.holdWhile(() => this.notifySpeechAssistantState('active'))
  }

  releaseAfterSiriRequest(): void {
    // The hold goes first, because the next call reads the wish and evaluates it.
    this.#desired.release()
    this.notifySpeechAssistantState('inactive')
  }

  notifySpeechAssistantState(state: SpeechAssistantState): void {
    intmgrlog.fine(`speech assistant state (state:${state})`)
    if (state === 'active') this.#desired.pauseForOwnResume()
    this.#facts.speechAssistant = state
    // Where music is wanted again in a car, a button that arrives along with the end of the
    // assistant must not turn it off.
    if (state === 'inactive' && this.#facts.carConnected && this.#desired.isActive)
      this.#facts.togglePrevention.set(togglePreventionTime)
    this.#evaluate()
  }
}
