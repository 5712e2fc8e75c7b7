import { sortedBy } from './sorted_by.ts'
import { Unicode } from './unicode.ts'

const space = 0x20
const apostrophe = 0x27
const dash = 0x2d
const slash = 0x2f
const backslash = 0x5c
/** Never part of a key's words: . , : ' " */
const alwaysAtTheEnd = new Set([0x2e, 0x2c, 0x3a, apostrophe, 0x22])

/** What each code unit becomes; the ends of a range are joined by a dash. Everything else stays what it is. */
const folds: Record<string, string> = {
  a: '00C0-00C5 00E0-00E5 0100-0105 01CD-01CE 01DD-01E1 01FA-01FB 0200-0203',
  ae: '00C6 00E6 01FC 01FD',
  c: '00C7 00E7 0106-010D',
  d: '010E-0111',
  e: '00C8-00CB 00E8-00EB 0112-011B 0204-0207 0228-0229',
  g: '011C-0123',
  h: '0124-0127',
  i: '00CC-00CF 00EC-00EF 0128-0131 01CF-01D0 0208-020B',
  ij: '0132 0133',
  j: '0134-0135',
  k: '0136-0138',
  l: '0139-0142',
  mu: '00B5',
  n: '00D1 00F1 0143-014B',
  o: '00B0 00BA 00D2-00D6 00D8 00F2-00F6 00F8 014C-0151 01D1-01D2 01EA-01EB 020C-020F 022A-0231',
  oe: '0152 0153',
  r: '0154-0159',
  s: '015A-0161',
  ss: '00DF',
  t: '0162-0167',
  u: '00D9-00DC 00F9-00FC 0168-0173 01D3-01DC 0214-0217',
  w: '0174-0175',
  y: '0176-0178',
  z: '0179-017F',
  '!': '00A1',
  '?': '00BF',
  ' ': '0009-000D 0020 0085 00A0 1680 2000-200A 2028 2029 202F 205F 3000',
}

let foldTable: string[] | undefined

function newFoldTable(): string[] {
  const table = Array.from({ length: 0x10000 }, (_, codeUnit) => String.fromCharCode(codeUnit))
  for (const [text, ranges] of Object.entries(folds)) {
    for (const range of ranges.split(' ')) {
      const [first, last = first] = range.split('-').map(hex => Number.parseInt(hex, 16)) as [number, number?]
      table.fill(text, first, last + 1)
    }
  }
  return table
}

const fold = (codeUnit: number) => (foldTable ??= newFoldTable())[codeUnit]!
const isSpace = (codeUnit: number) => fold(codeUnit) === ' '
const outerSpace = /^[\s\u0085]+|[\s\u0085]+$/g
const plain = /^[a-z0-9]+(?: [a-z0-9]+)*$/

/** "the blue hour" sorts as "blue hour the". */
const withArticleLast = (key: string) => (key.startsWith('the ') ? `${key.slice(4)} the` : key)

/**
 * The key under which a name sorts the same everywhere: without regard to case, accents and ligatures, with
 * punctuation at its end. In a path, the slashes keep their places.
 */
function get(name: string, { isPath = false } = {}): string {
  const text = name.replace(outerSpace, '').toLowerCase()
  if (plain.test(text)) return withArticleLast(text)
  let key = ''
  let tail = ''
  let hasContent = false
  let afterSpace = true
  for (let position = 0; position < text.length; position++) {
    let codeUnit = text.charCodeAt(position)
    if (!Unicode.isSymbolOrPunctuation(codeUnit)) {
      hasContent = true
    } else if (hasContent) {
      const isWithinWord =
        codeUnit === apostrophe &&
        Unicode.isLetter(text.charCodeAt(position - 1)) &&
        Unicode.isLetter(text.charCodeAt(position + 1))
      if (isWithinWord) continue
      if (isPath && (codeUnit === slash || codeUnit === backslash)) {
        codeUnit = slash
      } else {
        tail += text[position]
        codeUnit = space
      }
    }
    if (codeUnit === dash) codeUnit = space
    if (alwaysAtTheEnd.has(codeUnit)) {
      tail += text[position]
      continue
    }
    if (afterSpace && isSpace(codeUnit)) continue
    const folded = fold(codeUnit)
    key += folded
    afterSpace = folded === ' '
  }
  return withArticleLast(tail ? `${key} ${tail}` : key) || '_'
}

/** Equal for spellings that name the same: nothing but letters and digits counts. */
function defaultMergeKey(name: string): string {
  let key = ''
  for (let position = 0; position < name.length; position++) {
    const codeUnit = name.charCodeAt(position)
    if (Unicode.isSymbolOrPunctuation(codeUnit)) continue
    const folded = fold(name[position]!.toLowerCase().charCodeAt(0))
    if (folded !== ' ' && folded !== '\ufeff') key += folded
  }
  return key
}

/** The items in the order of their names; what has the same key keeps its order. */
const sorted = <T>(items: readonly T[], nameOf: (item: T) => string): T[] =>
  sortedBy(items, item => get(nameOf(item)))

export const SortKey = { get, defaultMergeKey, sorted }
