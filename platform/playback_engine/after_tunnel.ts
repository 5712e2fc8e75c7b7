import { clock, delay, TimeoutError } from '#common/clock.ts'
import { NetworkFailure } from '../http/failures.ts'
import { MediaFailure } from './media_failure.ts'
import { patience } from './patience.ts'

/** What was answered isn't the server's own, as of one that is away, or in a hotel that wants a sign-in first. */
export const othersAnswer = 'others'

/** Asks until there is a way to the server again, as after a tunnel. What a server refuses that is there has failed. */
export function afterTunnel<T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> {
  let outageEnd = Number.POSITIVE_INFINITY
  return again(ask, signal, (error, waited) => {
    if (isInTunnel(error)) outageEnd = Number.POSITIVE_INFINITY
    else if (isOutage(error)) outageEnd = Math.min(outageEnd, waited + patience.outage)
    else return undefined
    return waited > Math.min(patience.tunnel, outageEnd) ? undefined : patience.retry
  })
}

/** The same for what has no end by itself, such as a station: whatever is wrong with it may be over at any time. */
export const untilThere = <T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> =>
  again(ask, signal, (_, waited) => (waited > patience.tunnel ? patience.lateRetry : patience.retry))

/** `pauseAfter` gives the time from one try to the next, or none where the failure is the last. */
async function again<T>(
  ask: () => Promise<T>,
  signal: AbortSignal,
  pauseAfter: (error: unknown, waited: number) => number | undefined,
): Promise<T> {
  const begin = clock.elapsed()
  for (;;) {
    try {
      return await ask()
    } catch (error) {
      const pause = signal.aborted ? undefined : pauseAfter(error, clock.elapsed() - begin)
      if (pause === undefined) throw error
      await delay(pause, signal)
    }
  }
}

/** The phone may have lost its way to the server. */
export const isInTunnel = (error: unknown): boolean =>
  error instanceof MediaFailure
    ? error.isConnectivity
    : error instanceof NetworkFailure || error instanceof TimeoutError

const isOutage = (error: unknown): boolean =>
  error instanceof MediaFailure && (error.code === othersAnswer || /^HTTP 50[234]$/.test(error.code))
