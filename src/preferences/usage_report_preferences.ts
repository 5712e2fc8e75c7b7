import { bool, double, int, optional, text, texts } from './preference_field.ts'
import { preferences } from './preferences_namespace.ts'

/** The plays that are still to be reported, and the one that goes on. */
export class UsageReportManagerPreferences extends preferences('UsageReportManagerPreferences', {
  pendingFeedback: texts(),
  currentTrack: optional(text()),
  currentTrackPlaySessionData: optional(text()),
  /** In milliseconds, like the next two. */
  currentTrackDuration: optional(int()),
  currentSeekPositionMs: optional(int()),
  currentPlayTimeMs: int(),
  currentSignalPath: optional(text()),
  currentPlayedFromCache: bool(),
  currentRanges: optional(text()),
  currentRangeStartSeconds: optional(double()),
  playbackStartTime: optional(text()),
  currentTransportItemId: optional(text()),
}) {}
