import type { JsonObject } from '#common/json_records.ts'
import type { PlayActionAgent } from './play_action_agent.ts'
import type { TrackFailure } from './transport_errors.ts'

/** One play of a track, for the history. */
export interface PlaybackReport {
  readonly contextId: string | undefined
  readonly contextType: string
  readonly endedAt: Date | undefined
  readonly format: string | undefined
  readonly playedHow: string
  readonly playedSeconds: number
  /** The stretches that were heard, each from "start" to "end", in seconds. */
  readonly ranges: readonly Readonly<Record<string, number>>[] | undefined
  readonly startedAt: Date | undefined
}

/** A track in the play queue, with who put it there and from what. */
export interface TransportTrack {
  readonly track: {
    readonly state: {
      readonly trackId: string
      readonly title: string
      readonly album: { readonly title: string; readonly albumArtist: string }
      readonly lengthSeconds?: number | undefined
      readonly contentSource?: string | undefined
      readonly playbackTrackId?: string | undefined
    }
    reportPlayback(play: PlaybackReport): void
  }
  readonly profileId: string
  readonly sourceId: string | undefined
  readonly sourceObjectType: string
  readonly agent: PlayActionAgent
  failure: TrackFailure | undefined
  toJson(): JsonObject
  /** For the log. */
  toString(): string
}

/** Makes a stored track again; none when the library has no such track any more. */
export type TransportTrackReader = (json: JsonObject) => Promise<TransportTrack | undefined>
