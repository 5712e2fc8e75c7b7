/*
 * Checks how an album's discs are titled, grouped and labelled, and where playing starts. Discs go
 * through `AlbumDiscs.parse` first, so the titles tested are those left after parsing.
 */
import { expect, test } from 'vitest'
import { AlbumDiscs } from '#src/records/album_discs.ts'
import { discRulerMode, discRuns, fromFirstPlayable } from './disc_runs.ts'

// A title that merely repeats its own disc's number is dropped, but "CD 2" on disc 1 stays.
test.each([
  ['CD 1', 1, undefined],
  ['Disc 2 of 3', 2, undefined],
  ['disk-03', 3, undefined],
  ['4/4', 4, undefined],
  [' 5 ', 5, undefined],
  ['  ', 1, undefined],
  ['CD 2', 1, 'CD 2'],
  ['CD1: Live', 1, 'CD1: Live'],
  ['Disc 1000', 1000, 'Disc 1000'],
])('the title %j of disc %i is shown as %j', (title, mediaNumber, shown) =>
  expect(AlbumDiscs.parse({ discs: [{ mediaNumber, title }] }).discs[0]!.title).toBe(shown),
)

test('runs end where another disc begins', () => {
  expect(discRuns([1, 1, 2, 1], number => number)).toEqual([
    { mediaNumber: 1, items: [1, 1] },
    { mediaNumber: 2, items: [2] },
    { mediaNumber: 1, items: [1] },
  ])
})

// Equal neighbouring years still go up, but four equal ones tell no discs apart.
test.each([
  [[1970, 1971, 1975], 'none'],
  [[1970, 1971, 1971, 1975], 'years'],
  [[1970, 1975, 1971, 1976], 'discs'],
  [[1970, 1970, 1970, 1970], 'discs'],
  [[1970, undefined, 1971, 1976], 'discs'],
])('discs of %j are labelled by %s', (years, mode) => {
  // The extra 1 passed below repeats the first disc, so three years give four numbers but three
  // distinct discs: no ruler.
  const discs = AlbumDiscs.parse({ discs: years.map((year, index) => ({ mediaNumber: index + 1, year })) })
  expect(discRulerMode([1, ...years.map((_, index) => index + 1)], discs)).toBe(mode)
})

test('playing begins with what can be played', () => {
  expect(fromFirstPlayable([1, 3, 4, 5], number => number % 2 === 0)).toEqual([4, 5])
  expect(fromFirstPlayable([1], () => false)).toEqual([])
})
