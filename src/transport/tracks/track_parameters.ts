/*
 * Fills in an engine play request from a queue track, changing the passed `parameters` in place.
 * The address already in the request picks the route: the cache word makes the engine look in its
 * own store, otherwise the track's payload supplies address, loudness and format. Title, library
 * id and length are added on both routes. `TransportTrack.play` turns away a track with neither
 * cache word nor payload before calling this, and hands the finished request to the engine
 * afterwards.
 */
import type { Store } from '#platform/object_store/store.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import type { PlayParameters } from '#src/engine/play_parameters.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { tilog } from '#src/engine/transport_loggers.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'
import type { StreamingQualityManager } from '../streaming_quality_manager.ts'
import type { TransportTrack } from './transport_track.ts'

/** Who has a track played: the playback manager. */
export interface TrackPlayer {
  readonly engine: Pick<PlaybackEngine, 'play'>
  /** Stands before the names under which the engine keeps tracks. */
  readonly trackIdPrefix: string
  readonly core: {
    readonly store: Store
    readonly streamingQualityManager: Pick<StreamingQualityManager, 'getQuality'>
  }
}

/** In place of an address: whatever the engine has kept of the track. */
export const cacheAddress = 'cache'

/** By which the engine knows a track, whatever its quality. */
const rawIdOf = ({ trackId }: TransportTrack) => trackId.replaceAll(':', '-')

/**
 * The quality keeps copies of one track apart: '1:2:3' in 'cd' becomes '1-2-3-cd'.
 */
const idOf = (track: TransportTrack, quality: StreamingQualityLevel) => `${rawIdOf(track)}-${quality}`

/**
 * Keys are lower case because the stored content type is lowered before the lookup.
 */
const mimeTypes: Readonly<Record<string, string>> = {
  opus: 'audio/opus',
  flac: 'audio/flac',
  oggflac: 'ogg/flac',
}

/** Adds to a request all that the track says itself. */
export function addTrackParameters(
  parameters: PlayParameters,
  track: TransportTrack,
  player: TrackPlayer,
): void {
  const { payload } = track
  const { title, lengthSeconds = 0 } = track.track.state
  // The cache word wins even when the track has a payload. Here the id carries no quality; the
  // address does, as in 'cache:lossyHigh:'.
  if (parameters.mediaUrl === cacheAddress) {
    parameters.mediaUrl = `cache:${player.core.streamingQualityManager.getQuality()}:`
    parameters.trackId = player.trackIdPrefix + rawIdOf(track)
    parameters.isExternalSource = false
  } else if (payload) addPlaybackData(parameters, track, payload, player)
  parameters.libraryId = track.trackId
  parameters.quotedTitle = `"${title}"`
  // An unknown or zero length leaves the request's duration as it was; 200 seconds become 200000.
  if (lengthSeconds > 0) parameters.durationMs = lengthSeconds * 1000
}

function addPlaybackData(
  parameters: PlayParameters,
  track: TransportTrack,
  payload: PlaybackSessionData,
  { trackIdPrefix, core }: TrackPlayer,
): void {
  payload.finalMediaUrl = payload.mediaUrl
  const info = payload.playbackInfo
  // Passes `undefined` and 0 through and cuts fractions off: 12.5 becomes 12.
  const whole = (milliseconds: number | undefined) => milliseconds && Math.trunc(milliseconds)
  // Missing loudness values are assigned as `undefined` too, so they replace whatever the request
  // held.
  Object.assign(parameters, {
    mediaUrl: payload.mediaUrl,
    trackId: trackIdPrefix + idOf(track, payload.quality),
    isExternalSource: !payload.isCore,
    contentSource: track.track.state.contentSource ?? '',
    noiseStartMs: whole(info?.noiseStartMs),
    noiseEndMs: whole(info?.noiseEndMs),
    albumPeakDb: info?.albumPeakDb,
    albumGainDb: info?.albumGainDb,
    trackPeakDb: info?.trackPeakDb,
    trackGainDb: info?.trackGainDb,
  } satisfies Partial<PlayParameters>)
  const { trackPeakDb, trackGainDb, albumPeakDb, albumGainDb } = parameters
  tilog.fine(`ttrack track pk ${trackPeakDb} g ${trackGainDb} album pk ${albumPeakDb} g ${albumGainDb}`)
  // Without a signal path neither it nor the file format is added, even for a downloaded track.
  if (!info?.sourceSignalPath) return
  if (payload.isDownloaded) addFileFormat(parameters, track, core.store)
  else parameters.signalPath = JSON.stringify(info.sourceSignalPath)
}

function addFileFormat(parameters: PlayParameters, { trackId }: TransportTrack, store: Store): void {
  const download = store.box(TrackDownloadEntity).query({ trackId }).findFirst()
  // With no download record both values are undefined, and the request keeps its own bit rate and
  // type.
  const { dbDownloadedTrackBitRate: bitRate, contentType } = download ?? {}
  // From bits to whole kilobits per second: 160500 gives 160.
  if (bitRate !== undefined) parameters.bitrateKbps = Math.trunc(bitRate / 1000)
  parameters.mimeType = mimeTypes[contentType?.toLowerCase() ?? ''] ?? parameters.mimeType
}
