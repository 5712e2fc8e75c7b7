/*
 * Checks when covers stand in a grid, with the grid rules made from real feature bits and an
 * in-memory preference, and what the log says about a car's limits.
 */
import { afterEach, expect, test } from 'vitest'
import { Double } from '#common/double.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import type { BitValue } from '#src/bits/bit.ts'
import { Bits } from '#src/bits/bits.ts'
import { CarPlayGridPreference } from '#src/bits/feature_flags.ts'
import { CarPlayGridRules } from './grid_rules.ts'
import { defaultLimits, limitsText, showsCoverGrid } from './limits.ts'

const offered = 'tarnmobile.carplay.grid_setting.enabled'
const landscape = 'tarnmobile.carplay.grid_min_points_landscape'
// The bits are shared by all tests, so a value left behind would decide the next case.
afterEach(() => {
  for (const bit of [offered, landscape]) Bits.get(bit).unset()
})

// With the setting offered, 700 points at scale 2 make 1400 pixels, which is enough; at scale 1
// the 700 are not. A landscape minimum of 600.5 lets 700 points pass without the setting, while -1
// doesn't count as a minimum that everything exceeds.
test.each<[width: number, scale: number, bits: Readonly<Record<string, BitValue>>, hasGrid: boolean]>([
  [800, 1, {}, true],
  [700, 2, {}, false],
  [700, 2, { [offered]: true }, true],
  [700, 1, { [offered]: true }, false],
  [700, 1, { [landscape]: new Double(600.5) }, true],
  [700, 1, { [landscape]: -1 }, false],
])(
  'a display of %i points with %i pixels each, and %j',
  async (displayWidth, displayScale, bits, hasGrid) => {
    const preferences = new Preferences(':memory:')
    // The user wants the grid in every case, but this has no effect unless the setting is offered.
    await preferences.setBool('carplay_grid_when_space_permits', true)
    for (const [bit, value] of Object.entries(bits)) Bits.get(bit).set(value)
    const gridRule = new CarPlayGridRules(new CarPlayGridPreference(preferences)).current
    const limits = { ...defaultLimits, displayWidth, displayHeight: 480, displayScale, gridRule }
    expect(showsCoverGrid({ ...limits, titledCovers: true })).toBe(hasGrid)
    // The default is a car without titled covers, and there no width helps.
    expect(showsCoverGrid(limits)).toBe(false)
  },
)

test('the log tells lengths from counts', () => {
  const gridRule = { landscape: 720, portrait: 600.5, userPrefersGrid: false, minPixels: 1024 }
  // 800 points exceed the minimum of 720, yet the result is rows, because covers without titles
  // are ruled out first.
  expect(
    limitsText({ ...defaultLimits, displayWidth: 800, displayHeight: 480, displayScale: 2, gridRule }),
  ).toBe(
    'limits: items=500 sections=100 gridImages=8 tabs=5 screen=800.0x480.0pt scale=2.0 titledCovers=false ' +
      'gridMinPoints=720.0/600.5 gridSetting=off gridMinPixels=1024.0 home=rows reason=listNoTitledCovers',
  )
})
