import { sortedBy } from '#common/sorted_by.ts'
import type { Palette } from '#platform/painter/palette.ts'
import { over, rgbaOf, withOpacity } from '#src/design_system/themes/color_values.ts'

const veryLight = 0.9

/** How bright a colour looks, from 0 to 1. */
export function luminanceOf(color: string): number {
  const { red, green, blue } = rgbaOf(color)
  const light = (part: number) => {
    const share = part / 255
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  }
  return 0.2126 * light(red) + 0.7152 * light(green) + 0.0722 * light(blue)
}

/** How well a text can be read on a ground: from 1 to 21, and well from 4.5 on. */
function contrast(text: string, ground: string): number {
  const luminances = [text, ground].map(luminanceOf)
  return (Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05)
}

/** The colour, or just as much paler as a dark text on it asks for where the wash is over it. */
export function readableGround(color: string, text: string, wash: string): string {
  for (let white = 0; white < 1; white += 0.01) {
    const ground = over(withOpacity('#ffffff', white), color)
    if (contrast(text, over(wash, ground)) >= 4.5) return ground
  }
  return '#ffffff'
}

/** The one colour that stands for a picture; none for a picture without colours. */
export function preferredColorOf({ vibrant, darkVibrant, colors }: Palette): string | undefined {
  const selected = [vibrant, darkVibrant].filter(color => color !== undefined)
  if (selected.length < 2) return selected[0] ?? colors[0]
  if (selected.every(color => luminanceOf(color) >= veryLight)) return sortedBy(selected, luminanceOf).at(-1)
  return sortedBy(selected, color => colors.indexOf(color))[0]
}
