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
