/*
 * Picks a font file for a family, weight and style, and measures text with it without a browser.
 * Text is split at spaces; each word is summed from cached letter widths and pair corrections, and
 * only where that sum is not a number is the whole word shaped by fontkit. Not a number is thus a
 * signal that runs through the sums, not an error. Opened fonts and faces are kept for the life of
 * the module, so what was measured once serves later calls.
 */
import { join } from 'node:path'
import { type Font, openSync } from 'fontkit'
import { type FontFile, fontFiles } from './fonts.ts'
import { Recent } from './recent.ts'

const folder = join(import.meta.dirname, '../../assets/fonts')

const opened = new Map<string, Font>()

function fontOf(file: string): Font {
  let font = opened.get(file)
  if (!font) opened.set(file, (font = openSync(join(folder, file)) as Font))
  return font
}

/** The file that CSS would choose for this weight and style, if the family is ours. */
export function fontFileFor(
  family: string,
  weight: number,
  style: 'normal' | 'italic',
): FontFile | undefined {
  const ofFamily = fontFiles.filter(file => file.family === family)
  const ofStyle = ofFamily.filter(file => file.style === style)
  // A family without the wanted style still gives a file, in another style; only an unknown family
  // gives undefined.
  const candidates = ofStyle.length ? ofStyle : ofFamily
  const lighterFirst = weight <= 500
  // The added 1000 or 2000 outweighs differences in weight, so the preferred direction wins first
  // and nearness decides within it. For 400, a file of 500 scores 100, one of 300 scores 1100 and
  // one of 600 scores 2200. For 600, 700 scores 1100 and 500 scores 2100.
  const distance = (file: FontFile) => {
    const away = file.weight - weight
    if (away === 0) return 0
    // From 400 on, what is heavier but not beyond 500 comes before what is lighter.
    if (weight >= 400 && lighterFirst && away > 0 && file.weight <= 500) return away
    return Math.abs(away) + (away < 0 === lighterFirst ? 1000 : 2000)
  }
  return candidates.toSorted((a, b) => distance(a) - distance(b))[0]
}

const scriptOf = (text: string) =>
  /[\u0400-\u052f]/.test(text) ? 'cyrl' : /[\u0370-\u03ff]/.test(text) ? 'grek' : 'latn'

const space = 0x20
const tab = 9
const softHyphen = 0xad
/**
 * These are asked about before standsAlone, whose first range also takes in the soft hyphen and
 * the codes from 0x7f to 0x9f.
 */
const isControl = (code: number) => code < space || (code >= 0x7f && code < 0xa0) || code === softHyphen

/** Latin, Greek, Cyrillic and symbols: no accents that combine, no joining letters, no halves of a character. */
const standsAlone = (code: number) =>
  (code >= space && code < 0x300) ||
  (code >= 0x370 && code < 0x483) ||
  (code >= 0x48a && code < 0x530) ||
  (code >= 0x1e00 && code < 0x2000) ||
  (code >= 0x2010 && code < 0x2028) ||
  (code >= 0x2030 && code < 0x2060) ||
  (code >= 0x2070 && code < 0x20d0) ||
  (code >= 0x2100 && code < 0x2800)

/** One font file with certain features on or off. All widths are parts of the font size. */
export class FontFace {
  readonly ascent: number
  readonly descent: number
  readonly lineGap: number
  readonly #font: Font
  readonly #features: Record<string, boolean>
  readonly #units: number
  readonly #letters = new Map<number, number>()
  /** What two neighbours take more or less than each alone; not a number where they melt into one. */
  readonly #pairs = new Map<number, number>()
  /**
   * Holds ends counted from zero, so that a word can be reused wherever it stands in a line.
   */
  readonly #words = new Recent<Float64Array>(5000)
  readonly #known = new Map<number, boolean>()

  constructor(file: FontFile, features: Record<string, boolean>) {
    this.#font = fontOf(file.file)
    this.#features = features
    this.#units = this.#font.unitsPerEm
    const table = this.#font['OS/2']
    const [ascent, descent, gap] = table.fsSelection.useTypoMetrics
      ? [table.typoAscender, table.typoDescender, table.typoLineGap]
      : [this.#font.ascent, this.#font.descent, this.#font.lineGap]
    // The descent changes its sign, so a font with 1000 units and a descent of -250 gets 0.25.
    // Lines given with the file are taken as they are.
    const lines = file.lines ?? [ascent / this.#units, -descent / this.#units, gap / this.#units]
    ;[this.ascent, this.descent, this.lineGap] = lines
  }

  has(codePoint: number): boolean {
    let known = this.#known.get(codePoint)
    if (known === undefined) this.#known.set(codePoint, (known = this.#font.hasGlyphForCodePoint(codePoint)))
    return known
  }

  /** Writes where each code unit of the text ends, counted from `origin`, from `ends[offset]` on. */
  advance(text: string, ends: Float64Array, offset: number, origin: number): number {
    let at = 0
    while (at < text.length) {
      const isSpace = text.charCodeAt(at) === space
      let end = at + 1
      if (!isSpace) while (end < text.length && text.charCodeAt(end) !== space) end++
      // Each space is a piece of its own, so words are cached without the spaces around them.
      origin = isSpace
        ? (ends[offset + at] = origin + this.#letter(space))
        : this.#word(text, at, end, ends, offset, origin)
      if (end < text.length) {
        // A pair across a word's edge that can't be measured counts as 0, or it would spoil every
        // end after it. The correction also goes into the end already written, so that the next
        // piece starts exactly there.
        const closer = this.#pair(text.charCodeAt(end - 1), text.charCodeAt(end)) || 0
        origin = ends[offset + end - 1] = origin + closer
      }
      at = end
    }
    return origin
  }

  /** Letter by letter, with what each pair is closer or wider; that is many times quicker than shaping the word. */
  #word(text: string, from: number, to: number, ends: Float64Array, offset: number, origin: number): number {
    let sum = origin
    for (let index = from; index < to; index++) {
      const code = text.charCodeAt(index)
      sum += this.#letter(code)
      if (index + 1 < to) sum += this.#pair(code, text.charCodeAt(index + 1))
      ends[offset + index] = sum
    }
    // One unknown letter or pair makes the sum not a number, and it stays so to the end of the
    // word. Shaping then overwrites all ends that the loop has written.
    return Number.isNaN(sum) ? this.#shapedWord(text.slice(from, to), ends, offset + from, origin) : sum
  }

  #shapedWord(word: string, ends: Float64Array, offset: number, origin: number): number {
    const shaped = this.#words.get(word, () => this.#shape(word))
    for (let index = 0; index < word.length; index++) ends[offset + index] = origin + shaped[index]!
    return origin + shaped[word.length - 1]!
  }

  /** For ligatures, accents that combine and scripts whose letters change with their neighbours. */
  #shape(word: string): Float64Array {
    const ends = new Float64Array(word.length)
    const { glyphs, positions } = this.#font.layout(word, this.#features, scriptOf(word))
    let at = 0
    let origin = 0
    glyphs.forEach((glyph, index) => {
      const width = positions[index]!.xAdvance / this.#units
      // Counted in code units, as the ends are, so a character beyond 0xffff takes two. The limit
      // keeps a glyph from writing past the word.
      const length = Math.min(String.fromCodePoint(...glyph.codePoints).length, word.length - at)
      // A ligature's width is shared evenly: one for two letters that is 0.6 wide ends them at 0.3
      // and 0.6.
      for (let unit = 1; unit <= length; unit++) ends[at + unit - 1] = origin + (width * unit) / length
      at += length
      origin += width
    })
    // Units that no glyph accounted for end at the full width. The last unit is always set to it,
    // since the caller reads the word's width there.
    return ends.fill(origin, Math.min(at, word.length - 1))
  }

  #letter(code: number): number {
    let width = this.#letters.get(code)
    if (width === undefined) {
      // Asking for the space from within a tab ends at once, as a space is no control character.
      if (isControl(code)) width = code === tab ? 8 * this.#letter(space) : 0
      else width = standsAlone(code) ? this.#layout(String.fromCharCode(code)).width : Number.NaN
      this.#letters.set(code, width)
    }
    return width
  }

  #pair(first: number, second: number): number {
    // Code units are below 0x10000, so no two pairs share a key.
    const key = first * 0x10000 + second
    let closer = this.#pairs.get(key)
    if (closer === undefined) {
      closer = isControl(first) || isControl(second) ? 0 : this.#closer(first, second)
      this.#pairs.set(key, closer)
    }
    return closer
  }

  #closer(first: number, second: number): number {
    const together = this.#layout(String.fromCharCode(first, second))
    // If two letters take 0.6 and 0.55 alone but 1.1 together, the pair gives -0.05. Any other
    // number of glyphs than two means that they can't be told apart by a sum.
    return together.count === 2 ? together.width - this.#letter(first) - this.#letter(second) : Number.NaN
  }

  #layout(text: string): { width: number; count: number } {
    const run = this.#font.layout(text, this.#features, scriptOf(text))
    return { width: run.advanceWidth / this.#units, count: run.glyphs.length }
  }
}

const faces = new Map<string, FontFace>()

export function faceOf(file: FontFile, features: Record<string, boolean>): FontFace {
  const key = file.file + Object.keys(features)
  let face = faces.get(key)
  if (!face) faces.set(key, (face = new FontFace(file, features)))
  return face
}
