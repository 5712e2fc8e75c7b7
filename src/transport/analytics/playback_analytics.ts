/*
 * Turns what is known of playback into analytics events: a start's time, a played track, a
 * failure, and the use of the MQA decoder. The first three begin with the properties of the zone
 * and add their own after them, so an own key wins where both have it. For a played track the
 * signal path also yields a quality, drawn from all its steps, and the facts of the source at its
 * head. Only that report catches its own errors; in the others a throw reaches the caller.
 */
import { Double } from '#common/double.ts'
import { reportFailure } from '#common/failures.ts'
import type { JsonObject } from '#common/json_records.ts'
import type { Store } from '#platform/object_store/store.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { playedHow } from '#src/records/play_action_agent.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { TrackFailure } from '#src/transport/transport_errors.ts'
import { type ZoneFacts, zoneProperties } from './zone_properties.ts'

/** As much of a server's session as the reports need. */
export interface ReportingCore {
  readonly store: Store
  /** As they are now. */
  readonly zoneFacts: ZoneFacts
}

/** The first of these that any step has; none of them is lossless. */
const signalPathQualities = ['clipping', 'low', 'high', 'enhanced']

/**
 * The order of the list decides, not that of the steps: with steps `high`, `low` and `enhanced`
 * the answer is `low`. A path without a listed quality, even an empty one, counts as `lossless`,
 * and no path at all as `none`.
 */
function signalPathQuality(signalPath: readonly JsonObject[] | undefined): string {
  if (!signalPath) return 'none'
  return (
    signalPathQualities.find(quality => signalPath.some(step => step['quality'] === quality)) ?? 'lossless'
  )
}

function sourceProperties(
  signalPath: readonly JsonObject[] | undefined,
  playedFromCache: boolean,
): AnalyticsProperties {
  const source = signalPath?.[0] as AnalyticsProperties | undefined
  // Only the first step can be the source. Without one, the event goes out with neither
  // `media_source` nor the format.
  if (source?.['type'] !== 'source') return {}
  const contentSource = String(source['content_source'] ?? 'unknown').toLowerCase()
  // `Local` has become `local` by now and turns into `core`; a missing value is `unknown`, and
  // other values pass in lower case.
  const streamedFrom = contentSource === 'local' ? 'core' : contentSource
  // The cache goes before a download, and a download before the streaming source: a downloaded
  // track played from the cache is told as `cache`.
  return {
    file_format: source['format'],
    sample_rate: source['sample_rate'],
    bits_per_sample: source['bits_per_sample'],
    channels: source['channels'],
    bitrate: source['bitrate'],
    mqa_original_sample_rate: source['mqa_original_sample_rate'],
    media_source: playedFromCache ? 'cache' : source['is_downloaded'] === true ? 'downloaded' : streamedFrom,
  }
}

export const PlaybackAnalytics = {
  /** How long the start of a track took, with what was measured on the way. */
  reportPlaybackStartup(zone: ZoneFacts, measured: AnalyticsProperties): void {
    const properties = { ...zoneProperties(zone), ...measured }
    Analytics.report(new AnalyticsEvent('tarnmobile.playback_startup_time', { properties }))
  },

  /** Never fails: the play history is written after it, and would wait for ever. */
  reportTrackPlayed(
    core: ReportingCore,
    playedSeconds: number,
    playedFromCache: boolean,
    signalPath: readonly JsonObject[] | undefined,
    played: TransportTrack,
  ): void {
    // The lookup in the store and the building of the properties stand inside too, since a failure
    // there must not keep the caller from going on.
    try {
      const { agent, sourceObjectType, profileId, track } = played
      Loggers.analytics.info(`reportTrackPlayed! ${played} playTime:${playedSeconds} src:${sourceObjectType}`)
      const { trackId, playbackTrackId, lengthSeconds, title, album, contentSource } = track.state
      // There may be no download of this track. `is_smart_download` below is then undefined, as it
      // is for a download of another kind: it is true or left undefined, never false.
      const download = core.store.box(TrackDownloadEntity).query({ trackId }).findFirst()
      const properties: AnalyticsProperties = {
        ...zoneProperties(core.zoneFacts, signalPath),
        track_id: playbackTrackId,
        played_seconds: playedSeconds,
        length_seconds: lengthSeconds,
        is_from_radio: agent === 'radio',
        is_from_mix: sourceObjectType === 'mix',
        played_how: playedHow[agent],
        playback_object: agent === 'radio' ? 'tarn_radio' : sourceObjectType,
        track_title: title,
        album_title: album.title,
        album_artist: album.albumArtist,
        content_source: contentSource,
        profile_id: profileId,
        signal_path_quality: signalPathQuality(signalPath),
        ...sourceProperties(signalPath, playedFromCache),
        is_smart_download: download?.requestContext === 'smart' || undefined,
      }
      Analytics.report(new AnalyticsEvent('tarnmobile.track_played', { properties }))
    } catch (error) {
      reportFailure(error, 'reporting a played track')
    }
  },

  reportMqaDecoderUsage(seconds: number): void {
    const duration = new Double(seconds)
    Loggers.analytics.info(`mqa decoder usage: ${duration}s`)
    const properties = { duration_seconds: duration }
    Analytics.report(new AnalyticsEvent('metering.mqa.core_decoder_usage', { properties }))
  },

  /** The type is the id of a `TransportError`. */
  reportPlaybackFailure(
    contentSource: string | undefined,
    core: ReportingCore,
    failureType: string,
    failure: TrackFailure | undefined,
  ): void {
    // A failure may come without details of the track or the engine; those keys are then
    // undefined, and the type is still reported.
    const properties: AnalyticsProperties = {
      ...zoneProperties(core.zoneFacts),
      playback_failure_type: failureType,
      content_source: contentSource,
      track_id: failure?.playbackTrackId,
      error_code: failure?.engineFailure?.errorCode,
      error_desc: failure?.engineFailure?.errorDesc,
    }
    Analytics.report(new AnalyticsEvent('tarnmobile.playback_failure', { properties }))
  },
}
