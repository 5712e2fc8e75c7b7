/*
 * Paints a JPEG for a seed text. `paint` starts one random source from the seed and the kind,
 * takes a palette, scales the canvas so that its shorter side is 1, and hands the same scene to
 * one painter and then, where there are words, to the lettering. Last it lays the grain over
 * everything, a tile made at first use and kept for later calls. The painters share that one
 * random source, so the order of draws decides what a picture looks like.
 */
import { type Canvas, createCanvas } from '@napi-rs/canvas'
import { type CoverWords, letter } from './lettering.ts'
import { band, portrait } from './portraits.ts'
import { type Palette, patterns, scenes } from './scenes.ts'
import { Seeded } from './seeded.ts'

const palettes: Palette[] = [
  ['#f6d6b8', '#e79f83', '#b5616a', '#4b2f4f', '#fff3df'],
  ['#10243e', '#1f4a63', '#2f7c83', '#0a1626', '#f3c969'],
  ['#efe6d5', '#c8b89a', '#7f8f7a', '#2f3f3a', '#d9583b'],
  ['#232046', '#5b3f86', '#c25c8a', '#120f28', '#ffc98b'],
  ['#d8ecee', '#8fc3cc', '#3f8a9c', '#12394a', '#ff8a5c'],
  ['#f3e9f0', '#d7a9c4', '#8d5a91', '#2e2148', '#f7d354'],
  ['#1c1b1f', '#3a3138', '#8c3f3a', '#0e0d10', '#f0a04b'],
  ['#e9edd8', '#b7c68b', '#5f8a4f', '#1f3a2c', '#f2efe2'],
  ['#0f1c2e', '#27456b', '#7391c0', '#070e18', '#e8eef9'],
  ['#fbe4d0', '#f6a86d', '#d9583b', '#3c1f2b', '#fff8e9'],
  ['#dfe3ee', '#98a5cc', '#4a5aa6', '#1a1f45', '#ffd0a8'],
  ['#f4efe4', '#e2b64c', '#2f6f73', '#152d33', '#c9432f'],
]

export type PictureKind = 'cover' | 'person' | 'group' | 'pattern'

let paper: Canvas | undefined

/** The grain of printed paper; without it large flat colours look like a screen. */
function grain(): Canvas {
  if (paper) return paper
  const side = 256
  paper = createCanvas(side, side)
  const context = paper.getContext('2d')
  const pixels = context.createImageData(side, side)
  const chance = new Seeded(7)
  for (let index = 0; index < pixels.data.length; index += 4) {
    // Red, green and blue get the same value, so a grain is black or white. Its alpha stays at 12
    // of 255 or less, which barely tints the picture below.
    pixels.data.fill(chance.next() < 0.5 ? 0 : 255, index, index + 3)
    pixels.data[index + 3] = 12 * chance.next()
  }
  context.putImageData(pixels, 0, 0)
  return paper
}

/**
 * Paints a picture for a text: always the same one, in any size. Pictures whose places are neighbours differ in scene
 * and colours.
 */
export function paint(
  seed: string,
  kind: PictureKind,
  width: number,
  height: number,
  place?: number,
  words?: CoverWords,
): Promise<Buffer> {
  const canvas = createCanvas(width, height)
  const context = canvas.getContext('2d')
  const chance = new Seeded(`${seed}/${kind}`)
  // 5 and 12 have no common divisor, so twelve places in a row get twelve palettes: places 0, 1
  // and 2 take numbers 0, 5 and 10.
  const palette =
    place === undefined ? chance.pick(palettes) : (palettes[(place * 5) % palettes.length] as Palette)
  const scale = Math.min(width, height)
  context.scale(scale, scale)
  const scene = { context, width: width / scale, height: height / scale, palette, chance }
  if (kind === 'person') portrait(scene)
  else if (kind === 'group') band(scene)
  else if (kind === 'pattern') chance.pick(patterns)(scene)
  else scenes[(place ?? chance.below(scenes.length)) % scenes.length]?.(scene)
  if (words) letter(scene, words)
  // The grain is laid in real pixels. Under the scaling from above, one tile would cover far more
  // than the canvas.
  context.setTransform(1, 0, 0, 1, 0, 0)
  for (let y = 0; y < height; y += 256) for (let x = 0; x < width; x += 256) context.drawImage(grain(), x, y)
  return canvas.encode('jpeg', 88)
}
