/*
 * Checks how settings given as JSON become the stages of the signal path and the headroom. The
 * tests start from settings that leave stereo sound as it is and replace whole sections of them,
 * so that a stage in the result comes from what was replaced, the channels or the leveling gain.
 */
import { expect, test } from 'vitest'
import { processingOf, readEngineSettings, stagesOf } from './engine_settings.ts'

const off = { is_enabled: false }
/**
 * Some sections are enabled but have no effect, such as a balance of 0 dB on both sides: being
 * enabled must not be enough for a stage.
 */
const neutral = {
  balance: { is_enabled: true, channel_gain_db: [0, 0], mono_mode: false },
  headroom_management: { mode: 'auto', manual_gain_db: -3 },
  volume_leveling: { is_enabled: true, mode: 'auto', default_gain_db: -5, target_level_db: -14 },
  crossfeed: { ...off, feed_level_db: 6, frequency: 700 },
  parametric_eq: { is_enabled: true, gain_db: 0, bands: [] },
  headphone_eq: { ...off, gain_db: -4, bands: [] },
}
const band = { type: 'peak_dip', is_enabled: true, frequency: 1000, gain_db: 6, q: 1 }

test('the signal path has what changes the sound, in the order in which it does, and nothing else', () => {
  const typesOf = (changes: object, channels = 2, levelingGainDb = 0) =>
    stagesOf(readEngineSettings(JSON.stringify({ ...neutral, ...changes })), {
      channels,
      levelingGainDb,
    }).map(({ type }) => type)
  expect(typesOf({})).toEqual([])
  const all = {
    balance: { is_enabled: true, channel_gain_db: [-2, 0], mono_mode: true },
    crossfeed: { ...neutral.crossfeed, is_enabled: true },
    parametric_eq: { is_enabled: true, gain_db: 0, bands: [band] },
    headphone_eq: { is_enabled: true, gain_db: -4, bands: [] },
  }
  // The band's 6 dB bring in the headroom stage, as its mode is automatic.
  expect(typesOf(all, 2, -3.5)).toEqual([
    'volume_normalization',
    'headroom_gain',
    'parametric_eq',
    'headphone_eq',
    'crossfeed',
    'downmix_to_mono',
    'balance',
  ])
  // With one channel, crossfeed and downmix have nothing to do and drop out, while balance needs
  // the second channel made first.
  expect(typesOf({ ...all, parametric_eq: neutral.parametric_eq }, 1)).toEqual([
    'mono_to_stereo',
    'headphone_eq',
    'balance',
  ])
  expect(typesOf({}, 6)).toEqual(['channel_mixing'])
})

test('a band that makes no sense is left out, and nothing else with it', () => {
  const bands = [band, { ...band, q: 0 }, { ...band, frequency: 0 }]
  const settings = readEngineSettings(
    JSON.stringify({ ...neutral, parametric_eq: { is_enabled: true, gain_db: 0, bands } }),
  )
  expect(settings?.parametricEq.bands.map(({ frequency, q }) => [frequency, q])).toEqual([[1000, 1]])
})

test('automatic headroom takes away as much as a narrow band adds', () => {
  // At a q of 10 the peak is only about 99 Hz wide (993 / 10), so looking at a few widely spaced
  // frequencies would miss its full 20 dB.
  const narrow = { ...band, frequency: 993, gain_db: 20, q: 10 }
  const settings = readEngineSettings(
    JSON.stringify({ ...neutral, parametric_eq: { is_enabled: true, gain_db: 0, bands: [narrow] } }),
  )
  expect(processingOf(settings!).headroomDb).toBe(-20)
})
