/*
 * Builds the preset for a device that has no saved one, with a name and an icon that follow from
 * the kind of device. `newVirtualPreset` only creates the object and leaves storing it to the
 * caller. The restore point is a deep copy, so later changes within the settings don't reach it.
 */
import { random } from '#common/random.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import type { AudioOutputDevice, AudioOutputDeviceType } from '#src/engine/audio_output_device.ts'
import type { DSPPresetIcon } from '#src/records/sound/dsp_preset_icon.ts'
import type { DSPSettings } from '#src/records/sound/dsp_settings.ts'

/**
 * The type demands an entry for each device type but `internal`, whose icon depends on whether
 * this is a tablet.
 */
const icons: Readonly<Record<Exclude<AudioOutputDeviceType, 'internal'>, DSPPresetIcon>> = {
  headphones: 'headphones',
  bluetooth: 'bluetooth',
  genericUSB: 'usbDrive',
  usbDAC: 'usbDAC',
  car: 'car1',
  chromecast: 'chromecast',
  airplay: 'airplay',
  hdmi: 'hdmi',
  speaker: 'speaker',
}

export function iconOf(deviceType: AudioOutputDeviceType, isTablet: boolean): DSPPresetIcon {
  if (deviceType !== 'internal') return icons[deviceType]
  return isTablet ? 'tablet' : 'phone'
}

export const builtinSpeakerPresetName = (isTablet: boolean): string =>
  isTablet ? 'Android Tablet' : 'Android Phone'

const usbPrefix = 'USB-Audio -'

function nameOf({ type, name, alias }: AudioOutputDevice, isTablet: boolean): string {
  if (type === 'internal') return builtinSpeakerPresetName(isTablet)
  // `USB-Audio - Foo DAC` gives `Foo DAC`, even if the user has set an alias. A name with nothing
  // after the prefix gives an empty text, which falls through to the alias and then to the full
  // name.
  const model = type !== 'bluetooth' && name.startsWith(usbPrefix) && name.slice(usbPrefix.length).trim()
  return model || (alias ?? name)
}

interface VirtualPresetOptions {
  readonly isTablet: boolean
  readonly profileId: string
  readonly order: number
  readonly settings: DSPSettings
  /** Among the names of the profile's presets. */
  makeUnique(name: string): string
}

/** What a device plays with until the user saves a preset for it. */
export const newVirtualPreset = (
  device: AudioOutputDevice,
  { isTablet, profileId, order, settings, makeUnique }: VirtualPresetOptions,
): DSPPreset =>
  new DSPPreset({
    dspPresetId: random.uuid(),
    name: makeUnique(nameOf(device, isTablet)),
    order,
    profileId,
    version: 1,
    isVirtual: true,
    createdForDeviceId: device.deviceId,
    icon: iconOf(device.type, isTablet),
    dspSettings: settings,
    restorePointSettings: structuredClone(settings),
  })
