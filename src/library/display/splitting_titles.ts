/** Of parts of fewer letters, one would look lost on its line. */
const shortestPart = 2

function partsAt(title: string, position: number): [string, string] {
  return [title.slice(0, position).trim(), title.slice(position).trim()]
}

/** Neither part is longer than `ratio` times the other. */
function isBalanced([left, right]: [string, string], ratio: number): boolean {
  const [shorter, longer] = left.length < right.length ? [left, right] : [right, left]
  return shorter.length >= shortestPart && longer.length <= ratio * shorter.length
}

function splitAt(title: string, position: number): string {
  const parts = partsAt(title, position)
  return parts.some(({ length }) => length < shortestPart) ? title : parts.join('\n')
}

const canBeSplit = ({ length }: string) => length >= 6 && length <= 50

/** What ends the first line, and how many of its letters stay there. The first that is found counts. */
const usualBreaks = [
  ['and The', 3],
  ['of The', 0],
  ['& The', 1],
  ['(', 0],
  ['[', 0],
  [' - ', 3],
  [' and ', 0],
  [' & ', 2],
  [', ', 1],
  [' / ', 2],
  [': ', 1],
] as const
const nameBreaks = [['The ', 3], ...usualBreaks] as const

/** Positions around the middle, nearest first, as both ways of splitting look for a space. */
function* around(length: number): Generator<number> {
  const half = Math.floor(length / 2)
  for (let step = 0; step <= half; step++) yield* [half + 1 - 2 * step, half - 2 * step, half + 1 + step]
}

/** A name of people or groups in two lines, or as it is. */
export function splitTitleString(title: string): string {
  if (!canBeSplit(title)) return title
  const found = nameBreaks.find(([text]) => title.includes(text))
  if (found) return splitAt(title, title.indexOf(found[0]) + found[1])
  const space = around(title.length).find(position => title[position] === ' ')
  return space !== undefined && isBalanced(partsAt(title, space), 3) ? splitAt(title, space) : title
}

const titleBreaks = usualBreaks.map(([text, offset]) => {
  const literal = RegExp.escape(text)
  return [new RegExp(/^\w/.test(text) ? `\\b${literal}` : literal, 'i'), offset] as const
})

function balancedSpace(title: string, ratio: number): number | undefined {
  const middle = Math.floor(title.length / 2) - 1
  for (let step = 0; step < middle; step++) {
    const found = [middle - 2 * step, middle - 2 * step - 1, middle + step].find(
      position => title[position] === ' ' && isBalanced(partsAt(title, position), ratio),
    )
    if (found !== undefined) return found
  }
  return undefined
}

/** An album's title in two lines, or as it is. */
export function smartSplitTitle(title: string): string {
  if (!canBeSplit(title)) return title
  if (title.startsWith('The ')) return splitAt(title, 3)
  for (const [pattern, offset] of titleBreaks) {
    const start = title.search(pattern)
    if (start >= 0) return splitAt(title, start + offset)
  }
  const space = balancedSpace(title, 2) ?? balancedSpace(title, 3)
  return space === undefined ? title : splitAt(title, space)
}
