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
