import { createCanvas, loadImage } from '@napi-rs/canvas'
import { DefaultGenerator } from '@vibrant/generator-default'
import { MMCQ } from '@vibrant/quantizer-mmcq'
import { TimeoutError, withTimeout } from '#common/clock.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { fetchUriImage } from './uri_image_cache_manager.ts'

/** Colours such as "#14145c". */
export interface ImagePalette {
  readonly vibrant: string | undefined
  readonly darkVibrant: string | undefined
  /** All of them, the most frequent first. */
  readonly colors: readonly string[]
}

const longestSide = 128

/** The colours of the image at an address, or none when it can't be had within 15 seconds. */
export async function buildPaletteFromImageUri(url: string): Promise<ImagePalette | undefined> {
  try {
    return await withTimeout(paletteOf(url), 15_000)
  } catch (error) {
    if (error instanceof TimeoutError) Loggers.httpRequest.info('The image of a palette is late')
    else Loggers.httpRequest.info('No palette from an image:', error)
    return undefined
  }
}

async function paletteOf(url: string): Promise<ImagePalette> {
  const { bytes } = await fetchUriImage(url, {})
  const image = await loadImage(bytes)
  const scale = Math.min(1, longestSide / Math.max(image.width, image.height))
  const [width, height] = [image.width, image.height].map(side => Math.max(1, Math.round(side * scale))) as [
    number,
    number,
  ]
  const context = createCanvas(width, height).getContext('2d')
  context.drawImage(image, 0, 0, width, height)
  const swatches = MMCQ(context.getImageData(0, 0, width, height).data, { colorCount: 64 })
  const { Vibrant, DarkVibrant } = await DefaultGenerator(swatches)
  // One without a population isn't in the image: it was made up to go with the others.
  const inImage = (swatch: typeof Vibrant | undefined) => (swatch?.population ? swatch.hex : undefined)
  return {
    vibrant: inImage(Vibrant),
    darkVibrant: inImage(DarkVibrant),
    colors: swatches.toSorted((a, b) => b.population - a.population).map(({ hex }) => hex),
  }
}
