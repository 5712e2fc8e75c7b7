/*
 * Drives the rate limiters on a virtual clock, so that intervals of up to a minute pass without
 * waiting. The tests make their calls, move the clock, and check what has run by then. `advance`
 * has to be awaited: it fires due timers in order and lets promises run on after each, which the
 * checks rely on.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { throttle } from './async_helpers.ts'
import { ChangeNotifier } from './change_notifier.ts'
import { setFailureSink } from './failures.ts'
import { VirtualClock } from './testing/virtual_clock.ts'
import {
  changeSignalOf,
  Debouncing,
  DebouncingValueNotifier,
  Throttling,
  ThrottlingChangeNotifierWrapper,
} from './throttling.ts'

/**
 * One clock serves all tests and is never reset: its time runs on, and so would a timer left
 * behind. The last test expects no pending timers, so those before it must leave none.
 */
const time = new VirtualClock(0)
beforeEach(() => {
  time.install()
  setFailureSink(() => {})
})
afterEach(() => {
  time.restore()
  setFailureSink(undefined)
})

test('a throttled action runs at once and when the interval ends', async () => {
  const throttling = new Throttling({ duration: 100 })
  const runs: string[] = []
  const states: boolean[] = []
  throttling.subscribe(state => states.push(state))
  expect([throttling.throttle(() => runs.push('a')), throttling.throttle(() => runs.push('b'))]).toEqual([
    1,
    undefined,
  ])
  // At 100 "a" runs again and the next interval may begin. "c" then runs at once, but closing
  // suppresses both its second run and the closing `true`.
  await time.advance(100)
  throttling.throttle(() => runs.push('c'))
  throttling.close()
  await time.advance(100)
  expect([runs, states]).toEqual([
    ['a', 'a', 'c'],
    [false, true, false],
  ])
})

test('a debounced action waits for a quiet time', async () => {
  const debouncing = new Debouncing({ duration: 100 })
  const runs: string[] = []
  debouncing.debounce(() => runs.push('a'))
  await time.advance(60)
  // Starts the delay anew: "b" is due at 160, so nothing has run at 120.
  debouncing.debounce(() => runs.push('b'))
  await time.advance(60)
  expect([runs, debouncing.isActive]).toEqual([[], true])
  await time.advance(40)
  expect([runs, debouncing.isActive]).toEqual([['b'], false])
  debouncing.debounce(() => runs.push('c'))
  debouncing.cancel()
  await time.advance(100)
  expect(runs).toEqual(['b'])
})

test('a burst of values is taken over once, 750 ms after its first', async () => {
  const notifier = new DebouncingValueNotifier('A')
  const heard: string[] = []
  notifier.addListener(() => heard.push(notifier.value))
  notifier.value = 'B'
  // Back to the value it has, so the timer at 750 tells nobody. The next "B" starts a new timer
  // for 1500, and "C" at 1450 replaces the value without moving that time.
  notifier.value = 'A'
  await time.advance(750)
  notifier.value = 'B'
  await time.advance(700)
  notifier.value = 'C'
  expect(heard).toEqual([])
  await time.advance(50)
  expect(heard).toEqual(['C'])
})

test('a burst of changes is told once, at the end of the interval', async () => {
  const source = new ChangeNotifier()
  const wrapper = new ThrottlingChangeNotifierWrapper(source)
  let heard = 0
  wrapper.addListener(() => heard++)
  source.notifyListeners()
  await time.advance(1000)
  // The timer set by the first change is due at 1200, so this one at 1000 adds nothing.
  source.notifyListeners()
  await time.advance(200)
  expect(heard).toBe(1)
  wrapper.dispose()
  expect(source.hasListeners).toBe(false)
})

test('a notifier is listened to only while its signals are', () => {
  const notifier = new ChangeNotifier()
  const signals = changeSignalOf(notifier)
  // Making the stream adds no listener; subscribing does.
  expect(notifier.hasListeners).toBe(false)
  let heard = 0
  const following = signals.subscribe(() => heard++)
  notifier.notifyListeners()
  following.unsubscribe()
  expect([heard, notifier.hasListeners]).toEqual([1, false])
})

test('all triggers during a run and its rest lead to one more run', async () => {
  let runs = 0
  const trigger = throttle(async () => {
    runs++
    // A run that fails must not keep the next from coming.
    throw new Error('no')
  })
  for (let times = 0; times < 5; times++) trigger()
  await time.advance(29_000)
  expect(runs).toBe(1)
  await time.advance(1000)
  expect(runs).toBe(2)
  await time.advance(60_000)
  trigger()
  trigger()
  // Disposing drops the run that the second trigger asked for, and the trigger after it does
  // nothing. That leaves three runs: two from the burst and one here.
  trigger({ dispose: true })
  await time.advance(60_000)
  trigger()
  expect([runs, time.pendingTimers]).toEqual([3, 0])
})
