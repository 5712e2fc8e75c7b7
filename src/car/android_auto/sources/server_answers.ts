import { TimeoutError, withTimeout } from '#common/clock.ts'
import { cannotGoNow } from '#src/connectivity/network/gate_exceptions.ts'
import { OverallTimeoutException } from '#src/connectivity/services/retry_indefinitely.ts'
import { SourceFailure } from '../domain.ts'

/** Milliseconds that a driver waits for a list. */
const patience = 20_000

/** A server that doesn't answer now is the same to the car as none. */
export async function orOffline<T>(what: string, answer: Promise<T>): Promise<T> {
  try {
    return await answer
  } catch (error) {
    const isLate = error instanceof TimeoutError || error instanceof OverallTimeoutException
    if (isLate || cannotGoNow(error)) throw new SourceFailure('offline', `${what}: ${error}`)
    throw error
  }
}

/** For what is only shown: nothing happens when it comes too late. */
export const inTime = <T>(what: string, answer: T | Promise<T>): Promise<T> =>
  orOffline(what, withTimeout(Promise.resolve(answer), patience, what))
