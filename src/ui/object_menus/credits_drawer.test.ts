/*
 * Checks on one mixed list of credits how `creditItems` groups, orders and shortens them.
 */
import { expect, test } from 'vitest'
import { creditItems } from './credits_drawer.tsx'

test('each role is named once in a row, and production comes last', () => {
  const credit = (type: string, role: string, name: string) => ({
    type,
    role: { name: role, localizedName: undefined },
    artist: { artistId: name, name, isNameOnly: false },
  })
  // Di comes first here but last in the result, and Ed is dropped because no group has his type.
  // Bo's role is left out after Al's, while Cy's is named again since Composer stands between.
  const groups = creditItems([
    credit('Production', 'Vocal', 'Di'),
    credit('MainPerformer', 'Vocal', 'Al'),
    credit('Performer', 'Vocal', 'Bo'),
    credit('Composer', 'Composer', 'Al'),
    credit('Performer', 'Vocal', 'Cy'),
    credit('Thanks', 'Cook', 'Ed'),
  ])
  expect(
    groups.map(({ group, items }) => [group, items.map(({ role, artist }) => [role, artist.name])]),
  ).toEqual([
    [
      'composersAndPerformers',
      [
        ['Vocal', 'Al'],
        [undefined, 'Bo'],
        ['Composer', 'Al'],
        ['Vocal', 'Cy'],
      ],
    ],
    ['production', [['Vocal', 'Di']]],
  ])
})
