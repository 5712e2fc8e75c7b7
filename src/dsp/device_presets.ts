/*
 * Chooses a preset's name and icon from an output's type and reported name. For the built-in
 * output both depend on the window's size when asked.
 */
import { phone } from '#platform/phone.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import type { AudioOutputDevice, AudioOutputDeviceType } from '#src/engine/audio_output_device.ts'
import type { DSPPresetIcon } from '#src/records/sound/dsp_preset_icon.ts'

// What the preset is called, and shown with, that is made for an output device.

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

function isTablet(): boolean {
  const size = phone.window.displaySize.value
  // 600 by 960 makes a tablet if the flag is on; a size that isn't known makes a phone.
  return !!size && LumoFeatureFlags.tabletLayoutsEnabled && Math.min(size.width, size.height) >= 600
}

export function presetIconFor(deviceType: AudioOutputDeviceType): DSPPresetIcon {
  if (deviceType !== 'internal') return icons[deviceType]
  return isTablet() ? 'tablet' : 'phone'
}

const usbPrefix = 'USB-Audio -'

export function presetNameFor({ type, name, alias }: AudioOutputDevice): string {
  if (type === 'internal') return isTablet() ? 'Android Tablet' : 'Android Phone'
  // "USB-Audio - Okto" gives "Okto". If nothing follows the prefix, the result is empty and the
  // alias, or else the full name, is taken.
  const model = type !== 'bluetooth' && name.startsWith(usbPrefix) && name.slice(usbPrefix.length).trim()
  return model || (alias ?? name)
}
