import type { CarChunk } from './car_lists.ts'
import { bucketAt, characterAt, folded, type Run, runsOf } from './name_buckets.ts'

export interface ChunkLabels {
  /** Tells items apart that have the same key: a year, perhaps with month and day. */
  dateAt?(place: number): string
  /** As shown; without it, or where it belongs to another letter, the key stands in. */
  nameAt?(place: number): string
  /** The key under which a name is sorted. */
  nameSortKey?(name: string): string
}

interface Stretch extends Run {
  readonly label: string
}

/** A part of the list, from the label of its first stretch to that of its last. */
interface Group {
  readonly offset: number
  readonly count: number
  readonly first: string
  readonly last: string
  readonly children?: readonly Group[]
}

/**
 * Cuts a list that is sorted by name into parts with labels. Neither a part nor a level of parts is longer than the
 * threshold. None when the whole list isn't.
 */
export function chunkCarLibrary(
  count: number,
  threshold: number,
  keyAt: (place: number) => string,
  labels: ChunkLabels = {},
): CarChunk[] | undefined {
  if (threshold < 2) throw new RangeError(`threshold must be at least 2, not ${threshold}`)
  if (count <= threshold) return undefined
  const keys = Array.from({ length: count }, (_, place) => folded(keyAt(place)))
  let groups = [...packed({ keys, labels, threshold }, 0, count, 0)]
  while (groups.length > threshold) groups = parentsOf(groups, threshold)
  return chunksOf(groups)
}

/** Tells those apart that follow each other under the same label. */
export function numberRepeatedLabels(chunks: readonly CarChunk[]): CarChunk[] {
  const runs = runsOf(0, chunks.length, place => chunks[place]!.label)
  return [...runs].flatMap(({ value: label, start, end }) =>
    end - start === 1
      ? chunks[start]!
      : chunks
          .slice(start, end)
          .map((chunk, index): CarChunk => ({ ...chunk, label: numbered(label, index) })),
  )
}

interface Names {
  readonly keys: readonly string[]
  readonly labels: ChunkLabels
  readonly threshold: number
}

/** By the character at that depth; what is too much for one character is cut by the next ones. */
function* packed(names: Names, start: number, end: number, depth: number): Generator<Group> {
  const { keys } = names
  const stretches = runsOf(start, end, place => bucketAt(keys[place]!, depth)).map((run): Stretch => {
    const beginning = keys[run.start]!.slice(0, depth)
    const label = run.value === '' ? beginning.trimEnd() : beginning + run.value
    return { ...run, label: capitalised(label) }
  })
  yield* grouped(stretches, names.threshold, stretch => {
    if (depth === 0 && stretch.value === '#') return numberedParts(stretch, names.threshold)
    const own = keys.slice(stretch.start, stretch.end)
    const canBeCut = own.some(key => key !== own[0]) && own.some(key => key.length > depth)
    return canBeCut
      ? packed(names, stretch.start, stretch.end, depth + (stretch.value.length || 1))
      : packedByYear(names, stretch)
  })
}

/** Puts neighbours together as long as they fit. */
function* grouped(
  stretches: Iterable<Stretch>,
  threshold: number,
  cut: (stretch: Stretch) => Iterable<Group>,
): Generator<Group> {
  let open: Group | undefined
  for (const stretch of stretches) {
    const { start, end, label } = stretch
    if (open && end - open.offset <= threshold) {
      open = { ...open, count: end - open.offset, last: label }
      continue
    }
    if (open) yield open
    open = undefined
    if (end - start > threshold) yield* cut(stretch)
    else open = { offset: start, count: end - start, first: label, last: label }
  }
  if (open) yield open
}

/** Of those with the same key, such as one artist's albums. */
function* packedByYear({ keys, labels, threshold }: Names, { start, end }: Stretch): Generator<Group> {
  const name = sharedName(keys[start]!, start, labels)
  const yearAt = (place: number) => /^(\d{4})(\d{4})?$/.exec(folded(labels.dateAt?.(place) ?? ''))?.[1] ?? '#'
  const years = [...runsOf(start, end, yearAt)]
  if (years.length === 1) return yield* numberedParts({ start, end, label: name }, threshold)
  const stretches = years.map((run): Stretch => ({ ...run, label: `${name} ${run.value}` }))
  yield* grouped(stretches, threshold, stretch => numberedParts(stretch, threshold))
}

function sharedName(key: string, place: number, { nameAt, nameSortKey }: ChunkLabels): string {
  const name = nameAt?.(place).trim()
  if (!name || (nameSortKey && !isSortedUnder(key, nameSortKey(name))))
    return withCapitals(key.replace(/[\s\p{P}]+$/u, ''))
  return name
}

const withCapitals = (text: string): string => text.split(' ').filter(Boolean).map(capitalised).join(' ')

/** Whether a name's own key has the same letter as the one under which the server has sorted it. */
function isSortedUnder(key: string, nameKey: string): boolean {
  const letter = bucketAt(folded(key.split('\n')[0]!), 0)
  return letter !== '#' && folded(nameKey).startsWith(letter)
}

const numbered = (label: string, index: number) => `${label} (${index + 1})`

const numberedParts = ({ start, end, label }: Omit<Stretch, 'value'>, threshold: number): Group[] =>
  evenParts(end - start, threshold).map(([from, to], index) => {
    const own = numbered(label, index)
    return { offset: start + from, count: to - from, first: own, last: own }
  })

/** As few parts as possible, none longer than `most`, and of about the same length. */
function evenParts(count: number, most: number): [start: number, end: number][] {
  const parts = Math.ceil(count / most)
  const size = Math.floor(count / parts)
  const smaller = parts - (count % parts)
  const startOf = (index: number) => index * size + Math.max(0, index - smaller)
  return Array.from({ length: parts }, (_, index) => [startOf(index), startOf(index + 1)])
}

function parentsOf(groups: readonly Group[], threshold: number): Group[] {
  return evenParts(groups.length, threshold).map(([start, end]) => {
    const children = groups.slice(start, end)
    const first = children[0]!
    const last = children.at(-1)!
    const { offset } = first
    return { offset, count: last.offset + last.count - offset, first: first.first, last: last.last, children }
  })
}

const chunksOf = (groups: readonly Group[]): CarChunk[] =>
  numberRepeatedLabels(
    groups.map(({ offset, count, first, last, children }) => ({
      offset,
      count,
      label: joined(first, last),
      ...(children && { children: chunksOf(children) }),
    })),
  )

/** "A–C". Words that both begin with aren't repeated, if a single one is left: "Red Fern–Maple". */
function joined(first: string, last: string): string {
  if (first === last) return first
  let common = 0
  while (common < first.length && first[common] === last[common]) common++
  const shared = first.slice(0, common).lastIndexOf(' ') + 1
  const isShort = !first.includes(' ', shared) && !last.includes(' ', shared)
  return `${first}–${isShort ? last.slice(shared) : last}`
}

/** The German ß has no capital of its own. */
function capitalised(text: string): string {
  const first = characterAt(text, 0) ?? ''
  const capital = first.toUpperCase()
  return [...capital].length === 1 ? capital + text.slice(first.length) : text
}
