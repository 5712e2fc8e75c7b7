/*
 * Checks how overlapping loads share one list, with subjects that let the test decide when each
 * load emits and ends.
 */
import { of, Subject } from 'rxjs'
import { expect, test } from 'vitest'
import type { Recent } from '#src/server_answers/recent.ts'
import { RecentActivityCubit } from './recent_activity_cubit.ts'

test('a list stays until the next one is whole, and is not undone by a load that began before', async () => {
  // The constructor starts the load at index 0 and reload the one at index 1, as each asks for the
  // played list synchronously.
  const loads: Subject<Recent[]>[] = []
  const getRecentlyPlayed = () => {
    const lists = new Subject<Recent[]>()
    loads.push(lists)
    return lists
  }
  const cubit = new RecentActivityCubit({
    recentManager: { getRecentlyPlayed, getRecentlyAdded: () => of([]) },
  })
  const played = () => cubit.state.recentlyPlayed.map(({ recentId }) => recentId).join('')
  const list = (ids: string) => [...ids].map(recentId => ({ recentId }) as Recent)
  const [first, again] = [loads[0]!, cubit.reload()]
  first.next(list('a'))
  expect(played()).toBe('a')
  // A list is already there, so this partial one waits for completion.
  loads[1]!.next(list('c'))
  expect(played()).toBe('a')
  loads[1]!.next(list('cab'))
  loads[1]!.complete()
  await again
  expect(played()).toBe('cab')
  first.next(list('ab'))
  // The older load ends last, and its "ab" must not replace "cab".
  first.complete()
  await Promise.resolve()
  expect(played()).toBe('cab')
})
