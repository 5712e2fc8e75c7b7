import { Double } from '#common/double.ts'
import { isDouble, isWholeNumber, parseTypedJson, typedJsonText } from '#common/typed_json.ts'
import type { Bit } from '#src/bits/bit.ts'
import { BitOverrideView } from '#src/bits/bit_override_view.ts'

/**
 * What the service sent, or else what the application goes by without it: it may not even start with an override of another
 * kind. Where neither is known, what a developer has put there.
 */
export function detectedBitValue(bit: Bit): unknown {
  const { serverValue, overrideValue } = new BitOverrideView(bit)
  return serverValue ?? bit.usualValue ?? overrideValue
}

const isMap = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)
const wholeNumber = /^[+-]?\d+$/
const realNumber = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i

function wholeNumberIn(text: string): number | undefined {
  const number = wholeNumber.test(text) ? Number(text) : undefined
  return Number.isSafeInteger(number) ? number : undefined
}

function realNumberIn(text: string): Double | undefined {
  const number = realNumber.test(text) ? Number(text) : undefined
  return Number.isFinite(number) ? new Double(number!) : undefined
}

function jsonIn(text: string, isOfKind: (value: unknown) => boolean): unknown {
  try {
    const value = parseTypedJson(text)
    return isOfKind(value) ? value : undefined
  } catch {
    return undefined
  }
}

const guess = (text: string) =>
  /^(true|false)$/i.test(text)
    ? text.toLowerCase() === 'true'
    : (wholeNumberIn(text) ?? realNumberIn(text) ?? text)

/** How a text is read when the value so far is of this kind. The first that fits holds. */
const kinds = [
  { name: 'a JSON list', includes: Array.isArray, read: (text: string) => jsonIn(text, Array.isArray) },
  { name: 'double', includes: isDouble, read: realNumberIn },
  { name: 'a JSON map', includes: isMap, read: (text: string) => jsonIn(text, isMap) },
  { name: 'int', includes: isWholeNumber, read: wholeNumberIn },
  { name: 'a value', includes: (value: unknown) => typeof value === 'string', read: (text: string) => text },
  { name: 'a value', includes: () => true, read: guess },
] as const

/** The typed text as a value of the same kind as `detected`; throws when it is none. */
export function parseOverride(text: string, detected: unknown): unknown {
  const { name, read } = kinds.find(({ includes }) => includes(detected))!
  const value = read(text)
  if (value === undefined) throw new TypeError(`expected ${name}`)
  return value
}

/** As a person would type it, or reads it. */
export function bitValueText(value: unknown): string {
  if (value === undefined) return ''
  return typeof value === 'object' && !(value instanceof Double) ? typedJsonText(value) : String(value)
}
