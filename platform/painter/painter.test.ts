/*
 * Checks the painter, the picture codecs and the palette by their results: small pictures are
 * painted or encoded, decoded again, and compared at chosen pixels. Lossy formats and colour
 * grouping get tolerances or patterns instead of exact values.
 */
import { createCanvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { type Painter, paint } from './painter.ts'
import { paletteOf } from './palette.ts'
import { decodePixels, encodeJpeg, encodePng, pixelsOf, readPicture } from './picture.ts'

/**
 * The text starts inside the opening tag, so it must bring the ">" that ends it.
 */
const svg = (text: string) => Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" ${text}</svg>`)

/** The colour of each of these points of a painting. */
async function colorsAt(width: number, height: number, draw: (painter: Painter) => void, points: number[][]) {
  const { pixels } = await decodePixels((await paint(width, height, draw).toPng())!)
  // Four bytes a pixel, row by row: at a width of 20, the point [10, 1] is pixel 30, bytes 120 to
  // 123.
  return points.map(([x, y]) => [...pixels.subarray((y! * width + x!) * 4, (y! * width + x!) * 4 + 4)])
}

const white = [255, 255, 255, 255]
const red = [255, 0, 0, 255]
const blue = [0, 0, 255, 255]
const none = [0, 0, 0, 0]

test('every common format is decoded, and what can not be read is an empty picture', async () => {
  // Alpha is only 0 or 255 here. Half-transparent colours could be rounded on their way through a
  // canvas and would not compare equal.
  const pixels = new Uint8ClampedArray([...red, ...blue, ...none, ...white])
  const canvas = createCanvas(2, 2)
  canvas.getContext('2d').fillRect(0, 0, 2, 2)
  const png = await encodePng({ width: 2, height: 2, pixels })
  expect(await decodePixels(png)).toEqual({ width: 2, height: 2, pixels })
  for (const format of ['jpeg', 'webp', 'gif', 'avif'] as const) {
    expect(await decodePixels(canvas.encodeSync(format as 'jpeg'))).toMatchObject({ width: 2, height: 2 })
  }
  // It claims to be 60,000 pixels wide and high.
  const huge = Buffer.from(png)
  // A PNG header holds the width at byte 16 and the height at byte 20. Together they claim 3.6
  // billion pixels, beyond the 100 million that `readPicture` admits.
  huge.writeUInt32BE(60_000, 16)
  huge.writeUInt32BE(60_000, 20)
  for (const unreadable of [Buffer.alloc(0), Buffer.from('<html>'), png.subarray(0, 50), huge]) {
    expect(await decodePixels(unreadable)).toMatchObject({ width: 0, height: 0 })
  }
})

test('a JPEG keeps the colour of see-through pixels', async () => {
  const pixels = new Uint8ClampedArray(8 * 8 * 4).map((_, index) => [200, 100, 50, 128][index % 4]!)
  const { pixels: decoded } = await decodePixels(await encodeJpeg({ width: 8, height: 8, pixels }))
  // JPEG is lossy, hence the tolerance. Blending the half-transparent pixel with black would give
  // about 100 instead of 200.
  expect(Math.abs(decoded[0]! - 200)).toBeLessThan(4)
  expect(decoded[3]).toBe(255)
})

test('an SVG gets to see no file of the phone', async () => {
  const drawnFrom = async (address: string) => {
    const picture = await readPicture(
      svg(`viewBox="0 0 9 9"><image width="9" height="9" href="${address}"/>`),
    )
    return pixelsOf(picture!, 9, 9)
  }
  const there = new URL('../../assets/images/app_icon.svg', import.meta.url)
  // An existing file and a missing one must give the same pixels; if the file were read, the icon
  // would make them differ.
  expect(await drawnFrom(there.href)).toEqual(await drawnFrom('file:///not/there.svg'))
})

test('pictures are fitted, tinted, clipped and faded', async () => {
  const wide = (await readPicture(svg('viewBox="0 0 20 10"><path fill="red" d="M0 0H20V10H0z"/>')))!
  const box = { x: 0, y: 0, width: 20, height: 20 }
  const points = [
    [10, 1],
    [10, 10],
  ]
  expect(await colorsAt(20, 20, it => it.picture(wide, box), points)).toEqual([red, red])
  // The scale is min(20 / 20, 20 / 10) = 1, so the picture stays 10 high and covers y from 5 to
  // 15. The point at y = 1 stays empty.
  expect(await colorsAt(20, 20, it => it.picture(wide, box, { fit: 'contain' }), points)).toEqual([none, red])
  expect(
    await colorsAt(20, 20, it => it.picture(wide, box, { fit: 'contain', tint: '#fff' }), points),
  ).toEqual([none, white])
  // The circle reaches from y = 5 to 15, so it too leaves out the upper point.
  const clipped = (it: Painter) => it.clippedToCircle(10, 10, 5, () => it.picture(wide, box))
  expect(await colorsAt(20, 20, clipped, points)).toEqual([none, red])
  // Scaled, since layers must keep the transform; what was there before stays.
  const faded = (it: Painter) => {
    it.context.scale(2, 2)
    it.context.fillStyle = '#00f'
    it.context.fillRect(0, 5, 10, 5)
    it.fadedOut({ x: 0, y: 0, width: 10, height: 10 }, 5, () =>
      it.picture(wide, { x: 0, y: 0, width: 10, height: 5 }),
    )
  }
  // After scaling, the picture fills the upper 10 rows and blue the lower 10, and the fade runs
  // from x = 10 to 20. The first point lies before the fade, and the last shows that fading leaves
  // what is below the layer alone.
  const [start, end, below] = await colorsAt(20, 20, faded, [
    [4, 4],
    [19, 4],
    [19, 15],
  ])
  expect([start, below]).toEqual([red, blue])
  // At x = 19 about 5% of the opacity is left, an alpha near 13.
  expect(end![3]).toBeLessThan(40)
})

test('text that is too wide ends with an ellipsis', () => {
  // `paint` calls this function synchronously, so a failed expectation inside it fails the test.
  paint(10, 10, painter => {
    const style = { fontFamily: 'Lato', fontSize: 15, color: '#fff' }
    const whole = painter.line('Living room', style)
    // With no `lineHeight`, the height is 15 * 1.2 = 18.
    expect(whole).toMatchObject({ text: 'Living room', height: 18 })
    const cut = painter.line('Living room', style, whole.width - 1)
    expect(cut.text).toMatch(/^Living \w+…$/)
    expect(cut.width).toBeLessThanOrEqual(whole.width - 1)
  })
})

test('a palette finds the striking colours and orders all by their share', async () => {
  const cover = await readPicture(
    svg(`viewBox="0 0 100 100"><path fill="#8a8a86" d="M0 0H100V100H0z"/>
      <path fill="#e03c28" d="M0 0H30V60H0z"/><path fill="#12305e" d="M40 0H100V30H40z"/>`),
  )
  const { vibrant, darkVibrant, colors } = await paletteOf(cover!)
  expect([vibrant, darkVibrant]).toEqual([expect.stringMatching(/^#e/), expect.stringMatching(/^#1/)])
  // Red and blue each cover 1,800 of the 10,000 pixels and grey the other 6,400, so grey leads. On
  // equal populations the sort keeps the quantizer's order.
  expect(colors.slice(0, 3)).toEqual([expect.stringMatching(/^#8/), darkVibrant, vibrant])
  const empty = await readPicture(svg('viewBox="0 0 9 9">'))
  // `toEqual` ignores properties that are undefined, so this also expects neither striking colour.
  expect(await paletteOf(empty!)).toEqual({ colors: [] })
})
