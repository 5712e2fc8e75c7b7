import type { Port } from '../threads/port.ts'

/** An engine of the library; 0 is none. */
export type EngineHandle = number

/** One play request as the library takes it. Whole numbers have 32 bits; texts are empty where there is none. */
export interface PlayRecord {
  /** 0 plays at once, 1 follows what plays. */
  readonly mode: number
  readonly requestId: number
  readonly mediaUrl: string
  readonly trackId: string
  /** Scrambled JSON. */
  readonly signalPath: string
  readonly contentSource: string
  readonly noiseStartMs: number | undefined
  readonly noiseEndMs: number | undefined
  readonly albumPeakDb: number | undefined
  readonly albumGainDb: number | undefined
  readonly trackPeakDb: number | undefined
  readonly trackGainDb: number | undefined
  readonly isRadioStream: boolean
  readonly startPaused: boolean
  readonly seekMs: number
  readonly durationMs: number | undefined
  readonly isExternalSource: boolean
  readonly libraryId: string
  readonly quotedTitle: string
  /** -1 when unknown. */
  readonly bitrateKbps: number
  readonly mimeType: string
}

export interface EngineVolume {
  readonly rangeMin: number
  readonly rangeMax: number
  readonly level: number
  readonly muted: boolean
}

/** To which registrations of the application the engine's own messages go. */
export interface StandingEvents {
  readonly failure: number
  readonly transportControl: number
  readonly volume: number
  readonly trace: number
}

/**
 * The playback engine's library. What it has to say it posts to the port that it was given, as lists that begin with the
 * number of a registration; never before the call that caused it has returned.
 */
export interface EngineLibrary {
  /** Gives 0 when there can be no engine. */
  create(port: Port, events: StandingEvents): EngineHandle
  /** Gives 0 when all is well. */
  configure(
    engine: EngineHandle,
    caCertificatePath: string,
    audioResourcePath: string,
    dataDirectory: string,
    voskConfig: string,
    filter: string,
    ...further: [number, number, version: string, number]
  ): number
  delete(engine: EngineHandle): void
  play(engine: EngineHandle, callbackId: number, record: PlayRecord): void
  /** The mode is 0 to pause, 1 to go on, 2 for the opposite of now. */
  pause(engine: EngineHandle, mode: number, callbackId: number): void
  seek(engine: EngineHandle, requestId: number, positionMs: number, callbackId: number): void
  stop(engine: EngineHandle, isForGood: boolean): void
  aboutToPlay(engine: EngineHandle): void
  clearQueuedMedia(engine: EngineHandle): void
  /** JSON with a "command". */
  sendAsyncCommand(engine: EngineHandle, command: string): void
  /** Scrambled JSON. */
  setPlaybackSettings(engine: EngineHandle, settings: string): boolean
  reconfigureVOSK(engine: EngineHandle, voskConfig: string): void
  setSchemeExpansion(engine: EngineHandle, scheme: string, expansion: string): void
  updateArtwork(engine: EngineHandle, mimeType: string, bytes: Uint8Array | undefined): boolean
  updateStatus(engine: EngineHandle, status: string): boolean
  setMute(engine: EngineHandle, muted: boolean): void
  setVolumeValue(engine: EngineHandle, value: number): void
  /** None when there is nothing to control. */
  getVolumeState(engine: EngineHandle): EngineVolume | undefined
}
