/*
 * Draws the two kinds of PNG that the preset database refers to: a maker's logo and a model's line
 * art. The fonts are registered once, when the module loads, so they are there before the first
 * logo is lettered.
 */
import { join } from 'node:path'
import { createCanvas, GlobalFonts, Path2D } from '@napi-rs/canvas'
import { Seeded } from '../../library/seeded.ts'
import type { Maker, Shape } from './makers.ts'

/**
 * The keys are the family names that a mark's `font` uses. Both Lato files go under one family, so
 * that `bold` picks between them.
 */
const fonts = { Lato: ['lato_regular', 'lato_bold'], 'Grifo S': ['grifo_s'] }
for (const [family, files] of Object.entries(fonts)) {
  for (const file of files)
    GlobalFonts.registerFromPath(join(import.meta.dirname, `../../../assets/fonts/${file}.woff2`), family)
}

/** The mark with the name below it, for a square on white. */
export function logoOf({ name, mark }: Maker): Promise<Buffer> | undefined {
  if (!mark) return undefined
  const canvas = createCanvas(384, 384)
  const context = canvas.getContext('2d')
  // The 384 pixels become 128 units. Moving by 14 then centres the mark, as 14 + 100 + 14 is 128.
  context.scale(3, 3)
  context.translate(14, 16)
  context.fillStyle = mark.color
  context.strokeStyle = mark.color
  context.lineWidth = 5
  context.lineCap = 'round'
  context.lineJoin = 'round'
  const path = new Path2D(mark.path)
  if (mark.isFilled) context.fill(path)
  else context.stroke(path)
  context.font = mark.font
  context.textAlign = 'center'
  // The middle of the mark is at 50. A name wider than 104 units is condensed to fit, which leaves
  // 12 at either side.
  context.fillText(name, 50, 86, 104)
  return canvas.encode('png')
}

/** In a space 96 wide and 64 high; the details are what tells one model from another. */
const drawings: Record<Shape, { outline: string; details: readonly string[] }> = {
  over_the_ear: {
    outline:
      'M25 34C24-4 72-4 71 34M29 32C30 5 66 5 67 32M22 32h8a4 4 0 0 1 4 4v18a4 4 0 0 1-4 4h-8a7 7 0 0 1-7-7v-12a7 7 0 0 1 7-7zM74 32h-8a4 4 0 0 0-4 4v18a4 4 0 0 0 4 4h8a7 7 0 0 0 7-7v-12a7 7 0 0 0-7-7z',
    details: ['M20 40v10M76 40v10', 'M20 38v14M25 38v14M76 38v14M71 38v14', 'M28 32v26M68 32v26', ''],
  },
  on_ear: {
    outline: 'M27 38C24 0 72 0 69 38M27 38a9 10 0 1 0 .1 0zM69 38a9 10 0 1 0 .1 0z',
    details: ['M27 45a3 3 0 1 0 .1 0zM69 45a3 3 0 1 0 .1 0z', 'M23 48h8M65 48h8', ''],
  },
  in_ear: {
    outline:
      'M26 14a9 9 0 1 0 .1 0zM34 19l8-5 4 7-9 5M26 32c0 18 10 26 22 26M70 14a9 9 0 1 0 .1 0zM62 19l-8-5-4 7 9 5M70 32c0 18-10 26-22 26',
    details: ['M26 20a3 3 0 1 0 .1 0zM70 20a3 3 0 1 0 .1 0z', 'M48 58v5', ''],
  },
  earbuds: {
    outline:
      'M30 10a10 10 0 0 1 10 10v32a4 4 0 0 1-8 0v-22a10 10 0 0 1-2-20zM66 10a10 10 0 0 0-10 10v32a4 4 0 0 0 8 0v-22a10 10 0 0 0 2-20z',
    details: ['M27 17v6M69 17v6', 'M32 46h8M56 46h8', ''],
  },
}

/** Black lines on nothing; whoever shows it gives it a colour. */
export function lineArtOf(id: string, shape: Shape): Promise<Buffer> {
  // As large as the space of the drawings, so their paths need no scaling.
  const canvas = createCanvas(96, 64)
  const context = canvas.getContext('2d')
  context.lineWidth = 2.4
  context.lineCap = 'round'
  context.lineJoin = 'round'
  const { outline, details } = drawings[shape]
  // The details follow the outline in one path, so they must begin with a move of their own. The
  // id seeds the choice, which gives a model the same picture each time.
  context.stroke(new Path2D(outline + new Seeded(id).pick(details)))
  return canvas.encode('png')
}
