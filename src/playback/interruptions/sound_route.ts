import type { JsonObject } from '#common/json_records.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { type AudioRouteChange, routeChangeOf } from '../audio_route_change.ts'

/** Where the sound comes out, as far as it matters for going on or not. */
export interface SoundRoute {
  readonly device: AudioOutputDevice
  readonly isInternal: boolean
  /** The phone plays to something that records or mirrors it. */
  readonly isSubmix: boolean
  /** Bluetooth, but for speech. */
  readonly isVoice: boolean
  readonly isTelephony: boolean
  readonly profile: unknown
  readonly change: AudioRouteChange
}

export function soundRouteOf(device: AudioOutputDevice, extraData: JsonObject): SoundRoute {
  const { telephony, btprofile: profile } = extraData
  const isInternal = device.type === 'internal'
  return {
    device,
    isInternal,
    isSubmix: isInternal && device.name === 'remote-submix',
    isVoice: device.type === 'bluetooth' && (profile === 'hfp' || profile === 'sco'),
    isTelephony: telephony === true || telephony === 'true',
    profile,
    change: routeChangeOf(extraData),
  }
}
