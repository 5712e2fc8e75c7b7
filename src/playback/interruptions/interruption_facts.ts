import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { intmgrlog } from '#src/engine/transport_loggers.ts'
import { Deadline } from './deadline.ts'
import { DesiredPlayback } from './desired_playback.ts'
import { OutputState } from './output_state.ts'

export type SpeechAssistantState = 'inactive' | 'active'

/** All that is known of what may keep music from playing. */
export class InterruptionFacts {
  readonly desired = new DesiredPlayback()
  readonly output = new OutputState()

  // — The output —

  device: AudioOutputDevice | undefined
  previousDevice: AudioOutputDevice | undefined
  /** The engine is being asked which formats it takes. */
  requestingFormats = false
  /** Another application has it; the music goes on once it is released. */
  awaitingDeviceRelease = false
  usbDriverEnabled = false
  usbDevicePresent = true

  // — What goes on by itself —

  /** The interruption was announced as a short one. */
  isTransient = false
  /** How often the output has come back to us. */
  focusReturns = 0
  /** Somebody insists on music in the middle of an interruption. */
  isResumingMidInterruption = false
  /** The music goes on when the sound comes out of something made for music again. */
  resumeArmed = false
  audioDeviceResumes = 0

  // — For how long something holds —

  /** Play and pause buttons count for nothing: cars press them by themselves. */
  readonly togglePrevention = new Deadline('togglePlaybackStatePreventionDeadline')
  /** Nothing is started. */
  readonly resumeBan = new Deadline()
  readonly retryResuming = new Deadline('retryResumingIfDeviceInUseDeadline')

  // — Around the phone —

  speechAssistant: SpeechAssistantState = 'inactive'
  lifecycle: LifecycleState = 'resumed'
  carConnected = false

  #pausedByBecomingNoisy = false

  /** The sound was about to come out for everybody to hear. */
  get pausedByBecomingNoisy(): boolean {
    return this.#pausedByBecomingNoisy
  }

  set pausedByBecomingNoisy(isPaused: boolean) {
    if (isPaused === this.#pausedByBecomingNoisy) return
    this.#pausedByBecomingNoisy = isPaused
    intmgrlog.fine(`${isPaused ? 'set' : 'cleared'} pausedByBecomingNoisyFlag`)
  }
}

/** Milliseconds. */
export const togglePreventionTime = 4000
export const retryResumingTime = 5000
