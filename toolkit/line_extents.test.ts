/*
 * Measures a few lines and checks that starts, lookups and forgetting mix measured lengths with
 * estimates.
 */
import { expect, test } from 'vitest'
import { LineExtents } from './line_extents.ts'

test('lines are as long as they were measured, and as estimated where nobody has', () => {
  const lines = new LineExtents(10)
  lines.count = 5
  lines.measure(1, 30)
  lines.measure(3, 0)
  expect([0, 1, 2, 3, 4, 5, 9].map(line => lines.startOf(line))).toEqual([0, 10, 40, 50, 50, 60, 60])
  expect([-5, 0, 9, 10, 39, 45, 50, 55, 999].map(place => lines.lineAt(place))).toEqual([
    0, 0, 0, 1, 1, 2, 4, 4, 4,
  ])
  lines.count = 2
  expect(lines.startOf(2)).toBe(40)
  lines.count = 200
  lines.estimate = 1
  expect(lines.startOf(200)).toBe(198 + 30)
  lines.measure(0, 5)
  lines.measure(120, 50)
  expect([0, 2, 3, 121].map(line => lines.areMeasuredBefore(line))).toEqual([true, true, false, false])
  lines.forget(2)
  expect([2, 200].map(line => lines.startOf(line))).toEqual([35, 35 + 198])
})
