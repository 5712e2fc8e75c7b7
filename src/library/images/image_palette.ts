import { withTimeout } from '#common/clock.ts'
import { NewestEntries } from '#common/newest_entries.ts'
import { type Palette, paletteOf } from '#platform/painter/palette.ts'
import { readPicture } from '#platform/painter/picture.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { fetchUriImage } from './uri_image_cache_manager.ts'

/** By address, those that were asked for last: several views tint themselves by one image at once. */
const palettes = new NewestEntries<string, Promise<Palette | undefined>>(50)

/** The colours of the image at an address, or none when it can't be had within 15 seconds. */
export function buildPaletteFromImageUri(url: string): Promise<Palette | undefined> {
  const palette = palettes.get(url) ?? findPalette(url)
  palettes.set(url, palette)
  return palette
}

async function findPalette(url: string): Promise<Palette | undefined> {
  try {
    return await withTimeout(fetchPalette(url), 15_000)
  } catch (error) {
    // The next one who asks may have more luck.
    palettes.delete(url)
    Loggers.httpRequest.info('No palette from an image:', error)
    return undefined
  }
}

async function fetchPalette(url: string): Promise<Palette> {
  const { bytes } = await fetchUriImage(url, {})
  const picture = await readPicture(bytes)
  if (!picture) throw new Error('It is no picture')
  return paletteOf(picture)
}
