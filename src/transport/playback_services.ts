import type { JsonObject } from '#common/json_records.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import type { PauseMode } from '#src/engine/engine_types.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { PlaybackStartTrigger, PlaybackStartupProfiler } from './analytics/playback_startup_profiler.ts'
import type { Playable, PlayableLoadState } from './playable.ts'
import type { PlayQueue } from './queue/play_queue.ts'
import type { ScrobblingTools } from './scrobbling_tools.ts'
import type { PlaybackState } from './siri_playback_hold.ts'
import type { TransportTrack } from './tracks/transport_track.ts'
import type { Transport } from './transport.ts'
import type { TransportCore } from './transport_core.ts'
import type { TransportError } from './transport_errors.ts'
import type { TransportEvent } from './transport_event.ts'

// What the transport asks of the managers that play for it. They are made for one transport, and end with it.

/** The way from a track's source to the output, as the engine reports it. */
export type SignalPath = readonly JsonObject[]

/** What the playback manager tells the play queue, at once. */
export interface PlaybackCallbacks {
  onStatusChange(paused: boolean, playing: PlayableLoadState, queued: PlayableLoadState): void
  onLoadFailed(error: TransportError): void
  onSeekChange(): void
  /** Of a radio stream. */
  onMetadataString(key: string, value: string): void
  onEndpointLost(resuming: boolean, reason: unknown): void
  onSignalPathUpdated(): void
  /** False when the queue has moved on, and the manager must leave its present command. */
  onTrackChange(playingChanged: boolean): boolean
  onClipping(isClipping: boolean): void
}

export interface SetTrackOptions {
  /** Where to begin, in milliseconds. */
  readonly seekP?: number | undefined
  /** In milliseconds; otherwise the track's own. */
  readonly duration?: number | undefined
  readonly nextTrack: TransportTrack | undefined
  /** Even when paused. */
  readonly startPlayback?: boolean
}

/** Keeps the engine's two slots as the play queue wants them. Times are in milliseconds. */
export interface PlaybackControl {
  /** What is to play now. */
  readonly current: Playable | undefined
  /** What is to follow without a gap. */
  readonly queued: Playable | undefined
  /** The same once the engine has the first of it. */
  readonly ready: TransportTrack | undefined
  readonly currentDuration: number
  readonly currentSeekPosition: number
  /** How long the current track has played since it was started. */
  readonly currentPlayTime: number
  readonly currentLoadState: PlayableLoadState
  /** It has been heard, and loads since nothing more of it comes, as in a tunnel. */
  readonly isWaiting: boolean
  readonly currentSignalPath: SignalPath | undefined
  /** What was asked for last; true at first. */
  readonly desiredPause: boolean
  readonly clipping: boolean
  /** Stands before the names under which the engine keeps tracks. */
  readonly trackIdPrefix: string
  readonly engine: PlaybackEngine
  readonly startupProfiler: PlaybackStartupProfiler
  readonly playbackStartupFailureEvent: TransportEvent<{ type: string }>
  readonly playbackFailureEvent: TransportEvent<{ type: string; problem: boolean }>
  setTrack(track: TransportTrack, options: SetTrackOptions): void
  setQueued(track: TransportTrack | undefined): void
  setPause(pause: boolean, options?: { trigger?: PlaybackStartTrigger }): void
  clearTracks(options?: { forceStop?: boolean }): void
  seek(positionMs: number): void
  setRadioStream(stationInfo: StationInfo, radioStream: RadioStream): void
  prepareForVOSKReconfiguration(): void
  /** Nothing that the engine has kept is played any more. */
  invalidateCache(): void
  showState(options: { doLog: boolean }): string
  destroy(): void
}

/** Keeps the play history. */
export interface UsageReports extends ScrobblingTools {
  loadState(): Promise<void>
  storeState(): void
  destroy(): void
}

/** Follows where the sound comes out. */
export interface AudioDevices {
  readonly audioDeviceChangeEvent: TransportEvent<AudioDeviceChange>
  /** While the engine is asked which formats the output takes, nothing starts to play. */
  readonly audioDeviceFormatsEvent: TransportEvent<{ requesting: boolean }>
  wantFullAudioDeviceData(): void
  notifyAudioDeviceChange(device: AudioOutputDevice, extraData: JsonObject): void
  notifyVoskFormatsResponse(response: JsonObject): void
}

export interface AudioDeviceChange {
  readonly device: AudioOutputDevice
  readonly extraData: JsonObject
  readonly isFullData: boolean
}

/** Decides when calls, other applications and unplugged devices stop the music, and when it goes on. */
export interface Interruptions {
  readonly desiredPlaybackState: PlaybackState
  /** How often a pause outlasted what could have ended it, and how often a new device made the music go on. */
  readonly keptPauses: number
  readonly audioDeviceResumes: number
  initialize(audioDeviceManager: AudioDevices): Promise<void>
  cleanup(): void
  notifyUserPlayAction(options?: { desiredPlaybackState?: PlaybackState }): void
  notifyUserPauseAction(mode: PauseMode, options?: { clearPauseToglePreventionDeadline?: boolean }): void
  notifyDidChangeAppLifecycleState(state: LifecycleState): void
  notifyCarConnectionStatus(isConnected: boolean): void
  /** As the engine reports it: "started", "ended+resume" … */
  notifyInterruption(text: string): void
  notifyAudioBecameNoisy(): void
  holdForSiriRequest(): void
  releaseAfterSiriRequest(): void
}

/** Makes them. */
export interface PlaybackServices {
  playbackManager(core: TransportCore, engine: PlaybackEngine, callbacks: PlaybackCallbacks): PlaybackControl
  usageReportManager(playQueue: PlayQueue, core: TransportCore): UsageReports
  audioDeviceManager(playQueue: PlayQueue, core: TransportCore): AudioDevices
  interruptionManager(transport: Transport, playQueue: PlayQueue): Interruptions
}
