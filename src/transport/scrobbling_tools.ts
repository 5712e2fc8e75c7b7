/** What becomes of a play. */
export interface ScrobbleEvent {
  readonly time: Date
  readonly type: 'logged' | 'reported' | 'simulatePlay' | 'simulateListen'
  readonly trackText: string
  /** In whole seconds, like the next. */
  readonly playTime: number
  readonly durationSeconds?: number | undefined
  readonly reason?: string | undefined
}

/** How developers watch the play history, and try it without listening for long. */
export interface ScrobblingTools {
  debugEventListener: ((event: ScrobbleEvent) => void) | undefined
  /** When the server counts a play. */
  readonly debugThresholds: string
  /** Until it counts the present one. */
  readonly debugCountdown: string
  readonly debugPlayState: string
  /** Ends the play now. */
  debugSimulatePlay(): void
  debugSimulateListen(): void
  debugSkipToEnd(): void
}
