import * as z from 'zod'
import { type JsonObject, jsonObject, orNone } from '#common/json_records.ts'
import { playedHow } from '#src/records/play_action_agent.ts'
import { PlaybackSessionDataJson } from '#src/records/playback_session_data.ts'
import { PlaybackAnalytics, type ReportingCore } from '#src/transport/analytics/playback_analytics.ts'
import type { TransportTrack, TransportTrackReader } from '#src/transport/tracks/transport_track.ts'

const time = z.codec(z.string(), z.date(), {
  decode: text => new Date(text),
  encode: date => date.toISOString(),
})

const StoredFeedback = z.object({
  ttrack: jsonObject,
  /** In whole seconds. */
  playTime: z.int(),
  data: orNone(PlaybackSessionDataJson),
  /** Of the playback engine. */
  deviceId: z.string(),
  signalPath: orNone(z.array(jsonObject)),
  /** The engine had the sound in its own cache. */
  playedFromCache: z.boolean(),
  format: orNone(z.string()),
  startedAt: orNone(time),
  endedAt: orNone(time),
  /** The stretches that were heard, each from "start" to "end", in seconds. */
  ranges: orNone(z.array(z.record(z.string(), z.number()))),
})

/** A play that has ended and is still to be reported. */
export type PlayHistoryFeedback = Readonly<Omit<z.infer<typeof StoredFeedback>, 'ttrack'>> & {
  readonly ttrack: TransportTrack
}

export const PlayHistoryFeedback = {
  toJson(feedback: PlayHistoryFeedback): JsonObject {
    return z.encode(StoredFeedback, { ...feedback, ttrack: feedback.ttrack.toJson() })
  },

  /** None when its track is gone, or when nobody knows how it was played. */
  async fromJson(json: unknown, readTrack: TransportTrackReader): Promise<PlayHistoryFeedback | undefined> {
    const stored = StoredFeedback.parse(json)
    const ttrack = stored.data && (await readTrack(stored.ttrack))
    return ttrack && { ...stored, ttrack }
  },

  /** To analytics, and to the server with the next synchronisation. */
  report(feedback: PlayHistoryFeedback, core: ReportingCore): void {
    const { ttrack, playTime, playedFromCache, signalPath, format, startedAt, endedAt, ranges } = feedback
    PlaybackAnalytics.reportTrackPlayed(core, playTime, playedFromCache, signalPath, ttrack)
    ttrack.track.reportPlayback({
      contextId: ttrack.sourceId,
      contextType: ttrack.sourceObjectType,
      endedAt,
      format,
      playedHow: playedHow[ttrack.agent],
      playedSeconds: playTime,
      ranges,
      startedAt,
    })
  },
}
