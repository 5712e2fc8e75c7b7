import { type Canvas, createCanvas, type SKRSContext2D } from '@napi-rs/canvas'
import { Seeded } from './seeded.ts'

type Palette = [sky: string, far: string, middle: string, near: string, light: string]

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

interface Scene {
  context: SKRSContext2D
  /** All painting is in a space whose shorter side is 1. */
  width: number
  height: number
  palette: Palette
  chance: Seeded
}

const circle = (context: SKRSContext2D, x: number, y: number, radius: number, colour: string) => {
  context.fillStyle = colour
  context.beginPath()
  context.arc(x, y, radius, 0, 2 * Math.PI)
  context.fill()
}

const fade = (context: SKRSContext2D, height: number, from: string, to: string) => {
  const gradient = context.createLinearGradient(0, 0, 0, height)
  gradient.addColorStop(0, from)
  gradient.addColorStop(1, to)
  return gradient
}

/** A mountain lake with its own reflection. */
function lake({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  const shore = height * chance.between(0.58, 0.72)
  context.fillStyle = fade(context, shore, sky, far)
  context.fillRect(0, 0, width, height)
  const sun = { x: width * chance.between(0.25, 0.75), y: shore * chance.between(0.3, 0.62) }
  circle(context, sun.x, sun.y, chance.between(0.08, 0.15), light)
  const half = () => {
    for (const [index, colour] of [far, middle, near].entries()) {
      const top = shore - 0.3 + index * 0.1
      const [first, second, third] = [chance.between(2, 4), chance.between(6, 10), chance.between(0, 6)]
      context.fillStyle = colour
      context.globalAlpha = 0.75 + index * 0.12
      context.beginPath()
      context.moveTo(0, shore)
      for (let x = 0; x <= width + 0.01; x += 0.01) {
        const ridge = Math.sin(x * first + third) * 0.07 + Math.abs(Math.sin(x * second + third)) * 0.045
        context.lineTo(x, Math.min(shore, top - ridge))
      }
      context.lineTo(width, shore)
      context.fill()
    }
    context.globalAlpha = 1
  }
  half()
  context.fillStyle = fade(context, height, middle, near)
  context.fillRect(0, shore, width, height - shore)
  for (let line = 0; line < 26; line++) {
    const y = shore + ((height - shore) * (line + 0.5)) / 26
    const length = chance.between(0.02, 0.2) * (1 - line / 40)
    context.fillStyle = light
    context.globalAlpha = 0.5 - line / 70
    context.fillRect(sun.x - length / 2 + chance.between(-0.05, 0.05), y, length, 0.004 + line * 0.0002)
  }
  context.globalAlpha = 1
}

/** Quarter circles in a grid, as on a tiled floor. */
function tiles({ context, width, height, palette, chance }: Scene) {
  const side = 1 / (3 + chance.below(3))
  for (let y = 0; y < height - 0.001; y += side) {
    for (let x = 0; x < width - 0.001; x += side) {
      const ground = chance.pick(palette)
      const others = palette.filter(colour => colour !== ground)
      context.fillStyle = ground
      context.fillRect(x, y, side + 0.002, side + 0.002)
      const turn = chance.below(4)
      const corner = { x: x + (turn % 2) * side, y: y + (turn >> 1) * side }
      context.save()
      context.beginPath()
      context.rect(x, y, side, side)
      context.clip()
      const shape = chance.next()
      if (shape < 0.6) {
        circle(context, corner.x, corner.y, side, chance.pick(others))
        if (shape < 0.35) circle(context, corner.x, corner.y, side * 0.55, chance.pick(others))
      } else if (shape < 0.8) circle(context, x + side / 2, y + side / 2, side * 0.32, chance.pick(others))
      context.restore()
    }
  }
}

/** Ribbons that run across and swell. */
function ribbons({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, near, middle)
  context.fillRect(0, 0, width, height)
  const count = 9 + chance.below(7)
  const [speed, shift] = [chance.between(2, 5), chance.between(0, 6)]
  for (let index = 0; index < count; index++) {
    const y = (index + 0.7) * (height / count)
    context.strokeStyle = [sky, far, light, middle][index % 4] as string
    context.lineWidth = (height / count) * (0.3 + 0.5 * Math.abs(Math.sin(index * 0.9 + shift)))
    context.lineCap = 'round'
    context.beginPath()
    for (let x = -0.1; x <= width + 0.1; x += 0.02) {
      context.lineTo(x, y + Math.sin(x * speed + index * 0.45 + shift) * 0.05 * Math.sin(x * 2 + shift))
    }
    context.stroke()
  }
}

/** Lit windows at night. */
function windows({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, near, middle)
  context.fillRect(0, 0, width, height)
  circle(context, width * chance.between(0.6, 0.85), height * 0.2, 0.07, light)
  for (let x = -0.02; x < width; ) {
    const wide = chance.between(0.14, 0.26)
    const top = height * chance.between(0.28, 0.6)
    context.fillStyle = chance.next() < 0.5 ? near : far
    context.globalAlpha = 0.92
    context.fillRect(x, top, wide, height - top)
    context.globalAlpha = 1
    for (let column = x + 0.025; column < x + wide - 0.03; column += 0.042) {
      for (let row = top + 0.03; row < height - 0.03; row += 0.055) {
        if (chance.next() < 0.55) continue
        context.fillStyle = chance.next() < 0.8 ? light : sky
        context.fillRect(column, row, 0.022, 0.03)
      }
    }
    x += wide + chance.between(0, 0.02)
  }
}

/** Leaves on long stems. */
function leaves({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = sky
  context.fillRect(0, 0, width, height)
  circle(context, width * chance.between(0.35, 0.65), height * 0.42, 0.3, light)
  const stems = 4 + chance.below(3)
  for (let stem = 0; stem < stems; stem++) {
    const x = width * ((stem + 0.5) / stems)
    const lean = chance.between(-0.12, 0.12)
    const top = height * chance.between(0.1, 0.4)
    const colour = [middle, near, far][stem % 3] as string
    context.strokeStyle = colour
    context.lineWidth = 0.008
    context.beginPath()
    context.moveTo(x, height)
    context.quadraticCurveTo(x, (height + top) / 2, x + lean, top)
    context.stroke()
    context.fillStyle = colour
    for (let leaf = 0; leaf < 9; leaf++) {
      const part = 0.12 + leaf * 0.1
      const at = { x: x + lean * part * part, y: height - (height - top) * part }
      const side = leaf % 2 === 0 ? 1 : -1
      const length = 0.13 * (1.15 - part * 0.6)
      context.save()
      context.translate(at.x, at.y)
      context.rotate(side * 0.9 - (side > 0 ? 0 : Math.PI))
      context.beginPath()
      context.ellipse(side > 0 ? length / 2 : length / 2, 0, length / 2, length * 0.17, 0, 0, 2 * Math.PI)
      context.fill()
      context.restore()
    }
  }
}

/** Rings that wander like the lines of a map. */
function contours({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, near, far)
  context.fillRect(0, 0, width, height)
  const middlePoint = { x: width * chance.between(0.35, 0.65), y: height * chance.between(0.35, 0.65) }
  const [a, b] = [chance.between(0, 6), 2 + chance.below(3)]
  for (let ring = 26; ring > 0; ring--) {
    const radius = ring * 0.034
    context.beginPath()
    for (let angle = 0; angle <= 2 * Math.PI + 0.05; angle += 0.05) {
      const wander =
        1 + 0.14 * Math.sin(angle * b + a + ring * 0.12) + 0.07 * Math.sin(angle * 5 - ring * 0.2)
      context.lineTo(
        middlePoint.x + Math.cos(angle) * radius * wander,
        middlePoint.y + Math.sin(angle) * radius * wander,
      )
    }
    if (ring % 9 === 0) {
      context.fillStyle = [middle, far, near][(ring / 9) % 3] as string
      context.globalAlpha = 0.6
      context.fill()
      context.globalAlpha = 1
    }
    context.strokeStyle = ring % 5 === 0 ? light : sky
    context.lineWidth = ring % 5 === 0 ? 0.007 : 0.003
    context.stroke()
  }
  circle(context, middlePoint.x, middlePoint.y, 0.014, light)
}

/** Soft lights and one clear moon. */
function glow({ context, width, height, palette, chance }: Scene) {
  const [, far, , near, light] = palette
  context.fillStyle = near
  context.fillRect(0, 0, width, height)
  for (let spot = 0; spot < 7; spot++) {
    const [x, y, radius] = [width * chance.next(), height * chance.next(), chance.between(0.3, 0.7)]
    const gradient = context.createRadialGradient(x, y, 0, x, y, radius)
    const colour = palette[spot % 3] as string
    gradient.addColorStop(0, `${colour}dd`)
    gradient.addColorStop(1, `${colour}00`)
    context.fillStyle = gradient
    context.fillRect(0, 0, width, height)
  }
  const place = { x: width / 2, y: height * 0.46 }
  const radius = chance.between(0.18, 0.27)
  circle(context, place.x, place.y, radius, light)
  circle(context, place.x + radius * chance.between(0.25, 0.6), place.y - radius * 0.12, radius * 0.94, far)
}

/** A head and shoulders before a wall, without a face. */
function portrait({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, sky, far)
  context.fillRect(0, 0, width, height)
  const x = width / 2
  const y = height * 0.42
  circle(context, x + chance.between(-0.15, 0.15), y, chance.between(0.34, 0.42), light)
  const skin = chance.pick(['#f0c9a8', '#d9a27c', '#b3764f', '#8a5636', '#5f3a26'])
  const hair = chance.pick(['#2a1c18', '#5b3522', '#b98344', '#1b1b22', '#8d8a88', near])
  const hairShape = chance.below(4)
  if (hairShape === 0) {
    context.fillStyle = hair
    context.beginPath()
    context.roundRect(x - 0.2, y - 0.2, 0.4, 0.56, 0.18)
    context.fill()
  } else if (hairShape === 1) circle(context, x, y - 0.05, 0.225, hair)
  else if (hairShape === 2) circle(context, x, y - 0.26, 0.075, hair)
  context.fillStyle = middle
  context.beginPath()
  context.ellipse(x, height + 0.08, 0.38, height - y - 0.14, 0, Math.PI, 2 * Math.PI)
  context.fill()
  context.fillStyle = skin
  context.fillRect(x - 0.055, y + 0.08, 0.11, 0.16)
  context.beginPath()
  context.ellipse(x, y + 0.235, 0.055, 0.04, 0, 0, Math.PI)
  context.fill()
  context.beginPath()
  context.ellipse(x, y, 0.135, 0.175, 0, 0, 2 * Math.PI)
  context.fill()
  context.fillStyle = hair
  context.beginPath()
  context.ellipse(x, y - 0.035, 0.15, 0.165, 0, Math.PI, 2 * Math.PI)
  context.quadraticCurveTo(x + 0.02, y - 0.13, x - 0.15, y - 0.035)
  context.fill()
}

/** Several people as circles that lean together. */
function band({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, far, sky)
  context.fillRect(0, 0, width, height)
  circle(context, width / 2, height * 0.4, 0.36, light)
  const people = 3 + chance.below(3)
  const step = Math.min(0.24, 0.8 / people)
  const skins = ['#f0c9a8', '#d9a27c', '#b3764f', '#8a5636', '#5f3a26']
  for (let person = 0; person < people; person++) {
    const x = width / 2 + (person - (people - 1) / 2) * step
    const y = height * 0.5 + chance.between(-0.07, 0.05) - (person % 2) * 0.05
    context.fillStyle = [middle, near, '#3b4a63', far, middle][person % 5] as string
    context.beginPath()
    context.roundRect(x - 0.13, y + 0.09, 0.26, height - y, 0.11)
    context.fill()
    circle(context, x, y - 0.018, 0.088, chance.pick(['#2a1c18', '#5b3522', '#b98344', '#1b1b22', '#8d8a88']))
    context.fillStyle = chance.pick(skins)
    context.beginPath()
    context.ellipse(x, y + 0.012, 0.068, 0.082, 0, 0, 2 * Math.PI)
    context.fill()
  }
}

const scenes = [lake, tiles, contours, leaves, windows, ribbons, glow]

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
): Promise<Buffer> {
  const canvas = createCanvas(width, height)
  const context = canvas.getContext('2d')
  const chance = new Seeded(`${seed}/${kind}`)
  const palette =
    place === undefined ? chance.pick(palettes) : (palettes[(place * 5) % palettes.length] as Palette)
  const scale = Math.min(width, height)
  context.scale(scale, scale)
  const scene = { context, width: width / scale, height: height / scale, palette, chance }
  if (kind === 'person') portrait(scene)
  else if (kind === 'group') band(scene)
  else if (kind === 'pattern') chance.pick([tiles, ribbons, glow])(scene)
  else scenes[(place ?? chance.below(scenes.length)) % scenes.length]?.(scene)
  context.setTransform(1, 0, 0, 1, 0, 0)
  for (let y = 0; y < height; y += 256) for (let x = 0; x < width; x += 256) context.drawImage(grain(), x, y)
  return canvas.encode('jpeg', 88)
}
