/*
 * Checks which library items count as equal, and how titles lose their article for sorting.
 * Equality matters because unchanged content isn't sent to the car again.
 */
import { expect, test } from 'vitest'
import { isEqual } from '#common/equality.ts'
import * as media from './media_items.ts'

const base = { id: 'x', title: 'The Wall' }
const state = { isPlayable: true, isDownloaded: false, isExplicit: false }
/**
 * `fields` comes last, so a case can replace any one of the values.
 */
const track = (fields = {}) =>
  new media.Track({ ...base, ...state, albumId: 'a', artistSummary: 'Floyd', ...fields })
const album = (fields = {}) =>
  new media.Album({ ...base, ...state, albumArtist: 'Floyd', sortKey: 'Wall', ...fields })

test.each<[string, boolean, unknown, unknown]>([
  ['an album that is downloaded meanwhile', true, album(), album({ isDownloaded: true })],
  ['albums of different titles', false, album(), album({ title: 'Animals' })],
  ['a track that is downloaded meanwhile', false, track(), track({ isDownloaded: true })],
  ['the same track', true, track(), track()],
  ['an album and an artist', false, album(), new media.Artist({ ...base, sortKey: 'Wall' })],
  ['a mix and a genre', false, new media.Mix({ ...base, subtitle: '' }), new media.Genre(base)],
  ['a genre without a count', true, new media.Genre(base), new media.Genre({ ...base, albumCount: 0 })],
])('%s: equal is %s', (_, expected, one, other) => {
  // Asked both ways round, since each class brings its own `equals` and the answer mustn't depend
  // on which side is asked.
  expect([isEqual(one, other), isEqual(other, one)]).toEqual([expected, expected])
})

test('articles at the start of a title are not sorted by', () => {
  // Case and the number of spaces don't matter. 'Theory' stays whole because no space follows its
  // 'The', and 'A' because nothing follows it at all.
  expect(['The Wall', 'a  Night', 'AN End', 'Theory', 'A'].map(media.sortKeyOf)).toEqual([
    'Wall',
    'Night',
    'End',
    'Theory',
    'A',
  ])
  expect(`${new media.Performance('Disc 1', [track()], 'disc')}`).toBe('Performance("Disc 1", 1 tracks)')
})
