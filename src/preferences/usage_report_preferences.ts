import * as z from 'zod'
import { jsonObject, orNone } from '#common/json_records.ts'
import { PlaybackSessionDataJson } from '#src/records/playback_session_data.ts'
import { bool, dateText, double, int, json, jsonText, optional, text, texts } from './preference_field.ts'
import { named, preferences } from './preferences_namespace.ts'

/** The plays that are still to be reported, and the one that goes on. */
export class StoredUsageReports extends preferences('UsageReportManagerPreferences', {
  storedFeedback: named('pendingFeedback', texts()),
  storedTrack: named(
    'currentTrack',
    json(orNone(jsonObject), () => undefined),
  ),
  currentTrackPlaySessionData: json(orNone(PlaybackSessionDataJson), () => undefined),
  /** In milliseconds, like the next two. */
  currentTrackDuration: optional(int()),
  currentSeekPositionMs: optional(int()),
  currentPlayTimeMs: int(),
  /** JSON that the usage report writes and reads. */
  currentSignalPath: optional(text()),
  currentPlayedFromCache: bool(),
  /** The stretches heard so far, each from "start" to "end", in seconds. */
  currentRanges: optional(jsonText(z.array(z.record(z.string(), z.number())))),
  currentRangeStartSeconds: optional(double()),
  playbackStartTime: optional(dateText(date => date.toISOString())),
  currentTransportItemId: optional(text()),
}) {}
