// The engine knows the members of these lists by their positions.

/** Into the slot that plays, or into the one that follows without a gap. */
export const playModes = ['Play', 'Queue'] as const
export type PlayMode = (typeof playModes)[number]

export const pauseModes = ['Pause', 'Unpause', 'TogglePause'] as const
export type PauseMode = (typeof pauseModes)[number]

export const pauseStatuses = ['Pause', 'Unpause'] as const
export type PauseStatus = (typeof pauseStatuses)[number]

/** What went wrong with a request; the engine tells it before the request's last feedback. */
export interface PlaybackFailure {
  readonly url: string
  /** Lines that name "rcStatus" and "message". */
  readonly debugInfo: string
  readonly requestId: number
}

/** The engine's volume; a fraction x of it is `rangeMin` + (`rangeMax` - `rangeMin`) * x. */
export interface VolumeState {
  readonly rangeMin: number
  readonly rangeMax: number
  readonly level: number
  readonly muted: boolean
}
