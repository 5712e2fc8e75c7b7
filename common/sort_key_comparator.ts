const isDigit = (text: string) => text >= '0' && text <= '9'

/** The digits from there on, without leading zeros, and where they end. */
function numberAt(text: string, start: number): { digits: string; end: number } {
  let end = start
  while (end < text.length && isDigit(text[end]!)) end++
  return { digits: text.slice(start, end).replace(/^0+/, ''), end }
}

/** Numbers of any length go by their value. */
const compareNumbers = (a: string, b: string) => a.length - b.length || (a < b ? -1 : a > b ? 1 : 0)

/** The order in which people expect names: "Track 2" before "Track 10", and capital letters as small ones. */
export function SortKeyComparator(a: string, b: string): number {
  let i = 0
  let j = 0
  while (i < a.length) {
    if (j >= b.length) return 1
    const x = a[i]!.toLowerCase()
    const y = b[j]!.toLowerCase()
    if (isDigit(x) && isDigit(y)) {
      const one = numberAt(a, i)
      const other = numberAt(b, j)
      const order = compareNumbers(one.digits, other.digits)
      if (order !== 0) return order
      i = one.end
      j = other.end
    } else {
      if (x !== y) return x.charCodeAt(0) - y.charCodeAt(0)
      i++
      j++
    }
  }
  return j < b.length ? -1 : 0
}

const split = (key: string): [primary: string, rest: string] => {
  const end = key.indexOf('\n')
  return end < 0 ? [key, ''] : [key.slice(0, end), key.slice(end)]
}

/**
 * For keys of two lines, of which the second decides between equal ones, always from the first to the last. Those without
 * a first line are at the end in both directions.
 */
export const CompoundSortKeyComparator = {
  get:
    (isAscending: boolean) =>
    (a: string, b: string): number => {
      const [one, rest] = split(a)
      const [other, otherRest] = split(b)
      if (!one !== !other) return one ? -1 : 1
      const order = isAscending ? SortKeyComparator(one, other) : SortKeyComparator(other, one)
      return order || (rest < otherRest ? -1 : rest > otherRest ? 1 : 0)
    },
}
