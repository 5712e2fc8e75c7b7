import type { Color } from '#toolkit/views/style.ts'

/** Parts of 255, and the opacity from 0 to 1. */
export interface Rgba {
  red: number
  green: number
  blue: number
  opacity: number
}

/** Reads "#rrggbb", "#rrggbbaa" and "transparent", which is how themes write their colours. */
export function rgbaOf(color: Color): Rgba {
  if (color === 'transparent') return { red: 0, green: 0, blue: 0, opacity: 0 }
  const part = (index: number) => Number.parseInt(color.slice(1 + 2 * index, 3 + 2 * index), 16)
  return { red: part(0), green: part(1), blue: part(2), opacity: color.length > 7 ? part(3) / 255 : 1 }
}

export function colorOfRgba({ red, green, blue, opacity }: Rgba): Color {
  const parts = opacity < 1 ? [red, green, blue, opacity * 255] : [red, green, blue]
  return `#${parts.map(part => Math.round(part).toString(16).padStart(2, '0')).join('')}`
}

/** The colour with this opacity in place of its own. */
export const withOpacity = (color: Color, opacity: number) => colorOfRgba({ ...rgbaOf(color), opacity })

/** What is seen where the first colour lies over the second. */
export function over(top: Color, bottom: Color): Color {
  const [a, b] = [rgbaOf(top), rgbaOf(bottom)]
  const rest = b.opacity * (1 - a.opacity)
  const opacity = a.opacity + rest
  if (opacity === 0) return 'transparent'
  const part = (name: 'red' | 'green' | 'blue') => (a[name] * a.opacity + b[name] * rest) / opacity
  return colorOfRgba({ red: part('red'), green: part('green'), blue: part('blue'), opacity })
}
