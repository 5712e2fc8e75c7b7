/*
 * Checks both comparators by the sign of their result, since its size has no meaning.
 */
import { expect, test } from 'vitest'
import { CompoundSortKeyComparator, SortKeyComparator } from './sort_key_comparator.ts'

test.each([
  ['Track 2', 'Track 10', -1],
  ['abc', 'ABC', 0],
  ['a', 'ab', -1],
  ['a007', 'a7', 0],
  ['1', 'a', -1],
  ['é', 'z', 1],
  // More digits than a number can hold.
  ['9007199254740993', '9007199254740992', 1],
  ['99999999999999999999', '100000000000000000000', -1],
])('%j against %j', (a, b, order) => {
  // Swapped arguments must give the opposite sign. `0 - order` avoids -0, which `toEqual` tells
  // apart from 0.
  expect([Math.sign(SortKeyComparator(a, b)), Math.sign(SortKeyComparator(b, a))]).toEqual([order, 0 - order])
})

test('the second line decides between equal first ones; what has no first line is at the end', () => {
  const keys = ['\n', 'B\n2', 'a\n1', 'b\n1']
  expect(keys.toSorted(CompoundSortKeyComparator.get(true))).toEqual(['a\n1', 'b\n1', 'B\n2', '\n'])
  // Only the first lines are reversed: `1` still precedes `2`.
  expect(keys.toSorted(CompoundSortKeyComparator.get(false))).toEqual(['b\n1', 'B\n2', 'a\n1', '\n'])
})
