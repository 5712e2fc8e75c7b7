/*
 * Checks small shared helpers: notifiers, the state holder, timers, equality, addresses and
 * uniqueness. The failure sink and the current clock belong to the whole module and outlive a
 * test, so whoever replaces one has to put it back. Tests of time swap in a virtual clock, which
 * `delay` and `withTimeout` reach because they ask the shared `clock`.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { ChangeNotifier, ValueNotifier } from './change_notifier.ts'
import { clock, delay, TimeoutError, withTimeout } from './clock.ts'
import { Double } from './double.ts'
import { isEqual } from './equality.ts'
import { setFailureSink } from './failures.ts'
import { StateHolder } from './state_holder.ts'
import { settle, VirtualClock } from './testing/virtual_clock.ts'
import { uniqueBy } from './unique_by.ts'
import { UrlHelpers } from './url_paths.ts'

afterEach(() => setFailureSink(undefined))

describe('notifiers', () => {
  test('a throwing listener is reported and the others still hear', () => {
    const failures: string[] = []
    setFailureSink((_, what) => failures.push(what))
    const notifier = new ChangeNotifier()
    const heard: string[] = []
    const removed = () => heard.push('removed')
    // One listener covers two cases: it removes a later listener while the round is still running,
    // which must then stay silent, and it throws, which must not keep the last one from hearing.
    notifier.addListener(() => {
      notifier.removeListener(removed)
      throw new Error('no')
    })
    notifier.addListener(removed)
    notifier.addListener(() => heard.push('last'))
    notifier.notifyListeners()
    expect(heard).toEqual(['last'])
    expect(failures).toEqual(['listener of ChangeNotifier'])
  })

  test('an equal value is no change', () => {
    const value = new ValueNotifier(1)
    let changes = 0
    value.addListener(() => changes++)
    value.value = 1
    value.value = 2
    expect(changes).toBe(1)
  })
})

test('a state holder has its new state at once and tells of changed ones later, in order', async () => {
  const holder = new StateHolder({ count: 0 })
  const seen: number[] = []
  holder.stream.subscribe(state => seen.push(state.count))
  // Another object, but equal by value to the current state, so it is dropped: `seen` has no 0 in
  // the end.
  holder.emit({ count: 0 })
  holder.emit({ count: 1 })
  holder.emit({ count: 2 })
  expect(holder.state.count).toBe(2)
  expect(seen).toEqual([])
  await settle()
  expect(seen).toEqual([1, 2])
  holder.close()
  expect(() => holder.emit({ count: 3 })).toThrow('closed')
})

test('virtual time runs timers in order, with what they start', async () => {
  const time = new VirtualClock(0).install()
  try {
    const order: string[] = []
    clock.after(20, () => order.push(`b${clock.now()}`))
    clock.after(10, () => {
      order.push(`a${clock.now()}`)
      clock.after(5, () => order.push(`c${clock.now()}`))
    })
    // The limit passes at 50, within the 60 advanced, while the delay would need 100. The `catch`
    // is attached before time moves, so the rejection has a handler when it comes.
    const late = withTimeout(delay(100), 50).catch(error => error)
    await time.advance(60)
    // c is asked for last but is due at 10 + 5 = 15, before b at 20.
    expect(order).toEqual(['a10', 'c15', 'b20'])
    expect(await late).toBeInstanceOf(TimeoutError)
  } finally {
    time.restore()
  }
})

test.each([
  [{ a: [1, { b: 2 }] }, { a: [1, { b: 2 }] }, true],
  [{ a: undefined }, {}, true],
  [{ a: 1 }, { b: 1 }, false],
  [new Map([['a', [1]]]), new Map([['a', [1]]]), true],
  [new Date(5), new Date(5), true],
  [new Double(3), new Double(3), true],
  [new ChangeNotifier(), new ChangeNotifier(), false],
])('%o and %o are equal: %s', (a, b, expected) => expect(isEqual(a, b)).toBe(expected))

// Slashes at the seam become one, and a path without a base still gets one in front.
test.each([
  ['base//', '//api', 'base/api'],
  ['', 'token', '/token'],
  ['', '', ''],
  ['base', '', 'base/'],
])('%o and %o make the address %o', (base, path, address) =>
  expect(UrlHelpers.combine(base, path)).toBe(address),
)

test('the first of each key is kept', () =>
  expect(uniqueBy(['a1', 'b1', 'a2'], text => text[0])).toEqual(['a1', 'b1']))
