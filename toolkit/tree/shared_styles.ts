import type { Json } from '../protocol.ts'

/** Styles that many elements have. The page gets each once; elements then name it by its number. */
export const sharedStyles: Json[] = []

const numbers = new Map<string, number>()
const ofObject = new WeakMap<object, number>()
/** Styles that have been used once so far: most of those that follow a changing value never come again. */
let usedOnce = new Set<string>()
const mostUsedOnce = 5000

/** The number of a style that is used again; the style itself while it is the first of its kind. */
export function shareStyle(style: Json): Json {
  if (typeof style !== 'object' || style === null) return style
  const known = ofObject.get(style)
  if (known !== undefined) return known
  const text = JSON.stringify(style)
  let number = numbers.get(text)
  if (number === undefined) {
    if (!usedOnce.delete(text)) {
      if (usedOnce.size === mostUsedOnce) usedOnce = new Set()
      usedOnce.add(text)
      return style
    }
    number = sharedStyles.length
    numbers.set(text, number)
    sharedStyles.push(style)
  }
  ofObject.set(style, number)
  return number
}
