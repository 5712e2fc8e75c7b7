/*
 * Checks the rules behind the daily picks cards without drawing them: which boxes are shown and
 * how they look, how names and dates are worded, and where covers are cut out. Each test runs on a
 * virtual clock, so "today" is the same for the test and for the code it calls.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { DailyPicksCopy } from './daily_picks_copy.ts'
import { cascadeCutouts } from './daily_picks_covers.tsx'
import {
  assignDailyPickTreatments,
  dailyPicksDetailAlbumIds,
  dailyPicksTreatmentSeed,
  displayableArtistNames,
  renderableDailyPicksBoxes,
  resolveDailyPicksHeroIndex,
} from './daily_picks_treatment.ts'

const s = S.load(new Locale('en'))
let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
// English is loaded again because a test may load another language, and the byline takes its
// direction from the current language instead of from the s it is given.
afterEach(() => {
  time.restore()
  S.load(new Locale('en'))
})

const albums = (count: number) => Array.from({ length: count }, (_, index) => ({ albumId: `${index}` }))
/**
 * Without a displayed count the box has null for displayAlbums, which is not the same as an empty
 * list.
 */
const box = (reason: string, count: number, displayed?: number) =>
  DailyPicksBox.parse({
    reason,
    albums: albums(count),
    displayAlbums: displayed === undefined ? null : albums(displayed),
  })

test('what can fill a card is shown, and no two collages in a row look the same', () => {
  const fitting = [
    box('added', 3),
    box('new_release', 1),
    ...[5, 6, 7].map(count => box('listened', count, 3)),
  ]
  // Left out are a new release without an album, ten albums of which only two are displayed, and
  // two albums without a list of their own for display.
  const boxes = [box('new_release', 0), ...fitting, box('added', 10, 2), box('added', 2)]
  expect(renderableDailyPicksBoxes(boxes)).toEqual(fitting)
  for (const date of ['2026-03-01', '2026-03-02', '2026-03-03']) {
    const look = () => assignDailyPickTreatments(fitting, dailyPicksTreatmentSeed(fitting, date))
    const [first, release, ...others] = look()
    expect(release).toBe('newRelease')
    // Sorted, because the date may change the order. The new release between the first and the
    // next two boxes doesn't count as a collage.
    expect([first, ...others.slice(0, 2)].sort()).toEqual(['cascade', 'cluster', 'mosaic'])
    // The same boxes and date must give the same looks again.
    expect(look()).toEqual([first, release, ...others])
  }
  // A copy with equal content is not found in the list, so the answer is 0 and not 2.
  expect(resolveDailyPicksHeroIndex(fitting, { ...fitting[2]! })).toBe(0)
  // All five albums are in the detail, although the box displays three.
  expect(dailyPicksDetailAlbumIds(fitting, fitting[2])).toHaveLength(5)
})

test('artists are named once, without what links to them', () => {
  const names = ['[[47:1:x|Vivur Odeze]]', ' Vivur Odeze ', 'Various Artists', '']
  expect(displayableArtistNames(names)).toEqual(['Vivur Odeze'])
  const subtitle = (reason: string, genres: string[], ...artists: string[]) =>
    DailyPicksCopy.subtitleFor(s, artists, genres, reason)
  // The fourth artist is dropped. In the next case "listened" passes over the genre.
  expect(subtitle('added', ['Jazz'], 'A', 'B', 'C', 'D')).toBe('Recommended Jazz from A, B, and C')
  expect(subtitle('listened', ['Jazz'], 'A', 'B')).toBe('New releases from A and B')
  expect(subtitle('other', [], 'A')).toBe('Recommendations from A')
  expect(subtitle('added', ['Jazz'])).toBe('')
  expect(DailyPicksCopy.newReleaseBylineParts(s, 'Ida', 'Ice')).toEqual([
    { text: '\u200e', isName: false },
    { text: 'Ice', isName: true },
    { text: ' by ', isName: false },
    { text: 'Ida', isName: true },
  ])
})

test.each([
  ['pl', '\u200eIda – Ice?'],
  ['he', '\u200f\u2068Ice?\u2069 מאת \u2068Ida\u2069'],
])('a new release stands the way one writes in %s, whatever is between the names', (language, line) => {
  // Polish puts the artist first. In Hebrew each Latin name is wrapped in isolating characters, so
  // that its question mark stays with it.
  const parts = DailyPicksCopy.newReleaseBylineParts(S.load(new Locale(language)), 'Ida', 'Ice?')
  expect(parts.map(({ text }) => text).join('')).toBe(line)
})

test('days are counted by the calendar', () => {
  // Months count from zero, so 4 is May.
  const labels = [1, 2, 3, 4, 11, 12, 13, 21, 22, 23].map(day =>
    DailyPicksCopy.labelForDate(new Date(2025, 4, day)),
  )
  expect(labels.map(label => label.replace(/^MAY \d+/, '')).join(' ')).toBe('ST ND RD TH TH TH TH ST ND RD')
  expect(DailyPicksCopy.labelFor('2025-03-02')).toBe('MARCH 2ND')
  expect(DailyPicksCopy.labelFor('soon')).toBe(DailyPicksCopy.labelForDate(new Date(time.now())))
  const today = new Date(time.now())
  // One minute before midnight, to show that the time of day plays no part. A release of tomorrow
  // counts as 0 days ago.
  const daysAgo = (days: number) =>
    DailyPicksCopy.releaseDaysAgo(
      new Date(today.getFullYear(), today.getMonth(), today.getDate() - days, 23, 59),
    )
  expect([-1, 0, 1, 200, 400].map(daysAgo)).toEqual([0, 0, 1, 200, 400])
  expect(DailyPicksCopy.releaseLine(s, 1)).toBe('New release 1 day ago')
})

test('a cover is cut out where another one lies over it', () => {
  const slots = [
    [0, 88, 27],
    [78, 119, 63],
    [183.6, 159.7, 34.6],
  ] as const
  const cuts = [0, 1, 2].map(index => cascadeCutouts(slots, index))
  expect(cuts[0]).toEqual([])
  // From the first two slots: 0 - 78 - 3 = -81, 27 - 63 - 3 = -39 and 88 + 6 = 94.
  expect(cuts[1]).toEqual([{ x: -81, y: -39, size: 94 }])
  // The first cover ends at 88, far left of 183.6, so only the second one cuts into the third.
  expect(cuts[2]).toHaveLength(1)
})
