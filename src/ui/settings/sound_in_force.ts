/*
 * Gives the settings page one place to read and change volume levelling and DSD playback.
 * Levelling is read from the selected preset when there is a manager, and otherwise from the
 * preferences. The setters write the preference first and then the preset or device, if there is
 * one to change.
 */
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import type { TransportPreferences } from '#src/preferences/transport_preferences.ts'
import type { DSDPlaybackStrategy } from '#src/records/sound/dsd_playback_strategy.ts'
import { withDefaults } from '#src/records/sound/dsp_settings.ts'
import type { VolumeLevelType } from '#src/records/sound/legacy_playback_choices.ts'
import type { VolumeLevelingSettings } from '#src/records/sound/volume_leveling_settings.ts'

/**
 * What is heard is said by the selected sound preset and the settings of the output device. The phone's preferences, with
 * which new ones begin, follow what is chosen here.
 */
export class SoundInForce {
  readonly #manager: DSPPresetsManager | undefined
  readonly #preferences: TransportPreferences

  constructor(manager: DSPPresetsManager | undefined, preferences: TransportPreferences) {
    this.#manager = manager
    this.#preferences = preferences
  }

  /**
   * 'off' isn't a stored mode but stands for disabled levelling, whatever mode is kept beside it.
   * Enabled levelling without a mode reads as 'auto'.
   */
  get volumeLevelType(): VolumeLevelType {
    const { isEnabled, mode = 'auto' } = this.#leveling
    return isEnabled ? mode : 'off'
  }
  set volumeLevelType(type: VolumeLevelType) {
    this.#preferences.volumeLevelType = type
    // Switching off leaves the preset's mode as it was.
    this.#changeLeveling(type === 'off' ? { isEnabled: false } : { isEnabled: true, mode: type })
  }

  get targetVolumeLevel(): number {
    // A level of 0 is a value and is returned; just a missing one falls back to the preference.
    return this.#leveling.targetLevelDb ?? this.#preferences.targetVolumeLevel
  }
  set targetVolumeLevel(targetLevelDb: number) {
    this.#preferences.targetVolumeLevel = targetLevelDb
    this.#changeLeveling({ targetLevelDb })
  }

  get volumeAdjustmentForUnknownLoudness(): number {
    return this.#leveling.defaultGainDb ?? this.#preferences.volumeAdjustmentForUnknownLoudness
  }
  set volumeAdjustmentForUnknownLoudness(defaultGainDb: number) {
    this.#preferences.volumeAdjustmentForUnknownLoudness = defaultGainDb
    this.#changeLeveling({ defaultGainDb })
  }

  /** Only some devices have one of their own. */
  get dsdPlaybackStrategy(): DSDPlaybackStrategy {
    return this.#manager?.deviceSettings?.dsdPlaybackStrategy ?? this.#preferences.legacyDSDPlaybackStrategy
  }
  /**
   * The getter may return 'native', but it can't be chosen here.
   */
  set dsdPlaybackStrategy(strategy: Exclude<DSDPlaybackStrategy, 'native'>) {
    // The preference spells this one value differently from the device setting.
    this.#preferences.dsdPlaybackStrategy = strategy === 'convertToPCM' ? 'convertToPcm' : strategy
    // A device without a strategy isn't given one; then the preference alone changes.
    if (this.#manager?.deviceSettings?.dsdPlaybackStrategy)
      this.#manager.setDeviceDSDPlaybackStrategy(strategy)
  }

  get #leveling(): VolumeLevelingSettings {
    if (!this.#manager) return this.#preferences.volumeLevelingSettings
    return withDefaults(this.#manager.selectedPreset.dspSettings).volumeLeveling
  }

  #changeLeveling(change: Partial<VolumeLevelingSettings>): void {
    const preset = this.#manager?.selectedPreset
    if (!preset) return
    // Changes the preset's own object in place and leaves its other levelling fields alone. The
    // manager learns of it through the call that follows.
    Object.assign(preset.dspSettings.volumeLeveling, change)
    this.#manager?.updatePreset(preset)
  }
}
