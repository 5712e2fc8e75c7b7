import { expect, test, vi } from 'vitest'
import { Profile } from '#src/database/profile.ts'
import { ListenLaterCubit } from './listen_later_cubit.ts'

test('the first load says so, later ones keep the list until they end, and a failed one leaves none', async () => {
  const [first, second] = [['one'], ['two']] as never[]
  const listenLaterObjects = vi.fn(async () => first!)
  const profile = new Profile({ profileId: 'ada', name: 'Ada' })
  const cubit = new ListenLaterCubit({ profile, listenLaterManager: { listenLaterObjects } } as never)
  const states: unknown[] = []
  cubit.stream.subscribe(state => states.push(state))
  await Promise.all([cubit.reload(), cubit.reload()])
  expect(listenLaterObjects).toHaveBeenCalledTimes(1)
  listenLaterObjects.mockResolvedValueOnce(second!)
  await cubit.reload()
  listenLaterObjects.mockRejectedValueOnce(new Error('gone'))
  await cubit.reload()
  await Promise.resolve()
  expect(states).toEqual(['loading', ['one'], ['two'], []])
})
