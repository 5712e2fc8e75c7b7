/*
 * Checks when `AsyncUtil` calls back: at once for plain values, later for promises, and what a
 * failure or a cancelled operation changes about it. One mock gathers the calls, so their order is
 * checked as well.
 */
import { expect, test, vi } from 'vitest'
import { AsyncUtil } from './async_util.ts'

test('values at hand are acted on at once, others in their order when all are there', async () => {
  const act = vi.fn()
  AsyncUtil.futureOrResult(undefined, act)
  expect(AsyncUtil.multipleFutureOrResults([], act)).toBeUndefined()
  expect(AsyncUtil.multipleFutureOrResults([1, 2], act)).toBeUndefined()
  // An empty list has nothing to wait for, so it too is acted on at once.
  expect(act.mock.calls).toEqual([[undefined], [[]], [[1, 2]]])

  const late = Promise.withResolvers<number>()
  const all = AsyncUtil.multipleFutureOrResults([late.promise, 2, Promise.resolve(3)], act)
  AsyncUtil.futureOrResult(late.promise, act)
  expect(act).toHaveBeenCalledTimes(3)
  late.resolve(1)
  await all!.finished
  expect(act.mock.calls.slice(3)).toEqual([[1], [[1, 2, 3]]])
})

test('a failure is told when all have ended; who has cancelled hears nothing more, but the values are acted on', async () => {
  const act = vi.fn()
  const last = Promise.withResolvers<number>()
  const ended = vi.fn()
  const failing = AsyncUtil.multipleFutureOrResults([last.promise, Promise.reject('no')], act)!
  failing.finished.catch(ended)
  const cancelled = AsyncUtil.multipleFutureOrResults([last.promise], act)!
  cancelled.finished.then(ended, ended)
  cancelled.cancel()
  // Lets all promise callbacks that are ready run. The rejection is there already, but `last` is
  // still open.
  await new Promise(setImmediate)
  expect(ended).not.toHaveBeenCalled()
  last.resolve(1)
  await new Promise(setImmediate)
  // `ended` has one call, from the failure: the cancelled operation stays pending, though its
  // values reached `act`.
  expect([ended.mock.calls, act.mock.calls]).toEqual([[['no']], [[[1]]]])
})
