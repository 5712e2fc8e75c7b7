/** What the engine reports of a request, by its number. */
export const feedback = {
  loading: 0,
  startPaused: 1,
  playing: 2,
  duration: 3,
  time: 4,
  stoppedUser: 5,
  stoppedNaturally: 6,
  onToNext: 8,
  stoppedCorruptMedia: 9,
  stoppedMissingCodec: 10,
  stoppedMediaTooSlow: 11,
  stoppedOpenFailed: 13,
  info: 15,
  stoppedLostEndpoint: 16,
  stoppedDeviceInUse: 19,
  queueSlotCleared: 22,
  queueSlotSet: 23,
} as const

/** Why there is nothing to hear of a request. */
export class MediaFailure extends Error {
  override name = 'MediaFailure'
  /** What the request's last feedback is. */
  readonly feedback: number
  /** For the log: an HTTP status, or the kind of failure. */
  readonly code: string
  /** The phone may have lost its way to the server. */
  readonly isConnectivity: boolean

  constructor(
    stop: 'stoppedOpenFailed' | 'stoppedCorruptMedia' | 'stoppedMissingCodec' | 'stoppedMediaTooSlow',
    code: string,
    message: string,
    isConnectivity = false,
  ) {
    super(message)
    this.feedback = feedback[stop]
    this.code = code
    this.isConnectivity = isConnectivity
  }
}

/** By a server that is there, and isn't only asked too much at a time. */
export const isRefused = (error: unknown): boolean =>
  error instanceof MediaFailure && /^HTTP 4(?!29)/.test(error.code)
