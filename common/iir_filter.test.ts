/*
 * Measures designed filters by their response to single tones instead of comparing coefficients,
 * and checks how many sections a steep pass gets.
 */
import { expect, test } from 'vitest'
import { type EqualizerBand, IirFilter, magnitudeAt } from './iir_filter.ts'

/**
 * For amplitudes, not power: twice as loud is about 6 dB, and silence is minus infinity.
 */
const decibels = (magnitude: number) => 20 * Math.log10(magnitude)

const band = (type: EqualizerBand['type'], further: Partial<EqualizerBand> = {}): EqualizerBand => ({
  type,
  frequency: 1000,
  gainDb: 6,
  q: 1,
  ...further,
})

test.each([
  [band('peakDip'), [0.1, 6, 0.1]],
  [band('peakDip', { gainDb: 0 }), [0, 0, 0]],
  [band('peakDip', { q: undefined }), [0.1, 6, 0.1]],
  [band('peakDip', { q: 0 }), [0.1, 6, 0.1]],
  [band('lowShelf'), [6, 3, 0]],
  [band('highShelf'), [0, 3, 6]],
  [band('lowPass', { order: 1 }), [0, -3, -23]],
  [band('lowPass', { order: 6 }), [0, -3, -140]],
  [band('highPass', { order: 3 }), [-90, -3, 0]],
  [band('bandPass'), [-30, 0, -22]],
  [band('bandStop'), [0, Number.NEGATIVE_INFINITY, 0]],
])('%j sounds at 30, 1,000 and 12,000 Hz by %j dB louder', (wanted, expected) => {
  // The coefficients depend on the sample rate, but what is heard at these frequencies should
  // hardly do so.
  for (const sampleRate of [44_100, 48_000]) {
    const sections = new IirFilter(sampleRate).sectionsOf(wanted)
    const found = [30, 1000, 12_000].map(frequency => decibels(magnitudeAt(sections, frequency, sampleRate)))
    found.forEach((level, index) => {
      const target = expected[index] as number
      // The tolerance grows with the level: 1.1 dB around 6, but 14.5 around -140. Rounding may
      // leave a trace at the centre of a band stop, so there anything below -100 dB counts as
      // silence.
      if (Number.isFinite(target)) expect(Math.abs(level - target)).toBeLessThan(0.5 + Math.abs(target) * 0.1)
      else expect(level).toBeLessThan(-100)
    })
  }
})

test('a steep pass is made of several sections, and there is none steeper than the sixth order', () => {
  const filter = new IirFilter()
  // Each section gives up to two orders, so order 5 takes one of the first order and two of the
  // second.
  expect([1, 2, 3, 4, 5, 6].map(order => filter.butterworthLowPass(order, 1000).sections.length)).toEqual([
    1, 1, 2, 2, 3, 3,
  ])
  expect(() => filter.butterworthHighPass(7, 1000)).toThrow('invalid order: 7')
})
