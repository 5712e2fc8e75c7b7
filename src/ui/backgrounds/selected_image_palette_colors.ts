import { sortedBy } from '#common/sorted_by.ts'
import type { Palette } from '#platform/painter/palette.ts'
import { rgbaOf } from '#src/design_system/themes/color_values.ts'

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

/** The one colour that stands for a picture; none for a picture without colours. */
export function preferredColorOf({ vibrant, darkVibrant, colors }: Palette): string | undefined {
  const selected = [vibrant, darkVibrant].filter(color => color !== undefined)
  if (selected.length < 2) return selected[0] ?? colors[0]
  if (selected.every(color => luminanceOf(color) >= veryLight)) return sortedBy(selected, luminanceOf).at(-1)
  return sortedBy(selected, color => colors.indexOf(color))[0]
}
