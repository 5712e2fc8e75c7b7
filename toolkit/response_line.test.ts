/*
 * Checks the heights of a drawn response: flat, with a peak, and without bounds.
 */
import { expect, test } from 'vitest'
import { IirFilter, magnitudeAt } from '#common/iir_filter.ts'
import { responseLine } from './response_line.ts'

const range = { minFrequency: 100, maxFrequency: 10_000, minDb: -20, maxDb: 20 }
const size = { width: 200, height: 400 }
/**
 * Keeps the odd entries, the y of each point.
 */
const heights = (magnitude: (frequency: number) => number) =>
  responseLine(magnitude, range, size).filter((_, index) => index % 2 === 1)

test('a response has a point for each pixel, and leaves the graph where it has no end', () => {
  expect(heights(() => 1)).toEqual(Array(200).fill(200))
  // 40 dB on 400 pixels make 10 pixels per dB, so 10 dB lie 100 above the middle at 200.
  const peak = [new IirFilter().equalizeFrequency(1000, 1, 10)]
  expect(heights(frequency => magnitudeAt(peak, frequency))[100]).toBeCloseTo(100)
  expect(heights(frequency => (frequency < 1000 ? 0 : Number.POSITIVE_INFINITY))).toEqual([
    ...Array(100).fill(500),
    ...Array(100).fill(-100),
  ])
})
