/*
 * Checks when a balloon may stand open, by feeding BalloonTooltipTiming one change after another,
 * and where bubbleSteps puts the nip of a bubble.
 */
import { expect, test } from 'vitest'
import { BalloonTooltipTiming } from './balloon_tooltip_timing.ts'
import { bubbleSteps } from './tooltip_bubble.tsx'

test('a balloon steps aside for what is in its way, and comes back until it is closed', () => {
  // The timing reads isOpen back to choose its limit, above 0.99 to open and 0.5 to stay, so open
  // and close must really flip it.
  const balloon = {
    isOpen: false,
    open: () => Object.assign(balloon, { isOpen: true }),
    close: () => Object.assign(balloon, { isOpen: false }),
  }
  let isNews = true
  const timing = new BalloonTooltipTiming(balloon, () => isNews)
  const after = (...changes: Parameters<typeof timing.changed>) => {
    timing.changed(...changes)
    return balloon.isOpen
  }
  timing.show()
  expect(after({ visiblePart: 0.75 })).toBe(false)
  expect(after({ visiblePart: 1 })).toBe(true)
  expect(after({ visiblePart: 0.5 })).toBe(true)
  expect(after({ visiblePart: 0.25 })).toBe(false)
  expect(after({ visiblePart: 1, isScrolling: true })).toBe(false)
  expect(after({ isScrolling: false })).toBe(true)
  expect(after({ isPageSeen: false })).toBe(false)
  expect(after({ isPageSeen: true })).toBe(true)
  timing.hide()
  expect(after({ visiblePart: 1 })).toBe(false)
  isNews = false
  timing.show()
  expect(balloon.isOpen).toBe(false)
})

test('the nip of a bubble stands on its straight edge, and points where it should', () => {
  const [, nip] = bubbleSteps({ width: 100, height: 44 }, { location: 'top', offset: 60 })
  // Half the width, less the nip's half width and the corner radius of (44 - 14) / 2 = 15, leaves
  // 25. The base stops there, while the tip stays at 60.
  const middleOfBase = 50 - 10 - 15
  expect(nip).toEqual(['line', [0.5, middleOfBase - 10], 7, [0.5, 60], 0, [0.5, middleOfBase + 10], 7])
})
