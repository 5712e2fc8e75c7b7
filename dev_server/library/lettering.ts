/*
 * Writes title and artist on a cover that has already been painted. One of six ways is drawn from
 * the scene's generator; the title is then broken into lines, the longest line decides the size,
 * and the chosen branch paints a ground for the words before the words themselves. Measures are
 * fractions that suppose a cover about 1 wide, not pixels.
 */
import { join } from 'node:path'
import { GlobalFonts } from '@napi-rs/canvas'
import type { Scene } from './scenes.ts'

export interface CoverWords {
  title: string
  artist: string
}

let isReady = false
function readyFonts(): void {
  if (isReady) return
  // Set before the fonts are registered, so this is tried once per process, even if it fails.
  isReady = true
  for (const [file, family] of [
    ['grifo_m', 'Cover Serif'],
    ['lato_bold', 'Cover Sans'],
  ] as const)
    GlobalFonts.registerFromPath(join(import.meta.dirname, `../../assets/fonts/${file}.woff2`), family)
}

/** What these fonts have; a cover in another script speaks by its picture. */
const isPrintable = (text: string) => /^[\p{Script=Latin}\d\s.,:;!?&/’“”()–-]+$/u.test(text)

/** Puts a title and its artist on a cover, in one of the ways in which labels do it. */
export function letter(
  { context, width, height, palette, chance }: Scene,
  { title, artist }: CoverWords,
): void {
  const [sky, , , near, light] = palette
  const way = chance.below(6)
  // One way in six leaves the picture without words, and so do titles that would become too small
  // or that the fonts can't show.
  if (way === 5 || title.length > 34 || !isPrintable(title + artist)) return
  readyFonts()
  const font = (size: number, family: string) => `${size}px "Cover ${family}"`
  const lines = linesOf(title, way === 0 ? 11 : 16)
  const longest = Math.max(...lines.map(({ length }) => length))
  // "Quiet Winter Garden" breaks after "Winter" at 16 characters; the longest line has 12, which
  // would allow 0.125, so the limit of 0.105 holds. Only longer lines make the letters smaller.
  const size = Math.min(way === 0 ? 0.16 : 0.105, 1.5 / longest)
  const margin = 0.07
  context.textBaseline = 'alphabetic'
  const write = (text: string, x: number, y: number, colour: string) => {
    context.fillStyle = colour
    context.fillText(text, x, y)
  }
  if (way <= 1) {
    // Below on the left, over a shade that makes it legible on everything.
    const shade = context.createLinearGradient(0, height * 0.45, 0, height)
    // The two digits added are the opacity, from none to about 90 percent. This needs colours
    // written as # and six digits, as `brightness` does.
    shade.addColorStop(0, `${near}00`)
    shade.addColorStop(1, `${near}e6`)
    context.fillStyle = shade
    context.fillRect(0, height * 0.45, width, height * 0.55)
    context.textAlign = 'left'
    context.font = font(size, 'Serif')
    const last = height - margin - 0.055
    lines.forEach((line, index) => {
      // Counted upwards from the last line, so more lines grow into the picture and never down
      // onto the artist's name.
      write(line, margin, last - (lines.length - 1 - index) * size * 1.05, lightest(palette))
    })
    context.font = font(0.036, 'Sans')
    write(artist.toUpperCase(), margin, height - margin, lightest(palette))
  } else if (way === 2) {
    // A band of paper across the top.
    const tall = 0.1 + lines.length * size * 0.95
    context.fillStyle = '#f5f0e6'
    context.fillRect(0, 0, width, tall)
    context.textAlign = 'left'
    context.font = font(0.034, 'Sans')
    write(artist, margin, 0.062, '#8a3b2a')
    context.font = font(size * 0.85, 'Serif')
    lines.forEach((line, index) => void write(line, margin, 0.07 + (index + 0.85) * size * 0.92, '#22201d'))
  } else {
    // In the middle, on a label or on a disc of colour.
    context.textAlign = 'center'
    const [x, y] = [width / 2, height / 2]
    const tall = lines.length * size * 0.9 + 0.13
    context.fillStyle = way === 3 ? near : light
    context.beginPath()
    if (way === 3) context.rect(x - 0.36, y - tall / 2, 0.72, tall)
    else context.roundRect(x - 0.38, y - tall / 2, 0.76, tall, tall / 2)
    context.fill()
    const ink = way === 3 ? lightest(palette) : '#1d1a1f'
    context.font = font(size * (way === 3 ? 0.82 : 0.72), 'Serif')
    lines.forEach(
      (line, index) => void write(line, x, y - tall / 2 + 0.035 + (index + 0.8) * size * 0.88, ink),
    )
    context.font = font(0.03, 'Sans')
    // Cut at 32 characters, since this ground has a fixed width.
    write(artist.toUpperCase().slice(0, 32), x, y + tall / 2 - 0.035, way === 3 ? sky : ink)
  }
}

const brightness = (colour: string) =>
  [1, 3, 5].reduce((sum, at) => sum + Number.parseInt(colour.slice(at, at + 2), 16), 0)
/**
 * Of equally bright colours the first one wins.
 */
const lightest = (palette: readonly string[]) =>
  palette.reduce((best, colour) => (brightness(colour) > brightness(best) ? colour : best))

function linesOf(text: string, most: number): string[] {
  const lines: string[] = []
  for (const word of text.split(' ')) {
    // The space counts as well, so a joined line has at most `most` characters. A single longer
    // word isn't broken and gets a line to itself.
    const last = lines.at(-1)
    if (last !== undefined && last.length + word.length < most) lines[lines.length - 1] = `${last} ${word}`
    else lines.push(word)
  }
  return lines
}
