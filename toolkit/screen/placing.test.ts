/*
 * Checks the placing arithmetic on plain rectangles, with no page laid out.
 */
import { expect, test } from 'vitest'
import { placeBeside, placeOver, rectFrom } from './placing.ts'

const room = { width: 400, height: 800 }
const size = { width: 150, height: 200 }
const button = (x: number, y: number) => ({ x, y, width: 50, height: 40 })

// The third box begins at its right corner, 250 + 50 = 300, leaving 50 on the right, so the menu
// ends at 350 and begins at 200.
test.each([
  ['grows to the right from the left half', button(20, 100), false, { x: 20, y: 140 }],
  ['grows to the left from the right half', button(300, 100), false, { x: 200, y: 140 }],
  ['hangs on the right corner in a text from right to left', button(250, 100), true, { x: 200, y: 140 }],
  ['stays away from the lower edge', button(20, 700), false, { x: 20, y: 592 }],
  ['stays away from the left edge', button(2, 100), false, { x: 8, y: 140 }],
])('a menu %s', (_, box, isRtl, expected) =>
  expect(placeOver(rectFrom(box, 'bottomStart', isRtl), size, room, 8, isRtl)).toEqual(expected),
)

test('a balloon stands below the middle of what it points at, or as near as the edges allow', () => {
  const place = (x: number, y: number) => placeBeside(button(x, y), size, room, 20, 24)
  expect(place(175, 100)).toEqual({ x: 125, y: 164, isAbove: false })
  // Centred it would begin at 300; the margin of 20 allows 400 - 20 - 150 = 230.
  expect(place(350, 100)).toEqual({ x: 230, y: 164, isAbove: false })
  // Below it would end at 584 + 200 = 784, past 780, so it goes above: 520 - 24 - 200 = 296.
  expect(place(175, 520)).toEqual({ x: 125, y: 296, isAbove: true })
})
