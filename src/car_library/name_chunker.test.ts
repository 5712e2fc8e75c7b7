/*
 * Writes the nested parts that `chunkCarLibrary` returns as one line of text, so that a case can
 * state its whole tree as a string. Fixed lists cover the cutting by letters, by years and by
 * numbers. Random words then check what must hold whatever the names: the parts cover the list in
 * order, and neither a part nor a level exceeds the threshold.
 */
import { expect, test } from 'vitest'
import { chanceOf } from '#common/testing/chance.ts'
import type { CarChunk } from './car_lists.ts'
import { type ChunkLabels, chunkCarLibrary, numberRepeatedLabels } from './name_chunker.ts'

/** "A 0+3", with the smaller parts in brackets. */
const textOf = (chunks: readonly CarChunk[] | undefined): string | undefined =>
  chunks
    ?.map(({ label, offset, count, children }) => {
      const parts = children ? ` [${textOf(children)}]` : ''
      return `${label} ${offset}+${count}${parts}`
    })
    .join(', ')

const chunks = (keys: readonly string[], threshold: number, labels?: ChunkLabels) =>
  textOf(chunkCarLibrary(keys.length, threshold, place => keys[place]!, labels))

// In the third case A holds three keys, one more than fits, and is cut by the second letter into
// Am–Ap and Az. With B that makes three groups for a limit of two, so they get parents of one and
// two groups.
test.each<[keys: string, threshold: number, expected: string | undefined]>([
  ['amber|apex/two|azure|birch|blé|bluff|cedar', 3, 'A 0+3, B 3+3, C 6+1'],
  ['amber|apex/two|azure|birch|blé|bluff|cedar', 7, undefined],
  ['amber|apex|azure|birch', 2, 'Am–Ap 0+2 [Am–Ap 0+2], Az–B 2+2 [Az 2+1, B 3+1]'],
  ['1|2|3|&|a', 3, '# (1) 0+2, # (2) 2+2, A 4+1'],
  ['ab|abc|abd', 2, 'Ab–Abc 0+2, Abd 2+1'],
  ['red fern|red maple|red oak', 2, 'Red f–m 0+2, Red o 2+1'],
  ['ßa|ßb|ßc|x', 3, 'ß 0+3, X 3+1'],
  ['𝒜a|𝒜b|𝒜c|𝒜d', 3, '𝒜a–𝒜c 0+3, 𝒜d 3+1'],
])('%s by %d: %s', (keys, threshold, expected) => {
  expect(chunks(keys.split('|'), threshold)).toBe(expected)
})

test('items with one key are told apart by their years, and then by numbers', () => {
  const keys = Array<string>(5).fill('the quartz echo.')
  // Only the first four digits count, so 19760301 joins the 1976 next to it, and the years form
  // runs of two and three.
  const years = ['1974', '1974', '19760301', '1976', '1976']
  const nameAt = () => 'Quartz Echo'
  const byName = { nameAt, nameSortKey: () => 'the quartz echo' }
  expect(chunks(keys, 2, byName)).toBe(
    'Quartz Echo (1) 0+1 [Quartz Echo (1) 0+1], Quartz Echo (2)–(3) 1+4 [Quartz Echo (2) 1+2, Quartz Echo (3) 3+2]',
  )
  expect(chunks(keys, 3, { ...byName, dateAt: place => years[place]! })).toBe(
    'Quartz Echo 1974 0+2, Quartz Echo 1976 2+3',
  )
  // The server has sorted it under another word.
  expect(chunks(keys, 3, { nameAt, nameSortKey: () => 'quartz echo' })).toBe(
    'The Quartz Echo (1) 0+2, The Quartz Echo (2) 2+3',
  )
})

test('whatever the names, every item is in one part, and no list is too long', () => {
  const below = chanceOf(6)
  const letters = ['a', 'b', 'é', 'ß', ' ', '1', '𝒜', '\ud835', '\n']
  for (let round = 0; round < 200; round++) {
    const threshold = 2 + below(5)
    const word = () => Array.from({ length: below(5) }, () => letters[below(letters.length)]).join('')
    // At least one more than the threshold, as a shorter list gives undefined instead of parts.
    const keys = Array.from({ length: threshold + 1 + below(60) }, word).sort()
    const placesOf = (list: readonly CarChunk[]): number[] => {
      expect(list.length).toBeLessThanOrEqual(threshold)
      return list.flatMap(({ offset, count, children }) => {
        const places = children
          ? placesOf(children)
          : Array.from({ length: count }, (_, index) => offset + index)
        expect([places[0], places.length]).toEqual([offset, count])
        // A part with children may hold more items; there the limit is on the number of children.
        if (!children) expect(count).toBeLessThanOrEqual(threshold)
        return places
      })
    }
    const whole = placesOf(chunkCarLibrary(keys.length, threshold, place => keys[place]!)!)
    expect(whole).toEqual([...keys.keys()])
  }
})

test('only labels that follow each other are numbered, and a threshold of one is refused', () => {
  const labelled = (label: string): CarChunk => ({ offset: 0, count: 1, label })
  const numbered = numberRepeatedLabels(['A', 'A', 'B', 'A'].map(labelled))
  expect(numbered.map(({ label }) => label)).toEqual(['A (1)', 'A (2)', 'B', 'A'])
  // With one, there would be as many parents as groups, and the loop that adds levels would never
  // end.
  expect(() => chunkCarLibrary(3, 1, () => '')).toThrow('threshold must be at least 2')
})
