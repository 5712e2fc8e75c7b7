import type { Style } from '#toolkit/views/style.ts'
import { type FontFace, faceOf, fontFileFor } from './font_face.ts'
import { type FontFile, fallbackFamilies } from './fonts.ts'
import { findLineBreaks, type LineBreak } from './line_breaks.ts'
import { Recent } from './recent.ts'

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
  /** The text needs more lines than allowed; the sizes are those of the allowed ones. */
  exceeded: boolean
}

// What the page takes where a style says nothing.
const defaultFamily = 'Lato'
const defaultSize = 16

// The page counts lengths in 64ths of a pixel.
const snappedUp = (length: number) => Math.ceil(length * 64 - 0.01) / 64
const snappedDown = (length: number) => Math.floor(length * 64 + 0.01) / 64

/** A style's font and those that step in for it, in order. */
class FontSet {
  readonly faces: readonly FontFace[]
  readonly #texts = new Recent<ShapedText>(10_000)

  constructor(files: readonly FontFile[], features: Record<string, boolean>) {
    this.faces = files.map(file => faceOf(file, features))
  }

  shape(text: string): ShapedText {
    return this.#texts.get(text, () => this.#shape(text))
  }

  #shape(text: string): ShapedText {
    const ends = new Float64Array(text.length)
    const used = new Uint8Array(text.length)
    let mixed = false
    let origin = 0
    let from = 0
    let current = 0
    const flush = (to: number) => {
      if (to > from) {
        const part = from === 0 && to === text.length ? text : text.slice(from, to)
        const face = this.faces[current]
        origin = face ? face.advance(part, ends, from, origin) : estimate(part, ends, from, origin)
        used.fill(current, from, to)
      }
      from = to
    }
    for (let at = 0; at < text.length; ) {
      const code = text.codePointAt(at)!
      const face = this.#faceFor(code, current)
      if (face !== current) {
        flush(at)
        current = face
      }
      if (face > 0) mixed = true
      at += code > 0xffff ? 2 : 1
    }
    flush(text.length)
    return { ends, used: mixed ? used : undefined }
  }

  #faceFor(code: number, current: number): number {
    if (code < 0x20 || (code >= 0x300 && isJoining.test(String.fromCodePoint(code)))) return current
    if (this.faces[0]!.has(code)) return 0
    const found = this.faces.findIndex(face => face.has(code))
    return found < 0 ? this.faces.length : found
  }
}

const isJoining = /^[\p{M}\p{Cf}]$/u

/** Of single characters, in parts of the font size. What fonts differ in is taken at its widest, so that nothing is cut. */
const estimatedWidths: readonly (readonly [characters: RegExp, width: number])[] = [
  // Other marks stand beside their letter, as vowels do in Hindi.
  [/^[\p{Mn}\p{Me}\p{Cf}]$/u, 0],
  [
    /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Emoji_Presentation}\u3000-\u303f\u30fb\u30fc\uff00-\uff60]$/u,
    1,
  ],
  [
    /^[\p{Script=Tamil}\p{Script=Malayalam}\p{Script=Sinhala}\p{Script=Armenian}\p{Script=Ethiopic}\p{Script=Khmer}]$/u,
    0.85,
  ],
  [
    /^[\p{Script=Thai}\p{Script=Lao}\p{Script=Telugu}\p{Script=Kannada}\p{Script=Oriya}\p{Script=Georgian}]$/u,
    0.65,
  ],
  [/^./su, 0.55],
]

/** For characters that only the browser's own fonts have. */
function estimate(text: string, ends: Float64Array, offset: number, origin: number): number {
  let at = offset
  for (const character of text) {
    origin += estimatedWidths.find(([characters]) => characters.test(character))![1]
    for (let unit = 0; unit < character.length; unit++) ends[at++] = origin
  }
  return origin
}

interface ShapedText {
  /** Where each code unit ends, in parts of the font size. */
  ends: Float64Array
  /** The font of each code unit by its place in the set, if any but the first is needed. */
  used: Uint8Array | undefined
}

const fontSets = new Map<string, FontSet>()

function fontSetOf(style: TextStyle): FontSet {
  const { fontFamily = defaultFamily, fontWeight = 400, fontStyle = 'normal' } = style
  const spaced = Boolean(style.letterSpacing)
  const tabular = Boolean(style.fontVariant?.includes('tabular-nums'))
  const key = `${fontFamily} ${fontWeight} ${fontStyle} ${spaced} ${tabular}`
  let set = fontSets.get(key)
  if (!set) {
    const features = { ...(spaced && { liga: false, clig: false }), ...(tabular && { tnum: true }) }
    const families = new Set([fontFamily, ...fallbackFamilies])
    const files = [...families].map(family => fontFileFor(family, fontWeight, fontStyle))
    set = new FontSet(
      files.filter(file => file !== undefined),
      features,
    )
    fontSets.set(key, set)
  }
  return set
}

/** Above and below the baseline. */
interface Extent {
  ascent: number
  descent: number
}

function extentOf(face: FontFace, size: number, lineHeight: number | undefined): Extent {
  let ascent = Math.round(face.ascent * size)
  let descent = Math.round(face.descent * size)
  // Browsers move the baseline up by a pixel rather than cut the tails of letters.
  if (descent < face.descent * size && ascent > 0) {
    ascent--
    descent++
  }
  const height = lineHeight ?? ascent + descent + Math.round(face.lineGap * size)
  const above = ascent + Math.floor((height - ascent - descent) / 2)
  return { ascent: above, descent: height - above }
}

const breaksOf = new Recent<readonly LineBreak[]>(10_000)

/**
 * Lays a text out as the page will, without asking it: for choosing between layouts and for first sizes. One text in
 * a hundred breaks differently in the browser, so never fix a box's height by it. An empty text takes no room.
 */
export function measureText(text: string, style: TextStyle, limits: TextLimits = {}): TextSize {
  return measureRuns([{ text, style }], limits)
}

/**
 * Measures a paragraph whose parts look different. The `Text` around them must not ask for higher lines than they do,
 * since its own style counts in every line.
 */
export function measureRuns(runs: readonly TextRun[], limits: TextLimits = {}): TextSize {
  return new Paragraph(runs, limits.scale ?? 1).layOut(
    limits.maxWidth ?? Number.POSITIVE_INFINITY,
    limits.maxLines ?? Number.POSITIVE_INFINITY,
  )
}

interface PlacedRun {
  start: number
  end: number
  size: number
  lineHeight: number | undefined
  faces: readonly FontFace[]
  used: Uint8Array | undefined
  /** How wide the hyphen of a divided word is. */
  hyphen: number
}

class Paragraph {
  readonly #text: string
  /** Where each code unit ends, in pixels from the start of an endless line. */
  readonly #ends: Float64Array
  readonly #runs: PlacedRun[] = []

  constructor(runs: readonly TextRun[], scale: number) {
    this.#text = runs.length === 1 ? runs[0]!.text : runs.map(run => run.text).join('')
    this.#ends = new Float64Array(this.#text.length)
    let start = 0
    let origin = 0
    for (const { text, style } of runs) {
      const size = (style.fontSize ?? defaultSize) * scale
      const spacing = style.letterSpacing ?? 0
      const set = fontSetOf(style)
      const { ends, used } = set.shape(text)
      for (let index = 0; index < ends.length; index++) {
        this.#ends[start + index] = origin + ends[index]! * size + (index + 1) * spacing
      }
      const lineHeight = style.lineHeight === undefined ? undefined : snappedDown(style.lineHeight * scale)
      const end = start + text.length
      const hyphen = text.includes(softHyphen) ? set.shape('-').ends[0]! * size + spacing : 0
      this.#runs.push({ start, end, size, lineHeight, faces: set.faces, used, hyphen })
      if (text) origin = this.#ends[end - 1]!
      start = end
    }
  }

  layOut(maxWidth: number, maxLines: number): TextSize {
    const text = this.#text
    let width = 0
    let height = 0
    let lineCount = 0
    let start = 0
    const whole = text.length > 0 && this.#widthOf(0, text.length) <= maxWidth && !text.includes('\n')
    const breaks = whole ? [] : breaksOf.get(text, () => findLineBreaks(text))
    let next = 0
    while (start < text.length && lineCount < maxLines) {
      let end = whole ? text.length : start
      for (; next < breaks.length; next++) {
        const { position, required } = breaks[next]!
        if (this.#widthOf(start, position) > maxWidth) break
        end = position
        if (required) {
          next++
          break
        }
      }
      if (end === start) end = this.#cutWord(start, maxWidth)
      width = Math.max(width, this.#widthOf(start, end))
      height += this.#heightOf(start, end)
      lineCount++
      start = end
    }
    return { width: snappedUp(width), height, lineCount, exceeded: start < text.length }
  }

  /** Blanks at the end of a line hang over its edge and don't count. */
  #widthOf(start: number, end: number): number {
    while (end > start && isBlank(this.#text.charCodeAt(end - 1))) end--
    if (end === start) return 0
    const width = this.#ends[end - 1]! - (start > 0 ? this.#ends[start - 1]! : 0)
    const isDivided = this.#text[end - 1] === softHyphen
    return isDivided ? width + this.#runs.find(run => end <= run.end)!.hyphen : width
  }

  /** A word too wide for a whole line breaks wherever the line is full. */
  #cutWord(start: number, maxWidth: number): number {
    const limit = maxWidth + (start > 0 ? this.#ends[start - 1]! : 0)
    let end = start
    do {
      end += this.#text.codePointAt(end)! > 0xffff ? 2 : 1
    } while (end < this.#text.length && this.#ends[end]! <= limit)
    return end
  }

  #heightOf(start: number, end: number): number {
    let ascent = Number.NEGATIVE_INFINITY
    let descent = Number.NEGATIVE_INFINITY
    const include = (extent: Extent) => {
      ascent = Math.max(ascent, extent.ascent)
      descent = Math.max(descent, extent.descent)
    }
    for (const run of this.#runs) {
      if (run.end <= start || run.start >= end) continue
      include(extentOf(run.faces[0]!, run.size, run.lineHeight))
      // With its natural height a line also makes room for the fonts that stepped in.
      if (!run.used || run.lineHeight !== undefined) continue
      const used = run.used.subarray(
        Math.max(start, run.start) - run.start,
        Math.min(end, run.end) - run.start,
      )
      for (const index of new Set(used)) {
        const face = run.faces[index]
        if (face) include(extentOf(face, run.size, undefined))
      }
    }
    return ascent + descent
  }
}

/** Where a word may be divided; it is seen only there. */
const softHyphen = '\u00ad'
const isBlank = (code: number) => code === 0x20 || code === 0x0a || code === 0x0d || code === 0x09

/** The width of the widest word: of what the page keeps in one line as long as that is wide enough. */
export function widestWord(text: string, style: TextStyle, scale = 1): number {
  let widest = 0
  let start = 0
  for (const { position } of breaksOf.get(text, () => findLineBreaks(text))) {
    widest = Math.max(widest, measureText(text.slice(start, position), style, { scale }).width)
    start = position
  }
  return widest
}
