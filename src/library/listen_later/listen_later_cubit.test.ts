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
  await cubit.reload()
  listenLaterObjects.mockResolvedValueOnce(second!)
  await cubit.reload()
  listenLaterObjects.mockRejectedValueOnce(new Error('gone'))
  await cubit.reload()
  await Promise.resolve()
  expect(states).toEqual(['loading', ['one'], ['two'], []])
})

test('news that come while the list still loads are not lost, nor undone by what was asked for before', async () => {
  const answers: ((items: never) => void)[] = []
  const listenLaterObjects = () => new Promise(resolve => answers.push(resolve))
  const profile = new Profile({ profileId: 'ada', name: 'Ada' })
  const cubit = new ListenLaterCubit({ profile, listenLaterManager: { listenLaterObjects } } as never)
  const loads = [cubit.reload(), cubit.reload()]
  answers[1]!(['old', 'new'] as never)
  answers[0]!(['old'] as never)
  await Promise.all(loads)
  expect(cubit.state).toEqual(['old', 'new'])
})
