/** What the engine is asked to play. */
export class PlayParameters {
  /** The engine repeats it in all that it tells of this request. */
  readonly requestId: number
  /** An address, a path, or where in the engine's own stream cache to look. */
  mediaUrl = ''
  /** By which the engine keeps the sound in its stream cache. */
  trackId = ''
  /** JSON of the stages that the sound went through before it came here. */
  signalPath = ''
  contentSource = ''
  noiseStartMs: number | undefined
  noiseEndMs: number | undefined
  albumPeakDb: number | undefined
  albumGainDb: number | undefined
  trackPeakDb: number | undefined
  trackGainDb: number | undefined
  isRadioStream = false
  startPaused = false
  seekMs = 0
  durationMs: number | undefined
  /** Neither from the music server itself nor from the engine's stream cache. */
  isExternalSource = true
  /** For the engine's log, like the title. */
  libraryId = ''
  quotedTitle = ''
  /** Of a downloaded file; -1 when unknown. */
  bitrateKbps = -1
  /** Of a downloaded file. */
  mimeType = ''

  constructor({ requestId, ...given }: Pick<PlayParameters, 'requestId'> & Partial<PlayParameters>) {
    this.requestId = requestId
    Object.assign(this, given)
  }
}
