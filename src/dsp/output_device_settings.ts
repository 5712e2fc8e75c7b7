import { di } from '#common/service_locator.ts'
import { DeviceSettings } from '#src/database/device_settings.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { selectedProfileId } from '#src/library/objects/object_core.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { AudioOutputDeviceExtraData } from '#src/records/sound/audio_output_device_extra_data.ts'
import type { DSPPresetsCore } from './dsp_presets_manager.ts'

/** What the output device can do, and what the profile wants it to get, whatever the preset. */
export class OutputDeviceSettings {
  readonly #logger = Logger.named('OutputDeviceSettings')
  readonly #core: DSPPresetsCore
  readonly #onUpdate: () => void
  readonly #preferences = di.get(PreferencesManager)
  #deviceId = AudioOutputDevice.phone.deviceId
  #extraData: AudioOutputDeviceExtraData | undefined
  #settings: DeviceSettings | undefined

  constructor(core: DSPPresetsCore, onUpdate: () => void) {
    this.#core = core
    this.#onUpdate = onUpdate
  }

  /** As the device has reported it. */
  get extraData(): AudioOutputDeviceExtraData | undefined {
    return this.#extraData
  }

  /** None until it is known what the device can do. */
  get settings(): DeviceSettings | undefined {
    return this.#settings
  }

  update(changes: Partial<DeviceSettings>): void {
    if (!this.#settings) return
    Object.assign(this.#settings, changes)
    this.#core.store.box(DeviceSettings).put(this.#settings)
    this.#onUpdate()
  }

  /** The sound goes to this device now. */
  follow({ deviceId }: AudioOutputDevice): void {
    if (deviceId === this.#deviceId) return
    this.#deviceId = deviceId
    // Whatever is set before the new device is known is not for the old one.
    this.#extraData = undefined
    this.#settings = undefined
  }

  /** Reads what is known of the device. What is missing is asked for, and comes with a device change. */
  load(): void {
    const { audioDeviceExtraDataByDeviceId, audioDeviceExtraDataIsFullData } =
      this.#preferences.dspPreferences
    const data = audioDeviceExtraDataByDeviceId[this.#deviceId] ?? undefined
    const isFullData = audioDeviceExtraDataIsFullData[this.#deviceId] ?? false
    const isEmpty = data && Object.keys(data).length === 0
    if (!data || isEmpty || !isFullData) {
      const text = data && JSON.stringify(data)
      this.#logger.info(
        `requesting full audio device data data:${text} isEmpty:${isEmpty} isFullData:${isFullData}`,
      )
      this.#core.transport.wantFullAudioDeviceData()
    }
    if (!data || isEmpty) return
    try {
      this.#extraData = AudioOutputDeviceExtraData.fromJson(data)
      this.#loadSettings()
    } catch (error) {
      // It comes from the device, and would fail at every start.
      this.#logger.warning(`what ${this.#deviceId} reported can't be read`, error, stackOf(error))
    }
  }

  /** Another profile has settings of its own. */
  followProfile(): void {
    if (this.#settings) this.#loadSettings()
  }

  #loadSettings(): void {
    const box = this.#core.store.box(DeviceSettings)
    const which = { audioOutputDeviceId: this.#deviceId, profileId: selectedProfileId(this.#core) }
    const settings = box.query(which).findUnique() ?? new DeviceSettings({ ...which, ...this.#defaults })
    settings.deviceExtraData = this.#extraData
    box.put(settings)
    this.#logger.info(() => `${this.#deviceId}: ${JSON.stringify(settings.toJsonWithDefaults())}`)
    this.#settings = settings
  }

  get #defaults(): Partial<DeviceSettings> {
    const { legacyDSDPlaybackStrategy } = this.#preferences.transportPreferences
    return {
      dsdPlaybackStrategy: this.#extraData?.supportsDSDPlayback ? legacyDSDPlaybackStrategy : undefined,
    }
  }
}
