/*
 * Holds the spelling of the ids to the character, since cars keep them. A table of pairs is
 * checked in both directions, then come ids that are read but not written that way, ids that must
 * be refused, and what may get into a log.
 */
import { expect, test } from 'vitest'
import { type BrowseNode, BrowseUriCodec, type IssuedNode } from './browse_uri_codec.ts'

/**
 * The colon and the slash in the id show that only the first colon of "playlist:a:b/c" parts the
 * kind from the id.
 */
const parent = { kind: 'playlist', id: 'a:b/c' } as const
const cases: [id: string, node: IssuedNode][] = [
  ['tarn://home', { type: 'home' }],
  ['tarn://home/tarn-playlists', { type: 'homeSection', section: 'tarnPlaylists' }],
  ['tarn://notice/search-empty', { type: 'notice', notice: 'searchEmpty' }],
  ['tarn://library/albums', { type: 'category', category: 'albums' }],
  ['tarn://downloads?action=shuffle', { type: 'categoryPlay', category: 'downloads', action: 'shuffle' }],
  ['tarn://search?q=+%C3%A9%26%2A%27~', { type: 'search', query: " é&*'~" }],
  [
    'tarn://chunk/tarn-playlist?offset=0&count=150',
    { type: 'chunk', kind: 'tarnPlaylist', offset: 0, count: 150 },
  ],
  ["tarn://genre/Pop%2FRock%20$&'(*):@~%3F", { type: 'entity', kind: 'genre', id: "Pop/Rock $&'(*):@~?" }],
  ['tarn://album/..', { type: 'entity', kind: 'album', id: '..' }],
  ['tarn://track/7?action=none', { type: 'playable', kind: 'track', id: '7', context: { action: 'none' } }],
  [
    'tarn://track/7?from=playlist%3Aa%3Ab%2Fc&index=0&row=r+1&action=playFromHere',
    {
      type: 'playable',
      kind: 'track',
      id: '7',
      context: { action: 'playFromHere', parent, index: 0, rowId: 'r 1' },
    },
  ],
]

test.each(cases)('%s is written and read', (id, node) => {
  expect(BrowseUriCodec.encode(node)).toBe(id)
  expect(BrowseUriCodec.decode(id)).toEqual(node)
})

test('an id is read as other programs may have written it', () => {
  const home: BrowseNode = { type: 'home' }
  // Scheme and host are read in any case, and for a fixed id the query and the fragment don't
  // count.
  expect(BrowseUriCodec.decode('TARN://HOME?x=1#y')).toEqual(home)
  expect(BrowseUriCodec.decode('tarn://root')).toEqual({ type: 'root' })
})

// Only the host is lowercased, so "Home/Listen-Later" matches nothing. A count of 0 is refused
// while an offset of 0 is fine. An action "from here" needs a readable parent, the others must
// have none, and a row needs one too. "toString" would pass a plain lookup in the table of
// actions, as objects inherit it.
test.each([
  ['', 'tarn:', 'http://home', 'tarn://home/', 'tarn://album', 'tarn://album/'],
  ['tarn://album/1/2', 'tarn://album/%', 'tarn://Home/Listen-Later', 'tarn://library/albums?action=shuffled'],
  ['tarn://search', 'tarn://search?q='],
  [
    'tarn://chunk/album?offset=0&count=0',
    'tarn://chunk/album?offset=-1&count=1',
    'tarn://chunk/album?offset=0',
  ],
  ['tarn://chunk/album/x?offset=0&count=1', 'tarn://chunk/disc?offset=0&count=1'],
  ['tarn://track/1?action=playFromHere', 'tarn://track/1?action=playNow&from=album%3A1'],
  [
    'tarn://track/1?action=playNow&row=1',
    'tarn://track/1?action=playNow&index=-1',
    'tarn://track/1?action=toString',
  ],
  ['album%3A', '%3A1', 'disc%3A1', ''].map(from => `tarn://track/1?action=playFromHere&from=${from}`),
])('nothing is made of %s', (...ids) => {
  for (const id of ids) expect(BrowseUriCodec.decode(id), id).toBeUndefined()
})

test('no log has what somebody searched for', () => {
  const described = (id: string) => BrowseUriCodec.describeForLog(id)
  expect(described(BrowseUriCodec.encode({ type: 'search', query: 'twelve chars' }))).toBe(
    'tarn://search?q.len=12',
  )
  // This id can't be decoded, so its whole query is cut, while the fragment stays.
  expect(described('tarn://seek?q=secret#end')).toBe('tarn://seek?#end')
  expect(described('tarn://track/7?action=none')).toBe('tarn://track/7?action=none')
})
