/*
 * Pins down how album dates are worded and how the wide layout divides its space. The dates cover
 * complete, partial and missing values; the sizes are sampled at several widths, some of them
 * right at a threshold.
 */
import { expect, test } from 'vitest'
import { laterReleaseDate, packedDateText, recordingDateText } from './album_facts.ts'
import {
  albumTabletCoverSize,
  albumTabletFactsWidth,
  albumTabletSideBySideCoverSize,
} from './album_tablet_layout.ts'

test('dates show what is known of them, and nothing twice', () => {
  expect(['20190704', '20190700', '201907', '20190000', '201', undefined].map(packedDateText)).toEqual([
    'July 4, 2019',
    'July 2019',
    'July 2019',
    '2019',
    '',
    '',
  ])
  // Arguments left out stay undefined, which stands for a date that isn't known.
  const recorded = (recordingStartDate?: string, recordingEndDate?: string) =>
    recordingDateText({ recordingStartDate, recordingEndDate })
  expect([
    recorded('1999', '2001'),
    recorded('1999', '1999'),
    recorded(undefined, '2001'),
    recorded(),
  ]).toEqual(['1999 - 2001', '1999', '2001', ''])
  const later = (originalReleaseDate?: string, releaseDate?: string) =>
    laterReleaseDate({ originalReleaseDate, releaseDate })
  // An empty original date counts as unknown, just like undefined, so there is nothing for the
  // release to be later than.
  expect([later('1999', '2009'), later('1999', '1999'), later(undefined, '2009'), later('', '2009')]).toEqual(
    ['2009', undefined, undefined, undefined],
  )
})

test('on wide screens the cover stands beside the texts where both have room', () => {
  expect([700, 1000, 1400].map(albumTabletCoverSize)).toEqual([248, 300, 336])
  // 663 and 664 lie on either side of the threshold: one unit less and there is no size for
  // standing side by side.
  const beside = [663, 664, 1000].map(width => albumTabletSideBySideCoverSize(width, 1000))
  expect(beside).toEqual([undefined, 248, 300])
  const facts = [400, 600, 800, 1000, 1200].map(width => Math.round(albumTabletFactsWidth(width)))
  expect(facts).toEqual([194, 258, 296, 333, 368])
})
