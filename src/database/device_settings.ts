import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { DSDPlaybackStrategy } from '#src/dsp/dsd_playback_strategy.ts'
import { MQASettings } from '#src/dsp/mqa_settings.ts'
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

  constructor(fields?: Given<DeviceSettings, 'audioOutputDeviceId' | 'profileId'>) {
    fill(this, fields)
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

export const deviceSettingsEntity = entity(import.meta.url, DeviceSettings, 48, '3156631744778196376', [
  integer('id', 1, '7727757768501228849'),
  text('audioOutputDeviceId', 2, '4277665422851016284', hashIndex(72, '680375938079572893')),
  integer('maxPCMSampleRate', 3, '4804959572188074197', optional),
  integer('maxDSDSampleRate', 4, '6848769060797437099', optional),
  text('dbMQA', 5, '1426278252333726514'),
  text('profileId', 6, '7843159563967793932', queried),
  text('dbDSDPlaybackStrategy', 7, '8950050580430177946', optional),
])
