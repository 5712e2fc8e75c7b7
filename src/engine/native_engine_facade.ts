/*
 * Passes the commands of `EngineFacade` on to an engine that exists already, by way of the
 * process-wide `EngineLib`. `adoptNativeEngineFacade` waits for the library first, since
 * `EngineLib.call` throws until then, and trades the engine's handle for a reference. That
 * reference goes in front of the arguments of each later command. A refused call comes out as a
 * thrown `PbeError`.
 */
import { apiCalls } from '#platform/playback_engine/engine_api.ts'
import type { EngineFacade } from './engine_facade.ts'
import { EngineLib } from './engine_lib.ts'

/** An engine as the second library knows it. */
class PbeFacade {
  readonly #reference: unknown

  private constructor(reference: unknown) {
    this.#reference = reference
  }

  static adopt(engineHandle: number): PbeFacade {
    return new PbeFacade(EngineLib.call(apiCalls.adopt, engineHandle))
  }

  /**
   * The type leaves out the two calls that take no reference: `adopt` gives one, and `initApp`
   * comes before there is one.
   */
  call(name: Exclude<keyof typeof apiCalls, 'adopt' | 'initApp'>, ...args: unknown[]): unknown {
    return EngineLib.call(apiCalls[name], this.#reference, ...args)
  }
}

export class NativeEngineFacade implements EngineFacade {
  readonly #engine: PbeFacade

  constructor(engine: PbeFacade) {
    this.#engine = engine
  }

  setPaused(paused: boolean, callbackId: number): void {
    this.#engine.call('setPaused', paused, callbackId)
  }

  seek(requestId: number, positionMs: number, callbackId: number): void {
    this.#engine.call('seek', requestId, positionMs, callbackId)
  }

  /** Never for good: only the engine's first library ends an engine. */
  stop(_isForGood: boolean): void {
    this.#engine.call('stop', false)
  }

  clearQueuedMedia(): void {
    this.#engine.call('clearQueuedMedia')
  }

  reconfigureVOSK(voskConfig: string): void {
    this.#engine.call('reconfigureVosk', voskConfig)
  }

  updateArtwork(mimeType: string, bytes: Uint8Array | undefined): boolean {
    // Missing artwork goes out as an empty array, and an answer other than `true` counts as false.
    return this.#engine.call('updateArtwork', mimeType, bytes ?? new Uint8Array()) === true
  }

  updateStatus(status: string): boolean {
    return this.#engine.call('updateStatus', status) === true
  }

  threadMismatches(): number {
    return Number(this.#engine.call('threadMismatches'))
  }
}

export async function adoptNativeEngineFacade(engineHandle: number): Promise<EngineFacade> {
  await EngineLib.init()
  return new NativeEngineFacade(PbeFacade.adopt(engineHandle))
}
