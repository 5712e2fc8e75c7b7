/*
 * Checks how the managers of DSP and equaliser presets choose, store, order and synchronise
 * presets while devices, profiles and cloud changes come and go. The tests run over a temporary
 * store that is new for each of them, and a small core takes the place of the app around the
 * managers. A device change goes from plugIn to the listener the manager has registered, so start
 * has to come first. A change from the cloud is played by writing to a store box directly and then
 * calling notifyPresetsChange. What would be sent to the cloud is read from the box of pending
 * mutations.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import type { Store } from '#platform/object_store/store.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { AudioOutputDevice, type AudioOutputDeviceType } from '#src/engine/audio_output_device.ts'
import { bus } from '#src/events/event_bus.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { newDSPSettings, setEnabledStateByInteraction } from '#src/records/sound/dsp_settings.ts'
import { ParametricEqBand } from '#src/records/sound/parametric_eq.ts'
import type { AudioDeviceChange } from '#src/transport/playback_services.ts'
import { DSPPresetsManager } from './dsp_presets_manager.ts'
import { EqualizerPresetsManager } from './equalizer_presets_manager.ts'
import { nextUniqueName } from './unique_names.ts'

givenTestApp()

class PresetsTestCore {
  readonly store: Store
  readonly profileManager = Object.assign(new ChangeNotifier(), { selectedProfile: { profileId: 'ana' } })
  dspPresetsManager: DSPPresetsManager | undefined
  fullDataRequests = 0
  /**
   * Does nothing until a manager subscribes, and holds one listener: that of the manager started
   * last.
   */
  #onDeviceChange: (change: AudioDeviceChange) => void = () => {}
  readonly transport = {
    subscribeOnAudioDeviceChange: (listener: (change: AudioDeviceChange) => void) => {
      this.#onDeviceChange = listener
    },
    unsubscribeOnAudioDeviceChange: () => {},
    // Only counted. A test that wants the full data sends it itself, by giving formats to plugIn.
    wantFullAudioDeviceData: () => void this.fullDataRequests++,
  }

  constructor(store: Store) {
    this.store = store
  }

  async cloudSync(): Promise<void> {}

  /**
   * A second call acts as a new start of the app: the old manager is disposed of before the next
   * one reads the same store, so that two never work on it at once.
   */
  start(): DSPPresetsManager {
    this.dspPresetsManager?.dispose()
    this.dspPresetsManager = new DSPPresetsManager(this)
    return this.dspPresetsManager
  }

  /**
   * The name falls back to the id, which is why the preset of "buds" is called "buds" below. Only
   * a report with formats counts as full; without them the manager learns that the device is
   * there, but not what it can play.
   */
  plugIn(deviceId: string, type: AudioOutputDeviceType, name = deviceId, extraData: object = {}): void {
    const device = new AudioOutputDevice({ deviceId, type, name })
    this.#onDeviceChange({ device, extraData: { ...extraData }, isFullData: 'formats' in extraData })
  }
}

let core: PresetsTestCore
beforeEach(() => {
  const opened = temporaryStore()
  core = new PresetsTestCore(opened.store)
  // Vitest runs a function returned from beforeEach after the test, which closes the store even
  // when the test fails.
  return () => opened[Symbol.dispose]()
})

const stored = () => core.store.box(DSPPreset).getAll()
/**
 * Compares the order numbers and not the places in the list, as toEqual ignores the order of keys.
 * Names have to differ within a test, or one entry would hide another.
 */
const orders = (manager: DSPPresetsManager) =>
  Object.fromEntries(manager.getAllPresets().map(({ name, order }) => [name, order]))
const pending = () => core.store.box(PendingCloudMutation)

const pcm = { sample_type: 'pcm', sample_rate: 96_000, bits_per_sample: 24, channels: 2 }
const dsd = { sample_type: 'dsd', sample_rate: 2_822_400, bits_per_sample: 1, channels: 2 }

test('a phone begins with a preset of its own, which is not stored before there is a device', () => {
  // Has to be set before the start, since the first preset takes its target level from this
  // preference.
  di.get(PreferencesManager).transportPreferences.targetVolumeLevel = -18
  const { selectedPreset } = core.start()
  expect(selectedPreset).toMatchObject({ name: 'Android Phone', icon: 'phone', isVirtual: true, order: 1 })
  expect(selectedPreset.dspSettings.volumeLeveling.targetLevelDb).toBe(-18)
  expect([stored().length, core.fullDataRequests]).toEqual([0, 1])
})

test('a device gets a preset and settings of its own, and the engine hears of both at once', async () => {
  const manager = core.start()
  const heard: unknown[] = []
  // Reads the settings inside the handler, so it records what the engine would get at the moment
  // of the event. A second event, or one sent before the equaliser is ready, would show up in the
  // list.
  const hear = () => {
    const { device, headphone_eq } =
      manager.playbackSettingsNotifier.playbackSettings.encodeForPlaybackEngine()
    heard.push([device, headphone_eq !== undefined])
  }
  bus.addEventHandler('dsp.settings.change', hear)
  core.plugIn('dac', 'usbDAC', 'USB-Audio - Okto', { formats: [pcm, dsd] })
  await settle()
  // The bus is shared beyond this test, and a handler left on it would go on hearing later events.
  bus.removeEventHandler('dsp.settings.change', hear)
  // The highest rate is taken for PCM and DSD separately: 96,000 from the one format and 2,822,400
  // from the other.
  const device = {
    max_pcm_sample_rate: 96_000,
    max_dsd_sample_rate: 2_822_400,
    mqa: { mqa_capabilities: 'none', enable_mqa_decoder: false },
    dsd_playback_strategy: 'convert_to_pcm',
  }
  expect(heard).toEqual([[device, true]])
  expect(manager.selectedPreset).toMatchObject({ name: 'USB-Audio - Okto', icon: 'usbDAC', isVirtual: true })
  // A virtual preset is stored on the phone but isn't queued for the cloud.
  expect(pending().count()).toBe(0)

  const own = manager.selectedPreset.dspPresetId
  manager.createPreset('speaker', 'Party')
  core.plugIn('buds', 'bluetooth')
  // The device's virtual preset went when Party took its place, so two presets are stored and not
  // three.
  expect(stored().map(({ name }) => name)).toEqual(['Party', 'buds'])
  core.plugIn('dac', 'usbDAC', 'USB-Audio - Okto')
  expect(manager.selectedPreset.name).toBe('Party')
  manager.deletePreset(manager.selectedPreset)
  expect(manager.selectedPreset).toMatchObject({ name: 'Okto', isVirtual: true })
  // The virtual preset that follows a deleted one is a new record, not the former one brought
  // back. The next start has to find that same record.
  expect(manager.selectedPreset.dspPresetId).not.toBe(own)
  expect(core.start().getPresetFor(manager.currentDevice).dspPresetId).toBe(
    manager.selectedPreset.dspPresetId,
  )
})

test('presets are read once however long a control moves, and anew after that', () => {
  const manager = core.start()
  core.plugIn('dac', 'usbDAC')
  const read = vi.spyOn(manager, 'getAllPresets')
  // Each update calls this listener, which asks for the list. Five updates therefore ask five
  // times, and one read shows that the list was kept; no read at all would mean that nobody was
  // notified.
  manager.addListener(() => manager.listPresets())
  for (let step = 0; step < 5; step++) manager.updatePreset(manager.selectedPreset, { commitToStore: false })
  expect(read).toHaveBeenCalledTimes(1)
  manager.createPreset('phone', 'Late evenings')
  expect(manager.listPresets().map(({ name }) => name)).toEqual(['Late evenings', 'dac'])
})

test('presets keep their order while some come and go', () => {
  const manager = core.start()
  core.plugIn('buds', 'bluetooth')
  for (const name of ['One', 'Two', 'Three']) manager.createPreset('custom', name)
  // A new preset takes place 1 and moves the others down, so the last one made stands first and
  // buds, the oldest, is fourth.
  expect(orders(manager)).toEqual({ Three: 1, Two: 2, One: 3, buds: 4 })
  const [three, two, one] = manager.getAllPresets() as [DSPPreset, DSPPreset, DSPPreset]
  manager.deletePreset(two)
  // buds isn't among those passed and follows after them, at 3. Saving the selected preset next
  // must not undo the new places.
  manager.reorderPresets([one, three])
  manager.updatePreset(manager.selectedPreset)
  expect(orders(manager)).toEqual({ One: 1, Three: 2, buds: 3 })

  const buds = manager.getAllPresets().at(-1)!
  // Editing a virtual preset makes it the user's own: it moves to the front, is no longer virtual
  // and is queued for the cloud.
  manager.editPreset('earbuds', 'Mine', buds)
  expect(orders(manager)).toEqual({ Mine: 1, One: 2, Three: 3 })
  expect(pending().getAll().at(-1)?.dspPresetData).toMatchObject({ name: 'Mine', isVirtual: false, order: 1 })
  // The copy is made from an object read before the edit. It still gets place 1, and the object
  // returned is the selected one itself.
  expect(manager.copyPreset('Copy', buds)).toBe(manager.selectedPreset)
  expect(orders(manager)).toEqual({ Copy: 1, Mine: 2, One: 3, Three: 4 })
})

test('an untouched preset of the built-in speaker is not for the list', () => {
  const manager = core.start()
  core.plugIn('speaker', 'internal')
  expect(manager.listPresets()).toEqual([])
  manager.selectedPreset.dspSettings.crossfeed.isEnabled = true
  // Without a commit the change is heard but doesn't count as touching the preset. The committed
  // update below does, and puts it on the list.
  manager.updatePreset(manager.selectedPreset, { commitToStore: false })
  expect(manager.listPresets()).toEqual([])
  manager.updatePreset(manager.selectedPreset)
  expect(manager.listPresets()).toHaveLength(1)
  expect(pending().count()).toBe(0)
})

test('what the cloud changed or removed is taken over', () => {
  const manager = core.start()
  const preset = manager.createPreset('custom', 'Shared')
  const received = manager.getPreset(preset.dspPresetId)!
  received.dspSettings.headroomManagement.manualGainDb = -9
  // Put into the box past the manager, as a synchronisation would do it, so the manager knows
  // nothing of it before it is notified.
  core.store.box(DSPPreset).put(received)
  manager.notifyPresetsChange()
  expect(manager.selectedPreset.dspSettings.headroomManagement.manualGainDb).toBe(-9)
  core.store.box(DSPPreset).removeAll()
  manager.notifyPresetsChange()
  // No device has been plugged in, so the preset that takes over is the phone's own.
  expect(manager.selectedPreset).toMatchObject({ name: 'Android Phone', isVirtual: true })
})

test('an edit that the cloud repeats disturbs nobody who goes on editing', () => {
  const manager = core.start()
  manager.createPreset('custom', 'Shared')
  // A function, because a notification may replace the selected preset, and settings kept from
  // before would then belong to an object no longer in use.
  const settings = () => manager.selectedPreset.dspSettings
  setEnabledStateByInteraction(settings().crossfeed, false)
  manager.updatePreset(manager.selectedPreset)
  manager.notifyPresetsChange()
  setEnabledStateByInteraction(settings().crossfeed, true)
  settings().crossfeed.frequency = 400
  // Left uncommitted, so the store still has the earlier frequency when the next notification
  // comes. The 400 has to outlast it.
  manager.updatePreset(manager.selectedPreset, { commitToStore: false })
  manager.notifyPresetsChange()
  expect(settings().crossfeed).toEqual({ isEnabled: false, frequency: 400 })
})

test('a new name or place leaves alone what another phone has set meanwhile', () => {
  const manager = core.start()
  const equalizers = new EqualizerPresetsManager(core)
  for (const name of ['Car', 'Sofa', 'Bed']) manager.createPreset('custom', name)
  const warm = equalizers.createPreset('Warm')
  // Drops what the creations queued, so that the check after the deletion sees that mutation
  // alone.
  pending().removeAll()
  const [bed, sofa, car] = manager.getAllPresets() as [DSPPreset, DSPPreset, DSPPreset]
  // Changes the stored record only. The objects bed and sofa keep the old frequency, and an edit
  // that saved them whole would overwrite the 1234.
  const receive = (preset: DSPPreset) => {
    const received = manager.getPreset(preset.dspPresetId)!
    received.dspSettings.crossfeed.frequency = 1234
    core.store.box(DSPPreset).put(received)
  }
  receive(bed)
  receive(sofa)
  const receivedWarm = equalizers.listEqualizerPresets()[0]!
  receivedWarm.equalizerSettings.gainDb = -4
  core.store.box(EqualizerPreset).put(receivedWarm)
  manager.notifyPresetsChange()

  // Car was made first and so stands last. Nobody has to move up when it goes, and no update of
  // another preset may be queued.
  manager.deletePreset(car)
  expect(pending().getAll()).toMatchObject([{ mutationType: 'removeDSPPreset' }])
  manager.editPreset('speaker', 'Bedroom', bed)
  manager.editPreset('speaker', 'Couch', sofa)
  // warm still has the gain from before the -4 arrived; only its name may reach the store.
  equalizers.renamePreset('Hot', warm)
  expect(
    manager.getAllPresets().map(({ name, dspSettings }) => [name, dspSettings.crossfeed.frequency]),
  ).toEqual([
    ['Bedroom', 1234],
    ['Couch', 1234],
  ])
  expect(manager.selectedPreset).toMatchObject({ name: 'Bedroom' })
  expect(equalizers.listEqualizerPresets()).toMatchObject([
    { name: 'Hot', equalizerSettings: { gainDb: -4 } },
  ])
})

test.each<[string, (manager: DSPPresetsManager, preset: DSPPreset) => void]>([
  ['copied', (manager, preset) => manager.copyPreset('Copy', preset)],
  [
    'named after it was removed elsewhere',
    (manager, preset) => {
      core.store.box(DSPPreset).remove(preset.id)
      manager.editPreset('speaker', 'Again', preset)
    },
  ],
])('a preset that is %s leaves its equaliser as another phone has set it meanwhile', (_, act) => {
  const manager = core.start()
  const equalizers = new EqualizerPresetsManager(core)
  const preset = manager.createPreset('custom', 'Tied')
  preset.equalizerPreset.target = equalizers.createPreset('Warm')
  manager.updatePreset(preset)
  // Makes another preset the selected one, so that Tied is changed only through the object held
  // here.
  manager.createPreset('custom', 'Other')
  const received = equalizers.listEqualizerPresets()[0]!
  received.equalizerSettings.gainDb = -4
  core.store.box(EqualizerPreset).put(received)
  manager.notifyPresetsChange()
  // The preset still refers to the equaliser as it was before -4 arrived. Saving the preset must
  // not save that older equaliser along with it.
  act(manager, preset)
  expect(equalizers.listEqualizerPresets()).toMatchObject([{ equalizerSettings: { gainDb: -4 } }])
})

test.each([
  [
    'another profile',
    () => {
      // The profile has to be replaced before the listeners are told, since they look it up on
      // being notified.
      core.profileManager.selectedProfile = { profileId: 'ben' }
      core.profileManager.notifyListeners()
    },
  ],
  [
    'its preset deleted elsewhere',
    () => {
      // Empties the queue, so that no creation is still waiting for a preset that is gone.
      pending().removeAll()
      core.store.box(DSPPreset).query({ name: 'Chosen' }).remove()
      core.dspPresetsManager!.notifyPresetsChange()
    },
  ],
])('with %s a device plays as it was then set, also when it comes back', (_, change) => {
  const manager = core.start()
  core.plugIn('buds', 'bluetooth')
  manager.createPreset('custom', 'Chosen')
  // Going to another device and back makes the manager take up the choice it remembered for buds,
  // not one just made.
  core.plugIn('dac', 'usbDAC')
  core.plugIn('buds', 'bluetooth')
  change()
  manager.selectedPreset.dspSettings.balance.monoMode = true
  manager.updatePreset(manager.selectedPreset)
  core.plugIn('dac', 'usbDAC')
  core.plugIn('buds', 'bluetooth')
  // Finding mono mode on after another change of devices shows that the edit went to the preset of
  // buds and that the old choice didn't return.
  expect(manager.selectedPreset).toMatchObject({ name: 'buds', dspSettings: { balance: { monoMode: true } } })
})

test('each profile has its own settings for a device', () => {
  const manager = core.start()
  core.plugIn('dac', 'usbDAC', 'Okto', { formats: [pcm, dsd] })
  manager.setMaxPCMSampleRate(48_000)
  core.profileManager.selectedProfile = { profileId: 'ben' }
  core.profileManager.notifyListeners()
  // The limit of 48,000 that ana set must not show for ben, though the device is the same and has
  // stayed plugged in.
  expect(manager.deviceSettings).toMatchObject({ profileId: 'ben', maxPCMSampleRate: undefined })
  manager.setMaxPCMSampleRate(44_100)
  core.profileManager.selectedProfile = { profileId: 'ana' }
  core.profileManager.notifyListeners()
  expect(manager.deviceSettings?.maxPCMSampleRate).toBe(48_000)
})

test.each([
  [5_644_800, 768_000],
  [192_000, 192_000],
])('converting DSD to PCM makes a conversion to %i Hz one to %i Hz, for good', (rate, expected) => {
  const manager = core.start()
  core.plugIn('dac', 'usbDAC', 'Okto', { formats: [dsd] })
  manager.selectedPreset.dspSettings.sampleRateConversion.sampleRate = rate
  manager.updatePreset(manager.selectedPreset)
  manager.setDeviceDSDPlaybackStrategy('convertToPCM')
  // Looks in the store and not at the selected preset, as the lowered rate has to last. 5,644,800
  // comes down to 768,000, while 192,000 is kept.
  expect(stored()[0]?.dspSettings.sampleRateConversion.sampleRate).toBe(expected)
})

test('what is set before a new device is known doesn’t go to the last one', () => {
  const manager = core.start()
  core.plugIn('dac', 'usbDAC', 'DAC', { formats: [pcm] })
  core.plugIn('buds', 'bluetooth')
  // buds came without formats, so its settings aren't known yet. The 44,100 must not end up in
  // those of the DAC, which were the last ones known.
  manager.setMaxPCMSampleRate(44_100)
  core.plugIn('dac', 'usbDAC', 'DAC')
  expect(manager.deviceSettings).toMatchObject({ audioOutputDeviceId: 'dac', maxPCMSampleRate: undefined })
})

test('a device whose report makes no sense still plays, also after a new start', () => {
  const manager = core.start()
  core.plugIn('default_output_device', 'usbDAC', 'Odd', { formats: [{ ...pcm, sample_type: 'mp3' }] })
  expect(manager.selectedPreset.name).toBe('Odd')
  // The new start runs over whatever the odd report left in the store, and has to come up without
  // device settings instead of failing.
  expect(core.start().deviceSettings).toBeUndefined()
})

test('slopes of an older version become decibels once', () => {
  const band = { type: 'low_pass', frequency: 100, slope: 2 }
  const parametricEq = { isEnabled: true, bands: [ParametricEqBand.parse(band)] }
  const equalizerPreset = new EqualizerPreset({ equalizerPresetId: 'e', name: 'Tied', profileId: 'ana' })
  // A deep copy, so that the equaliser shares no band with the presets and converting one can't
  // change the other.
  equalizerPreset.equalizerSettings = structuredClone(parametricEq)
  const preset = (name: string) =>
    new DSPPreset({
      dspPresetId: name,
      name,
      profileId: 'ana',
      order: 1,
      dspSettings: newDSPSettings({ parametricEq }),
    })
  const tied = preset('tied')
  tied.equalizerPreset.target = equalizerPreset
  core.store.box(DSPPreset).putMany([preset('free'), tied])
  // The first start turns slope 2 into 12 and queues two mutations. The second must find 12 and
  // leave it, with still two in the queue.
  for (let start = 1; start <= 2; start++) {
    core.start()
    // Created for what its constructor does to the stored equalisers; the object itself isn't
    // needed.
    new EqualizerPresetsManager(core)
    const slopes = stored().map(({ dspSettings }) => dspSettings.parametricEq.bands?.[0]?.slope)
    expect([slopes, pending().count()]).toEqual([[12, 12], 2])
  }
})

test('equaliser presets are copied, renamed and saved each for itself', () => {
  const manager = core.start()
  const equalizers = new EqualizerPresetsManager(core)
  const warm = equalizers.createPreset('Warm')
  warm.equalizerSettings = newDSPSettings().parametricEq
  equalizers.update(warm, false)
  expect(equalizers.listEqualizerPresets()[0]).toMatchObject({ isSaved: true })
  const copy = equalizers.copyPreset(equalizers.getUniquePresetName('Warm'), warm)
  equalizers.saveChanges(warm)
  // Raises a band of the original after the copy was made. The copy's gain stays 0 only if it has
  // bands of its own.
  warm.equalizerSettings.bands![0]!.gainDb = 6
  expect([warm.isSaved, copy.isSaved, copy.name]).toEqual([false, true, 'Warm 2'])
  expect(copy.equalizerSettings.bands![0]!.gainDb).toBe(0)

  const preset = manager.createPreset('custom', 'Tied')
  preset.equalizerPreset.target = warm
  manager.updatePreset(preset)
  equalizers.renamePreset('beta', equalizers.listEqualizerPresets()[0]!)
  equalizers.renamePreset('Gamma', copy)
  // The rename was made through an object read from the list, yet the selected preset has to show
  // the new name too.
  expect(manager.selectedPreset.equalizerPreset.target?.name).toBe('beta')
  // Comparing by character code would put Gamma first, as capitals come before small letters
  // there.
  expect(equalizers.listEqualizerPresets().map(({ name }) => name)).toEqual(['beta', 'Gamma'])
  // Case counts: "gamma" is free although "Gamma" is taken.
  expect([equalizers.isPresetNameUnique('gamma'), equalizers.isPresetNameUnique('Gamma')]).toEqual([
    true,
    false,
  ])
  equalizers.deletePreset(warm)
  // This object still refers to the deleted equaliser, and saving it must not bring that back.
  manager.updatePreset(preset)
  expect(equalizers.listEqualizerPresets().map(({ name }) => name)).toEqual(['Gamma'])
  manager.notifyPresetsChange()
  expect(manager.getPreset(preset.dspPresetId)?.equalizerPreset.target).toBeUndefined()
})

// The next number is one above the highest in use, so "Studio 7" alone leads to 8 and gaps stay
// open. "studio 9" doesn't count because of its case, nor do a word after the name or a number too
// large to be counted exactly.
test.each([
  [[], 'Studio'],
  [['Studio'], 'Studio 2'],
  [['Studio', 'Studio 2', 'studio 9'], 'Studio 3'],
  [['Studio 7'], 'Studio 8'],
  [['Studio Monitor', 'Studio 99999999999999999999'], 'Studio'],
])('beside %j the next is %s', (names, expected) => {
  expect(nextUniqueName(names, 'Studio')).toBe(expected)
})
