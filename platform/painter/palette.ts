import { type Picture, pixelsOf } from './picture.ts'

/** Colours as "#rrggbb". */
export interface Palette {
  /** The most striking colour of middle lightness, and the most striking dark one. */
  vibrant?: string
  darkVibrant?: string
  /** The colours that make up most of the picture, those with the largest share first. */
  colors: string[]
}

type Rgb = [red: number, green: number, blue: number]

interface Swatch {
  rgb: Rgb
  count: number
}

const side = 100
const mostColors = 16

/** The colours that stand for a picture. One in black and white has few or none. */
export function paletteOf(picture: Picture): Palette {
  const scale = Math.min(1, side / Math.max(picture.width, picture.height))
  const width = Math.max(1, Math.round(picture.width * scale))
  const height = Math.max(1, Math.round(picture.height * scale))
  const swatches = mergeNeighbours(count(pixelsOf(picture, width, height).pixels))
  const total = swatches.reduce((sum, swatch) => sum + swatch.count, 0)
  const striking = (target: number, least: number, most: number, taken?: Swatch) => {
    let best: Swatch | undefined
    let bestScore = 0
    for (const swatch of swatches) {
      const { saturation, lightness } = hslOf(swatch.rgb)
      if (swatch === taken || saturation < 0.35 || lightness < least || lightness > most) continue
      const score = saturation * (1 - Math.abs(lightness - target)) + Math.sqrt(swatch.count / total) / 2
      if (score > bestScore) [best, bestScore] = [swatch, score]
    }
    return best
  }
  const vibrant = striking(0.5, 0.3, 0.75)
  const darkVibrant = striking(0.25, 0.08, 0.42, vibrant)
  return {
    ...(vibrant && { vibrant: hexOf(vibrant) }),
    ...(darkVibrant && { darkVibrant: hexOf(darkVibrant) }),
    colors: swatches.slice(0, mostColors).map(hexOf),
  }
}

/** Groups alike pixels; what is see-through, nearly black or nearly white says little about a picture. */
function count(pixels: Uint8ClampedArray): Swatch[] {
  const sums = new Map<number, [number, number, number, number]>()
  for (let at = 0; at < pixels.length; at += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = pixels.subarray(at, at + 4)
    const lightness = (Math.max(red, green, blue) + Math.min(red, green, blue)) / 510
    if (alpha < 128 || lightness < 0.05 || lightness > 0.95) continue
    const key = ((red >> 4) << 8) | ((green >> 4) << 4) | (blue >> 4)
    const sum = sums.get(key)
    if (!sum) sums.set(key, [red, green, blue, 1])
    else {
      sum[0] += red
      sum[1] += green
      sum[2] += blue
      sum[3]++
    }
  }
  return Array.from(sums.values(), ([red, green, blue, count]) => ({
    rgb: [red / count, green / count, blue / count],
    count,
  }))
}

/** Every colour joins the first more frequent one that looks like it. */
function mergeNeighbours(groups: Swatch[]): Swatch[] {
  const merged: Swatch[] = []
  for (const { rgb, count } of groups.toSorted((a, b) => b.count - a.count)) {
    const like = merged.find(other => Math.hypot(...other.rgb.map((part, index) => part - rgb[index]!)) < 48)
    if (!like) merged.push({ rgb, count })
    else {
      const share = count / (like.count + count)
      like.rgb = like.rgb.map((part, index) => part + (rgb[index]! - part) * share) as Rgb
      like.count += count
    }
  }
  return merged.sort((a, b) => b.count - a.count)
}

function hslOf([red, green, blue]: Rgb): { saturation: number; lightness: number } {
  const most = Math.max(red, green, blue) / 255
  const least = Math.min(red, green, blue) / 255
  const lightness = (most + least) / 2
  const range = most - least
  return { lightness, saturation: range === 0 ? 0 : range / (1 - Math.abs(2 * lightness - 1)) }
}

const hexOf = ({ rgb }: Swatch) =>
  `#${rgb.map(part => Math.round(part).toString(16).padStart(2, '0')).join('')}`
