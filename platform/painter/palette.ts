import { DefaultGenerator } from '@vibrant/generator-default'
import { MMCQ } from '@vibrant/quantizer-mmcq'
import { type Picture, pixelsOf } from './picture.ts'

/** Colours such as "#14145c". */
export interface Palette {
  /** The most striking colour of middle lightness, and the most striking dark one. */
  readonly vibrant: string | undefined
  readonly darkVibrant: string | undefined
  /** All of them, the most frequent first. */
  readonly colors: readonly string[]
}

/** More pixels than this many a side tell no more about the colours. */
const longestSide = 128

/** The colours that stand for a picture. */
export async function paletteOf(picture: Picture): Promise<Palette> {
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const width = Math.max(1, Math.round(picture.width * scale))
  const height = Math.max(1, Math.round(picture.height * scale))
  const swatches = MMCQ(pixelsOf(picture, width, height).pixels, { colorCount: 64 })
  const { Vibrant, DarkVibrant } = await DefaultGenerator(swatches)
  // One without a population isn't in the picture: it was made up to go with the others.
  const inPicture = (swatch: typeof Vibrant | undefined) => (swatch?.population ? swatch.hex : undefined)
  return {
    vibrant: inPicture(Vibrant),
    darkVibrant: inPicture(DarkVibrant),
    colors: swatches.toSorted((a, b) => b.population - a.population).map(({ hex }) => hex),
  }
}
