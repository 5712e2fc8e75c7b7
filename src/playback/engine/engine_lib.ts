import { phone } from '#platform/phone.ts'
import { type ApiCall, apiCalls } from '#platform/playback_engine/engine_api.ts'
import { PbeError } from './pbe_error.ts'

/** The engine's second library, for the whole process. */
export class EngineLib {
  static #initialised: Promise<void> | undefined
  static #isReady = false

  /** Once; whoever asks again waits for the same. */
  static init(): Promise<void> {
    EngineLib.#initialised ??= EngineLib.#start()
    return EngineLib.#initialised
  }

  static async #start(): Promise<void> {
    try {
      await call(apiCalls.initApp)
      EngineLib.#isReady = true
    } catch (error) {
      // The next engine may have more luck.
      EngineLib.#initialised = undefined
      throw error
    }
  }

  /** Answers at once, or throws a `PbeError`. */
  static call(number: ApiCall, ...args: unknown[]): unknown {
    if (!EngineLib.#isReady) throw new Error('The engine library has not been initialised')
    return call(number, ...args)
  }
}

function call(number: ApiCall, ...args: unknown[]): unknown {
  const answer = phone.playbackEngine.api.call(number, ...args)
  if ('error' in answer) throw new PbeError(answer.error)
  return answer.value
}
