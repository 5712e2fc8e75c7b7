import type { RadioStream, StationInfo } from '#src/library/records/live_radio.ts'
import type { PauseMode } from '#src/playback/engine/engine_types.ts'
import type { VOSKConfig } from '#src/playback/engine/vosk_config.ts'
import type { LoopMode, PlayQueueReadyState, PlayQueueState } from './play_queue_state.ts'
import type { PlaybackControl, PlaybackStartTrigger, SignalPath } from './playback_services.ts'
import type { QueueSubscriptions } from './queue_subscriptions.ts'
import type { TarnQueue } from './tarn_queue.ts'
import type { TransportControl } from './transport_control.ts'
import type { TransportError } from './transport_errors.ts'
import type { TransportEvent } from './transport_event.ts'
import type { TransportTrack } from './transport_track.ts'

export interface PlayQueue extends QueueSubscriptions {
  readonly queue: TarnQueue
  readonly playbackManager: PlaybackControl
  readonly state: PlayQueueState
  readonly readyState: PlayQueueReadyState
  loopMode: LoopMode
  pausedDueToInterruption: boolean
  readonly destroying: boolean
  readonly isLastTrack: boolean
  readonly queueStateToken: number
  readonly currentlyPlaying: TransportTrack | undefined
  readonly currentlyQueued: TransportTrack | undefined
  readonly currentTrackIndex: number | undefined
  readonly currentTrackPosition: number
  readonly currentTrackDuration: number
  readonly currentSignalPath: SignalPath | undefined
  readonly currentStationInfo: StationInfo | undefined
  readonly currentRadioStream: RadioStream | undefined
  readonly playbackFailureEvent: TransportEvent<{ startup: boolean; type: string; problem?: boolean }>
  readonly lostEndpointEvent: TransportEvent<{ resuming: boolean; reason: unknown }>
  readonly transportControlEvent: TransportEvent<{ control: TransportControl }>
  setPause(mode: PauseMode, options?: { reason?: string; trigger?: PlaybackStartTrigger }): boolean
  next(): void
  previous(): void
  seek(ms: number): void
  reconfigureVOSK(config: VOSKConfig, avoidResumingPlayback: boolean): Promise<void>
  displayError(error: TransportError): void
}
