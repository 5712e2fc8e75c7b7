/*
 * Holds what a profile has chosen for one output device and works out what applies where it has
 * chosen nothing. Choices are stored as they are, with gaps; `withDefaults` fills the gaps in a
 * new object from `deviceExtraData`, which has to be set first for the sample rates to get a
 * value. `toJson` sends the bare choices, `toJsonWithDefaults` the filled ones.
 */
import { fromJsonText, type JsonObject, toJson, toJsonText } from '#common/json_records.ts'
import type { AudioOutputDeviceExtraData } from '#src/records/sound/audio_output_device_extra_data.ts'
import { DSDPlaybackStrategy, SentDSDPlaybackStrategy } from '#src/records/sound/dsd_playback_strategy.ts'
import { MQASettings, mqaWithDefaults } from '#src/records/sound/mqa_settings.ts'
import { entity, fill, type Given, hashIndex, integer, optional, queried, text } from './entity.ts'

/** How a profile wants one audio output device to be used. */
export class DeviceSettings {
  id = 0
  audioOutputDeviceId = ''
  profileId = ''
  maxPCMSampleRate: number | undefined
  maxDSDSampleRate: number | undefined
  mqa: MQASettings = {}
  dsdPlaybackStrategy: DSDPlaybackStrategy | undefined
  /** Of the device as it is now; not stored. */
  deviceExtraData: AudioOutputDeviceExtraData | undefined

  constructor(fields?: Given<DeviceSettings, 'audioOutputDeviceId' | 'profileId'>) {
    fill(this, fields)
  }

  /** The values in force. */
  withDefaults(): DeviceSettings {
    const { audioOutputDeviceId, profileId, deviceExtraData } = this
    // A new object, so that defaults never end up among the stored choices. A missing maximum
    // takes the last rate in the device's list: with [44100, 96000] and no choice it is 96000,
    // which is the highest only if the list ascends. Without device data it stays undefined.
    return new DeviceSettings({
      audioOutputDeviceId,
      profileId,
      deviceExtraData,
      maxPCMSampleRate: this.maxPCMSampleRate ?? deviceExtraData?.supportedPCMSampleRates.at(-1),
      maxDSDSampleRate: this.maxDSDSampleRate ?? deviceExtraData?.supportedDSDSampleRates.at(-1),
      mqa: mqaWithDefaults(this.mqa),
      dsdPlaybackStrategy: this.dsdPlaybackStrategy ?? 'convertToPCM',
    })
  }

  /** As the playback engine takes them. */
  toJson(): JsonObject {
    const { maxPCMSampleRate, maxDSDSampleRate, mqa, dsdPlaybackStrategy } = this
    // A missing value is sent as null, because JSON text would leave out a key that is undefined.
    return {
      max_pcm_sample_rate: maxPCMSampleRate ?? null,
      max_dsd_sample_rate: maxDSDSampleRate ?? null,
      mqa: toJson(MQASettings, mqa),
      dsd_playback_strategy: dsdPlaybackStrategy
        ? toJson(SentDSDPlaybackStrategy, dsdPlaybackStrategy)
        : null,
    }
  }

  toJsonWithDefaults(): JsonObject {
    return this.withDefaults().toJson()
  }

  get dbMQA(): string {
    return toJsonText(MQASettings, this.mqa)
  }
  set dbMQA(text: string) {
    this.mqa = fromJsonText(MQASettings, text)
  }

  get dbDSDPlaybackStrategy(): string | undefined {
    return this.dsdPlaybackStrategy
  }
  /** One that this version doesn't know counts as none. */
  set dbDSDPlaybackStrategy(name: string | undefined) {
    this.dsdPlaybackStrategy = DSDPlaybackStrategy.safeParse(name).data
  }
}

/**
 * `entity` takes the last property listed here as the last one given out, so a new property
 * belongs at the end, with id 8.
 */
export const deviceSettingsEntity = entity(import.meta.url, DeviceSettings, 48, '3156631744778196376', [
  integer('id', 1, '7727757768501228849'),
  text('audioOutputDeviceId', 2, '4277665422851016284', hashIndex(72, '680375938079572893')),
  integer('maxPCMSampleRate', 3, '4804959572188074197', optional),
  integer('maxDSDSampleRate', 4, '6848769060797437099', optional),
  text('dbMQA', 5, '1426278252333726514'),
  text('profileId', 6, '7843159563967793932', queried),
  text('dbDSDPlaybackStrategy', 7, '8950050580430177946', optional),
])
