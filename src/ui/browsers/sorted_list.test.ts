/*
 * Checks which name each item of a SortedList goes by, in both directions and past the end of the
 * sorted ones.
 */
import { expect, test } from 'vitest'
import { SortedList } from './sorted_list.ts'

test('every item of a sorted list goes by the last name before it, also those without a place of their own', () => {
  const marks = {
    ascendingIndex: [
      { offset: 0, text: 'A' },
      { offset: 1, text: null },
      { offset: 2.5, text: 'X' },
      { offset: 3, text: 'B' },
    ],
    descendingIndex: [{ offset: 2, text: 'Z' }],
  }
  const walk = (primary: string, fallback = '', isAscending = true) => {
    const json = { ...marks, primarySort: [...primary], fallbackSort: [...fallback] }
    const list = new SortedList(json, { isAscending })
    return list.ids.map(id => id + list.indexStringOf(id)).join(' ')
  }
  // The mark at 2.5 lies behind c at 2, so c keeps A. Then f and g count on from 3, where B began.
  expect(walk('abcde', 'fg')).toBe('aA bA cA dB eB fB gB')
  expect(walk('abc', 'f', false)).toBe('c b aZ fZ')
  expect(walk('', 'fg')).toBe('fA gA')
  expect(new SortedList(undefined).ids).toEqual([])
})
