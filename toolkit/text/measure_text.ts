import type { Style } from '#toolkit/views/style.ts'

/** The part of a view's style that decides how much room its text takes. */
export type TextStyle = Pick<
  Style,
  'fontFamily' | 'fontSize' | 'fontWeight' | 'fontStyle' | 'fontVariant' | 'letterSpacing' | 'lineHeight'
>

export interface TextRun {
  text: string
  style: TextStyle
}

export interface TextLimits {
  /** The width at which lines break; without it only the text's own line ends break them. */
  maxWidth?: number
  maxLines?: number
  /** Multiplies font size and line height. */
  scale?: number
}

export interface TextSize {
  /** Of the longest line. */
  width: number
  height: number
  lineCount: number
  /** The text needs more lines than allowed; `lineCount` and the sizes count the allowed ones. */
  exceeded: boolean
}

/**
 * Lays a text out as the page will, without asking it: for choosing between layouts and for first sizes. One text in
 * a hundred breaks differently in the browser, so never fix a box's height by it.
 */
export function measureText(text: string, style: TextStyle, limits: TextLimits = {}): TextSize {
  return measureRuns([{ text, style }], limits)
}

/** Measures a paragraph whose parts look different. */
export function measureRuns(runs: readonly TextRun[], limits: TextLimits = {}): TextSize {
  throw new Error('not there yet')
}

/** The width of the widest piece that can't be broken. */
export function widestWord(text: string, style: TextStyle, scale = 1): number {
  throw new Error('not there yet')
}

/** Words, and what stands between them, from the first character to the last. */
export function wordBoundaries(text: string): { start: number; end: number }[] {
  throw new Error('not there yet')
}

/** The height of one line in this style. */
export function preferredLineHeight(style: TextStyle, scale = 1): number {
  throw new Error('not there yet')
}
