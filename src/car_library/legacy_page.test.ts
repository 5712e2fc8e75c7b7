/*
 * Checks how a sorted list, the names of its items and their dates are merged into lists that run
 * in step, including dates that can't be read and a page without its sorted part.
 */
import { from } from 'rxjs'
import { expect, test } from 'vitest'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { legacyPageOf } from './legacy_page.ts'

const partOf = (type: string, json: object) =>
  new ResponseFragment(
    {},
    { headers: { 'x-tarnhaus-fragment-type': [type] }, body: Buffer.from(JSON.stringify(json)) },
  )

test('a list is cut by the names where the server has sorted by them, and elsewhere by its letters', async () => {
  const names = {
    a1: ['x', 'Amber/|Birch|Cedar Lane'],
    a2: ['x', 'Ärger'],
    b1: ['x', 'Basil'],
    b2: ['x', 'Joni Birch'],
  }
  const mark = (offset: number, text?: string) => ({ offset, text })
  const page = from([
    partOf('sorted', {
      primarySort: ['a1', 'a2', 'b1', 'b2', 'c'],
      fallbackSort: ['unsorted'],
      ascendingIndex: [mark(0, 'A'), mark(2, 'B'), mark(4, 'C')],
    }),
    partOf('names', names),
    partOf('dates', {
      primarySort: ['b1', 'a2', 'a1'],
      ascendingIndex: [mark(0, '1974'), mark(2, 'long ago')],
    }),
  ])
  // Under B, "Joni Birch" doesn't start with the letter, so both places there fall back to the key
  // "B" and lose name and year, even though b1 stands under 1974. a1 has no year because "long
  // ago" isn't four digits.
  const list = await legacyPageOf(page, 'sorted', { filterType: 'names', filterField: 1, yearType: 'dates' })
  expect(list).toEqual({
    ids: ['a1', 'a2', 'b1', 'b2', 'c', 'unsorted'],
    keys: ['amber birch |', 'arger', 'B', 'B', 'C', ''],
    names: ['Amber|Birch', 'Ärger', '', '', '', ''],
    years: ['', '1974', '', '', '', ''],
  })
  // A primarySort that isn't a list costs only the years, not the page.
  const undated = from([partOf('sorted', { primarySort: ['a1'] }), partOf('dates', { primarySort: 'later' })])
  expect(await legacyPageOf(undated, 'sorted', { yearType: 'dates' })).toMatchObject({ years: [''] })
  await expect(legacyPageOf(from([partOf('names', names)]), 'sorted')).rejects.toThrow('no sorted fragment')
})
