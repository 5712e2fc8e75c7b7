import * as z from 'zod'
import { jsonObject, orNone } from '#common/json_records.ts'
import { stackOf } from '#src/logging/logger.ts'
import { PlayHistoryFeedback } from '#src/playback/play_history_feedback.ts'
import { PlaybackSessionDataJson } from '#src/playback/playback_session_data.ts'
import type { TransportTrack, TransportTrackReader } from '#src/transport/transport_track.ts'
import { bool, dateText, double, int, json, jsonText, optional, text, texts } from './preference_field.ts'
import { named, preferences } from './preferences_namespace.ts'

/** The plays that are still to be reported, and the one that goes on. */
export class UsageReportManagerPreferences extends preferences('UsageReportManagerPreferences', {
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
}) {
  /** Oldest first. */
  set pendingFeedback(feedback: readonly PlayHistoryFeedback[]) {
    this.storedFeedback = feedback.map(play => JSON.stringify(PlayHistoryFeedback.toJson(play)))
  }

  async getPendingFeedback(readTrack: TransportTrackReader): Promise<PlayHistoryFeedback[]> {
    const pending: PlayHistoryFeedback[] = []
    for (const stored of this.storedFeedback) {
      const feedback = await this.#readOrSkip('a pending play report', () =>
        PlayHistoryFeedback.fromJson(JSON.parse(stored), readTrack),
      )
      if (feedback) pending.push(feedback)
    }
    return pending
  }

  set currentTrack(track: TransportTrack | undefined) {
    this.storedTrack = track?.toJson()
  }

  async getCurrentTrack(readTrack: TransportTrackReader): Promise<TransportTrack | undefined> {
    const stored = this.storedTrack
    return stored && this.#readOrSkip('the interrupted play', () => readTrack(stored))
  }

  /** One damaged play must not cost the others. */
  async #readOrSkip<T>(what: string, read: () => Promise<T>): Promise<T | undefined> {
    try {
      return await read()
    } catch (error) {
      this.logger.severe(`Skipping ${what} that does not decode`, error, stackOf(error))
      return undefined
    }
  }
}
