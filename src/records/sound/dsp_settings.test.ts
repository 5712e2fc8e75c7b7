/*
 * Follows sound settings from stored JSON to what the playback engine is given. The tests cover
 * the defaults, the round trip through JSON, headphone equalisers, filter curves, switching by the
 * user, the abilities of a device, and presets tied to an equaliser preset. Records are changed in
 * place here as editors do it, so several tests check which objects are shared and which are
 * copies. Each test makes its own settings; the environment is the one global thing that is
 * changed, and it is reset afterwards.
 */
import { expect, onTestFinished, test } from 'vitest'
import { magnitudeAt } from '#common/iir_filter.ts'
import { toJson } from '#common/json_records.ts'
import { DeviceSettings } from '#src/database/device_settings.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { PlaybackSettings } from '#src/dsp/playback_settings.ts'
import { setEnvironment } from '#src/environment/env_config.ts'
import { AudioOutputDeviceExtraData } from './audio_output_device_extra_data.ts'
import { DSPSettings, newDSPSettings, setEnabledStateByInteraction } from './dsp_settings.ts'
import { openHeadphonesDbObjectFromJson } from './headphone_presets.ts'
import { orderOf, ParametricEqBand, type ParametricEqSettings, secondOrderSections } from './parametric_eq.ts'

const band = (type: string, frequency: number) => ({
  type,
  is_enabled: true,
  frequency,
  gain_db: 0,
  q: 1,
  slope: 6,
})
/**
 * What the engine gets for an equaliser that nobody has touched: it is off as a whole, though each
 * of its bands is on.
 */
const flat = {
  is_enabled: false,
  gain_db: 0,
  bands: [
    band('low_shelf', 100),
    band('peak_dip', 200),
    band('peak_dip', 1000),
    band('peak_dip', 2000),
    band('high_shelf', 6000),
  ],
}

const newPreset = (dspSettings = newDSPSettings()) =>
  new DSPPreset({ dspPresetId: 'd', name: 'Evening', profileId: 'p', order: 1, dspSettings })

test('the engine is told everything, also what nobody has ever set', () => {
  // Without device settings, as here, the engine still gets a device section, with no limits on
  // the rates and DSD converted to PCM.
  const settings = new PlaybackSettings(newPreset(DSPSettings.parse({})), undefined)
  expect(JSON.stringify(settings.encodeForPlaybackEngine())).toBe(
    JSON.stringify({
      dsd: { dsd_to_pcm_filter: 'lowpass_30KHz', dsd_to_pcm_gain_db: 6, modulator: '5th_order_clans' },
      sample_rate_conversion: {
        mode: 'for_compatibility_only',
        sample_rate: 44_100,
        filter: 'minimum_phase_precise',
      },
      balance: { is_enabled: false, channel_gain_db: [0, 0], mono_mode: false },
      headroom_management: { mode: 'auto', manual_gain_db: -3 },
      volume_leveling: { is_enabled: true, mode: 'auto', default_gain_db: -5, target_level_db: -14 },
      crossfeed: { is_enabled: false, feed_level_db: 6, frequency: 700 },
      parametric_eq: flat,
      headphone_eq: flat,
      device: {
        max_pcm_sample_rate: null,
        max_dsd_sample_rate: null,
        mqa: { mqa_capabilities: 'none', enable_mqa_decoder: false },
        dsd_playback_strategy: 'convert_to_pcm',
      },
    }),
  )
})

/**
 * Has fractions where whole numbers are kept, and neither is_enabled nor q in its band, to show
 * what reading makes of that.
 */
const equalizer = {
  type: 'eq',
  id: 'e1',
  data: {
    product_id: 'h1',
    author: 'Ana',
    type: 'parametric_eq',
    parameters: { gain_db: -2.5, bands: [{ type: 'peak_dip', frequency: 99.9, slope: 12.5 }] },
  },
}
const product = {
  id: 'h1',
  data: { vendor_id: 'v', name: 'One', type: 'headphones', subtype: 'in_ear', line_art_96x64_png: 'a.png' },
}

test('settings come back from JSON as they were; what was never set stays so', () => {
  // The result is compared as text, so each section needs all its keys, nulls included, in the
  // order in which the schema writes them. Spreading the defaults first keeps the sections in
  // their places when some are replaced.
  const stored = {
    ...toJson(DSPSettings, newDSPSettings()),
    dsd: { dsd_to_pcm_filter: 'lowpass_24KHz', dsd_to_pcm_gain_db: null, modulator: null },
    balance: { is_enabled: true, channel_gain_db: [0, -1.5], mono_mode: null },
    headphone_eq: {
      is_enabled: true,
      repositoryUrl: 'https://curves.example',
      vendor: { id: 'v', data: { name: 'Okto', official_name: null, blurb: null, logo: null } },
      product: {
        id: 'h1',
        data: {
          vendor_id: 'v',
          name: 'One',
          blurb: null,
          type: 'headphones',
          subtype: 'in_ear',
          line_art_svg: null,
          line_art_96x64_png: 'a.png',
        },
      },
      equalizer: null,
    },
  }
  expect(JSON.stringify(toJson(DSPSettings, DSPSettings.parse(stored)))).toBe(JSON.stringify(stored))
  const read = DSPSettings.parse({
    volume_leveling: {},
    parametric_eq: { bands: [{ type: 'peak_dip', frequency: 1000.7 }] },
  })
  // Volume leveling is the function that is on unless told otherwise; a band in the same JSON that
  // doesn't say is off.
  expect(read.volumeLeveling.isEnabled).toBe(true)
  expect(read.parametricEq.bands).toEqual([
    { type: 'peakDip', isEnabled: false, frequency: 1000, gainDb: 0, q: 1, slope: 6 },
  ])
})

test('headphones without an address have the usual one, also where they are stored', () => {
  setEnvironment({ HEADPHONE_PRESETS_BASE_URL: 'https://presets.example/' })
  // Registered before the first expectation, so that the address is taken back even if one fails
  // and doesn't reach later tests.
  onTestFinished(() => setEnvironment(undefined))
  // The two inputs take different ways to the address: a missing section is made whole, while an
  // empty one has just this field filled in.
  for (const stored of [{}, { headphone_eq: {} }])
    expect(toJson(DSPSettings, DSPSettings.parse(stored))).toHaveProperty(
      'headphone_eq.repositoryUrl',
      'https://presets.example/',
    )
})

test('what is chosen for headphones reaches the engine as an equaliser', () => {
  const headphoneEq = DSPSettings.parse({
    headphone_eq: { is_enabled: true, product, equalizer },
  }).headphoneEq
  expect(headphoneEq.product).toMatchObject({ id: 'h1', subType: 'inEar', lineArt96x64Png: 'a.png' })
  const preset = newPreset(newDSPSettings({ headphoneEq }))
  // The band is on although the database doesn't say so, and its q stays null instead of becoming
  // 1. Frequency and slope are cut to whole numbers, 99.9 to 99 and 12.5 to 12, but the gain keeps
  // its fraction.
  expect(new PlaybackSettings(preset, undefined).encodeForPlaybackEngine()['headphone_eq']).toEqual({
    is_enabled: true,
    gain_db: -2.5,
    bands: [{ type: 'peak_dip', is_enabled: true, frequency: 99, gain_db: 0, q: null, slope: 12 }],
  })
})

// The second value is a piece of the error message. One bad value anywhere refuses the settings as
// a whole. Case counts: the first row differs from a known filter just by "kHz" for "KHz", and the
// last by a capital letter.
test.each([
  [{ dsd: { dsd_to_pcm_filter: 'lowpass_30kHz' } }, 'lowpass_30KHz'],
  [{ parametric_eq: { bands: [{ frequency: 100 }] } }, 'peak_dip'],
  [{ parametric_eq: { bands: [{ type: 'peak_dip' }] } }, 'number'],
  [{ crossfeed: [] }, 'JSON object'],
  [
    { headphone_eq: { product: { ...product, data: { ...product.data, type: 'Headphones' } } } },
    'headphones',
  ],
])('settings with %j are no settings', (json, message) => {
  expect(() => DSPSettings.parse(json)).toThrow(message)
})

test('a line of the headphone database tells what it is', () => {
  expect(openHeadphonesDbObjectFromJson(equalizer)).toMatchObject({ type: 'eq', object: { productId: 'h1' } })
  expect(openHeadphonesDbObjectFromJson({ ...product, type: 'product' }).object.id).toBe('h1')
  // These are an unknown type, a vendor without data, and a product whose line has no type; the
  // type inside its data doesn't stand in for that.
  for (const wrong of [{ ...equalizer, type: 'song' }, { type: 'vendor', id: 'v' }, product]) {
    expect(() => openHeadphonesDbObjectFromJson(wrong)).toThrow()
  }
})

test('the curve is made of the bands that are on, by their slopes', () => {
  // Each 6 of slope makes one order, so 24 gives 4. Slopes between go up, 9 to 2 and 15 to 3. The
  // order is never below 1, even for 0, and 48 gives 6 and not 8.
  expect([undefined, 0, 3, 9, 15, 24, 48].map(slope => orderOf({ slope }))).toEqual([
    undefined,
    1,
    1,
    2,
    3,
    4,
    6,
  ])
  const equalizer: ParametricEqSettings = newDSPSettings().parametricEq
  // A function, because the bands are replaced below and the sections must then be worked out
  // anew.
  const loudnessAt1000 = () => 20 * Math.log10(magnitudeAt(secondOrderSections(equalizer), 1000))
  // The equaliser as a whole is off here and still gives five sections: just the switches of the
  // bands count. With gains of 0 dB the curve is flat.
  expect([secondOrderSections(equalizer).length, loudnessAt1000()]).toEqual([5, 0])
  const lowPass = ParametricEqBand.parse({ type: 'low_pass', frequency: 1000, is_enabled: true, slope: 30 })
  equalizer.bands = [lowPass, { ...lowPass, isEnabled: false }]
  // A slope of 30 is order 5, made of two sections of second order and one of first, which gives
  // three. The copy that is off adds none.
  expect(secondOrderSections(equalizer)).toHaveLength(3)
  // At its own frequency such a low pass has lost about 3 dB; the precision of 0 digits allows
  // half a dB either way.
  expect(loudnessAt1000()).toBeCloseTo(-3, 0)
})

test('a function that the user has switched off is not switched on by using it', () => {
  const { balance, crossfeed } = newDSPSettings()
  setEnabledStateByInteraction(crossfeed, true)
  // Balance was off already, so its value stays the same, but the call is remembered as the user's
  // choice. That is why the next one does nothing, while crossfeed, never switched off, could be
  // switched on.
  setEnabledStateByInteraction(balance, false)
  setEnabledStateByInteraction(balance, true)
  expect([crossfeed.isEnabled, balance.isEnabled]).toEqual([true, false])
  setEnabledStateByInteraction(balance, true, { forceState: true })
  expect(balance.isEnabled).toBe(true)
})

const format = (sample_rate: number, bits_per_sample = 24, sample_type = 'pcm') => ({
  sample_type,
  sample_rate,
  bits_per_sample,
  channels: 2,
})

test('what a device can do sets how it is used, unless the user has chosen', () => {
  // The rates are out of order and 96,000 comes twice, to show that they are sorted and made
  // unique. 192,000 comes in 16 bits, which is enough for the supported rates.
  const deviceExtraData = AudioOutputDeviceExtraData.fromJson({
    token: 't',
    formats: [
      ...[48_000, 96_000, 88_200, 96_000, 44_100].map(rate => format(rate)),
      format(192_000, 16),
      format(2_822_400, 1, 'dsd'),
    ],
  })
  expect(deviceExtraData).toMatchObject({
    supportedPCMSampleRates: [44_100, 48_000, 88_200, 96_000, 192_000],
    supportsDSDPlayback: true,
    isMQADecoder: true,
    isMQARenderer: true,
    otherData: { token: 't' },
  })
  const settings = new DeviceSettings({ audioOutputDeviceId: 'd', profileId: 'p', deviceExtraData })
  settings.mqa = { mqaCapabilities: 'renderer' }
  settings.maxDSDSampleRate = 5_644_800
  settings.dsdPlaybackStrategy = 'dop'
  // The PCM limit wasn't chosen and is the highest rate of the device. The chosen DSD limit
  // stands, although the device reports no more than 2,822,400. Of the MQA section just one field
  // was set, and the other is filled in.
  expect(settings.toJsonWithDefaults()).toEqual({
    max_pcm_sample_rate: 192_000,
    max_dsd_sample_rate: 5_644_800,
    mqa: { mqa_capabilities: 'renderer', enable_mqa_decoder: true },
    dsd_playback_strategy: 'dop',
  })
  // A sample type that isn't known fails the whole report, not just its entry.
  expect(() => AudioOutputDeviceExtraData.fromJson({ formats: [format(1, 1, 'mp3')] })).toThrow()
})

test('a preset plays with the equaliser preset that it is tied to, and keeps its own', () => {
  const preset = newPreset()
  const equalizerPreset = new EqualizerPreset({ equalizerPresetId: 'e', name: 'Warm', profileId: 'p' })
  equalizerPreset.equalizerSettings = { isEnabled: true, gainDb: 2, bands: [] }
  preset.equalizerPreset.target = equalizerPreset
  preset.icon = 'bluetooth'
  expect(preset.isSaved).toBe(false)
  // The gain of 2 comes from the tied equaliser preset, and the 0 in the restore point is the
  // preset's own.
  expect(preset.toJson()).toMatchObject({
    icon: 'genericBluetooth',
    dspSettings: { parametric_eq: { gain_db: 2 } },
    restorePointSettings: { parametric_eq: { gain_db: 0 } },
    equalizerPreset: 'e',
    restorePointEqPreset: null,
  })
  // The preset's own equaliser, off and at 0 dB, must survive the tie.
  expect(preset.dbDSPSettingsWithoutEqPreset).toContain('"parametric_eq":{"is_enabled":false,"gain_db":0')
  // Switching reaches through to the tied preset, so whatever else uses that equaliser preset
  // changes with it.
  preset.setParametricEqEnabledState(false)
  expect([equalizerPreset.equalizerSettings.isEnabled, preset.isParametricEqEnabled]).toEqual([false, false])

  const copy = preset.makeCopy('Copy', 'q')
  // Balance is a nested record that is changed in place; a shallow copy would switch it on in the
  // original too.
  copy.dspSettings.balance.isEnabled = true
  expect(preset.dspSettings.balance.isEnabled).toBe(false)
  expect(copy).toMatchObject({ icon: 'bluetooth', profileId: 'q', order: 1, version: undefined })
  // The tie is copied but not its target: both presets now share one equaliser preset.
  expect(copy.equalizerPreset.target).toBe(equalizerPreset)

  expect(DSPPreset.fromJson(preset.toJson())).toMatchObject({ icon: 'bluetooth', name: 'Evening', order: 1 })
  // A preset without an order is refused and doesn't get a default.
  expect(() => DSPPreset.fromJson({ ...preset.toJson(), order: null })).toThrow()
  expect(EqualizerPreset.fromJson(equalizerPreset.toJson())).toEqual(equalizerPreset)
})
