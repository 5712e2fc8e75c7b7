const longestText = 50
const nonLetters = '[^\\p{L}\\s]*'
const marks = '[\\p{Dia}]*'

/** Typed like this, in lower case, they stand for the ligature as well. What may follow each belongs to it. */
const ligatures = new Map([
  ['ae', `(Æ|Ǽ|Ǣ|æ|ǽ|ǣ|a(\\p{Dia})*e(\\p{Dia})*)${nonLetters}`],
  ['ss', '((ss)|ß)(\\p{Dia}|[^\\p{L}\\s])*'],
  ['ij', '((ij)|ĳ)(\\p{Dia}|[^\\p{L}\\s])*'],
  ['mu', '((mu)|µ|Μ|μ)(\\p{Dia}|[^\\p{L}\\s])*'],
  ['oe', `(Œ|œ|ɶ|o(\\p{Dia})*e(\\p{Dia})*)${nonLetters}`],
])

/** Characters that stand for each other, whichever of them is typed. */
const alike: [typed: string, pattern: string][] = [
  ['!', '(!|¡)'],
  ['"«»“”„‟', '(«|»|„|“|‟|”|")'],
  ["'ʼ՚‘’＇", "('|ʼ|՚|＇|‘|’)"],
  ['-', '(-|‐|﹣|－|–)'],
  ['?', '(\\?|¿)'],
  ['k', `(k|Κ|κ)${marks}`],
  ['l', `(l|Ŀ|ŀ)${marks}`],
  ['o', `(o|Ø|ø)${marks}`],
  // Without regard to case, the long s is any s.
  ['z', `(z|(?-i:ſ))${marks}`],
]
const alternatives = new Map(alike.flatMap(([typed, pattern]) => [...typed].map(one => [one, pattern])))

function patternOf(character: string): string {
  const known = alternatives.get(character)
  if (known) return known
  const parts = character.normalize('NFD')
  if (!/^\p{L}/u.test(character)) return RegExp.escape(parts)
  return RegExp.escape(parts.replace(/\p{M}/gu, '')) + marks
}

function buildRegExp(filterText: string): RegExp | undefined {
  // What is cut must not end in half a character.
  const start = filterText
    .trim()
    .slice(0, longestText)
    .replace(/[\ud800-\udbff]$/, '')
  const text = [...start.normalize('NFC')]
  if (text.length === 0) return undefined
  let source = ''
  for (let position = 0; position < text.length; position++) {
    const character = text[position]!
    const ligature = ligatures.get(character + text[position + 1])
    if (ligature) {
      source += ligature
      position++
    } else if (/[\s\u0085]/.test(character)) {
      source += '[^\\p{L}]+'
    } else {
      source += patternOf(character) + (position < text.length - 1 ? nonLetters : '')
    }
  }
  return new RegExp(source, 'iu')
}

/**
 * Finds names by a typed text, without regard to case, accents, ligatures, the kind of quotes and dashes, and whatever
 * punctuation stands between letters. A blank text finds everything.
 */
export class TextFilter {
  readonly text: string
  /** Finds the same in decomposed texts, for showing what has matched; a blank text has none. */
  readonly pattern: RegExp | undefined

  constructor(text: string) {
    this.text = text
    this.pattern = buildRegExp(text)
  }

  matches(name: string): boolean {
    if (!this.pattern) return true
    return this.pattern.test((/[^\0-\x7f]/.test(name) ? name.normalize('NFD') : name).toLowerCase())
  }
}

/** What is typed into a list's filter; none when it is blank. */
export const filterTextOf = (typed: string | undefined): string | undefined => typed?.trim() || undefined
