/*
 * Checks two promises of the car's pages: their lists are copies that can't be changed, and
 * whether something can be played is judged differently for tracks and albums.
 */
import { expect, test } from 'vitest'
import { ArtistPage, hasPlayableContent } from './browse_pages.ts'
import * as media from './media_items.ts'

test('a page keeps what it was made of, whatever becomes of that', () => {
  const state = { isPlayable: true, isDownloaded: false, isExplicit: false }
  const albums = [
    new media.Album({ id: 'a', title: 'Animals', albumArtist: 'Floyd', sortKey: 'Animals', ...state }),
  ]
  const artist = new media.Artist({ id: 'f', title: 'Floyd', sortKey: 'Floyd' })
  const page = new ArtistPage({
    artist,
    popularTracks: [],
    libraryAlbums: albums,
    recommendedAlbums: [],
    hasPlayableContent: true,
  })
  // Empties the caller's array after the page was made; a page that merely held on to it would now
  // show no album.
  albums.pop()
  expect(page.libraryAlbums.map(({ title }) => title)).toEqual(['Animals'])
  // The cast gets past the readonly type, so that the frozen array itself has to refuse.
  expect(() => (page.libraryAlbums as media.Album[]).pop()).toThrow(TypeError)
})

/**
 * Only the inner `state` says yes: enough for a track, but not for an album.
 */
const offered = { state: { isAvailableForPlayback: true }, isAvailableForPlayback: false }
const gone = { state: { isAvailableForPlayback: false }, isAvailableForPlayback: false }
const playable = { isAvailableForPlayback: true }

test.each([
  ['nothing at all', [], [], false],
  ['only the last album', [gone], [gone, playable], true],
  ['a track that is out of reach', [gone, offered], [], true],
  ['an album that is out of reach', [], [offered], false],
])('whether there is anything to play: %s', (_, tracks, albums, expected) => {
  expect(hasPlayableContent(tracks, albums)).toBe(expected)
})
