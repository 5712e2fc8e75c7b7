import { phone } from '#platform/phone.ts'
import { type ApiCall, apiCalls } from '#platform/playback_engine/engine_api.ts'
import { PbeError } from './pbe_error.ts'

let initialised: Promise<void> | undefined
let isReady = false

/** The engine's second library, for the whole process. */
export const EngineLib = {
  /** Once; whoever asks again waits for the same. */
  init(): Promise<void> {
    initialised ??= start()
    return initialised
  },

  /** Answers at once, or throws a `PbeError`. */
  call(number: ApiCall, ...args: unknown[]): unknown {
    if (!isReady) throw new Error('The engine library has not been initialised')
    return call(number, ...args)
  },
}

async function start(): Promise<void> {
  try {
    await call(apiCalls.initApp)
    isReady = true
  } catch (error) {
    // The next engine may have more luck.
    initialised = undefined
    throw error
  }
}

function call(number: ApiCall, ...args: unknown[]): unknown {
  const answer = phone.playbackEngine.api.call(number, ...args)
  if ('error' in answer) throw new PbeError(answer.error)
  return answer.value
}
