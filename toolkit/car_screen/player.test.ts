/*
 * Checks with a fake clock and one stubbed element that showTime speaks of loading only once it
 * has lasted more than half a second without a break.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CarPlayer } from '#common/car.ts'
import { showTime } from './player.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('what loads only for a moment, as each track does, is not said to', () => {
  const element = { textContent: '', matches: () => false }
  vi.stubGlobal('document', { querySelector: () => element })
  const seen = (state: CarPlayer['state'], passed: number) => {
    vi.advanceTimersByTime(passed)
    showTime({ state, position: 61_000, toldAt: Date.now() } as CarPlayer)
    return element.textContent
  }
  const first = [seen('loading', 0), seen('loading', 400), seen('playing', 200)]
  // The playing state cleared the count, so this wait starts from zero and passes 500 ms only at
  // its third call, at 600.
  const second = [seen('loading', 0), seen('loading', 400), seen('loading', 200)]
  expect([first, second]).toEqual([
    ['1:01', '1:01', '1:01'],
    ['1:01', '1:01', 'Loading …'],
  ])
})
