/*
 * Turns a translated text into pieces in one pass from left to right. The readers share one
 * position and call each other, so plural forms can hold arguments themselves.
 */
import type { PluralForms } from './plural.ts'

/** A part of a text: words, the place of an argument, or forms of which the argument chooses one. */
export type Piece = string | { name: string; forms?: PluralForms<Piece[]> }

/** Reads "{count, plural, one {1 track} other {{count} tracks}} by {artist}". */
export function readText(text: string): Piece[] {
  let at = 0
  // The patterns are sticky and match only right at the position; a miss leaves it where it was.
  // Setting lastIndex each time matters for formStart, which all calls share.
  const next = (pattern: RegExp): RegExpExecArray | null => {
    pattern.lastIndex = at
    const found = pattern.exec(text)
    if (found) at = pattern.lastIndex
    return found
  }
  const expect = (pattern: RegExp, what: string): RegExpExecArray => {
    const found = next(pattern)
    if (!found) throw new SyntaxError(`${what} is missing before "${text.slice(at, at + 20)}"`)
    return found
  }

  // Stops at a "}" or at the end and leaves it to the caller to say which is right.
  const readPieces = (): Piece[] => {
    const pieces: Piece[] = []
    for (;;) {
      const words = next(/[^{}]+/y)
      if (words) pieces.push(words[0])
      else if (next(/\{/y)) pieces.push(readArgument())
      else return pieces
    }
  }
  const readArgument = (): Piece => {
    const name = expect(/\w+/y, 'The name of an argument')[0]
    if (next(/\}/y)) return { name }
    expect(/, *plural *, */y, '"}" or ", plural, "')
    const forms: Partial<PluralForms<Piece[]>> = {}
    for (let form = next(formStart); form; form = next(formStart)) {
      // "zero {}" gives an empty list, which still counts as a form.
      forms[form[1] as keyof PluralForms] = readPieces()
      expect(/\}\s*/y, '"}" after a plural form')
    }
    expect(/\}/y, '"}" after the plural forms, or one of their names,')
    const { other } = forms
    if (!other) throw new SyntaxError(`The plural form "other" of ${name} is missing`)
    return { name, forms: { ...forms, other } }
  }

  const pieces = readPieces()
  // Only a stray "}" can stop the outermost reading early, as in "a} b".
  if (at < text.length) throw new SyntaxError(`"{" is missing before "${text.slice(at, at + 20)}"`)
  return pieces
}

const formStart = /(zero|one|two|few|many|other) *\{/y
