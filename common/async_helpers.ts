import { delay } from './clock.ts'
import { reportFailure, unawaited } from './failures.ts'

const restMs = 30_000

export interface ThrottledTrigger {
  /** With `dispose`, ends it for good instead. */
  (options?: { dispose?: boolean }): void
}

/**
 * Runs an action when triggered, then rests for 30 seconds. What triggers meanwhile, however often, leads to one more
 * run after the rest. A failed run is logged and rests as well.
 */
export function throttle(action: () => Promise<unknown>): ThrottledTrigger {
  const end = new AbortController()
  let isRunning = false
  let again = false

  const run = async () => {
    isRunning = true
    do {
      again = false
      await Promise.try(action).catch(error => reportFailure(error, 'throttled action'))
      await delay(restMs, end.signal).catch(() => {})
    } while (again && !end.signal.aborted)
    isRunning = false
  }

  return ({ dispose = false } = {}) => {
    if (dispose) end.abort()
    else if (isRunning) again = true
    else if (!end.signal.aborted)
      unawaited(
        run().catch(() => {}),
        'throttled action',
      )
  }
}
