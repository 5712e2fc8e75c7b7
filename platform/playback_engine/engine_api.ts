/** The calls of the engine's second library, by their numbers. */
export const apiCalls = {
  adopt: 1,
  clearQueuedMedia: 2,
  reconfigureVosk: 5,
  seek: 6,
  setPaused: 10,
  stop: 12,
  threadMismatches: 13,
  updateArtwork: 14,
  updateStatus: 15,
  initApp: 16,
} as const
export type ApiCall = (typeof apiCalls)[keyof typeof apiCalls]

/** Why a call could not be carried out. */
export interface ApiFailure {
  readonly tag: number
  /** Of an HTTP answer. */
  readonly status?: number
  readonly detail?: string
}

export type ApiAnswer = { readonly value: unknown } | { readonly error: ApiFailure }

/** A second way to an engine that exists already. */
export interface EngineApi {
  /** Answers at once; `initApp` gives a promise. */
  call(number: ApiCall, ...args: unknown[]): ApiAnswer
}
