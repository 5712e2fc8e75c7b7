/*
 * Holds the output device in use, the data it has reported and its settings under the selected
 * profile, and keeps the three in step. A device with another id clears the other two; setting the
 * extra data then finds or creates the settings, stores them and tells the listeners. Later
 * changes are made to that same settings object, saved, and announced on the bus as well. A
 * subclass supplies the notifier, and has to set the device before it loads the device's data,
 * since the lookups go by the current id.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { DeviceSettings } from '#src/database/device_settings.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { bus } from '#src/events/event_bus.ts'
import { DspSettingsChangeEvent, type DspSettingsChangePriority } from '#src/events/events.ts'
import { selectedProfileId } from '#src/library/objects/object_core.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { AudioOutputDeviceExtraData } from '#src/records/sound/audio_output_device_extra_data.ts'
import type { MQASettings } from '#src/records/sound/mqa_settings.ts'
import type { AudioDeviceChange } from '#src/transport/playback_services.ts'
import type { PresetsCore } from './stored_presets.ts'

export interface OutputDeviceCore extends PresetsCore {
  readonly transport: {
    subscribeOnAudioDeviceChange(listener: (change: AudioDeviceChange) => void): void
    unsubscribeOnAudioDeviceChange(listener: (change: AudioDeviceChange) => void): void
    /** The answer comes as a device change. */
    wantFullAudioDeviceData(): void
  }
}

/** The output device that is in use: what it can do, and how the selected profile has set it. */
export abstract class OutputDeviceSettings extends ChangeNotifier {
  protected readonly core: OutputDeviceCore
  protected readonly preferences = di.get(PreferencesManager)
  protected readonly logger = Logger.named('DSPPresetsManager')
  #device = AudioOutputDevice.phone
  #settings: DeviceSettings | undefined
  #extraData: AudioOutputDeviceExtraData | undefined

  constructor(core: OutputDeviceCore) {
    super()
    this.core = core
  }

  /** Tells those who show the settings. */
  abstract readonly playbackSettingsNotifier: ChangeNotifier

  get currentDevice(): AudioOutputDevice {
    return this.#device
  }
  /**
   * A new object with the same id, for instance with another alias, replaces the device but keeps
   * its settings and extra data.
   */
  protected set currentDevice(device: AudioOutputDevice) {
    if (device.deviceId !== this.#device.deviceId) {
      // Whatever is set before the new device is known is not for the old one.
      this.#extraData = undefined
      this.#settings = undefined
    }
    this.#device = device
  }

  get isBuiltinSpeaker(): boolean {
    return this.#device.type === 'internal'
  }

  /** None until it is known what the device can do. */
  get deviceSettings(): DeviceSettings | undefined {
    return this.#settings
  }

  get currentAudioDeviceExtraData(): AudioOutputDeviceExtraData | undefined {
    return this.#extraData
  }
  /**
   * The order matters: `loadDeviceSettings` copies the field into the settings, so it is set
   * first, and the listeners are told last, when they can read the result. Nothing is emitted on
   * the bus here.
   */
  set currentAudioDeviceExtraData(extraData: AudioOutputDeviceExtraData | undefined) {
    this.#extraData = extraData
    this.loadDeviceSettings()
    this.playbackSettingsNotifier.notifyListeners()
  }

  /**
   * Makes a new object at each call and doesn't store it. The DSD strategy comes from the
   * preferences only if the device reports DSD support; without extra data it stays undefined.
   */
  get defaultDeviceSettings(): DeviceSettings {
    return new DeviceSettings({
      audioOutputDeviceId: this.#device.deviceId,
      profileId: this.profileId,
      deviceExtraData: this.#extraData,
      dsdPlaybackStrategy: this.#extraData?.supportsDSDPlayback
        ? this.preferences.transportPreferences.legacyDSDPlaybackStrategy
        : undefined,
    })
  }

  setDeviceMQASettings(mqa: MQASettings): void {
    this.updateDeviceSettings({ mqa })
  }

  /**
   * `Object.assign` copies undefined values too, so passing `undefined` takes an earlier limit
   * away.
   */
  setMaxDSDSampleRate(maxDSDSampleRate: number | undefined): void {
    this.updateDeviceSettings({ maxDSDSampleRate })
  }

  setMaxPCMSampleRate(maxPCMSampleRate: number | undefined): void {
    this.updateDeviceSettings({ maxPCMSampleRate })
  }

  protected get profileId(): string {
    return selectedProfileId(this.core)
  }

  /** The playback engine gets all settings anew. */
  protected applySettings(priority: DspSettingsChangePriority = 'immediate'): void {
    bus.emit(new DspSettingsChangeEvent(priority))
    this.playbackSettingsNotifier.notifyListeners()
  }

  protected updateDeviceSettings(changes: Partial<DeviceSettings>): void {
    // Before the settings are loaded there is nothing to change, so the call has no effect:
    // nothing is stored and nobody is told.
    if (!this.#settings) return
    // Changes the object in place. Whoever got it from `deviceSettings` sees the new values and
    // holds no snapshot.
    Object.assign(this.#settings, changes)
    this.core.store.box(DeviceSettings).put(this.#settings)
    this.applySettings()
  }

  /** Asks for what isn't known of the device yet. */
  protected loadAudioDeviceExtraData(): void {
    const { deviceId } = this.#device
    const { audioDeviceExtraDataByDeviceId, audioDeviceExtraDataIsFullData } = this.preferences.dspPreferences
    const data = audioDeviceExtraDataByDeviceId[deviceId] ?? undefined
    const isFullData = audioDeviceExtraDataIsFullData[deviceId] ?? false
    const isEmpty = data && Object.keys(data).length === 0
    // Full data is asked for when nothing is kept, when what is kept is `{}`, or when it isn't
    // marked as full. In the last case the partial data is still used below, so the settings are
    // there before the answer comes.
    if (!data || isEmpty || !isFullData) {
      const text = data && JSON.stringify(data)
      this.logger.info(
        `requesting full audio device data data:${text} isEmpty:${isEmpty} isFullData:${isFullData}`,
      )
      this.core.transport.wantFullAudioDeviceData()
    }
    if (!data || isEmpty) return
    try {
      // Goes through the setter, so this one line also loads the settings and tells the listeners.
      this.currentAudioDeviceExtraData = AudioOutputDeviceExtraData.fromJson(data)
    } catch (error) {
      // It comes from the device, and would fail at every start.
      this.logger.warning(`what ${deviceId} reported can't be read`, error, stackOf(error))
    }
  }

  protected loadDeviceSettings(): void {
    const box = this.core.store.box(DeviceSettings)
    const { deviceId } = this.#device
    const settings =
      box.query({ audioOutputDeviceId: deviceId, profileId: this.profileId }).findUnique() ??
      this.defaultDeviceSettings
    // Stored settings may carry older data of the device, so the current data replaces it. The
    // `put` follows in both cases, which gives a device its stored settings the first time it is
    // loaded under a profile.
    settings.deviceExtraData = this.#extraData
    box.put(settings)
    this.logger.info(
      () =>
        `loaded device settings for device (${deviceId}): ${JSON.stringify(settings.toJsonWithDefaults())}`,
    )
    this.#settings = settings
  }
}
