/*
 * Names the icons a preset can have, for checking values at run time and for typing.
 */
import * as z from 'zod'

export const DSPPresetIcon = z.enum([
  'headphones',
  'earbuds',
  'speaker',
  'smartSpeaker',
  'car1',
  'car2',
  'usbDAC',
  'bluetooth',
  'usbDrive',
  'phone',
  'tablet',
  'chromecast',
  'airplay',
  'hdmi',
  'custom',
])
export type DSPPresetIcon = z.infer<typeof DSPPresetIcon>
