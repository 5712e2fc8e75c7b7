/*
 * Finds library objects, playlists, tags, genres and stations by the words of a query, and answers
 * the phones with them. Query and texts are reduced to plain lower-case letters and matched
 * exactly first; only if all lists stay empty does a second pass allow for a mistyped word. Both
 * routes start from the same result: one sends a section for each kind with what the profile owns
 * set apart, the other a single short list of mixed rows. The numbering of concert venues is here
 * as well, and the show routes of the services rely on it.
 */
import { z } from 'zod'
import { genreTree } from '../../library/catalogue.ts'
import { openTo } from '../guards.ts'
import type { MusicServer } from '../music_server.ts'
import { editorialPlaylists } from '../playlists.ts'
import { stationList, stations } from '../stations.ts'
import {
  albumIds,
  artistIds,
  compositionIds,
  genreRecord,
  listed,
  pageAnswer,
  pageRequest,
  trackIds,
} from './page.ts'

/**
 * NFD splits a letter from its accent and the accent is then dropped, so "É" becomes "e". Query
 * and text must both go through this, or they would not meet.
 */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** Whether a text has the word in it. */
type Test = (text: string, word: string) => boolean

const hasWord: Test = (text, word) => text.includes(word)

/** Whether one letter too many, too few, wrong or in the wrong place makes the difference. */
function differByOneLetter(one: string, other: string): boolean {
  let start = 0
  // The bound matters: past the end of two equal strings both sides are undefined, and the loop
  // would never stop.
  while (start < one.length && one[start] === other[start]) start++
  const [oneRest, otherRest] = [one.slice(start), other.slice(start)]
  // What is left after the common beginning decides, in this order: a wrong letter, one too many,
  // one too few, two swapped. "evreling" and "everling" share "ev", leaving "reling" and "erling":
  // "ling" is the same and the first two letters are crossed, so they match. Equal strings match
  // too.
  return (
    oneRest.slice(1) === otherRest.slice(1) ||
    oneRest.slice(1) === otherRest ||
    oneRest === otherRest.slice(1) ||
    (oneRest.slice(2) === otherRest.slice(2) && oneRest[0] === otherRest[1] && oneRest[1] === otherRest[0])
  )
}

/** Short words are too easily taken for others. */
const hasMistypedWord: Test = (text, word) =>
  hasWord(text, word) ||
  (word.length > 3 &&
    text
      .split(' ')
      .some(known => [-1, 0, 1].some(more => differByOneLetter(word, known.slice(0, word.length + more)))))

/** Everything whose texts have all the words, beginnings of words first. */
function matching<T>(
  items: Iterable<T>,
  words: string[],
  textOf: (item: T) => string,
  has: Test,
  most = 30,
): T[] {
  const found: { item: T; weight: number }[] = []
  for (const item of items) {
    // The blank in front lets the first word of a text count as the beginning of a word like the
    // others.
    const text = ` ${plain(textOf(item))}`
    if (!words.every(word => has(text, word))) continue
    const starts = words.filter(word => text.includes(` ${word}`)).length
    // The number of words found at a beginning decides, and among equals the shorter text wins, as
    // long as texts stay below 1000 characters. For "loft", " net loft" weighs 1 - 0.009 = 0.991
    // and " aloft" only -0.006.
    found.push({ item, weight: starts - text.length / 1000 })
  }
  // Sorting comes before the cut, so the best are kept and not merely the first found. Equal
  // weights keep the order of the items.
  return found
    .sort((one, other) => other.weight - one.weight)
    .slice(0, most)
    .map(({ item }) => item)
}

/** What has the words in it; when nothing has, what would have them if one was mistyped. */
function search(home: MusicServer, query: string, profileId: string) {
  const found = searchBy(hasWord, home, query, profileId)
  // The function has to be taken out: its own length is 1, so with it among the lists the result
  // would never count as empty.
  const { isOwned, ...lists } = found
  const isEmpty = Object.values(lists).every(({ length }) => length === 0)
  // It is all or nothing: a single exact hit of whatever kind keeps the mistyped pass from
  // running.
  return isEmpty ? searchBy(hasMistypedWord, home, query, profileId) : found
}

function searchBy(has: Test, { library, userData }: MusicServer, query: string, profileId: string) {
  // Blanks around the query leave empty strings behind, which are dropped here.
  const words = plain(query).split(/\s+/).filter(Boolean)
  // A query without words must find nothing, but every() is true for an empty list, so without
  // this check it would match everything.
  const find = <T>(items: Iterable<T>, textOf: (item: T) => string) =>
    words.length > 0 ? matching(items, words, textOf, has) : []
  // Artists and composers are split only after this search, so they share its limit of 30.
  const artists = find(library.artists.values(), ({ name, nativeName }) => `${name} ${nativeName ?? ''}`)
  const albums = find(library.albums.values(), ({ title, artistText }) => `${title} ${artistText}`)
  // Only this profile's own playlists are searched, together with the editorial ones.
  const playlists = [
    ...userData.all.playlists.values.filter(playlist => playlist.profileId === profileId),
    ...editorialPlaylists(library),
  ]
  return {
    artists: artists.filter(({ composer }) => composer !== 'classical'),
    composers: artists.filter(({ composer }) => composer === 'classical'),
    albums,
    tracks: find(library.tracks.values(), ({ title }) => title),
    compositions: find(library.compositions.values(), ({ title }) => title),
    playlists: find(playlists, ({ name }) => name),
    tags: find(userData.all.tags.values, ({ name }) => name),
    genres: find([...Object.keys(genreTree), ...Object.values(genreTree).flat()], name => name).map(
      genreRecord,
    ),
    stations: find(stations, ({ station }) => station.name),
    // Bound to the profile that searches, so callers need to pass only the album's id.
    isOwned: (albumId: string) => userData.isMarked('library', albumId, profileId),
  }
}

/** One row for each object, whatever its kind; the narrowest kinds have the fewest hits and come first. */
function rows(found: Omit<ReturnType<typeof search>, 'isOwned'>, most: number) {
  // The kinds add up to at most 17 rows. Cut to 12, a full result keeps 3 artists, 4 albums, 4
  // tracks and 1 composition, and loses its playlists and genres.
  return [
    ...artistIds([...found.artists, ...found.composers].slice(0, 3)).map(artist => ({ artist })),
    ...albumIds(found.albums.slice(0, 4)).map(album => ({ album })),
    ...trackIds(found.tracks.slice(0, 4)).map(track => ({ track })),
    ...compositionIds(found.compositions.slice(0, 2)).map(composition => ({ composition })),
    ...listed(found.playlists.slice(0, 2)).map(playlist => ({ playlist })),
    ...found.genres.slice(0, 2).map(genre => ({ genre })),
  ].slice(0, most)
}

/** Playlists and genres are never what a search means most likely. */
const topOf = ([top = {}]: object[]): object => ('playlist' in top || 'genre' in top ? {} : top)

export const searchRoutes = [
  openTo.phones.post('/pages/search', pageRequest.extend({ q: z.string() }), ({ home, body }) => {
    const found = search(home, body.q, body.profileId)
    const { artists, composers, albums, tracks, compositions, isOwned } = found
    const ownAlbums = albums.filter(({ id }) => isOwned(id))
    const ownTracks = tracks.filter(({ albumId }) => isOwned(albumId))
    // An artist belongs to the library as soon as one of the albums does.
    const withOwn = (list: typeof artists) => list.filter(({ albumIds: ids }) => ids.some(isOwned))
    // Composers are emptied because rows() puts them in the artists' places, where one could
    // become the top result of the library.
    const own = { ...found, artists: withOwn(artists), composers: [], albums: ownAlbums, tracks: ownTracks }
    const top = topOf(rows(found, 1))
    // The kind becomes part of the key, so that both top results fit into one object: { album }
    // turns into { libraryAlbum }. An empty top adds no keys.
    const ownTop = Object.entries(topOf(rows(own, 1))).map(([kind, object]) => [
      `library${kind.charAt(0).toUpperCase()}${kind.slice(1)}`,
      object,
    ])
    return pageAnswer(home.library, 'search', [
      ['top_result', { ...top, ...Object.fromEntries(ownTop) }],
      ['artists', { artists: artistIds(artists), libraryArtists: artistIds(withOwn(artists)) }],
      ['albums', { albums: albumIds(albums), libraryAlbums: albumIds(ownAlbums) }],
      ['tracks', { tracks: trackIds(tracks), libraryTracks: trackIds(ownTracks) }],
      ['playlists', { playlists: listed(found.playlists) }],
      ['tags', { tags: found.tags }],
      ['composers', { artists: artistIds(composers), libraryArtists: artistIds(composers) }],
      [
        'compositions',
        { compositions: compositionIds(compositions), libraryCompositions: compositionIds(compositions) },
      ],
      [
        'show_songs',
        {
          // A band plays a song at many shows.
          showSongs: [
            ...new Set(
              tracks
                .filter(({ albumId }) => home.library.albums.get(albumId)?.live)
                .map(({ title }) => title),
            ),
          ].map(title => ({ title })),
        },
      ],
      [
        'show_venues',
        { showVenues: venuesOf(home).filter(({ name }) => plain(name).includes(plain(body.q))) },
      ],
      ['genres', { genres: found.genres }],
      ['stations', { stations: stationList(found.stations) }],
    ])
  }),
  openTo.phones.post('/pages/instantsearch', pageRequest.extend({ q: z.string() }), ({ home, body }) => {
    const found = search(home, body.q, body.profileId)
    // An album comes with its artist.
    const items = [...rows(found, 12), ...found.tags.slice(0, 2).map(tag => ({ tag }))].map(item => {
      // Rows of other kinds, and albums without an artist, go through unchanged.
      const album = 'album' in item ? home.library.albums.get(item.album.albumId) : undefined
      return album?.artistIds[0] ? { artist: { artistId: album.artistIds[0] }, ...item } : item
    })
    return pageAnswer(home.library, 'instantsearch', [['results', { items }]])
  }),
]

/** The places where somebody has recorded a concert, numbered in the order of the library. */
export function venuesOf({ library }: MusicServer): { id: number; name: string }[] {
  // The Set keeps a venue where it first appears, so its number is its place among the distinct
  // venues. Numbers hold only for as long as the library keeps its albums and their order.
  const names = new Set([...library.albums.values()].flatMap(({ live }) => live?.venue ?? []))
  return [...names].map((name, index) => ({ id: index + 1, name }))
}
