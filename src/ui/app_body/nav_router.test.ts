/*
 * Checks which names and items generateRoute makes a route for, by whether the answer is
 * undefined.
 */
import { expect, test } from 'vitest'
import { NavTargetInfo } from '#src/ui/navigation/nav_target_info.ts'
import { NavRouter } from './nav_router.tsx'

test('routes need a known name, and an item of the right kind', () => {
  const isMade = (name: string, data?: unknown) => NavRouter.generateRoute({ name, data }) !== undefined
  // As the cases below show, the first id passes for an album and the second for an artist.
  const [album, artist] = [new NavTargetInfo('47:1:a'), new NavTargetInfo('49:1:b')]
  expect([isMade('/albumDetails', album), isMade('/albumDetails', artist), isMade('/albumDetails')]).toEqual([
    true,
    false,
    false,
  ])
  // A show is accepted by an album's id.
  expect([isMade('/showDetails', album), isMade('/artistDetails', artist)]).toEqual([true, true])
  // Tabs and the settings are asked for without an item.
  expect([isMade('/home'), isMade('/settings'), isMade('/nowhere')]).toEqual([true, true, false])
})
