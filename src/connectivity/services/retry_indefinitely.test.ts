/*
 * Checks when `retryIndefinitely` asks, and what ends it, on a virtual clock that moves only when
 * a test advances it. `asked` runs a request to its end and returns the second of each attempt
 * together with the answer or the error. Attempts don't wait for each other, so requests that
 * never settle are used to show which one decides.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { clock } from '#common/clock.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { OverallTimeoutException, retryIndefinitely } from './retry_indefinitely.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

class ServerAnswerException extends Error {
  override name = 'ServerAnswerException'
  readonly isFinal: boolean
  constructor(isFinal: boolean) {
    super()
    this.isFinal = isFinal
  }
}

/** Seconds at which it was asked, and what came of it. */
async function asked(request: (attempt: number) => unknown, options = {}) {
  // The second is noted before the request is made, so the length of the list is the number of the
  // attempt, beginning with 1.
  const seconds: number[] = []
  const result = retryIndefinitely(async () => {
    seconds.push(clock.elapsed() / 1000)
    return (await request(seconds.length)) as { data: string }
  }, options).catch(error => error)
  // Longer than the default limit of 30 seconds, so every case has ended by then. A timer still
  // pending would mean that the repeating one was not cancelled.
  await time.advance(40_000)
  expect(time.pendingTimers).toBe(0)
  return { seconds, result: await result }
}

test('it is asked until there is an answer', async () => {
  const unavailable = { error: new ServerAnswerException(false) }
  // The tick after one second is skipped, hence the gap between 0 and 2. The fourth attempt, at
  // second 4, brings the answer.
  expect(await asked(attempt => (attempt < 4 ? unavailable : { data: 'here' }))).toEqual({
    seconds: [0, 2, 3, 4],
    result: 'here',
  })
})

test('a slow first answer counts when it comes before the others', async () => {
  const { seconds, result } = await asked(attempt =>
    attempt === 1
      ? new Promise(resolve => clock.after(2500, () => resolve({ data: 'slow' })))
      : new Promise(() => {}),
  )
  // The first answer comes at 2.5 seconds, after the second attempt and before the third, which is
  // then never made.
  expect([seconds, result]).toEqual([[0, 2], 'slow'])
})

test('answers that nobody needs any more stop coming', async () => {
  const signals: AbortSignal[] = []
  const result = retryIndefinitely(signal => {
    signals.push(signal)
    return signals.length === 2 ? Promise.resolve({ data: 'here' }) : new Promise<never>(() => {})
  })
  await time.advance(1900)
  expect(signals.map(({ aborted }) => aborted)).toEqual([false])
  // This passes the two-second mark. The second attempt succeeds at once, and both signals are
  // aborted, even that of the attempt which brought the answer.
  await time.advance(200)
  expect([await result, signals.map(({ aborted }) => aborted)]).toEqual(['here', [true, true]])
})

test.each([
  ['a final answer', () => ({ error: new ServerAnswerException(true) }), ServerAnswerException, 1],
  ['an unknown error', () => ({ error: new SyntaxError() }), SyntaxError, 1],
  ['a request that throws', () => Promise.reject(new RangeError()), RangeError, 1],
  ['the time limit', () => ({ error: new ServerAnswerException(false) }), OverallTimeoutException, 30],
])('%s ends it', async (_, request, failure, attempts) => {
  // The time limit allows 30 attempts: one at 0 and 29 from second 2 to second 30. At exactly
  // 30,000 ms the limit isn't yet exceeded, so the tick at second 31 is the one that gives up.
  const { seconds, result } = await asked(request)
  expect([seconds.length, result]).toEqual([attempts, expect.any(failure)])
})

test('whoever asked can give up', async () => {
  const giveUp = new AbortController()
  clock.after(2500, () => giveUp.abort('enough'))
  const { seconds, result } = await asked(() => new Promise(() => {}), { signal: giveUp.signal })
  // The promise rejects with the very reason given to `abort`, not with an error wrapped around
  // it.
  expect([seconds, result]).toEqual([[0, 2], 'enough'])
})
