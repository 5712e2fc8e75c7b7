import * as z from 'zod'
import type { JsonObject } from '#common/json_records.ts'

/** By the engine's words for them. */
const types = {
  bluetooth: 'bluetooth',
  usb: 'genericUSB',
  usbdac: 'usbDAC',
  speaker: 'speaker',
  hdmi: 'hdmi',
  headphones: 'headphones',
  internal: 'internal',
  car: 'car',
  chromecast: 'chromecast',
  airplay: 'airplay',
} as const

export type AudioOutputDeviceType = (typeof types)[keyof typeof types]

const EngineDevice = z.object({
  type: z.unknown().optional(),
  deviceId: z.string(),
  name: z.string().optional(),
  alias: z.string().nullish(),
})

/** Where the sound comes out. */
export class AudioOutputDevice {
  /** Stands for the phone's own output until the engine has told of any. */
  static readonly phone = new AudioOutputDevice({
    name: 'Phone',
    deviceId: 'default_output_device',
    type: 'internal',
  })

  readonly name: string
  /** The same whenever the device is there. */
  readonly deviceId: string
  /** What the user calls it. */
  readonly alias: string | undefined
  readonly type: AudioOutputDeviceType

  constructor(
    fields: Pick<AudioOutputDevice, 'name' | 'deviceId' | 'type'> & { alias?: string | undefined },
  ) {
    this.name = fields.name
    this.deviceId = fields.deviceId
    this.alias = fields.alias
    this.type = fields.type
  }

  /** Fails for a report without an id. */
  static fromEngine(report: JsonObject): AudioOutputDevice {
    const { type, deviceId, name = deviceId, alias } = EngineDevice.parse(report)
    return new AudioOutputDevice({
      name,
      deviceId,
      alias: alias || undefined,
      type: Object.hasOwn(types, String(type)) ? types[type as keyof typeof types] : 'internal',
    })
  }

  toShortString(): string {
    return `${this.type}/${this.deviceId}`
  }

  toString(): string {
    return `[AudioOutputDevice ${this.deviceId} AudioOutputDeviceType.${this.type} - ${this.name}]`
  }
}
