/** A second way to an engine that exists, for part of its commands. */
export interface EngineFacade {
  /** The answer comes to the callback of this number. */
  setPaused(paused: boolean, callbackId: number): void
  seek(requestId: number, positionMs: number, callbackId: number): void
  stop(isForGood: boolean): void
  clearQueuedMedia(): void
  reconfigureVOSK(voskConfig: string): void
  updateArtwork(mimeType: string, bytes: Uint8Array | undefined): boolean
  updateStatus(status: string): boolean
  /** How many calls came on another thread than the engine expects. */
  threadMismatches(): number
}
