/*
 * Compares what pathData gives for several steps with the exact string. The box is 200 wide and
 * 100 high, so a part taken of the wrong axis shows.
 */
import { expect, test } from 'vitest'
import { type PathStep, pathData } from './drawing.ts'

/**
 * In the first case [0.5, -10] is 0.5 * 200 - 10 = 90 across and [0.5, 5] is 55 down.
 */
const cases: [what: string, steps: PathStep[], data: string][] = [
  ['lines, in parts of the box', [['line', 0, [1, 0], [0.5, -10], [0.5, 5]], ['close']], 'M0 100L90 55Z'],
  [
    'a line after an arc goes on from it',
    [
      ['arc', 50, 50, 10, 10, 0, 90],
      ['line', 0, 0],
    ],
    'M60 50A10 10 0 0 1 57.071 57.071A10 10 0 0 1 50 60L0 0',
  ],
  ['a full turn', [['arc', 50, 50, 10, 10, 0, 360]], 'M60 50A10 10 0 0 1 40 50A10 10 0 0 1 60 50'],
  [
    'corners no larger than the box',
    [['rectangle', 0, 0, 20, 10, 99]],
    'M5 0h10a5 5 0 0 1 5 5v0a5 5 0 0 1 -5 5h-10a5 5 0 0 1 -5 -5v0a5 5 0 0 1 5 -5Z',
  ],
  [
    'path data made for another box',
    [['svg', 'M1-.5.5.5a5 5 0 01.5 1H2V3z', 10, 10]],
    'M20 -5 10 5a100 50 0 0 1 10 10H40V30z',
  ],
]

test.each(cases)('%s', (_, steps, data) => {
  expect(pathData(steps, { width: 200, height: 100 })).toBe(data)
})
