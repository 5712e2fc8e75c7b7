/*
 * Drives a `ParallelAsyncStage` by hand: each item's operation stays open until a test settles its
 * promise. Items leave the shared array when the stage takes them, so what is left there shows
 * what is still waiting. Results are gathered as texts in the order in which operations end.
 */
import { expect, test } from 'vitest'
import { AsyncCanceledException, type AsyncResult, ParallelAsyncStage } from './parallel_async_stage.ts'
import { settle } from './testing/virtual_clock.ts'

function stageOf(items: string[], maxParallel: number, onError?: () => Promise<void>) {
  const running = new Map<string, PromiseWithResolvers<AsyncResult<string, string>>>()
  const results: string[] = []
  const stage = new ParallelAsyncStage<string, string>({
    maxParallel,
    onError,
    take: () => items.shift(),
    process(item) {
      running.set(item, Promise.withResolvers())
      return running.get(item)!.promise
    },
    onResult: result =>
      results.push(
        result.isSuccess ? result.result : `${result.item}: ${(result.error as Error).constructor.name}`,
      ),
  })
  const finish = async (item: string) => {
    // The stage handles the result and takes its next item in promise callbacks, so `settle` must
    // run before anything is expected.
    running.get(item)!.resolve({ isSuccess: true, item, result: `${item} done` })
    await settle()
  }
  return { stage, running, results, finish }
}

test('a new item is taken only when another is done', async () => {
  const waiting = ['a', 'b', 'c', 'd']
  const { stage, results, finish } = stageOf(waiting, 2)
  stage.wake()
  // Asked for while `a` and `b` run; with nothing in progress it would resolve at once.
  const idle = stage.untilIdle()
  expect([stage.inProgressItems, waiting]).toEqual([
    ['a', 'b'],
    ['c', 'd'],
  ])
  await finish('b')
  stage.pause()
  await finish('a')
  // `b` made room for `c`, but the place of `a` stays empty while paused.
  expect([stage.inProgressItems, waiting]).toEqual([['c'], ['d']])
  stage.resume()
  await finish('d')
  await finish('c')
  await idle
  expect(results).toEqual(['b done', 'a done', 'd done', 'c done'])
})

test('a thrown error is a failure and may hold its place for a while', async () => {
  const held = Promise.withResolvers<void>()
  const { stage, running, results } = stageOf(['a', 'b'], 1, () => held.promise)
  stage.wake()
  running.get('a')!.reject(new TypeError('no'))
  await settle()
  // Until `onError` resolves, the failure isn't reported and `b` can't start.
  expect([results, stage.inProgressItems]).toEqual([[], ['a']])
  held.resolve()
  await settle()
  expect([results, stage.inProgressItems]).toEqual([['a: TypeError'], ['b']])
})

test('canceled operations fail at once, and what they give later is ignored', async () => {
  const { stage, results, finish } = stageOf(['a', 'b', 'c', 'd'], 2)
  stage.wake()
  stage.cancelCurrent()
  // Each abort frees a place at once, so `c` and `d` are taken during the loop, which only covers
  // the operations it began with.
  expect(stage.inProgressItems).toEqual(['c', 'd'])
  stage.cancel()
  await stage.untilIdle()
  await finish('a')
  expect(results).toEqual(['a', 'b', 'c', 'd'].map(item => `${item}: ${AsyncCanceledException.name}`))
})
