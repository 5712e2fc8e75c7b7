/*
 * Draws people from simple shapes, for pictures of a single person and of a group. Both painters
 * take a scene whose shorter side is 1 and work from back to front: wall, disc of light, then the
 * figures, where later shapes cover earlier ones. Colours and features come from the scene's
 * random source in a fixed order, so a draw that is added or moved changes the rest of the
 * picture.
 */
import { circle, fade, type Scene } from './scenes.ts'

/** A head and shoulders before a wall, without a face. */
export function portrait({
  context,
  width,
  height,
  palette: [sky, far, middle, near, light],
  chance,
}: Scene) {
  context.fillStyle = fade(context, height, sky, far)
  context.fillRect(0, 0, width, height)
  const x = width / 2
  const y = height * 0.42
  circle(context, x + chance.between(-0.15, 0.15), y, chance.between(0.34, 0.42), light)
  const skin = chance.pick(['#f0c9a8', '#d9a27c', '#b3764f', '#8a5636', '#5f3a26'])
  const hair = chance.pick(['#2a1c18', '#5b3522', '#b98344', '#1b1b22', '#8d8a88', near])
  // Shapes 0 to 2 are long hair, full hair and a bun. They come before the face, which then hides
  // their middle; any other value leaves just the cap of hair below.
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
  // The upper half of an ellipse whose centre lies below the picture. Its top is at y + 0.22
  // whatever the height, so the shoulders stay joined to the neck.
  context.ellipse(x, height + 0.08, 0.38, height - y - 0.14, 0, Math.PI, 2 * Math.PI)
  context.fill()
  context.fillStyle = skin
  context.fillRect(x - 0.055, y + 0.08, 0.11, 0.16)
  context.beginPath()
  // Rounds off the neck where it ends on the clothes.
  context.ellipse(x, y + 0.235, 0.055, 0.04, 0, 0, Math.PI)
  context.fill()
  context.beginPath()
  context.ellipse(x, y, 0.135, 0.175, 0, 0, 2 * Math.PI)
  context.fill()
  context.fillStyle = hair
  context.beginPath()
  context.ellipse(x, y - 0.035, 0.15, 0.165, 0, Math.PI, 2 * Math.PI)
  // The arc ends at the right temple; this curve leads back to the left one above the brow and
  // leaves the forehead free.
  context.quadraticCurveTo(x + 0.02, y - 0.13, x - 0.15, y - 0.035)
  context.fill()

  // Glasses, beard, hat or striped clothes; the other values add nothing, nor does the beard's
  // value with long hair.
  const extra = chance.below(6)
  context.lineWidth = 0.011
  context.strokeStyle = near
  if (extra === 0) {
    for (const side of [-1, 1]) {
      context.beginPath()
      context.arc(x + side * 0.055, y + 0.015, 0.038, 0, 2 * Math.PI)
      context.stroke()
    }
    // The bridge of the glasses has the colour of the hair, which is still set from above.
    context.fillRect(x - 0.017, y + 0.008, 0.034, 0.01)
  } else if (extra === 1 && hairShape !== 0) {
    context.fillStyle = hair
    context.beginPath()
    context.ellipse(x, y + 0.05, 0.137, 0.135, 0, 0, Math.PI)
    context.quadraticCurveTo(x, y + 0.03, x + 0.137, y + 0.05)
    context.fill()
  } else if (extra === 2) {
    context.fillStyle = near
    context.beginPath()
    context.ellipse(x, y - 0.1, 0.155, 0.13, 0, Math.PI, 2 * Math.PI)
    context.fill()
    context.fillRect(x - 0.21, y - 0.108, 0.42, 0.026)
  } else if (extra === 3) {
    for (let stripe = 0; stripe < 4; stripe++) {
      context.beginPath()
      // The outline of the shoulders again, each time 0.07 lower, and just its middle part so that
      // the ends stay on the clothes.
      context.ellipse(
        x,
        height + 0.08 + stripe * 0.07,
        0.38,
        height - y - 0.14,
        0,
        1.28 * Math.PI,
        1.72 * Math.PI,
      )
      context.stroke()
    }
  }
}

/** Several people as circles that lean together. */
export function band({ context, width, height, palette: [sky, far, middle, near, light], chance }: Scene) {
  context.fillStyle = fade(context, height, far, sky)
  context.fillRect(0, 0, width, height)
  circle(context, width / 2, height * 0.4, 0.36, light)
  const people = 3 + chance.below(3)
  // Larger groups stand closer: three people are 0.24 apart, five are 0.16 apart.
  const step = Math.min(0.24, 0.8 / people)
  const skins = ['#f0c9a8', '#d9a27c', '#b3764f', '#8a5636', '#5f3a26']
  for (let person = 0; person < people; person++) {
    // Spreads the group evenly around the middle: four people stand at -0.3, -0.1, 0.1 and 0.3
    // from it.
    const x = width / 2 + (person - (people - 1) / 2) * step
    // Every second person stands a little higher, so that heads do not form a line.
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
