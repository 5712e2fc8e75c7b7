/*
 * Compares the app's text filter and its sort keys with straightforward versions of the same
 * tasks, over 100,000 made-up names. The yardsticks normalise each name with regular expressions,
 * and a limit of 1 means that the app's code must not be slower than they are.
 */
import { SortKey } from '#common/sort_key.ts'
import { TextFilter } from '#common/text_filter.ts'
import type { Benchmark } from './benchmark.ts'

const words = 'The Blue Hour Café Señor Röck Roll Don’t Stop! Night & Day Ænima 1984 (Remix) Straße of'.split(
  ' ',
)

/** 100,000 names of one to five words, the same in every run. */
function madeNames(): string[] {
  // A multiplicative generator with a fixed start, so no run differs from another. The products
  // stay below 2 to the power of 53 and are therefore exact. The first state is 48271, whose
  // remainder by 5 is 1, so the first name has two words.
  let state = 1
  const below = (limit: number) => (state = (state * 48271) % 2147483647) % limit
  return Array.from({ length: 100_000 }, () => {
    const name = Array.from({ length: 1 + below(5) }, () => words[below(words.length)])
    return `${name.join(' ')} ${below(1000)}`
  })
}

/** The best of several runs, since the first ones also compile. */
function timeOf(run: () => unknown): number {
  const times = Array.from({ length: 7 }, () => {
    const start = performance.now()
    run()
    return performance.now() - start
  })
  return Math.min(...times)
}

/**
 * Decomposing splits an accented letter into letter and mark, and the mark is then dropped with
 * digits and punctuation: 'Café 12' becomes 'cafe ' with the space left.
 */
const lettersAlone = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[^\p{L}\s]/gu, '')
    .toLowerCase()

/**
 * Looked up after lowercasing, so capital forms need no entries.
 */
const expansions = new Map([...'æœßµ'].map((ligature, index) => [ligature, ['ae', 'oe', 'ss', 'mu'][index]!]))

/** The rules of a sort key, written down as they are told. */
function plainKey(name: string): string {
  const text = name.trim().toLowerCase().normalize('NFD').replace(/\p{M}/gu, '')
  const tail: string[] = []
  let key = ''
  for (const character of text) {
    const isMark = /[\p{P}\p{S}]/u.test(character)
    if (isMark) tail.push(character)
    // A mark counts as a space here and is kept for the end, and a space after another is skipped.
    // 'Night & Day' gives 'night day' and, with its tail, 'night day &'.
    const next = isMark ? ' ' : (expansions.get(character) ?? character)
    if (next !== ' ' || !key.endsWith(' ')) key += next
  }
  if (tail.length > 0) key += ` ${tail.join('')}`
  // Comes after the tail, so 'The Night & Day' ends up as 'night day & the'.
  return key.startsWith('the ') ? `${key.slice(4)} the` : key
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a text filter over 100,000 names, against a search in their bare letters',
    limit: 1,
    async run() {
      const names = madeNames()
      const ours = timeOf(() => {
        // Made inside the timed part, so preparing the filter counts, whereas the yardstick gets
        // its search text ready beforehand.
        const filter = new TextFilter('cafe blue')
        return names.filter(name => filter.matches(name))
      })
      const typed = lettersAlone('cafe blue')
      return { ours, yardstick: timeOf(() => names.filter(name => lettersAlone(name).includes(typed))) }
    },
  },
  {
    name: 'sorting 100,000 names by their sort keys, against keys built by the plain rules',
    limit: 1,
    async run() {
      const names = madeNames()
      const ours = timeOf(() => SortKey.sorted(names, name => name))
      // Each key is built once for a name and not at each comparison.
      const yardstick = timeOf(() =>
        names
          .map(name => [plainKey(name), name] as const)
          .sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0))
          .map(([, name]) => name),
      )
      return { ours, yardstick }
    },
  },
]
