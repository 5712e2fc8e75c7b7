/*
 * Runs whole requests through `SiriAssistantRequest` and checks the plan, the wish and the play
 * action that come of them. The tests share one library core, filled with a few playlists before
 * they run, so that a spoken name can meet a stored one. The playlist lookup and the replacing of
 * accented letters are also tested by themselves.
 */
import { afterAll, expect, test } from 'vitest'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { SiriAssistantRequest } from './assistant_request.ts'
import { PlayListSelector } from './playlist_selector.ts'
import { replaceAllDiacritics } from './replace_diacritics.ts'

const core = new LibraryTestCore()
afterAll(() => core[Symbol.asyncDispose]())
/**
 * Some are written as nobody says them, with an underscore or an abbreviation. `Daily Picks` is
 * also a fixed phrase, and the tests need that clash.
 */
const names = [
  ...['Daily Picks', 'My_Road Trip', 'Summer 2020, Vol. 1', 'Jazz for Cooking', 'Über & Straße'],
  ...['Piano', 'Dinner', 'Sleep', 'Party'],
]
core.store
  .box(PlaylistData)
  .putMany(names.map(name => new PlaylistData({ playlistId: name, name, parentId: 'root' })))

/**
 * `generatePlan` catches what it can't read, so a bad request shows as the plan `error` and
 * doesn't throw.
 */
const of = (request: object) => {
  const made = new SiriAssistantRequest(1, JSON.stringify(request))
  made.generatePlan(core)
  return made
}

// The same words can end differently by their type: `daily picks` without one is the fixed phrase,
// but as `unknown` it finds the playlist of that name. `my road trips` is near enough to `My_Road
// Trip` only when a playlist is asked for; as `unknown` it has to fit exactly and becomes a
// search.
test.each<[search: object, plan: string, wish?: object]>([
  [
    { mediaName: 'my favorite songs' },
    'libraryFavorites',
    { name: '', nameBeforeFilter: 'my favorite songs' },
  ],
  [
    { mediaName: 'top 10 songs by Norvale' },
    'search',
    { name: '', artistName: 'Norvale', topSongsCount: 10 },
  ],
  [{ mediaName: 'Norvale’s top songs' }, 'search', { artistName: 'Norvale', asksForTopSongs: true }],
  [{ mediaName: 'the top songs', artistName: 'Norvale' }, 'search', { name: 'the top songs' }],
  [{ mediaName: 'albums', artistName: 'Norvale' }, 'search', { name: 'albums' }],
  [{ mediaName: 'my favourite songs', artistName: 'Norvale' }, 'search', { isFavorites: false }],
  [{ artistName: "Norvale's", sortOrder: 'popular' }, 'search', { artistName: 'Norvale' }],
  [{ mediaName: 'my most played' }, 'libraryMostPlayed', { mostPlayed: 'tracks' }],
  [
    { mediaName: 'most played albums by Halden Row' },
    'search',
    { mostPlayed: 'albums', artistName: 'Halden Row', name: '' },
  ],
  [{ mediaName: 'hi-res albums' }, 'libraryHiRes'],
  [{ mediaName: 'jazz in high resolution' }, 'search', { name: 'jazz', isHiRes: true }],
  [{ mediaName: 'high rise', artistName: 'Norvale' }, 'search', { name: '', isHiRes: true }],
  [{ mediaName: 'my live albums', reference: 'my' }, 'libraryAlbumsOfKind', { albumKind: 'live' }],
  [{ mediaName: 'live at wembley' }, 'search', { albumKind: undefined }],
  [{ mediaName: 'albums I added this week' }, 'recentlyAdded', { addedWithin: 604_800_000 }],
  [{ mediaName: 'surprise me' }, 'randomAlbum'],
  [{ mediaName: 'new music' }, 'somethingNew'],
  [{ mediaType: 'album', sortOrder: 'newest' }, 'randomAlbum'],
  [{ mediaType: 'album' }, 'randomAlbum'],
  [{ mediaName: 'my downloads' }, 'shuffleDownloads'],
  [{ mediaType: 'music' }, 'shuffleMyLibrary'],
  [{ reference: 'currentlyPlaying', mediaType: 'artist' }, 'moreLikeNowPlaying'],
  [{ mediaName: 'Tarn' }, 'resume', { name: '' }],
  [{ mediaName: 'jazz with tarn' }, 'search', { name: 'jazz' }],
  [
    { mediaName: 'songs from the 80s' },
    'search',
    { name: 'songs', releaseYears: { first: 1980, last: 1989 } },
  ],
  [{ mediaName: 'songs after 2000' }, 'search', { releaseYears: { first: 2001, last: undefined } }],
  [
    { mediaName: 'the 20s jazz', genreNames: ['jazz'] },
    'search',
    { name: 'jazz', releaseYears: { first: 1920, last: 1929 } },
  ],
  [
    { mediaName: 'jazz from the', releaseDate: { startDate: '1970-01-01' } },
    'search',
    { name: 'jazz', releaseYears: { first: 1970, last: undefined } },
  ],
  [{ mediaName: 'daily picks' }, 'dailyPicks'],
  [{ mediaName: 'daily picks', mediaType: 'unknown' }, 'playlist', { playlist: { name: 'Daily Picks' } }],
  [{ mediaName: 'my road trips', mediaType: 'playlist' }, 'playlist', { playlist: { name: 'My_Road Trip' } }],
  [{ mediaName: 'my road trips', mediaType: 'unknown' }, 'search'],
  [{ mediaName: 'jazz', mediaType: 'unknown' }, 'search'],
  [{ mediaName: 7 }, 'error'],
])('%j is taken for %s', (mediaSearch, plan, wish = {}) => {
  const request = of({ mediaSearch })
  // A request that can't be parsed keeps the initial `error` and never sets a plan in the report,
  // hence undefined there.
  expect([request.plan, request.report.plan]).toEqual([plan, plan === 'error' ? undefined : plan])
  // Looks only at the fields that a row names; a row without a wish checks none.
  expect(request.wish).toMatchObject(wish)
})

test('how it is to be played, and what was chosen', () => {
  // The genre is expected to be chosen although another item comes first, and the plan is `chosen`
  // although there is a search as well.
  const mediaItems = [{ identifier: 'single|1' }, { identifier: 'genre|Jazz::', title: 'Jazz' }]
  const chosen = of({ mediaItems, mediaSearch: { mediaName: 'jazz' }, playbackRepeatMode: 'one' })
  expect(chosen).toMatchObject({
    plan: 'chosen',
    repeatMode: 'loopOne',
    chosenItem: { result: { genre: { name: 'Jazz', localizedName: undefined } }, title: 'Jazz' },
  })
  // Nothing said resumes; an album plays as it is even when shuffling is asked for; a search
  // obeys; favorites shuffle unasked; a place in the queue outweighs shuffling. The last names
  // nothing to queue, so its plan fails, though `playAction` still follows the place.
  const actions = [
    of({}),
    of({ playShuffled: true, mediaSearch: { mediaName: 'surprise me' } }),
    of({ playShuffled: true, mediaSearch: { mediaName: 'Blue' } }),
    of({ mediaSearch: { mediaName: 'my favourites' } }),
    of({ playbackQueueLocation: 'next', mediaSearch: { mediaName: 'Blue' } }),
    of({ playbackQueueLocation: 'later', mediaSearch: { mediaType: 'music' } }),
  ]
  expect(actions.map(({ plan, playAction }) => [plan, playAction])).toEqual([
    ['resume', 'playNow'],
    ['randomAlbum', 'playNow'],
    ['search', 'shuffle'],
    ['libraryFavorites', 'shuffle'],
    ['search', 'addNext'],
    ['error', 'queue'],
  ])
  // First taken for the favorites of the library, then turned into a search for something of that
  // name.
  const phrase = of({ mediaSearch: { mediaName: 'favourites' } })
  expect([phrase.searchForNameBeforeFilter(), phrase.plan, phrase.wish.name]).toEqual([
    true,
    'search',
    'favourites',
  ])
  expect(of({ mediaSearch: {} }).switchToSearchPlan()).toBe(false)
})

// `my load trips` is two letters off `my road trip`, so it is found at 5 and not at 0. The limit
// isn't all that counts: `pay` is also two letters off `Party`, yet finds nothing at 5.
test.each<[spoken: string, maxDistance: number, found: string | undefined]>([
  ['my road trip', 0, 'My_Road Trip'],
  ['my load trips', 0, undefined],
  ['my load trips', 5, 'My_Road Trip'],
  ['uber & strasse', 5, 'Über & Straße'],
  ['summer 2020 volume 1', 5, 'Summer 2020, Vol. 1'],
  ['summer', 5, undefined],
  ['party', 5, 'Party'],
  ['partly', 5, 'Party'],
  ['pay', 5, undefined],
])('the playlist %s, misheard by %d letters at most', (spoken, maxDistance, found) => {
  expect(new PlayListSelector(core).lookupPlaylist(spoken, { maxDistance })?.name).toBe(found)
})

test('letters with accents, and others that few keyboards have', () => {
  expect(replaceAllDiacritics('Ærø, Žluťoučký ÷ straße 棚')).toBe('AEro, Zlutoucky   straSSe 棚')
  // Runs from U+00C0 to U+017E, as the length leaves out the last code. The division sign is among
  // them and becomes a space, so the pattern below has to allow spaces.
  const all = Array.from({ length: 0x17f - 0xc0 }, (_, index) => String.fromCharCode(0xc0 + index)).join('')
  expect(replaceAllDiacritics(all)).toMatch(/^[A-Za-z ]+$/)
})
