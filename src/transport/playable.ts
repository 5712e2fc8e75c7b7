import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'

/**
 * What one of the engine's two slots plays: a track of the queue, or a station. The `Playable` of `src/library` is what people
 * choose, such as an album.
 */
export interface Playable {
  readonly track?: TransportTrack | undefined
  readonly stationInfo?: StationInfo | undefined
  readonly radioStream?: RadioStream | undefined
}

/** The same music, or the very same stream. */
export const isSamePlayable = (one: Playable, other: Playable): boolean =>
  (one.track ? one.track.equals(other.track) : !other.track) &&
  one.stationInfo === other.stationInfo &&
  one.radioStream === other.radioStream

/** For the log. */
export const playableText = (playable: Playable | undefined): string =>
  String(playable?.track ?? playable?.stationInfo?.station.name ?? 'null')

/** How far a slot's target has come, with how the diagnostics put it. */
export const targetLoadStateTexts = {
  None: 'idle',
  ReadyToTestCache: 'ready to test cache playback',
  TestingCachePlayback: 'testing cache playback',
  CachePlaybackFailed: 'cache playback failed',
  RequestingMediaUrl: 'requesting media url',
  ReadyToLoad: 'ready to load',
  SentToPBE: 'sent to playback engine',
} as const
export type TargetLoadState = keyof typeof targetLoadStateTexts

/** How far a slot has come, for the play queue: `ready` once the engine plays it. */
export type PlayableLoadState = 'none' | 'loading' | 'ready' | 'error'
