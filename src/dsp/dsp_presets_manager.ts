import { ChangeNotifier } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import { random } from '#common/random.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { type Matches, startsWith } from '#platform/object_store/conditions.ts'
import { phone } from '#platform/phone.ts'
import type { Size } from '#platform/window/window.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { AudioOutputDevice, type AudioOutputDeviceType } from '#src/engine/audio_output_device.ts'
import type { DspSettingsChangePriority } from '#src/events/events.ts'
import type { DSDPlaybackStrategy } from '#src/records/sound/dsd_playback_strategy.ts'
import type { DSPPresetIcon } from '#src/records/sound/dsp_preset_icon.ts'
import { type DSPSettings, newDSPSettings, withDefaults } from '#src/records/sound/dsp_settings.ts'
import type { AudioDeviceChange } from '#src/transport/playback_services.ts'
import { type OutputDeviceCore, OutputDeviceSettings } from './output_device_settings.ts'
import { PlaybackSettings } from './playback_settings.ts'
import { DSPPresetMigrator } from './preset_migrators.ts'
import { StoredPresets } from './stored_presets.ts'
import { nextUniqueName } from './unique_names.ts'
import { builtinSpeakerPresetName, iconOf, newVirtualPreset } from './virtual_preset.ts'

/** From this rate on, a rate is one of DSD. */
const lowestDsdRate = 2_822_400
const highestPcmRate = 768_000

/** Everything that another phone may have set in it. */
const contentsOf = (preset: DSPPreset | undefined) =>
  preset && [preset.toJson(), preset.equalizerPreset.target?.toJson()]

/** Tells of every change of what the playback engine is to do to the sound. */
class PlaybackSettingsNotifier extends ChangeNotifier {
  readonly #manager: DSPPresetsManager

  constructor(manager: DSPPresetsManager) {
    super()
    this.#manager = manager
  }

  get playbackSettings(): PlaybackSettings {
    return new PlaybackSettings(this.#manager.selectedPreset, this.#manager.deviceSettings)
  }
}

/**
 * Owns the sound-processing presets of the selected profile. Each output device plays with the preset that was chosen
 * for it last; one that has none gets a virtual preset, which becomes an ordinary one when the user saves it.
 */
export class DSPPresetsManager extends OutputDeviceSettings {
  override readonly playbackSettingsNotifier = new PlaybackSettingsNotifier(this)
  #selectedPreset: DSPPreset
  /** A control still moves: the selected preset isn't stored as it is. */
  #isMoving = false
  /** As listed before that: nothing is stored meanwhile, and views behind the control needn't wait for the store. */
  #listed: DSPPreset[] = []
  /** As the store had the selected preset before that. */
  #contentsBefore: unknown

  constructor(core: OutputDeviceCore) {
    super(core)
    DSPPresetMigrator.migrate(core)
    this.#selectedPreset = this.getPresetFor(this.currentDevice)
    core.transport.subscribeOnAudioDeviceChange(this.#onAudioOutputDeviceChange)
    this.loadAudioDeviceExtraData()
    this.logger.info(() => `Initialized DSPPresetsManager - selectedPreset = ${this.#selectedPreset}`)
    core.profileManager.addListener(this.#onProfileChange)
  }

  override dispose(): void {
    this.core.transport.unsubscribeOnAudioDeviceChange(this.#onAudioOutputDeviceChange)
    this.core.profileManager.removeListener(this.#onProfileChange)
    super.dispose()
  }

  // — What is in force —

  get selectedPreset(): DSPPreset {
    return this.#selectedPreset
  }

  get isTablet(): boolean {
    return DSPPresetsManager.isTabletDisplay(phone.window.displaySize.value)
  }

  static isTabletDisplay(size: Size | undefined): boolean {
    return !!size && LumoFeatureFlags.tabletLayoutsEnabled && Math.min(size.width, size.height) >= 600
  }

  static readonly builtinSpeakerPresetName = builtinSpeakerPresetName

  get defaultDSPSettings(): DSPSettings {
    return newDSPSettings({ volumeLeveling: this.preferences.transportPreferences.volumeLevelingSettings })
  }

  // — The profile's presets —

  getPreset(dspPresetId: string): DSPPreset | undefined {
    return this.#query({ dspPresetId }).findUnique()
  }

  /** In the user's order, virtual ones too. Two phones may have given two presets one place. */
  getAllPresets(): DSPPreset[] {
    const presets = sortedBy(this.#query({}).find(), ({ dspPresetId }) => dspPresetId)
    return sortedBy(presets, ({ order }) => order)
  }

  /** Those to choose from for the current device. */
  listPresets(): DSPPreset[] {
    if (this.#isMoving) return this.#listed
    const { deviceId } = this.currentDevice
    return this.getAllPresets().filter(
      preset =>
        !preset.isVirtual ||
        (preset.createdForDeviceId === deviceId && !(this.isBuiltinSpeaker && this.isPresetPristine(preset))),
    )
  }

  isPresetNameUnique(name: string): boolean {
    return this.#query({ name }).count() === 0
  }

  getUniquePresetName(name: string): string {
    return nextUniqueName(this.#query({ name: startsWith(name) }).values('name'), name)
  }

  /** Whether nothing has been set in it. */
  isPresetPristine(preset: DSPPreset): boolean {
    return isEqual(preset.dspSettings, this.defaultDSPSettings)
  }

  getIconFor(deviceType: AudioOutputDeviceType): DSPPresetIcon {
    return iconOf(deviceType, this.isTablet)
  }

  /** The one chosen last for the device, else the one made for it, else a new one. */
  getPresetFor(device: AudioOutputDevice): DSPPreset {
    const lastUsedId =
      this.preferences.dspPreferences.dspPresetByProfileAudioOutputId[this.profileId]?.[device.deviceId]
    return (
      (lastUsedId === undefined ? undefined : this.getPreset(lastUsedId)) ??
      this.#query({ createdForDeviceId: device.deviceId }).findFirst() ??
      this.#generateVirtualPresetFor(device)
    )
  }

  #generateVirtualPresetFor(device: AudioOutputDevice): DSPPreset {
    const { type, alias = null, name } = device
    if (type === 'bluetooth')
      this.logger.finer(`_getVirtualPresetNameFor: presetName set to: ${alias} or ${name}`)
    const preset = newVirtualPreset(device, {
      isTablet: this.isTablet,
      profileId: this.profileId,
      order: (this.getAllPresets().at(-1)?.order ?? 0) + 1,
      settings: this.defaultDSPSettings,
      makeUnique: name => this.getUniquePresetName(name),
    })
    if (device !== AudioOutputDevice.phone) this.#presets.put(preset)
    return preset
  }

  // — Changes —

  /** Makes it the preset of the current device. */
  selectPreset(
    preset: DSPPreset,
    { extraData, isFullData = false }: Partial<Pick<AudioDeviceChange, 'extraData' | 'isFullData'>> = {},
  ): void {
    if (preset === this.#selectedPreset) return
    this.finishEdit()
    this.logger.info(`Selected preset changed from ${this.#selectedPreset} to ${preset}`)
    this.#selectedPreset = preset
    this.preferences.dspPreferences.selectPreset(preset, this.currentDevice, extraData, isFullData)
    this.applySettings()
    this.notifyListeners()
  }

  /** To be called after every edit of the selected preset's settings; without `commitToStore` while a control moves. */
  updatePreset(
    preset: DSPPreset,
    {
      commitToStore = true,
      priority,
    }: { commitToStore?: boolean | undefined; priority?: DspSettingsChangePriority | undefined } = {},
  ): void {
    if (commitToStore) StoredPresets.persist(this.core, preset)
    else if (!this.#isMoving) {
      this.#listed = this.listPresets()
      this.#contentsBefore = contentsOf(this.getPreset(preset.dspPresetId))
    }
    this.#isMoving = !commitToStore
    this.#selectedPreset = preset
    this.notifyListeners()
    this.applySettings(priority)
  }

  /** To be called when a control may have gone while it moved: what it has set so far stays. */
  finishEdit(): void {
    if (!this.#isMoving) return
    this.#isMoving = false
    StoredPresets.persist(this.core, this.#selectedPreset)
  }

  createPreset(icon: DSPPresetIcon, name: string): DSPPreset {
    const preset = new DSPPreset({
      dspPresetId: random.uuid(),
      name,
      order: 1,
      profileId: this.profileId,
      version: 1,
      icon,
    })
    this.#addAndSelect(preset)
    this.logger.info(`Created preset ${preset}`)
    return preset
  }

  copyPreset(name: string, given: DSPPreset): DSPPreset {
    const preset = this.#asItIs(given)
    const copy = preset.makeCopy(name, this.profileId)
    this.#addAndSelect(copy)
    this.logger.info(`Copied preset ${preset} into ${copy}`)
    return copy
  }

  #addAndSelect(preset: DSPPreset): void {
    this.reorderPresets(this.getAllPresets(), { skipOrderValue: 1 })
    StoredPresets.persist(this.core, preset)
    this.selectPreset(preset)
  }

  /** Makes an ordinary preset of a virtual one. Its settings stay as they are by now, whatever the given one has. */
  editPreset(icon: DSPPresetIcon, name: string, given: DSPPreset): DSPPreset {
    const preset = this.#asItIs(given)
    const isChanged = preset.name !== name || preset.icon !== icon || preset.isVirtual
    preset.name = name
    preset.icon = icon
    if (preset.isVirtual) {
      preset.isVirtual = false
      this.reorderPresets(this.getAllPresets(), { skipOrderValue: 1 })
      preset.order = 1
    }
    if (isChanged) {
      StoredPresets.persist(this.core, preset)
      this.notifyListeners()
      this.playbackSettingsNotifier.notifyListeners()
    }
    return preset
  }

  deletePreset(preset: DSPPreset): void {
    StoredPresets.destroy(this.core, preset)
    this.logger.info(`Removed preset ${preset}`)
    if (this.#isSelected(preset)) {
      this.#isMoving = false
      const presetIds = this.preferences.dspPreferences.dspPresetByProfileAudioOutputId
      const { [this.currentDevice.deviceId]: _, ...others } = presetIds[this.profileId] ?? {}
      this.preferences.dspPreferences.dspPresetByProfileAudioOutputId = {
        ...presetIds,
        [this.profileId]: others,
      }
      this.selectPreset(this.getPresetFor(this.currentDevice))
      this.notifyListeners()
    }
    this.reorderPresets(this.getAllPresets())
  }

  /**
   * Numbers them as they stand here, from 1, leaving one number out if wished. The cloud hears nothing of those that keep
   * their number.
   */
  reorderPresets(presets: readonly DSPPreset[], { skipOrderValue = Infinity } = {}): void {
    presets.forEach((preset, index) => {
      const order = index + 1 >= skipOrderValue ? index + 2 : index + 1
      if (preset.order === order) return
      StoredPresets.move(this.core, preset, order)
      // Its next edit would store the old order again.
      if (this.#isSelected(preset)) this.#selectedPreset.order = order
    })
    this.notifyListeners()
  }

  /** Converting to PCM also ends a conversion to a rate that only DSD has. */
  setDeviceDSDPlaybackStrategy(dsdPlaybackStrategy: DSDPlaybackStrategy): void {
    if (!this.deviceSettings) return
    const preset = this.#selectedPreset
    const { sampleRate } = withDefaults(preset.dspSettings).sampleRateConversion
    if (dsdPlaybackStrategy === 'convertToPCM' && sampleRate >= lowestDsdRate) {
      preset.dspSettings.sampleRateConversion.sampleRate = highestPcmRate
      StoredPresets.persist(this.core, preset)
    }
    this.updateDeviceSettings({ dsdPlaybackStrategy })
  }

  /** To be called when the equaliser preset that the selected preset is tied to has changed in the store. */
  forceEqualizerPresetReload(): void {
    if (!this.#selectedPreset.equalizerPreset.target) return
    this.#reloadEqualizerOf(this.#selectedPreset)
    this.notifyListeners()
  }

  #reloadEqualizerOf({ equalizerPreset }: DSPPreset): void {
    const { target } = equalizerPreset
    equalizerPreset.target =
      target && EqualizerPreset.get(target.equalizerPresetId, this.core.store.box(EqualizerPreset))
  }

  /** To be called when a synchronisation has changed presets in the store. */
  notifyPresetsChange(): void {
    DSPPresetMigrator.migrate(this.core)
    this.#reloadSelectedPreset()
    this.notifyListeners()
  }

  /** What is stored has the edits made here, too. The cloud repeats them, which must not disturb who goes on editing. */
  #reloadSelectedPreset(): void {
    const { id, dspPresetId } = this.#selectedPreset
    const isStored = id !== 0
    if (!isStored) return
    const stored = this.getPreset(dspPresetId)
    const known = this.#isMoving ? this.#contentsBefore : contentsOf(this.#selectedPreset)
    if (stored && isEqual(contentsOf(stored), known)) return
    this.#isMoving = false
    this.#selectedPreset = stored ?? this.#takePresetOfDevice()
    this.applySettings()
  }

  /** One that was made for the device is then known to be in use, and isn't thrown away with what is set in it. */
  #takePresetOfDevice(): DSPPreset {
    const preset = this.getPresetFor(this.currentDevice)
    const isStored = preset.id !== 0
    if (isStored) this.preferences.dspPreferences.selectPreset(preset, this.currentDevice)
    return preset
  }

  // — The output device —

  // One synchronous go: the engine gets its settings in a later microtask and must find those of the new device.
  readonly #onAudioOutputDeviceChange = ({ device, extraData, isFullData }: AudioDeviceChange): void => {
    this.finishEdit()
    this.logger.info(`audio output device changed to ${device}`)
    this.logger.finer(`audio device alias: ${device.alias ?? 'none'}`)
    this.currentDevice = device
    const preset = this.getPresetFor(device)
    const name = device.alias ?? device.name
    if (preset.isVirtual && preset.name !== name) {
      preset.name = name
      this.#presets.put(preset)
    }
    this.selectPreset(preset, { extraData, isFullData })
    this.#removeUnusedVirtualPresets()
    this.loadAudioDeviceExtraData()
    this.notifyListeners()
  }

  #removeUnusedVirtualPresets(): void {
    const lastUsed = this.preferences.dspPreferences.dspPresetByProfileAudioOutputId[this.profileId]
    const used = new Set(Object.values(lastUsed ?? {}))
    for (const preset of this.#query({ isVirtual: true }).find()) {
      if (!used.has(preset.dspPresetId) && preset.createdForDeviceId !== this.currentDevice.deviceId)
        StoredPresets.destroy(this.core, preset)
    }
  }

  readonly #onProfileChange = (): void => {
    if (!this.core.profileManager.selectedProfile) return
    this.finishEdit()
    this.#selectedPreset = this.#takePresetOfDevice()
    if (this.deviceSettings) this.loadDeviceSettings()
    this.applySettings()
    this.notifyListeners()
  }

  get #presets() {
    return this.core.store.box(DSPPreset)
  }

  #query(where: Matches<DSPPreset>) {
    return this.#presets.query({ ...where, profileId: this.profileId })
  }

  /** Other phones may have changed the preset and its equaliser while a name was typed, or removed it. */
  #asItIs(preset: DSPPreset): DSPPreset {
    if (this.#isSelected(preset)) return this.#selectedPreset
    const stored = this.getPreset(preset.dspPresetId)
    if (!stored) this.#reloadEqualizerOf(preset)
    return stored ?? preset
  }

  #isSelected(preset: DSPPreset): boolean {
    return preset.dspPresetId === this.#selectedPreset.dspPresetId
  }
}
