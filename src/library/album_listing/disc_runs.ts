import type { AlbumDisc, AlbumDiscs } from '#src/records/album_discs.ts'

export const discOf = ({ discs }: AlbumDiscs, mediaNumber: number): AlbumDisc | undefined =>
  discs.find(disc => disc.mediaNumber === mediaNumber)

/** Items of one disc that follow each other. */
export interface DiscRun<T> {
  readonly mediaNumber: number
  readonly items: T[]
}

export function discRuns<T>(items: readonly T[], mediaNumberOf: (item: T) => number): DiscRun<T>[] {
  const runs: DiscRun<T>[] = []
  for (const item of items) {
    const mediaNumber = mediaNumberOf(item)
    const last = runs.at(-1)
    if (last?.mediaNumber === mediaNumber) last.items.push(item)
    else runs.push({ mediaNumber, items: [item] })
  }
  return runs
}

/** What labels the ruler beside a long list of discs. */
export type DiscRulerMode = 'none' | 'discs' | 'years'

/** Years do where each disc has one, and they go up. */
export function discRulerMode(mediaNumbers: Iterable<number>, discs: AlbumDiscs): DiscRulerMode {
  const numbers = [...new Set(mediaNumbers)].sort((a, b) => a - b)
  if (numbers.length < 4) return 'none'
  const years = numbers.map(number => discOf(discs, number)?.year)
  const goUp = years.every(
    (year, index) => year !== undefined && (index === 0 || year >= (years[index - 1] ?? year)),
  )
  return goUp && years[0] !== years.at(-1) ? 'years' : 'discs'
}

/** Without those at the start that can't be played. */
export function fromFirstPlayable<T>(items: readonly T[], isPlayable: (item: T) => boolean): T[] {
  const first = items.findIndex(isPlayable)
  return first < 0 ? [] : items.slice(first)
}
