import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { jsonObject } from '#common/json_records.ts'
import type { PlayFeedbackType } from '#src/engine/play_feedback_type.ts'
import type { PlayParameters } from '#src/engine/play_parameters.ts'
import { pbmlog } from '#src/engine/transport_loggers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import {
  isSamePlayable,
  type Playable,
  type PlayableLoadState,
  playableText,
  type TargetLoadState,
} from '#src/transport/playable.ts'
import type { SignalPath } from '#src/transport/playback_services.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'

/** Whether a position was asked for, and is with the engine. */
export type SeekState = 'None' | 'SeekReceived' | 'SeekRequested'

export type TrackRemovalReason = 'legacy' | 'userStopped' | 'queueDrained' | 'transition' | 'interruption'

export type TrackRemovedListener = (
  track: TransportTrack,
  signalPath: SignalPath | undefined,
  sessionData: PlaybackSessionData | undefined,
  reason: TrackRemovalReason,
) => void

/** In place of a request's id. */
export const noRequest = -1

const retriedFailures = 3

const SignalPathText = z.object({ signal_path: z.array(jsonObject).optional() })

/**
 * One of the engine's two slots: its target is what the play queue wants in it, its current what the engine has taken.
 * Positions and durations are in milliseconds, and negative while nobody knows them.
 */
export class SlotData {
  readonly slotName: 'p' | 'q'
  readonly #onTrackRemoved: TrackRemovedListener

  // — What the queue wants —

  #target: Playable | undefined
  /** Where to begin; of what plays, where it is. */
  targetSeekP = 0
  targetRequestId = noRequest
  targetDuration = -1
  #targetStartedAt: number | undefined
  #targetLoadState: TargetLoadState = 'None'
  targetFailureCount = 0
  #targetFailedRequestId = noRequest
  #targetRetryAfter = 0
  seekState: SeekState = 'None'
  #heldTarget: Playable | undefined

  // — What the engine has —

  current: Playable | undefined
  currentRequestId = noRequest
  currentFeedbackType: PlayFeedbackType = 'StoppedError'
  currentLoadState: PlayableLoadState = 'none'
  /** It is ready, but the listener waits for more of it, as in a tunnel. */
  isWaiting = false
  currentDuration = -1
  currentPosition = 0
  currentStartPosition = 0
  subtitle = ''
  /** The engine has said that it plays while the slot was stable. */
  playingConfirmed = false
  lastPlayParams: PlayParameters | undefined
  /** What the engine was sent may have expired. */
  hasOldAddress = false
  #signalPathJson: string | undefined
  #signalPath: { readonly value: SignalPath | undefined } | undefined

  constructor(slotName: SlotData['slotName'], onTrackRemoved: TrackRemovedListener) {
    this.slotName = slotName
    this.#onTrackRemoved = onTrackRemoved
  }

  get target(): Playable | undefined {
    return this.#target
  }

  set target(target: Playable | undefined) {
    this.#target = target
    bus.emit(new Event(`playback.${this.slotName}slot.target`, target))
  }

  get targetLoadState(): TargetLoadState {
    return this.#targetLoadState
  }

  set targetLoadState(targetLoadState: TargetLoadState) {
    if (targetLoadState === this.#targetLoadState) return
    this.#targetLoadState = targetLoadState
    const { slotName, targetRequestId } = this
    bus.emit(new Event(`playback.${slotName}slot.tstate`, { targetLoadState, targetRequestId }))
  }

  /** As the engine tells it. */
  set signalPathJson(text: string | undefined) {
    if (text === this.#signalPathJson) return
    this.#signalPathJson = text
    this.#signalPath = undefined
  }

  /** The same list until the engine tells of another one. */
  get signalPath(): SignalPath | undefined {
    this.#signalPath ??= { value: readSignalPath(this.#signalPathJson) }
    return this.#signalPath.value
  }

  /** None while the engine plays something else than is wanted. */
  get stableSignalPath(): SignalPath | undefined {
    return this.isStable ? this.signalPath : undefined
  }

  // — State —

  get isTrack(): boolean {
    return this.#target?.track !== undefined
  }

  get isRadio(): boolean {
    return this.#target?.radioStream !== undefined
  }

  get isEmpty(): boolean {
    return !this.isTrack && !this.isRadio
  }

  /** The engine is doing what is wanted. */
  get isStable(): boolean {
    return this.canPause && (!this.current || this.currentLoadState !== 'error')
  }

  get canPause(): boolean {
    const target = this.#target
    if (!this.current || !target) return this.current === target
    return (
      isSamePlayable(this.current, target) &&
      this.seekState === 'None' &&
      this.#targetLoadState === 'SentToPBE' &&
      this.currentRequestId === this.targetRequestId
    )
  }

  get actualLoadState(): PlayableLoadState {
    if (this.isStable)
      return this.isWaiting && this.currentLoadState === 'ready' ? 'loading' : this.currentLoadState
    return this.#targetLoadState === 'None' ? 'none' : 'loading'
  }

  /** How long the target has been wanted. */
  get ellapsedMs(): number {
    return this.#targetStartedAt === undefined ? 0 : clock.elapsed() - this.#targetStartedAt
  }

  /** It has failed too often, or just now. */
  get targetRetryHeld(): boolean {
    return this.targetFailureCount >= retriedFailures || clock.elapsed() < this.#targetRetryAfter
  }

  /** Nothing is to happen to this target for the moment. */
  get isHeld(): boolean {
    return this.#heldTarget !== undefined && this.#heldTarget === this.#target
  }

  set isHeld(isHeld: boolean) {
    this.#heldTarget = isHeld ? this.#target : undefined
  }

  // — Changes —

  resetTargetTimestamp(): void {
    this.#targetStartedAt = clock.elapsed()
  }

  /** The target is to be played anew from the beginning of all steps. */
  restartTarget(): void {
    this.targetLoadState = 'None'
    this.targetRequestId = noRequest
  }

  clearTarget({ notify = true, reason = 'legacy' as TrackRemovalReason } = {}): void {
    const track = this.#target?.track
    if (notify && track) this.#remove(track, undefined, track.payload, reason)
    this.target = undefined
    this.targetRequestId = noRequest
    this.targetSeekP = 0
    this.targetDuration = -1
    this.targetLoadState = 'None'
    this.#targetStartedAt = undefined
    this.#targetFailedRequestId = noRequest
    this.targetFailureCount = 0
    this.#targetRetryAfter = 0
    this.playingConfirmed = false
  }

  clearCurrent({ notify = true, reason = 'legacy' as TrackRemovalReason } = {}): void {
    const track = this.current?.track
    if (notify && track) this.#remove(track, this.signalPath, this.#target?.track?.payload, reason)
    this.currentRequestId = noRequest
    this.currentLoadState = 'none'
    this.isWaiting = false
    this.current = undefined
    this.currentDuration = -1
    this.currentPosition = 0
    this.currentStartPosition = 0
    this.subtitle = ''
    this.signalPathJson = undefined
  }

  setTargetTrack(
    track: TransportTrack,
    { duration = -1, seekP = 0 }: { duration?: number | undefined; seekP?: number | undefined } = {},
  ): void {
    this.clearTarget({ notify: track.equals(this.#target?.track) })
    this.target = { track }
    this.targetSeekP = seekP
    const { lengthSeconds } = track.track
    this.targetDuration = duration >= 0 || lengthSeconds === undefined ? duration : lengthSeconds * 1000
    this.resetTargetTimestamp()
  }

  setTargetRadioStation(stationInfo: StationInfo, radioStream: RadioStream): void {
    this.clearTarget()
    this.target = { stationInfo, radioStream }
    this.resetTargetTimestamp()
  }

  /** The engine has taken the target. */
  targetIsNowCurrent(): void {
    this.current = this.#target
    this.currentRequestId = this.targetRequestId
    this.currentDuration = -1
    this.currentPosition = -1
    this.currentStartPosition = this.targetSeekP
    this.subtitle = ''
    this.isWaiting = false
    if (this.#targetLoadState === 'None') this.currentLoadState = 'none'
    else if (this.#targetLoadState !== 'CachePlaybackFailed') this.currentLoadState = 'loading'
  }

  /** The engine has gone on to what was queued. Without `copyTarget` the queue wants something else by now. */
  copyCurrentFrom(other: SlotData, copyTarget: boolean): void {
    const left = copyTarget ? this.#target?.track : undefined
    const played = this.current?.track
    if (left) this.#remove(left, left === played ? this.signalPath : undefined, left.payload, 'legacy')
    if (played && played !== left)
      this.#remove(played, this.signalPath, this.#target?.track?.payload, 'legacy')
    this.current = other.current
    this.currentRequestId = other.currentRequestId
    this.currentLoadState = other.currentLoadState
    this.isWaiting = other.isWaiting
    this.currentFeedbackType = other.currentFeedbackType
    this.currentDuration = other.currentDuration
    this.currentPosition = other.currentPosition
    this.currentStartPosition = other.currentStartPosition
    this.subtitle = other.subtitle
    this.signalPathJson = other.#signalPathJson
    this.lastPlayParams = other.lastPlayParams
    // It was found out while another track played.
    this.hasOldAddress = true
    if (!copyTarget) return
    this.target = other.target
    this.targetRequestId = other.targetRequestId
    this.targetSeekP = other.targetSeekP
    this.targetDuration = other.targetDuration
    this.targetLoadState = other.targetLoadState
    this.resetTargetTimestamp()
  }

  /** Each request counts once. What fails is tried again after longer and longer pauses, and then no more. */
  noteTargetFailure(requestId: number): void {
    if (requestId === this.#targetFailedRequestId) return
    this.#targetFailedRequestId = requestId
    this.targetFailureCount++
    this.#targetRetryAfter = clock.elapsed() + 1000 * 2 ** (this.targetFailureCount - 1)
  }

  /** What was found out about playing the track may not hold the next time. */
  #remove(
    track: TransportTrack,
    signalPath: SignalPath | undefined,
    sessionData: PlaybackSessionData | undefined,
    reason: TrackRemovalReason,
  ): void {
    this.#onTrackRemoved(track, signalPath, sessionData, reason)
    track.payload = undefined
  }

  toString(): string {
    const target = playableText(this.#target)
    const wanted = `rid:${this.targetRequestId} p:${this.targetSeekP} ls:TargetLoadState.${this.#targetLoadState}`
    const feedback = `e:PlayFeedbackType.${this.currentFeedbackType}`
    if (this.isStable) return `SlotData ${target} ${wanted} ${feedback}`
    const current = `${playableText(this.current)} PlayableLoadState.${this.currentLoadState} ${feedback} rid:${this.currentRequestId} d:${this.currentDuration} p:${this.currentPosition}`
    if (this.seekState !== 'None') return `SlotData SeekState.${this.seekState} | ${current}`
    return `SlotData ${current} | target:${target} ${wanted} tm ${Math.round(this.ellapsedMs)}`
  }
}

function readSignalPath(text: string | undefined): SignalPath | undefined {
  if (text === undefined) return undefined
  try {
    return SignalPathText.parse(JSON.parse(text)).signal_path
  } catch (error) {
    pbmlog.severe(`a signal path does not decode: ${error}`)
    return undefined
  }
}
