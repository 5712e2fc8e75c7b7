/*
 * Checks the rounding of budgets in GiB, such as 9.7 to 10.
 */
import { expect, test } from 'vitest'
import { roundedStorageSize } from './smart_download_budget.ts'

test('a budget goes by round steps, and to the very end', () => {
  const total = 119_185_342_464
  const rounded = (size: number) => roundedStorageSize(size * 2 ** 30, total) / 2 ** 30
  expect([9.4, 9.7, 23, 37, 96, 123].map(rounded)).toEqual([9, 10, 25, 35, 100, 120])
  // One byte short of the total counts as the end, so the total comes back unrounded.
  expect(roundedStorageSize(total - 1, total)).toBe(total)
})
