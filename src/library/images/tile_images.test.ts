/*
 * Tests the pixel work behind tiles: tinting, scaling down and laying out playlist covers. Small
 * pictures are built by hand from RGBA values, so that single pixels of a result can be compared,
 * and the last test goes through encoded PNGs as well.
 */
import { expect, test } from 'vitest'
import { decodePixels, encodePng, type PixelPicture } from '#platform/painter/picture.ts'
import { playlistCoverOf, playlistTile, scaledTo, tinted, tintedTile } from './tile_images.ts'

/**
 * The height follows from the count, which must be a multiple of the width: 8 pixels at width 4
 * make 2 rows.
 */
const pictureOf = (width: number, ...pixels: number[][]): PixelPicture => ({
  width,
  height: pixels.length / width,
  pixels: new Uint8ClampedArray(pixels.flat()),
})
const all = (width: number, pixel: number[]) => pictureOf(width, ...Array(width * width).fill(pixel))
const pixelAt = ({ width, pixels }: PixelPicture, x: number, y: number) => [
  ...pixels.subarray((y * width + x) * 4, (y * width + x + 1) * 4),
]

test('tiles have shades of one colour', () => {
  const white = pictureOf(1, [255, 255, 255, 255])
  expect([...tinted(white, 'genre').pixels]).toEqual([173, 173, 204, 255])
  expect([...tinted(white, 'mix').pixels]).toEqual([117, 116, 243, 255])
  // A grey of 77.
  expect([...tinted(pictureOf(1, [255, 0, 0, 128]), 'genre').pixels]).toEqual([52, 52, 62, 128])
})

test('a smaller picture has some of the pixels', () => {
  const picture = pictureOf(4, ...[0, 1, 2, 3, 4, 5, 6, 7].map(number => [number, 0, 0, 255]))
  expect([...scaledTo(picture, 2, 1).pixels]).toEqual([0, 0, 0, 255, 2, 0, 0, 255])
})

test.each([
  [200, [2, 91], [108, 197]],
  [201, [2, 91], [108, 197]],
])('a playlist of three covers, %i pixels wide', (size, ...edges) => {
  // One flat colour keeps scaling from changing values, so 9 means cover and 0 means gap.
  const cover = playlistCoverOf(Array(3).fill(all(3, [9, 8, 7, 255])), size)
  const [[first, last], [next, end]] = edges as [[number, number], [number, number]]
  // Looks just outside and just inside each edge: at 91 there is still cover, at 92 none.
  const seen = [first - 1, first, last, last + 1, next - 1, next, end, end + 1].map(
    x => pixelAt(cover, x, 2)[0],
  )
  expect(seen).toEqual([0, 9, 9, 0, 0, 9, 9, 0])
  // The third cover starts the second row, and the fourth place stays transparent.
  expect([pixelAt(cover, first, next)[0], pixelAt(cover, next, next)]).toEqual([9, [0, 0, 0, 0]])
})

test('what is no picture gives no tile, and no broken cover', async () => {
  const noise = new Uint8Array([1, 2, 3])
  expect(await tintedTile.run(noise, 'mix', 8)).toBeUndefined()
  const png = await playlistTile.run([noise, await encodePng(all(2, [9, 8, 7, 255]))], 30)
  const cover = await decodePixels(png)
  // The unreadable first cover leaves its place transparent, and the second isn't moved up into
  // it.
  expect([cover.width, pixelAt(cover, 2, 2)[3], pixelAt(cover, 23, 2)]).toEqual([30, 0, [9, 8, 7, 255]])
  const tile = await decodePixels((await tintedTile.run(png, 'editorialPlaylist', 8))!)
  expect([tile.width, tile.height]).toEqual([8, 8])
})
