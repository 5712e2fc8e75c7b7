import { decodePixels, encodeJpeg, encodePng, type PixelPicture } from '#platform/painter/picture.ts'
import { threadFunction } from '#platform/threads/codec.ts'

type Tint = readonly [red: number, green: number, blue: number]

const tints = {
  genre: [173, 173, 204],
  mix: [117, 116, 243],
  editorialPlaylist: [166, 166, 180],
} as const satisfies Record<string, Tint>
export type TileLook = keyof typeof tints

/** The picture in shades of one colour. What is transparent stays so. */
export function tinted({ pixels, ...size }: PixelPicture, look: TileLook): PixelPicture {
  const result = new Uint8ClampedArray(pixels)
  for (let start = 0; start < result.length; start += 4) {
    const [red = 0, green = 0, blue = 0] = result.subarray(start, start + 3)
    const grey = Math.round(0.3 * red + 0.59 * green + 0.11 * blue)
    tints[look].forEach((part, place) => {
      result[start + place] = Math.round((grey * part) / 255)
    })
  }
  return { ...size, pixels: result }
}

/** Takes the pixels as they are, without mixing any. */
export function scaledTo({ pixels, ...from }: PixelPicture, width: number, height: number): PixelPicture {
  const source = new Uint32Array(pixels.slice().buffer)
  const result = new Uint32Array(width * height)
  for (let row = 0; row < height; row++) {
    const start = Math.floor((from.height / height) * row) * from.width
    for (let column = 0; column < width; column++)
      result[row * width + column] = source[start + Math.floor((from.width / width) * column)]!
  }
  return { width, height, pixels: new Uint8ClampedArray(result.buffer) }
}

/** Two by two, where there are so many; what is missing stays transparent. */
export function playlistCoverOf(covers: readonly PixelPicture[], size: number): PixelPicture {
  const side = Math.trunc((size - 20) / 2)
  const pixels = new Uint8ClampedArray(size * size * 4)
  const far = side + 18
  const places = [
    [2, 2],
    [far, 2],
    [2, far],
    [far, far],
  ] as const
  for (const [index, [left, top]] of places.entries()) {
    const cover = covers[index]
    if (!cover || cover.pixels.length === 0 || side < 1) continue
    const tile = scaledTo(cover, side, side)
    for (let row = 0; row < side; row++) {
      const line = tile.pixels.subarray(row * side * 4, (row + 1) * side * 4)
      pixels.set(line, ((top + row) * size + left) * 4)
    }
  }
  return { width: size, height: size, pixels }
}

// Finished tiles for who can only show pictures, such as the screens of cars. To be made in a thread of their own.

/** A JPEG, no larger than the picture. None for one that can't be read. */
export const tintedTile = threadFunction(
  import.meta.url,
  'tintedTile',
  async (encoded: Uint8Array, look: TileLook, size: number): Promise<Uint8Array | undefined> => {
    const picture = await decodePixels(encoded)
    if (picture.pixels.length === 0) return undefined
    const isLarger = Math.max(picture.width, picture.height) > size
    return encodeJpeg(tinted(isLarger ? scaledTo(picture, size, size) : picture, look))
  },
)

/** A PNG of up to four covers. */
export const playlistTile = threadFunction(
  import.meta.url,
  'playlistTile',
  async (encodedCovers: readonly Uint8Array[], size: number): Promise<Uint8Array> =>
    encodePng(playlistCoverOf(await Promise.all(encodedCovers.map(decodePixels)), size)),
)
