/*
 * Checks the rules for bands, the conversion between places and values on the graph, and where a
 * tooltip goes. Most of it calls pure functions with plain numbers; only the search for bands
 * needs a preset, held by a minimal manager.
 */
import { expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { tooltipPlaceOf } from './band_loci.tsx'
import {
  bandByIdFromSelectedPresetEqParameters,
  bandTypes,
  clampedParameter,
  defaultNewEqBand,
  type EqualizerCore,
  isValidParameterForBandType,
  locusEntriesFromParametricEqSettings,
} from './band_rules.ts'
import { equalizerRange, frequencyAt, gainAt, placeOfFrequency, placeOfGain } from './graph_axes.ts'

test('values end at the ends of their ranges', () => {
  // One value below the range, one inside and one above it: only the middle one comes back as it
  // was.
  expect([10, 440, 30_000].map(value => clampedParameter('frequency', value))).toEqual([20, 440, 22_000])
  expect([-30, 24].map(value => clampedParameter('gain', value))).toEqual([-24, 24])
  expect(clampedParameter('quality', 0)).toBe(0.01)
  expect(clampedParameter('order', 7)).toBe(6)
})

test('each type of band has its own parameters', () => {
  // Turns the question round, from a parameter to the types that have it. The results keep the
  // order of `bandTypes`, which the comparisons below rely on.
  const having = (parameter: 'gain' | 'frequency' | 'quality' | 'order') =>
    bandTypes.filter(type => isValidParameterForBandType(type, parameter))
  expect(having('gain')).toEqual(['peakDip', 'highShelf', 'lowShelf'])
  expect(having('order')).toEqual(['lowPass', 'highPass'])
  expect(having('quality')).toEqual(['peakDip', 'highShelf', 'lowShelf', 'bandPass', 'bandStop'])
  expect(having('frequency')).toEqual(bandTypes)
  expect(isValidParameterForBandType(undefined, 'frequency')).toBe(false)
})

test('bands are found by their place', () => {
  const preset = new DSPPreset({ dspPresetId: 'one', name: 'One', profileId: 'ana', order: 1 })
  // The functions under test read nothing of the manager but `selectedPreset`, so this is enough.
  const dspPresetsManager = Object.assign(new ChangeNotifier(), { selectedPreset: preset })
  const core = { dspPresetsManager } as unknown as EqualizerCore
  const bands = [defaultNewEqBand(), { ...defaultNewEqBand(), frequency: 50 }]
  preset.dspSettings.parametricEq = { isEnabled: true, bands }
  const find = (id: string | undefined) => bandByIdFromSelectedPresetEqParameters(core, id)
  // Compares identity, because callers change the band they are given in place and a copy would
  // lose the change.
  expect(find('1')).toBe(bands[1])
  // '2' is a proper number but lies past the last band; the others are no plain digits or no id at
  // all.
  expect(['2', '-1', '', 'a', undefined].map(find)).toEqual(Array(5).fill(undefined))
  expect(locusEntriesFromParametricEqSettings(core)[0]).toMatchObject({ id: '0', order: 1, q: 1, gainDb: 0 })
  // Settings may have no list of bands, which counts as an empty one.
  preset.dspSettings.parametricEq = { isEnabled: true }
  expect(locusEntriesFromParametricEqSettings(core)).toEqual([])
  expect(find('0')).toBeUndefined()
})

test('a place on the graph is a frequency and a gain', () => {
  // Frequencies are spread logarithmically: ln(1000 / 20) / ln(22000 / 20) is about 0.559, times
  // 720 about 402.2.
  expect(placeOfFrequency(equalizerRange, 1000) * 720).toBeCloseTo(402.2, 1)
  expect(frequencyAt(equalizerRange, 0.5)).toBeCloseTo(Math.sqrt(20 * 22_000))
  expect([24, 0, -24].map(gain => placeOfGain(equalizerRange, gain))).toEqual([0, 0.5, 1])
  // Places beyond the graph are carried on, not clamped: 24 - 1.25 * 48 = -36.
  expect(gainAt(equalizerRange, 1.25)).toBe(-36)
})

test('the values of a band are told beside its handle, within the graph', () => {
  const [bubble, graph] = [
    { width: 100, height: 40 },
    { width: 300, height: 200 },
  ]
  // Above the handle: 100 - 15 - 40 = 45, and 150 - 100 / 2 = 50 less than x at the start, with
  // the nip in the middle.
  expect(tooltipPlaceOf(150, 100, bubble, graph)).toEqual({
    start: 100,
    top: 45,
    nip: { location: 'bottom', offset: 0 },
  })
  // Too near to the upper edge, and at both sides.
  expect(tooltipPlaceOf(10, 55, bubble, graph)).toEqual({
    start: 0,
    top: 70,
    nip: { location: 'top', offset: -40 },
  })
  expect(tooltipPlaceOf(290, 100, bubble, graph).nip.offset).toBe(40)
})
