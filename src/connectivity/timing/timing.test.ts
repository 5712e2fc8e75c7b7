/*
 * Checks the timing helpers without real waiting: a virtual clock is installed before each test
 * and moved by hand, and chance is replaced where a result depends on it. Both are put back
 * afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { replaceClock } from '#common/clock.ts'
import { replaceRandom } from '#common/random.ts'
import { StateHolder } from '#common/state_holder.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { ControllerTimer } from './controller_timer.ts'
import { RetryPolicy } from './retry_policy.ts'
import { waitForState } from './wait_for_state.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => {
  time.restore()
  replaceRandom(undefined)
})

test('a controller wakes once at each moment, and not before, though timers may come early', async () => {
  const wokenAt: number[] = []
  // Each timer comes half a millisecond early. The one for 50 fires at 49.5, is armed again for 1
  // and fires at 50; the one for 100.2 waits 101 and fires at 100.5, late enough.
  const after: VirtualClock['after'] = (wait, action) => time.after(wait - 0.5, action)
  replaceClock({ now: () => time.now(), elapsed: () => time.elapsed(), every: () => time, after } as never)
  const timer = new ControllerTimer(() => wokenAt.push(time.elapsed()))
  // Out of order and with a duplicate: 100.2 must wake only once.
  for (const instant of [100.2, 50, 100.2]) timer.wakeAt(instant)
  await time.advance(1000)
  expect(wokenAt.map(Math.floor)).toEqual([50, 100])
  // This moment is pending when the timer closes, and 3000 is asked for after that; neither may
  // wake.
  timer.wakeAt(2000)
  timer.close()
  timer.wakeAt(3000)
  await time.advance(5000)
  expect(wokenAt).toHaveLength(2)
})

test('a wait ends with the first state that will do, the limit, the signal or the holder', async () => {
  const holder = new StateHolder(1)
  const even = (state: number) => (state % 2 === 0 ? `found ${state}` : undefined)
  const controller = new AbortController()
  // In turn these end by the limit, by the signal and by a state that fits.
  const waits = [
    waitForState(holder, even, { limit: 10, atLimit: 'too late' }),
    waitForState(holder, even, { signal: controller.signal }),
    waitForState(holder, even, { limit: 1000 }),
  ]
  await time.advance(10)
  // Must come before 4 is emitted, or the second wait would find that state instead of ending with
  // undefined.
  controller.abort()
  // An odd state doesn't fit, so the third wait goes on.
  holder.emit(3)
  holder.emit(4)
  expect(await Promise.all(waits)).toEqual(['too late', undefined, 'found 4'])
  // The present state already fits, so no change is needed.
  expect(await waitForState(holder, even)).toBe('found 4')
  const last = waitForState(holder, state => (state > 9 ? state : undefined))
  holder.close()
  expect(await last).toBeUndefined()
  // The third wait had 1000 milliseconds as its limit; its timer must be cancelled when the state
  // is found.
  expect(time.pendingTimers).toBe(0)
})

test('waits grow, vary by a fifth, and follow what the maker has set', () => {
  // The first pair has its maximum below its floor and is rejected as a whole, leaving 1 and 300
  // seconds. The second pair is sound.
  const remote = new Map([
    ['tarnmobile.connectivity.refused_discover_backoff_floor_seconds', 10],
    ['tarnmobile.connectivity.refused_discover_backoff_max_seconds', 5],
    ['tarnmobile.connectivity.lockout_discover_backoff_floor_seconds', 7],
    ['tarnmobile.connectivity.lockout_discover_backoff_max_seconds', 20],
  ])
  const policy = new RetryPolicy(name => remote.get(name))
  // Attempt 99 lies beyond the ladder and gets its longest pause.
  expect([0, 1, 2, 3, 4, 5, 99].map(attempt => policy.backoff(attempt) / 1000)).toEqual([
    1, 2, 4, 8, 16, 30, 30,
  ])
  // The floor of 7 doubles to 14, and then 28 is cut to 20.
  expect([0, 1, 2, 9].map(attempt => policy.lockedDiscoverWait(attempt) / 1000)).toEqual([7, 14, 20, 20])
  // A draw of 0 is the lower extreme: `spread` takes a fifth off, while `spreadUpward` uses the
  // size of the same deviation and adds it.
  replaceRandom({ next: () => 0, uuid: () => '' })
  expect([policy.spread(1000), policy.spreadUpward(1000)]).toEqual([800, 1200])
  // One useless half leaves the pair as it was.
  expect(policy.refusedDiscoverWait(9)).toBe(360_000)
})
