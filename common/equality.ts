const hasEquals = (value: object): value is { equals(other: unknown): boolean } =>
  typeof (value as { equals?: unknown }).equals === 'function'

/**
 * Equal by value: primitives, dates, bytes, arrays, maps, sets, plain records, and classes with an `equals` of their
 * own. Every other instance is equal to itself alone, since its private fields can't be compared.
 */
export function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (hasEquals(a)) return a.equals(b)
  const prototype = Object.getPrototypeOf(a)
  if (prototype !== Object.getPrototypeOf(b)) return false
  if (Array.isArray(a) || a instanceof Uint8Array) {
    const other = b as ArrayLike<unknown>
    return a.length === other.length && a.every((item: unknown, index: number) => isEqual(item, other[index]))
  }
  if (a instanceof Date) return a.getTime() === (b as Date).getTime()
  if (a instanceof Map) {
    const other = b as Map<unknown, unknown>
    return (
      a.size === other.size &&
      [...a].every(([key, value]) => other.has(key) && isEqual(value, other.get(key)))
    )
  }
  if (a instanceof Set) {
    const other = b as Set<unknown>
    return a.size === other.size && [...a].every(value => other.has(value))
  }
  if (prototype !== Object.prototype && prototype !== null) return false
  // A field that is none and one that isn't there are the same.
  const fields = new Set([...Object.keys(a), ...Object.keys(b)])
  return [...fields].every(name => isEqual(a[name as keyof object], b[name as keyof object]))
}
