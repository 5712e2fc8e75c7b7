/*
 * Checks which states the cubit passes through, and that any number of reloads during a load leads
 * to just one more. The manager is a stub, and in the second test its answers are held back until
 * the test gives them.
 */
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
  // 'loading' comes once, as later reloads start from a list. The failure ends in an empty list,
  // not in the previous one.
  expect(states).toEqual(['loading', ['one'], ['two'], []])
})

test('however much changes while the list loads, it is loaded once more, and nothing is lost', async () => {
  const answers: ((items: never) => void)[] = []
  const listenLaterObjects = () => new Promise(resolve => answers.push(resolve))
  const profile = new Profile({ profileId: 'ada', name: 'Ada' })
  const cubit = new ListenLaterCubit({ profile, listenLaterManager: { listenLaterObjects } } as never)
  const seen: unknown[] = []
  // The first call starts the load; the other 99 mark it outdated and share its promise. All of
  // them therefore see the second answer.
  const loads = Array.from({ length: 100 }, async () => {
    await cubit.reload()
    seen.push(cubit.state)
  })
  answers[0]!(['old'] as never)
  await vi.waitFor(() => answers[1]!(['old', 'new'] as never))
  expect(answers).toHaveLength(2)
  await Promise.all(loads)
  expect(seen).toEqual(Array(100).fill(['old', 'new']))

  // Also when it comes together with the list.
  cubit.stream.subscribe(state => state.length === 3 && void cubit.reload())
  // The answer with three entries makes the listener reload just as this load ends, which must
  // lead to a fourth request.
  void cubit.reload()
  answers[2]!(['old', 'new', 'newer'] as never)
  await vi.waitFor(() => answers[3]!([] as never))
})
