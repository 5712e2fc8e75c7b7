import files from '#assets/fonts/fonts.json' with { type: 'json' }

/** The application's fonts: the phone measures with the same files that the page draws with. */
export type FontFamily = 'Lato' | 'Grifo M' | 'Grifo S' | 'Noto Sans' | 'Noto Sans Symbols' | 'Tarn Icon'

export interface FontFile {
  family: FontFamily
  weight: number
  style: 'normal' | 'italic'
  /** Its name in `assets/fonts`. */
  file: string
  /**
   * What a line has above and below the foot of its letters, and between itself and the next, as parts of the font's
   * size: capitals stand in the middle of their line, as in a button. The files of Grifo say so themselves, for Safari
   * knows nothing else. Those of Lato may not be changed, and what Safari reads there is near enough.
   */
  lines?: readonly [ascent: number, descent: number, gap: number]
}

// The symbols are named for bold text too, or the browser would smear them and change their height.
export const fontFiles = files as unknown as readonly FontFile[]

/** These give what the other families lack, character by character. */
export const fallbackFamilies: readonly FontFamily[] = ['Noto Sans', 'Noto Sans Symbols']

/**
 * The CSS `font-family` for a family of ours, with its fallbacks. What none of them has, such as Chinese characters and
 * emoji, the browser finds among the fonts of the system by itself, in the forms that the reader's language asks for.
 */
export function fontStack(family: string): string {
  // Letters of one width come from the system alone.
  if (family === 'Menlo') return 'Menlo, monospace'
  return [...new Set([family, ...fallbackFamilies])].map(name => `'${name}', `).join('') + 'sans-serif'
}

/**
 * What the page needs to draw text as the phone measures it; `addressOf` says where it gets a file of `assets/fonts`.
 * Without geometric precision some screens round the width of every letter to whole pixels.
 */
export function fontFaceCss(addressOf: (file: string) => string): string {
  const faces = fontFiles.map(
    ({ family, weight, style, file, lines }) =>
      `@font-face { font-family: '${family}'; font-weight: ${weight}; font-style: ${style}; ${overridesOf(lines)}` +
      `font-display: block; src: url('${addressOf(file)}') format('woff2'); }`,
  )
  return [...faces, ':root, button, input, textarea { text-rendering: geometricPrecision; }'].join('\n')
}

function overridesOf(lines: FontFile['lines']): string {
  if (!lines) return ''
  const [ascent, descent, gap] = lines.map(part => `${part * 100}%`)
  return `ascent-override: ${ascent}; descent-override: ${descent}; line-gap-override: ${gap}; `
}
