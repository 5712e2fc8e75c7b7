import { Double } from '#common/double.ts'
import type { VOSKNullOutput } from './vosk_null_output.ts'

/** Where the engine's sound goes. */
export class VOSKConfig {
  /** By the application's own driver, past the phone's mixer; it needs the name of a device. */
  usbDriverEnabled = false
  usbDeviceName: string | undefined
  dsdMode = 'dop'
  /** In place of any device. */
  nullOutput: VOSKNullOutput | undefined
}

export const usbPlatformName = 'android-usb'

declare global {
  interface JSON {
    /** This text, as it is, in place of a value. */
    rawJSON(text: string): object
  }
}

/** An open USB device, and how loud it was last time. */
export interface OpenUsbDevice {
  readonly fileDescriptor: number
  readonly volume: number
}

/** The engine's configuration for the phone's own output, or for a USB device. */
export function deviceVoskConfig(deviceId: string, usb: OpenUsbDevice | undefined): string {
  const place = {
    type: usb ? usbPlatformName : 'android',
    device: usb ? `fd:${usb.fileDescriptor}` : 'default',
  }
  return JSON.stringify(
    {
      unique_id: deviceId,
      output: { ...place, dsd_mode: 'dop', app: 'tarn lumo' },
      // The engine tells a fraction from a whole number by its point.
      volume: { ...place, initial_volume_level: usb && JSON.rawJSON(String(new Double(usb.volume))) },
      transport: { type: 'android', app: 'tarn lumo' },
    },
    undefined,
    4,
  )
}
