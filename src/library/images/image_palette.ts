import { TimeoutError, withTimeout } from '#common/clock.ts'
import { NewestEntries } from '#common/newest_entries.ts'
import { type Palette, paletteOf } from '#platform/painter/palette.ts'
import { type Picture, readPicture } from '#platform/painter/picture.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { fetchUriImage } from './uri_image_cache_manager.ts'

const logger = Loggers.httpRequest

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
    const picture = await findPicture(url)
    if (picture) return await paletteOf(picture)
  } catch (error) {
    logger.info('No palette from an image:', error)
  }
  // The next one who asks may have more luck.
  palettes.delete(url)
  return undefined
}

async function findPicture(url: string): Promise<Picture | undefined> {
  try {
    return await withTimeout(fetchPicture(url), 15_000)
  } catch (error) {
    if (error instanceof TimeoutError) logger.info('The image of a palette is late')
    else logger.info('The image of a palette failed:', error)
    return undefined
  }
}

async function fetchPicture(url: string): Promise<Picture> {
  const { bytes } = await fetchUriImage(url, {})
  const picture = await readPicture(bytes)
  if (!picture) throw new Error('It is no picture')
  return picture
}
