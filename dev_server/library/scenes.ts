/*
 * Paints landscapes and patterns with plain canvas shapes, and lists them for whoever picks one by
 * its number. Each painter gets a scene, fills the background and then works towards the front,
 * taking positions, sizes and some colours from the scene's random source. The context is used
 * again after a painter is done, so transparency goes back to 1 and clips and transforms are
 * undone before the end. The order of draws and the order in the lists both decide which picture a
 * seed gives.
 */
import type { SKRSContext2D } from '@napi-rs/canvas'
import type { Seeded } from './seeded.ts'

/**
 * The place in the tuple gives a colour its part in a scene. Colours are written with six
 * hexadecimal digits, because some painters append two more for the transparency.
 */
export type Palette = [sky: string, far: string, middle: string, near: string, light: string]

export interface Scene {
  /**
   * Already scaled when a painter gets it, so line widths and radii are fractions of the shorter
   * side too.
   */
  context: SKRSContext2D
  /** All painting is in a space whose shorter side is 1. */
  width: number
  height: number
  palette: Palette
  /**
   * One source for the whole picture: a draw that is added, left out or moved changes the ones
   * after it.
   */
  chance: Seeded
}

/**
 * Leaves its colour behind as the fill style, so whoever fills something next must set their own.
 */
export const circle = (context: SKRSContext2D, x: number, y: number, radius: number, colour: string) => {
  context.fillStyle = colour
  context.beginPath()
  context.arc(x, y, radius, 0, 2 * Math.PI)
  context.fill()
}

/**
 * Runs from 0 to `height` in the coordinates in force when it is painted; beyond both ends the
 * outer colours go on.
 */
export const fade = (context: SKRSContext2D, height: number, from: string, to: string) => {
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
  // Comes before the mountains, which can then hide part of the sun.
  circle(context, sun.x, sun.y, chance.between(0.08, 0.15), light)
  const half = () => {
    for (const [index, colour] of [far, middle, near].entries()) {
      // Each range stands 0.1 lower than the one behind it and is more opaque, from 0.75 to 0.99,
      // so the far ones look hazy.
      const top = shore - 0.3 + index * 0.1
      const [first, second, third] = [chance.between(2, 4), chance.between(6, 10), chance.between(0, 6)]
      context.fillStyle = colour
      context.globalAlpha = 0.75 + index * 0.12
      context.beginPath()
      context.moveTo(0, shore)
      // The extra 0.01 makes up for rounding in the added steps, so that the ridge reaches the
      // right edge.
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
  // Streaks of light below the sun. Towards the viewer they get thicker but fainter, from 0.5 down
  // to about 0.14, and their greatest length shrinks.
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
  // A whole number of tiles fits the shorter side.
  const side = 1 / (3 + chance.below(3))
  // The small margin keeps a rounding error in the sum from starting one more row at the edge.
  for (let y = 0; y < height - 0.001; y += side) {
    for (let x = 0; x < width - 0.001; x += side) {
      const ground = chance.pick(palette)
      const others = palette.filter(colour => colour !== ground)
      context.fillStyle = ground
      // Slightly larger than the tile, so that no seams show between neighbours.
      context.fillRect(x, y, side + 0.002, side + 0.002)
      const turn = chance.below(4)
      // The lower bit of `turn` chooses right, the higher one the bottom: 2 is the lower left
      // corner.
      const corner = { x: x + (turn % 2) * side, y: y + (turn >> 1) * side }
      context.save()
      context.beginPath()
      context.rect(x, y, side, side)
      // Cuts the circle around a corner down to a quarter. Clips can just get narrower, so each
      // tile needs its own save and restore.
      context.clip()
      const shape = chance.next()
      // Below 0.35 there are two quarter circles, up to 0.6 one, up to 0.8 a small disc in the
      // middle, and above that the tile stays plain.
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
    // Between 0.3 and 0.8 of the distance between ribbons, so that the background shows through.
    context.lineWidth = (height / count) * (0.3 + 0.5 * Math.abs(Math.sin(index * 0.9 + shift)))
    context.lineCap = 'round'
    context.beginPath()
    // Starts and ends outside the picture, which keeps the round ends out of sight.
    for (let x = -0.1; x <= width + 0.1; x += 0.02) {
      // The second sine changes how high the waves go along the way, at most 0.05. The part with
      // `index` shifts each ribbon a little against the one before.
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
  // The step is at the end of the body, because each building has a width of its own.
  for (let x = -0.02; x < width; ) {
    const wide = chance.between(0.14, 0.26)
    const top = height * chance.between(0.28, 0.6)
    context.fillStyle = chance.next() < 0.5 ? near : far
    // Lets a little of the sky and the moon shine through.
    context.globalAlpha = 0.92
    context.fillRect(x, top, wide, height - top)
    context.globalAlpha = 1
    // The limits leave room for a whole window of 0.022 by 0.03, so none sticks out of the wall or
    // the picture.
    for (let column = x + 0.025; column < x + wide - 0.03; column += 0.042) {
      for (let row = top + 0.03; row < height - 0.03; row += 0.055) {
        // A dark window takes one draw and a lit one takes two, so this chance also affects the
        // buildings that follow.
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
    // With the middle point straight above the root and at half height, the stem has a simple
    // formula, which the leaves use below.
    context.quadraticCurveTo(x, (height + top) / 2, x + lean, top)
    context.stroke()
    context.fillStyle = colour
    for (let leaf = 0; leaf < 9; leaf++) {
      const part = 0.12 + leaf * 0.1
      // Exactly the point of the stem's curve at `part`: the height grows evenly and the lean with
      // the square. At 0.52 of the height the stem has done about 0.27 of its lean.
      const at = { x: x + lean * part * part, y: height - (height - top) * part }
      const side = leaf % 2 === 0 ? 1 : -1
      // Leaves get shorter towards the tip, from about 0.14 to 0.08.
      const length = 0.13 * (1.15 - part * 0.6)
      context.save()
      context.translate(at.x, at.y)
      // Both sides hang down at the same slope. The half turn makes the left leaf a mirror image
      // of the right one.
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
  // `b` must be a whole number, like the 5 below, or the ring would not meet its own beginning
  // after a full turn.
  const [a, b] = [chance.between(0, 6), 2 + chance.below(3)]
  // From the outside in, because the filled rings would otherwise cover the smaller ones.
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
    // True for rings 18 and 9, which get `near` and `far`.
    if (ring % 9 === 0) {
      context.fillStyle = [middle, far, near][(ring / 9) % 3] as string
      context.globalAlpha = 0.6
      context.fill()
      context.globalAlpha = 1
    }
    // Each fifth ring is lighter and thicker, like the main lines on a map.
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
    // Takes the first three colours in turn; the ground already has the fourth, and the fifth is
    // kept for the moon.
    const colour = palette[spot % 3] as string
    gradient.addColorStop(0, `${colour}dd`)
    // The same colour without opacity, so that the light fades out without changing its hue.
    gradient.addColorStop(1, `${colour}00`)
    context.fillStyle = gradient
    context.fillRect(0, 0, width, height)
  }
  const place = { x: width / 2, y: height * 0.46 }
  const radius = chance.between(0.18, 0.27)
  circle(context, place.x, place.y, radius, light)
  // A slightly smaller disc, moved to the right, covers most of the moon and leaves a crescent on
  // the left.
  circle(context, place.x + radius * chance.between(0.25, 0.6), place.y - radius * 0.12, radius * 0.94, far)
}

/** The sun as stripes above the sea. */
function sunset({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, near, middle)
  context.fillRect(0, 0, width, height)
  const radius = chance.between(0.28, 0.36)
  const centre = { x: width / 2, y: height * chance.between(0.44, 0.54) }
  context.save()
  context.beginPath()
  context.arc(centre.x, centre.y, radius, 0, 2 * Math.PI)
  context.clip()
  // Puts the top of the sun at 0, so that the colours and the stripes can both count from there.
  // The clip was set before and stays where it is.
  context.translate(0, centre.y - radius)
  context.fillStyle = fade(context, 2 * radius, light, far)
  for (let stripe = 0, y = 0; y < 2 * radius; stripe++) {
    // The gaps grow downwards. The largest sun, 0.72 across, has ten stripes, and the last of them
    // is still 0.039 high.
    const gap = 0.004 * stripe
    context.fillRect(0, y, width, 0.075 - gap)
    y += 0.075
  }
  context.restore()
  // Between the centre and the lower edge of the sun, so the sea painted next covers its bottom.
  const horizon = centre.y + radius * chance.between(0.5, 0.75)
  context.fillStyle = near
  context.fillRect(0, horizon, width, height - horizon)
  context.fillStyle = sky
  for (let line = 0; line < 5; line++) {
    // The square spreads the lines towards the viewer: they lie 0.02, 0.034, 0.076, 0.146 and
    // 0.244 below the horizon.
    const y = horizon + 0.02 + line * line * 0.014
    context.globalAlpha = 0.7 - line * 0.12
    // The start moves by half of what the width loses, which keeps the lines centred below the
    // sun.
    context.fillRect(centre.x - 0.3 + line * 0.045, y, 0.6 - line * 0.09, 0.006)
  }
  context.globalAlpha = 1
}

/** Printed dots that grow and shrink like a wave. */
function dots({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  const isDark = chance.next() < 0.5
  context.fillStyle = isDark ? near : sky
  context.fillRect(0, 0, width, height)
  const count = 11 + chance.below(6)
  const side = 1 / count
  const from = { x: width * chance.next(), y: height * chance.next() }
  const wave = chance.between(7, 13)
  for (let row = 0; row * side < height; row++) {
    for (let column = 0; column * side < width; column++) {
      const [x, y] = [(column + 0.5) * side, (row + 0.5) * side]
      // Depends on the distance from one point, so the waves run outwards from it as rings.
      const strength = Math.sin(Math.hypot(x - from.x, y - from.y) * wave)
      const colour = strength > 0.55 ? light : isDark ? far : middle
      // The radius goes from 0.12 to 0.46 of a cell. Below 0.5 neighbouring dots cannot touch.
      circle(context, x, y, side * (0.12 + 0.34 * (0.5 + strength / 2)), colour)
    }
  }
}

/** A lighthouse whose lamp goes round. */
function lighthouse({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, near, middle)
  context.fillRect(0, 0, width, height)
  const x = width * chance.between(0.3, 0.7)
  const lamp = height * chance.between(0.26, 0.36)
  const ground = height * 0.82
  for (const side of [-1, 1]) {
    // Fades out after 0.8, before the beam's shape ends at 1, so that no hard edge shows.
    const beam = context.createLinearGradient(x, 0, x + side * 0.8, 0)
    beam.addColorStop(0, `${light}cc`)
    beam.addColorStop(1, `${light}00`)
    context.fillStyle = beam
    context.beginPath()
    context.moveTo(x, lamp)
    // The beam rises by 0.2 on the right and sinks by 0.2 on the left, so both lie on one line
    // through the lamp.
    context.lineTo(x + side, lamp - 0.2 * side - 0.14)
    context.lineTo(x + side, lamp - 0.2 * side + 0.14)
    context.fill()
  }
  context.fillStyle = far
  context.beginPath()
  context.ellipse(x, ground + 0.04, 0.34, 0.12, 0, Math.PI, 2 * Math.PI)
  context.fill()
  // Half the width of the tower at a height: 0.042 at the lamp and 0.077 at the ground.
  // Neighbouring bands share their edge, so the sides stay straight.
  const edge = (y: number) => 0.042 + ((y - lamp) / (ground - lamp)) * 0.035
  const bands = 5
  for (let band = 0; band < bands; band++) {
    const [top, bottom] = [band, band + 1].map(
      part => lamp + 0.05 + ((ground - lamp - 0.05) * part) / bands,
    ) as [number, number]
    context.fillStyle = band % 2 === 0 ? sky : '#c8452f'
    context.beginPath()
    context.moveTo(x - edge(top), top)
    context.lineTo(x + edge(top), top)
    context.lineTo(x + edge(bottom), bottom)
    context.lineTo(x - edge(bottom), bottom)
    context.fill()
  }
  context.fillStyle = near
  context.fillRect(x - 0.055, lamp + 0.035, 0.11, 0.018)
  circle(context, x, lamp, 0.036, light)
  context.fillStyle = near
  // Covers the foot of the island. The rectangle reaches past the lower edge, where the canvas
  // cuts it off.
  context.fillRect(0, ground + 0.03, width, height)
}

/** Harbour houses with their lights on, upside down in the water. */
function houses({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  const shore = height * 0.66
  context.fillStyle = fade(context, shore, far, sky)
  context.fillRect(0, 0, width, height)
  const walls = ['#b5432f', '#d9a441', '#e9e2d0', middle, '#2f5d62', near]
  // Decided once and then painted twice, so that the reflection shows the same houses with the
  // same lights.
  const row: { x: number; wide: number; tall: number; colour: string; lit: number }[] = []
  for (let x = -0.03; x < width; ) {
    const wide = chance.between(0.13, 0.2)
    row.push({ x, wide, tall: chance.between(0.17, 0.32), colour: chance.pick(walls), lit: chance.below(16) })
    x += wide
  }
  // Takes nothing from the random source; a draw in here would make the reflection differ.
  const street = () => {
    for (const { x, wide, tall, colour, lit } of row) {
      context.fillStyle = colour
      context.beginPath()
      context.moveTo(x, shore)
      context.lineTo(x, shore - tall)
      context.lineTo(x + wide / 2, shore - tall - wide * 0.55)
      context.lineTo(x + wide, shore - tall)
      context.lineTo(x + wide, shore)
      context.fill()
      for (let pane = 0; pane < 4; pane++) {
        // Each bit of `lit` is one window, counted from the upper left by rows: 5 lights windows 0
        // and 2, the two on the left.
        context.fillStyle = (lit >> pane) & 1 ? light : near
        const across = x + wide * (pane % 2 === 0 ? 0.2 : 0.58)
        context.fillRect(across, shore - tall * (pane < 2 ? 0.85 : 0.45), wide * 0.22, tall * 0.2)
      }
    }
  }
  street()
  context.save()
  // Together with the scaling this turns y into 2 * shore - y: the shore stays in place, and a
  // roof 0.3 above it lands 0.3 below.
  context.translate(0, 2 * shore)
  context.scale(1, -1)
  street()
  context.restore()
  // A dark veil over the reflection, which makes it look like water and sets it apart from the
  // houses.
  context.globalAlpha = 0.62
  context.fillStyle = near
  context.fillRect(0, shore, width, height - shore)
  context.globalAlpha = 0.5
  context.fillStyle = sky
  for (let line = 0; line < 16; line++) {
    context.fillRect(
      chance.between(-0.1, width),
      chance.between(shore + 0.02, height),
      chance.between(0.05, 0.3),
      0.004,
    )
  }
  context.globalAlpha = 1
}

// As many as have no divisor in common with the number of palettes: so all combinations come.
export const scenes = [
  lake,
  tiles,
  contours,
  lighthouse,
  leaves,
  windows,
  sunset,
  ribbons,
  houses,
  glow,
  dots,
]
/** Those that stand for no place in particular. */
export const patterns = [tiles, ribbons, glow, dots, contours]
