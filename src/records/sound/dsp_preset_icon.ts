import * as z from 'zod'
import { renamed } from '#common/json_records.ts'

/** The store keeps their names. */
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

/** As the maker's cloud calls them. */
export const SentDSPPresetIcon = renamed({ ...DSPPresetIcon.enum, bluetooth: 'genericBluetooth' })
