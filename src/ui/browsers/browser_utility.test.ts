/*
 * Checks how index marks become names by place, and how a walk over a list applies them, also
 * where one list goes on from another.
 */
import { expect, test } from 'vitest'
import { BrowserUtility } from './browser_utility.ts'

const { itemIndexStringDict, forEachBrowserItemWithItemIndexString } = BrowserUtility

test('every item of a sorted list goes by the last name before it, also in the list that follows', () => {
  const sorted = {
    ascendingIndex: [
      { offset: 0, text: 'A' },
      { offset: 1, text: null },
      { offset: 2.5, text: 'X' },
      { offset: 3, text: 'B' },
    ],
    descendingIndex: [{ offset: 2, text: 'Z' }],
  }
  const walk = (items: string, strings = itemIndexStringDict(sorted), start?: number) => {
    const said: string[] = []
    const callback = (_: number, item: string, name: string) => said.push(item + name)
    const options = { startingIndexStringOffset: start }
    const last = forEachBrowserItemWithItemIndexString([...items], strings, callback, options)
    return [said.join(' '), last]
  }
  // Offset 1 has no text and 2.5 is no whole number, so neither names anything: A lasts through c,
  // and B begins at 3.
  expect(walk('abcde')).toEqual(['aA bA cA dB eB', 3])
  // Starting from 3, the offset returned above, both f and g go by B.
  expect(walk('fg', undefined, 3)).toEqual(['fB gB', 3])
  expect(walk('abc', itemIndexStringDict(sorted, { sortIsAscending: false }))).toEqual(['a b cZ', 2])
  expect(walk('ab', itemIndexStringDict({}))).toEqual(['a b', undefined])
})
