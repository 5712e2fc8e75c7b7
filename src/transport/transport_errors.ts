/** Something that went wrong with playing. */
export interface TransportError {
  /** Such as "playback_failed_error". */
  readonly id: string
}

/** What the playback engine said about a request that failed. */
export interface EngineFailure {
  readonly errorCode: string
  /** Without addresses. */
  readonly errorDesc: string
}

/** Why a track of the queue couldn't be loaded. */
export interface TrackFailure {
  readonly errorCode: TransportError
  readonly trackId: string
  readonly engineFailure: EngineFailure | undefined
}
