/*
 * Drives the sound dashboard through its real views and checks what ends up in the presets, the
 * device settings and the queue of cloud changes. Each test gets a fresh sample core with a device
 * plugged in, and one page with the preset popup, the carousel, the device button and both
 * function sections. Helpers tap and slide by automation id or visible text and let the test clock
 * run on, after which expectations read from the managers. The cases also cover devices that
 * change while a control is in use.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { type DSPSettings, withDefaults } from '#src/records/sound/dsp_settings.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { mountPage } from '#src/ui/toasts/testing/mount_page.tsx'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { DspDeviceSetupButton } from '../functions/dsp_device_info_drawer.tsx'
import { DspPresetCarousel } from '../presets/dsp_preset_carousel.tsx'
import { movePreset } from '../presets/dsp_preset_management_drawer.tsx'
import { DspEqualizerPresetPopup } from '../presets/equalizer_preset_menus.tsx'
import { SampleSoundCore, sampleDevice } from '../testing/sample_sound_core.ts'
import {
  DspPrimaryFunctionsSettingsSection,
  DspSecondaryFunctionsSettingsSection,
} from './dsp_dashboard_sections.tsx'

const app = givenTestApp()
let core: SampleSoundCore
let screen: MountedView

beforeEach(() => {
  core = new SampleSoundCore()
  // Comes before mounting, so that the page starts out with a device.
  core.plugIn()
  const props = { core: core as unknown as Core }
  // The parts share one page and one core, so a choice made in one of them can be seen in the
  // others.
  screen = mountPage(
    <>
      <DspEqualizerPresetPopup {...props} title="Equalizer" />
      <DspPresetCarousel {...props} />
      <DspDeviceSetupButton {...props} />
      <DspPrimaryFunctionsSettingsSection {...props} />
      <DspSecondaryFunctionsSettingsSection {...props} />
    </>,
    views => <SampleCoreScope core={core}>{views}</SampleCoreScope>,
  )
})
afterEach(() => {
  // The views go first, so that none is still mounted on a core that has been disposed of.
  screen.unmount()
  core[Symbol.dispose]()
})

/**
 * Moves the test clock on, so that timers due within this span have run before the next step.
 */
const settled = () => app.time.advance(600)
const tap = async (where: string) => {
  // Waits before the tap as well, as an earlier step may still be opening what is to be tapped.
  await settled()
  await screen.tap(where)
  await settled()
}
/**
 * The id is the part before the fixed ending: 'dsp_slider_left_gain' finds
 * 'dsp_slider_left_gain_slider_slider'. Several values make one gesture that passes through them,
 * and the last is the one that should stay.
 */
const slide = async (id: string, ...values: number[]) => {
  await screen.slide(screen.byId(`${id}_slider_slider`), ...values)
  await settled()
}
const type = (text: string) => screen.type('string_input', text)
/** As it would be after a restart. */
const stored = () =>
  withDefaults(
    core.dspPresetsManager.getPreset(core.dspPresetsManager.selectedPreset.dspPresetId)!.dspSettings,
  )
const names = () => core.dspPresetsManager.listPresets().map(({ name }) => name)
/**
 * Takes over the sample device's other data but has an id of its own, so it counts as another
 * device with its own preset and settings.
 */
const plugInBuds = () => {
  const device = new AudioOutputDevice({ deviceId: 'buds', type: 'bluetooth', name: 'Buds' })
  core.plugIn({ ...sampleDevice, device })
}
const curves = () => core.equalizerPresetsManager.listEqualizerPresets().map(({ name }) => name)
/**
 * Undefined while the sound preset isn't tied to an equaliser preset.
 */
const tied = () => core.dspPresetsManager.selectedPreset.equalizerPreset.target

// Each row opens one card, works its controls and names the section of the settings that must then
// hold the expected values. The match is partial, so fields that a row doesn't mention aren't
// checked.
test.each<[card: string, act: () => Promise<void>, section: keyof DSPSettings, expected: object]>([
  [
    'crossfeed',
    async () => {
      // The feed level isn't slid in this row; the expected 9 belongs to the choice of the high
      // amount.
      await tap('dsp_crossfeed_amount_high')
      await slide('dsp_slider_frequency', 650, 640)
    },
    'crossfeed',
    { isEnabled: true, frequency: 640, feedLevelDb: 9 },
  ],
  [
    'balance',
    async () => {
      // The slide ends at -6, and the right channel, which nobody touches, stays at 0: hence [-6,
      // 0].
      await slide('dsp_slider_left_gain', -2, -6)
      await tap('dsp_switch_mono_mode_toggle')
    },
    'balance',
    { isEnabled: true, channelGainDb: [-6, 0], monoMode: true },
  ],
  [
    'volume_leveling',
    async () => {
      // There is no tap on a switch here, yet levelling must end up enabled.
      await tap('dsp_volume_leveling_mode_track')
      await slide('dsp_slider_target_volume_level', -18)
    },
    'volumeLeveling',
    { isEnabled: true, mode: 'track', targetLevelDb: -18 },
  ],
  [
    'headroom',
    async () => {
      await tap('dsp_dropdown_headroom_mode')
      // The manual mode is chosen first, as the slider sets the gain that goes with it.
      await tap('Manual')
      await slide('dsp_slider_headroom_adjustment', -4.5)
    },
    'headroomManagement',
    { mode: 'manual', manualGainDb: -4.5 },
  ],
  [
    'sample_rate_conversion',
    async () => {
      await tap('dsp_dropdown_sample_rate_conversion_mode')
      await tap('Fixed rate')
      await tap('dsp_menu_button_fixed_sample_rate')
      await tap('96 kHz')
    },
    'sampleRateConversion',
    { mode: 'fixedRate', sampleRate: 96_000 },
  ],
  [
    'dsd',
    async () => {
      await tap('dsp_dropdown_dsd_to_pcm_filter')
      await tap('Permissive (50kHz Low Pass Filter)')
      await slide('dsp_slider_dsd_to_pcm_gain', 2.5)
    },
    'dsd',
    { dsdToPcmFilter: 'lowPass50KHz', dsdToPcmGainDb: 2.5 },
  ],
])('what is set for %s is stored, and the cloud hears of it', async (card, act, section, expected) => {
  core.dspPresetsManager.createPreset('car1', 'Car')
  // Clears what making the preset may have queued, so that a count above zero can come just from
  // the steps below.
  core.store.box(PendingCloudMutation).removeAll()
  await tap(`dsp_function_row_${card}`)
  await act()
  expect(stored()[section]).toMatchObject(expected)
  expect(core.store.box(PendingCloudMutation).count()).toBeGreaterThan(0)
})

test('whoever moves a control switches its function on, unless it was switched off on purpose', async () => {
  await tap('dsp_function_row_crossfeed')
  await slide('dsp_slider_feed_level', 3)
  expect(stored().crossfeed.isEnabled).toBe(true)
  // This is the switching off on purpose. The next slide must store its 5 but leave the function
  // disabled.
  await tap('dsp_drawer_toggle_toggle')
  await slide('dsp_slider_feed_level', 5)
  expect(stored().crossfeed).toMatchObject({ isEnabled: false, feedLevelDb: 5 })
})

test('what a slider has set stays with its device when that is unplugged, or the drawer closed, under the finger', async () => {
  const { dspPresetsManager: manager } = core
  // One left gain for each preset, undefined where the balance was never set.
  const gains = () => manager.getAllPresets().map(({ dspSettings }) => dspSettings.balance.channelGainDb?.[0])
  await tap('dsp_function_row_balance')
  const slider = () => screen.byId('dsp_slider_left_gain_slider_slider')
  // The gesture is fired in pieces, so that the device can change between its start and its end.
  await screen.fire(slider(), 'onSlidingStart', 0)
  await screen.fire(slider(), 'onValueChange', -4)
  plugInBuds()
  await settled()
  // The finger is still down, but the device it began on has gone. The -9 must reach neither
  // preset: the first keeps -4 and the new one stays unset.
  await screen.fire(slider(), 'onValueChange', -9)
  await screen.fire(slider(), 'onSlidingComplete', -9)
  expect(gains()).toEqual([-4, undefined])

  await screen.fire(slider(), 'onSlidingStart', 0)
  await screen.fire(slider(), 'onValueChange', -2)
  // The drawer closes without the slide being completed, and the -2 must be kept all the same.
  await tap('dsp_drawer_close')
  expect(gains()).toEqual([-4, -2])
})

test('a choice in the menu of a device that has gone isn’t for the next one', async () => {
  const highest = () => core.dspPresetsManager.deviceSettings?.maxPCMSampleRate
  // The callback runs between opening the menu and choosing from it, which is where the device is
  // swapped. By default nothing happens there.
  const choose = async (whileOpen = () => {}) => {
    await tap('dsp_dropdown_max_pcm_sample_rate')
    whileOpen()
    await tap('Up to 48 kHz')
  }
  await tap('dsp_device_setup')
  await choose(plugInBuds)
  // The menu was opened for the first device, so the choice is dropped and the new one has no
  // limit. The same steps without a swap then set 48,000.
  expect(highest()).toBeUndefined()
  await choose()
  expect(highest()).toBe(48_000)
})

test('a preset that was made for a device becomes the user’s own; a name that is taken gets a number', async () => {
  const { dspPresetsManager: manager } = core
  manager.createPreset('car1', 'Car')
  await tap('Pebble Two')
  await tap('Pebble Two')
  expect(screen.has('Save preset')).toBe(true)
  // Spaces alone don't count as a name: saving is refused with a message, and the form stays open
  // for the next attempt.
  await screen.type('dsp_preset_name', '  ')
  await tap('dsp_preset_save')
  expect(screen.has('Please enter a preset name')).toBe(true)
  await screen.type('dsp_preset_name', 'Car')
  await tap('dsp_preset_icon_smart_speaker')
  await tap('dsp_preset_save')
  // Cancelling the question about the taken name changes no preset and leaves the form open, so
  // saving can be tried again.
  await tap('prompt_cancel')
  expect(names()).toEqual(['Car', 'Pebble Two'])
  await tap('dsp_preset_save')
  await tap('prompt_confirm')
  // There are still two presets, not three: the device's own was turned into 'Car 2' instead of
  // being copied.
  expect(names()).toEqual(['Car 2', 'Car'])
  expect(manager.selectedPreset).toMatchObject({ name: 'Car 2', icon: 'smartSpeaker', isVirtual: false })
  await tap('Car 2')
  await tap('menu_item_delete_preset')
  await tap('prompt_confirm')
  // With the user's version deleted, the device has its made-for-it preset again.
  expect(names()).toEqual(['Car', 'Pebble Two'])
})

test('presets are moved among the user’s own, wherever that of the device stands', () => {
  const { dspPresetsManager: manager } = core
  // New presets go to the front, so making C, B and A in turn lists them as A, B, C.
  for (const name of ['C', 'B', 'A']) manager.createPreset('car1', name)
  const virtual = core.store.box(DSPPreset).query({ isVirtual: true }).findFirst()!
  // Gives the device's preset an order that could put it among the others, to show that it doesn't
  // shift the positions being moved between.
  virtual.order = 0
  core.store.box(DSPPreset).put(virtual)
  // The target is a gap counted before the removal: moving the first of A, B, C to 3 puts it
  // behind C.
  movePreset(manager, 0, 3)
  expect(names()).toEqual(['B', 'C', 'A', 'Pebble Two'])
})

test('equaliser presets are made of the present curve, shared, and left without harm', async () => {
  const { selectedPreset } = core.dspPresetsManager
  const own = selectedPreset.dspSettings.parametricEq
  // Changes the curve in memory without telling the manager; the new preset must still pick up the
  // 5.
  own.bands![0]!.gainDb = 5
  await tap('dsp_eq_preset_popup')
  await tap('menu_item_new_equalizer_preset')
  await type('Warm')
  await tap('string_input_confirm')
  expect([tied()?.name, curves()]).toEqual(['Warm', ['Warm']])
  expect(tied()!.equalizerSettings.bands![0]!.gainDb).toBe(5)
  // The band must be a copy. Were it the same object, later changes to the sound preset would
  // alter the shared one too.
  expect(tied()!.equalizerSettings.bands![0]).not.toBe(own.bands![0])

  core.equalizerPresetsManager.createPreset('Cold')
  await tap('dsp_eq_preset_popup')
  await tap('Cold')
  // Choosing an equaliser preset also switches the equaliser on.
  expect([tied()?.name, core.dspPresetsManager.selectedPreset.isParametricEqEnabled]).toEqual(['Cold', true])
  await tap('dsp_eq_preset_popup')
  // The first entry is 'Cold', the one in use. Once it is deleted, the sound preset is tied to
  // 'Warm', which is left.
  await screen.tap(screen.allById('dsp_eq_preset_more')[0]!)
  await tap('menu_item_delete_eq_preset')
  await tap('prompt_confirm')
  expect([tied()?.name, curves()]).toEqual(['Warm', ['Warm']])
  // Resetting unties the sound preset and flattens its band to 0, while the shared 'Warm' must
  // keep its 5.
  await tap('menu_item_reset_equalizer_preset_changes')
  expect([tied(), stored().parametricEq.bands[0]!.gainDb]).toEqual([undefined, 0])
  expect(core.equalizerPresetsManager.listEqualizerPresets()[0]!.equalizerSettings.bands![0]!.gainDb).toBe(5)
})
