import { Subject } from 'rxjs'
import { beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import type { CarConnection } from '../../connection.ts'
import { type MediaKind, type MediaSummary, SourceFailure } from '../domain.ts'
import type { BrowseChildren } from './browse_child.ts'
import { BrowseResolver } from './browse_resolver.ts'
import type { DownloadsSource, HomeSource, LibrarySource, SearchSource } from './facades.ts'

// Rows take their words from S.current, so the English texts expected below need this locale
// loaded first.
beforeEach(() => {
  S.load(new Locale('en'))
})

const thing = (kind: MediaKind, id: string, title = `${kind} ${id}`): MediaSummary => ({ kind, id, title })
/**
 * Ids count from "1": things('album', 2) gives "album 1" and "album 2" unless a title is passed.
 */
const things = (kind: MediaKind, count: number, title?: string) =>
  Array.from({ length: count }, (_, number) => thing(kind, `${number + 1}`, title))

/** A car, an application with a few things, and a phone with the album 2 and the playlist 1. */
function givenCar(
  connection: CarConnection,
  changes: Partial<HomeSource & LibrarySource & DownloadsSource & SearchSource> = {},
) {
  // "Blue Train" is album 2, which the library calls "album 2", so the title in a row tells which
  // source it came from.
  const downloads = [thing('album', '2', 'Blue Train'), thing('playlist', '1', 'Mine')]
  // Just the ids are kept, not the kinds. Album 1 thus counts as on the phone because playlist 1
  // does, and offline lists of albums are expected to have both 1 and 2.
  const onPhone = new Set(downloads.map(({ id }) => id))
  const sources: HomeSource & LibrarySource & DownloadsSource & SearchSource = {
    recentlyPlayed: async () => ({ rows: things('album', 10), hasMore: true }),
    listenLater: async () => undefined,
    discovery: async () => ({
      newReleases: things('album', 1),
      newReleasesHasMore: true,
      tarnPlaylists: things('tarnPlaylist', 10),
    }),
    continueListening: () => undefined,
    playContinueListening: async () => {},
    // One more than the hundred rows that a list of genres is expected to show.
    genres: async () => things('genre', 101),
    sortedList: async kind => ({ items: things(kind, 2), isAlphabetical: true, sortName: 'A-Z' }),
    chunk: async (_, { offset, count }) => ({ chunks: [{ label: 'Ab–Ad', offset, count }] }),
    // The filter comes from the caller and runs on all three playlists; when offline it leaves 1
    // and 2.
    sortedPlaylists: async filter => ({
      items: await filter(things('playlist', 3)),
      isAlphabetical: false,
      sortName: 'Length',
    }),
    // The second section has no title, and its track is expected under "Tracks".
    albumSections: async () => [
      { title: 'Live', tracks: things('track', 1) },
      { tracks: things('track', 1) },
    ],
    artistSections: async () => ({ albums: things('album', 3), topTracks: things('track', 1) }),
    albumsOfGenre: async () => things('album', 3),
    playlistTracks: async () => things('track', 400).map(track => ({ ...track, rowId: `r${track.id}` })),
    completedDownloads: async () => downloads,
    availability: async () => 'available',
    fullyOfflineAmong: async ids => new Set(ids).intersection(onPhone),
    changes: new Subject(),
    search: async () => [],
    ...changes,
  }
  // The resolver reads current anew for each request, so this same object must be handed to it and
  // to the test.
  const connections = { current: connection }
  const all = { home: sources, library: sources, downloads: sources, search: sources, connections }
  return { connections, resolver: new BrowseResolver(all) }
}

/** "Heading: Title (second line)" for each row; those that only play end in "!". */
const shown = ({ items, error }: BrowseChildren): string[] =>
  error
    ? [`failed: ${error.code}`]
    : items.map(({ groupTitle, title, subtitle, isPlayable }) =>
        [groupTitle && `${groupTitle}: `, title, subtitle && ` (${subtitle})`, isPlayable && '!']
          .filter(Boolean)
          .join(''),
      )

const offline = 'Downloads (Lumo is offline)'
const connecting = 'Downloads (Browse Offline Content while Lumo connects to your server)'

// An entry without rows expects an empty list and no error, as shown would turn an error into a
// "failed:" row. While "starting", a chunk is answered as if online; while "connecting", the same
// chunk has the row to the downloads and only the album that is on the phone.
test.each<[CarConnection, id: string, ...rows: string[]]>([
  ['online', 'tarn://root', 'Home', 'Library', 'Browse', 'Downloads'],
  ['connecting', 'tarn://structural-state', 'Home', 'Library', 'Browse', 'Downloads'],
  ['online', 'tarn://library', 'Shuffle My Library!', 'Albums', 'Artists', 'Playlists', 'Downloads'],
  ['chosenOffline', 'tarn://library', offline, 'Shuffle My Downloads!', 'Albums', 'Playlists'],
  ['connecting', 'tarn://browse', connecting],
  ['online', 'tarn://library/albums', 'A-Z: album 1', 'A-Z: album 2'],
  ['starting', 'tarn://chunk/album?offset=0&count=9', 'Ab–Ad'],
  ['connecting', 'tarn://chunk/album?offset=0&count=9', connecting, 'Recents: Blue Train'],
  ['chosenOffline', 'tarn://library/playlists', offline, 'Length: playlist 1', 'Length: playlist 2'],
  ['chosenOffline', 'tarn://library/artists', offline],
  ['online', 'tarn://downloads', 'Shuffle!', 'Blue Train', 'Mine'],
  [
    'chosenOffline',
    'tarn://downloads',
    'Lumo is offline: Shuffle!',
    'Lumo is offline: Blue Train',
    'Lumo is offline: Mine',
  ],
  ['online', 'tarn://album/1', 'Live: track 1!', 'Tracks: track 1!'],
  ['connecting', 'tarn://album/3', connecting],
  [
    'chosenOffline',
    'tarn://artist/1',
    offline,
    'Albums in my library: album 1',
    'Albums in my library: album 2',
  ],
  ['online', 'tarn://mix/1'],
  ['chosenOffline', 'tarn://notice/search-empty'],
  ['online', 'tarn://track/1?action=playNow'],
  ['online', 'tarn://nowhere', 'failed: notFound'],
  ['notSignedIn', 'tarn://library', 'failed: notAuthenticated'],
  ['noProfile', 'tarn://search?q=x'],
])('%s, %s has %j', async (connection, id, ...rows) => {
  expect(shown(await givenCar(connection).resolver.getChildren(id))).toEqual(rows)
})

// New releases count 2: the one album and its "See more". Recently played counts 10, in which the
// tile takes a place beside the albums.
test('home has nine things of each kind, a tile to go on with, and ways to the others', async () => {
  const tile = { title: 'Continue', subtitle: 'Blue', imageId: 'tile' }
  const { resolver, connections } = givenCar('online', { continueListening: () => tile })
  const rows = shown(await resolver.getChildren('tarn://home'))
  const count = (heading: string) => rows.filter(row => row.startsWith(heading)).length
  expect(rows.slice(0, 2)).toEqual(['Recently played: Continue (Blue)!', 'Recently played: album 1'])
  expect(rows.filter(row => row.endsWith('See more'))).toHaveLength(3)
  expect([count('Recently played'), count('New Releases For You'), count('Playlists by Tarn')]).toEqual([
    10, 2, 10,
  ])

  // The same resolver now answers offline: albums 1 and 2 are left, the tile stays, and neither
  // new releases nor Tarn playlists appear.
  connections.current = 'chosenOffline'
  expect(shown(await resolver.getChildren('tarn://home'))).toEqual([
    offline,
    'Recently played: Continue (Blue)!',
    'Recently played: album 1',
    'Recently played: album 2',
  ])
})

// The discovery promise never settles, so only a time limit can end the wait. The virtual clock
// has to be installed before the request, and the answer may be awaited only after the clock has
// moved on; awaiting it sooner would hang the test.
test('what a slow server has for home is left out', async () => {
  const time = new VirtualClock().install()
  const { resolver } = givenCar('online', { discovery: () => new Promise(() => {}) })
  let rows: string[] = []
  const answer = resolver.getChildren('tarn://home').then(children => (rows = shown(children)))
  await time.advance(8000)
  await answer
  time.restore()
  // The text before the colon is the heading; one heading left means that nothing of discovery got
  // in.
  expect(new Set(rows.map(row => row.split(':')[0]))).toEqual(new Set(['Recently played']))
})

test('tracks play in what lists them, of which the car gets all', async () => {
  const { resolver } = givenCar('online')
  const { items } = await resolver.getChildren('tarn://playlist/7')
  expect(items[0]!.mediaId).toBe('tarn://playlist/7?action=shuffle')
  // The parent "playlist:7" is written with its colon escaped, and the row id r1 tells which line
  // of the playlist to start from.
  expect(items[1]!.mediaId).toBe('tarn://track/1?from=playlist%3A7&row=r1&action=playFromHere')
  // The 400 tracks and the shuffle row before them; the 101 genres below are cut to 100.
  expect(items).toHaveLength(401)
  expect((await resolver.getChildren('tarn://browse')).items).toHaveLength(100)
})

// A SourceFailure keeps its own code, while a TypeError becomes browseFailed. While "starting",
// the failed list gets the row to the downloads in place of the error.
test('a failure says why, unless there is a way to the downloads', async () => {
  const failing = {
    sortedList: () => Promise.reject(new SourceFailure('offline')),
    genres: () => Promise.reject(new TypeError()),
  }
  const { resolver, connections } = givenCar('online', failing)
  expect(shown(await resolver.getChildren('tarn://library/albums'))).toEqual(['failed: offline'])
  expect(shown(await resolver.getChildren('tarn://browse'))).toEqual(['failed: browseFailed'])
  connections.current = 'starting'
  expect(shown(await resolver.getChildren('tarn://library/albums'))).toEqual([connecting])
})

// The connection changes while the genres are being fetched, so the check before the fetch passes
// and the one after it must discard the rows.
test('who signs out meanwhile sees nothing of the library', async () => {
  const { resolver, connections } = givenCar('online', {
    genres: async () => {
      connections.current = 'notSignedIn'
      return things('genre', 1)
    },
  })
  expect(shown(await resolver.getChildren('tarn://browse'))).toEqual(['failed: notAuthenticated'])
  // The query is the row's title just as typed, with its leading space; a blank one leaves the
  // notice itself as the title.
  expect(shown(await resolver.search(' blue'))).toEqual([' blue (Please login to use Lumo)'])
  expect(shown(await resolver.search(' '))).toEqual(['Please login to use Lumo'])
})

/**
 * Twelve albums, of which a search is expected to show ten.
 */
const found = [
  { kind: 'topResult', items: things('track', 1) },
  { kind: 'albums', items: things('album', 12) },
] as const

// A blank query finds nothing even though the source would answer. When the source fails with
// "offline", the downloads are searched instead, and "BLUE " matches "Blue Train" despite its case
// and the trailing space. An unavailable search becomes a row, and other failures stay errors.
test.each<[query: string, outcome: SearchSource['search'], ...rows: string[]]>([
  [' ', async () => found, 'No results found'],
  ['x', async () => [], 'No results found'],
  [
    'x',
    async () => found,
    'Top result: track 1!',
    ...things('album', 10).map(({ title }) => `Albums: ${title}`),
  ],
  ['BLUE ', () => Promise.reject(new SourceFailure('offline')), 'Downloads: Blue Train'],
  ['x', () => Promise.reject(new SourceFailure('offline')), 'No results found'],
  ['x', () => Promise.reject(new SourceFailure('searchUnavailable')), "Search isn't available right now"],
  ['x', () => Promise.reject(new SourceFailure('browseFailed')), 'failed: browseFailed'],
])('a search for "%s"', async (query, search, ...rows) => {
  expect(shown(await givenCar('online', { search }).resolver.search(query))).toEqual(rows)
})
