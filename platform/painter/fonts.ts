import { join } from 'node:path'
import { GlobalFonts } from '@napi-rs/canvas'
import files from '#assets/fonts/fonts.json' with { type: 'json' }

const folder = join(import.meta.dirname, '../../assets/fonts')

let ready = false

/** Makes the application's own fonts known to the painter; the first text that is painted asks for them. */
export function registerFonts(): void {
  if (ready) return
  ready = true
  for (const { family, weight, style, file } of files) {
    const descriptors = { weight, style: style as 'normal' | 'italic' }
    if (!GlobalFonts.registerFromPath(join(folder, file), family, descriptors)) {
      throw new Error(`The font ${file} can't be read`)
    }
  }
}
