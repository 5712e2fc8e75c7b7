import { Double } from './double.ts'

/** Whether this is a whole number, not one that merely has no fraction at the moment. */
export function isWholeNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value)
}

export function isDouble(value: unknown): value is Double | number {
  return value instanceof Double || (typeof value === 'number' && !Number.isInteger(value))
}

/** Reads JSON in which 3.0 and 3 differ: numbers written with a point or an exponent come as `Double`. */
export function parseTypedJson(
  text: string,
  revive: (key: string, value: unknown) => unknown = (_, value) => value,
): unknown {
  return JSON.parse(text, (key, value, { source }) =>
    revive(key, typeof value === 'number' && source && /[.eE]/.test(source) ? new Double(value) : value),
  )
}

/** Writes a `Double` so that `parseTypedJson` reads it as one again. */
export function typedJsonText(value: unknown): string {
  return JSON.stringify(value, function (this: Record<string, unknown>, key, written) {
    const original = this[key]
    return original instanceof Double && Number.isFinite(original.value)
      ? JSON.rawJSON(original.toString())
      : written
  })
}
