import { stackOf } from '#src/logging/logger.ts'
import { StoredUsageReports } from '#src/preferences/usage_report_preferences.ts'
import type { TransportTrack, TransportTrackReader } from '#src/transport/tracks/transport_track.ts'
import { PlayHistoryFeedback } from '../play_history_feedback.ts'

/** What is stored of plays, read back as plays of tracks. */
export class UsageReportManagerPreferences extends StoredUsageReports {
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
