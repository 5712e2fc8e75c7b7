import { clock, delay, TimeoutError } from '#common/clock.ts'
import { NetworkFailure } from '../http/failures.ts'
import { MediaFailure } from './media_failure.ts'

/** In milliseconds: from one try to the next, and of a station that is gone for longer. */
const asksEvery = 1000
const asksSeldomEvery = 30_000
/** In milliseconds: so long there may be no way to a server, and others may answer for one that is away. */
const longestTunnel = 600_000
const longestOutage = 60_000

/** What was answered isn't the server's own, as of one that is away, or a hotel that wants a sign-in first. */
export const othersAnswer = 'others'

/** Asks until there is a way to the server again, as after a tunnel. What a server refuses that is there has failed. */
export async function afterTunnel<T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> {
  let outageEnd = Number.POSITIVE_INFINITY
  return again(ask, signal, (error, waited) => {
    if (isInTunnel(error)) outageEnd = Number.POSITIVE_INFINITY
    else if (isOutage(error)) outageEnd = Math.min(outageEnd, waited + longestOutage)
    else return undefined
    return waited > Math.min(longestTunnel, outageEnd) ? undefined : asksEvery
  })
}

/** The same for what has no end by itself, such as a station: whatever is wrong with it may be over at any time. */
export const untilThere = <T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> =>
  again(ask, signal, (_, waited) => (waited > longestTunnel ? asksSeldomEvery : asksEvery))

/** `pauseAfter` gives the time from one try to the next, or none where the failure is the last. */
async function again<T>(
  ask: () => Promise<T>,
  signal: AbortSignal,
  pauseAfter: (error: unknown, waited: number) => number | undefined,
): Promise<T> {
  const begin = clock.elapsed()
  for (;;) {
    const askedAt = clock.elapsed()
    try {
      return await ask()
    } catch (error) {
      const pause = signal.aborted ? undefined : pauseAfter(error, clock.elapsed() - begin)
      if (pause === undefined) throw error
      await delay(Math.max(0, askedAt + pause - clock.elapsed()), signal)
    }
  }
}

const isInTunnel = (error: unknown): boolean =>
  error instanceof MediaFailure
    ? error.isConnectivity
    : error instanceof NetworkFailure || error instanceof TimeoutError

const isOutage = (error: unknown): boolean =>
  error instanceof MediaFailure && (error.code === othersAnswer || /^HTTP 50[234]$/.test(error.code))
