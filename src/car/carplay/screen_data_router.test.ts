/*
 * Tests the car's screens as text: a router builds a screen from test sources, and shown flattens
 * it into lines that can be compared with a plain list. The connection, the sources' answers and
 * the limits are varied to see which rows appear, which can be tapped and what is left out. The
 * last two tests do without the router, calling the screen budget and the action handler directly.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ActionRef, ScreenData, ScreenKind } from '#platform/car/carplay_api.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import type { CarConnection } from '../connection.ts'
import { executeAction } from './action_handler.ts'
import type { MediaItem } from './facades.ts'
import { type CarPlayLimits, defaultLimits } from './limits.ts'
import { ScreenDataRouter } from './screen_data_router.ts'
import { nothing, opening, row } from './screens/rows.ts'
import { screenData } from './screens/screen.ts'
import { enforceScreenBudget } from './screens/screen_budget.ts'
import { item, items, TestSources } from './testing/test_sources.ts'

// The expected lines are English, and the texts come from a shared S.current, so the locale has to
// be loaded before any screen is built.
beforeEach(() => {
  S.load(new Locale('en'))
})

const gridRule = { landscape: 720, portrait: 720, userPrefersGrid: false, minPixels: 1024 }
/**
 * The base for all tests here; each overrides just the limits it is about.
 */
const limits: CarPlayLimits = { ...defaultLimits, gridRule }

/** "> screen id" for what a tap opens, "! behaviour id …" for what it plays. */
function actionText({ screenRef, playTarget }: ActionRef): string {
  // The leading space lets the result be put right behind a title. A screen without an id would
  // leave a blank at the end, hence the trimming: " > downloads".
  if (screenRef) return ` > ${screenRef.kind} ${screenRef.id ?? ''}`.trimEnd()
  if (!playTarget) return ''
  const { behavior, objectId, fromTrackId, fromIndex, shuffle } = playTarget
  const parts = [behavior, objectId, fromTrackId, fromIndex, shuffle ? 'shuffled' : undefined]
  // Compares with undefined and the empty string rather than testing for truth, so that index 0
  // stays. Playlist 5 from track 1 at index 0 becomes " ! playlist 5 1 0".
  return ` ! ${parts.filter(part => part !== undefined && part !== '').join(' ')}`
}

/** A line for each header, strip of covers and row; "-" before a row that can't be tapped. */
function shown({ title, sections, emptySubtitle }: ScreenData): string[] {
  // A section's index letter stands in for a missing header, so both look alike in the expected
  // lines. A strip of covers takes one line, whatever number of covers it has.
  const lines = sections.flatMap(({ header, indexTitle, seeMoreAction, rows, imageRow }) => [
    (header ?? indexTitle) && `${header ?? indexTitle}:${seeMoreAction ? actionText(seeMoreAction) : ''}`,
    imageRow && `[${imageRow.title} x${imageRow.covers.length}]${actionText(imageRow.titleAction)}`,
    ...rows.map(
      row =>
        `${row.enabled ? '' : '- '}${row.title}${row.subtitle ? ` (${row.subtitle})` : ''}${actionText(row.action)}`,
    ),
  ])
  // Absent headers, strips and subtitles have become undefined above and are dropped here, so the
  // expected lines name only what is there.
  return [title, ...lines, emptySubtitle && `(${emptySubtitle})`].filter(line => line !== undefined)
}

/**
 * Takes a new router each time, so that a second build in the same test can't profit from what an
 * earlier router kept.
 */
async function build(sources: TestSources, kind: ScreenKind, id?: string, changes?: Partial<CarPlayLimits>) {
  const data = await new ScreenDataRouter(sources).build('s', { kind, id }, { ...limits, ...changes })
  const rowIds = data.sections.flatMap(({ rows }) => rows.map(({ rowId }) => rowId))
  // Checked on every build, so each test also proves that no two rows of a screen share an id,
  // even where the same track is shown twice.
  expect(new Set(rowIds).size).toBe(rowIds.length)
  return shown(data)
}

/**
 * The row that leads to the downloads. Its subtitle depends on the connection: this one is
 * expected when offline was chosen, the next while still connecting.
 */
const offline = 'Downloads (Lumo is offline) > downloads'
const noServer = 'Downloads (Browse offline content while Lumo connects) > downloads'
const signIn = '- Please login to use Lumo (Login to your Tarn account)'

// Each case gives the connection, the screen, its id and then the lines, of which the first is the
// title; that one also fills the last place in the test's name. An id such as
// "40:7:album_artist:Re: Live" is a part of a long list: offset, count, sort key and label, where
// the label may itself contain a colon. Playlist and mix tracks carry their index besides their
// id, album tracks just the id.
test.each<[CarConnection, ScreenKind, id: string | undefined, ...lines: string[]]>([
  ['notSignedIn', 'home', undefined, 'Home', signIn],
  ['noProfile', 'downloads', undefined, 'Downloads', '- No profile selected'],
  ['chosenOffline', 'search', undefined, 'Search', offline],
  [
    'online',
    'search',
    undefined,
    'Search',
    'Genres for you:',
    'genre 1 > genreDetail 1',
    'genre 2 > genreDetail 2',
  ],
  [
    ...(['online', 'libraryRoot', undefined, 'My library', 'Albums > libraryAlbums'] as const),
    ...['Playlists > playlists', 'Artists > libraryArtists', 'Downloads > downloads'],
  ],
  [
    ...(['connecting', 'libraryRoot', undefined, 'My library', noServer] as const),
    ...['Albums > libraryAlbums', 'Downloads > downloads'],
  ],
  [
    ...(['starting', 'libraryAlbums', undefined, 'Albums', 'Shuffle ! libraryShuffle shuffled'] as const),
    ...['album 1 > albumDetail 1', 'album 2 > albumDetail 2'],
  ],
  ['online', 'libraryAlbums', '40:7:album_artist:Re: Live', 'Re: Live', 'album 40 > albumDetail 40'],
  [
    ...(['connecting', 'libraryAlbums', undefined, 'Albums'] as const),
    ...['Shuffle ! libraryShuffle shuffled', 'album 2 > albumDetail 2'],
  ],
  [
    ...(['connecting', 'playlists', '40:7:name:A', 'A'] as const),
    '(Lumo is offline. Go online or listen to your Downloads)',
  ],
  ['online', 'albumDetail', '5', 'album 5', 'track 1 ! album 5 1', 'track 2 ! album 5 2'],
  ['online', 'albumDetail', undefined, 'Could not load this page.', '(Could not load this page.)'],
  [
    ...(['online', 'playlistDetail', '5', 'playlist 5', 'Shuffle ! playlist 5 shuffled'] as const),
    ...['track 1 ! playlist 5 1 0', 'track 2 ! playlist 5 2 1'],
  ],
  [
    ...(['connecting', 'playlistDetail', '5', 'playlist 5', '- Shuffle ! playlist 5 shuffled'] as const),
    ...['- track 1 ! playlist 5 1 0', '- track 2 ! playlist 5 2 1'],
  ],
  ['online', 'mixDetail', '5', 'mix 5', 'track 1 ! mix 5 1 0', 'track 2 ! mix 5 2 1'],
  ['online', 'tarnPlaylistDetail', '5', 'playlist 5', '(No items to display)'],
  [
    ...(['online', 'artistDetail', '5', 'artist 5', 'Play now:', 'Play now ! artistPopular 5'] as const),
    ...['Start radio ! artistRadio 5', 'Top tracks:', 'track 1 ! artistPopular 5 1'],
    ...['track 2 ! artistPopular 5 2', 'Albums in my library:', 'album 1 ! album 1'],
  ],
  ['online', 'downloads', undefined, 'Downloads', 'Shuffle ! downloads shuffled', 'album 2 > albumDetail 2'],
  [
    ...(['online', 'queue', undefined, 'Queue', 'Now playing:', '- track 1', 'Next up:'] as const),
    'track 2 ! queueJump entry 2',
  ],
  ['online', 'nowPlayingLinks', undefined, 'Now playing', 'Go to album (Blue) > albumDetail 7'],
  [
    ...(['online', 'listenLaterList', undefined, 'Listen Later', 'artist 1 > artistDetail 1'] as const),
    ...['album 1 ! album 1', 'track 1 ! track 1'],
  ],
])('%s, %s %s is %j', async (connection, kind, id, ...lines) => {
  const sources = new TestSources()
  sources.connection.next(connection)
  expect(await build(sources, kind, id)).toEqual(lines)
})

test('a long list is opened in parts, under their letters if the car has room for so many', async () => {
  const sources = new TestSources()
  const labels = ['A', 'B–C', 'Ba', 'D', '']
  // Parts of ten that follow each other: "A" starts at 0, "B–C" at 10, "Ba" at 20.
  const sections = labels.map((label, place) => ({ offset: 10 * place, count: 10, label }))
  sources.library.listing = async () => ({ sortKey: 'name', sections })
  // The id of the screen a row opens holds all that is needed to fetch its part, so "Ba" leads to
  // "20:10:name:Ba".
  const rows = labels.map(
    (label, place) => `${label} (10 artists) > libraryArtists ${10 * place}:10:name:${label}`,
  )
  const [a, b, ba, d, other] = rows
  // The first letter of a label decides on its header, so "B–C" and "Ba" share "B" and the five
  // parts need four sections.
  expect(await build(sources, 'libraryArtists')).toEqual([
    'Artists',
    'A:',
    a,
    'B:',
    b,
    ba,
    'D:',
    d,
    '#:',
    other,
  ])
  // Four sections don't fit into three, so the letters are given up rather than any of the rows.
  expect(await build(sources, 'libraryArtists', undefined, { sections: 3 })).toEqual(['Artists', ...rows])
})

test('an album of several discs can be played disc by disc, as far as they can be played', async () => {
  const sources = new TestSources()
  // One track that can't be played at all and one that can be even without a server; the tracks
  // made by items below are neither.
  const silent = item('track', '0', { isPlayable: false })
  const onPhone = item('track', '1', { isDownloaded: true })
  sources.library.albumDetail = async () => ({
    title: 'Ring',
    performances: [
      { kind: 'disc', title: 'One', tracks: [silent, onPhone] },
      { kind: 'disc', title: 'Two', tracks: [silent] },
      { kind: 'work', title: 'Extra', tracks: items('track', 2) },
      { kind: 'work', title: 'Nothing', tracks: [] },
    ],
  })
  // Disc One has a playable track and gets a play action in its header; disc Two has none and so
  // gets no action. A work is not played from its header, its tracks are indented instead, and one
  // without tracks is left out. Track 0 is on both discs, so its id alone wouldn't do as a row id.
  expect(await build(sources, 'albumDetail', '5')).toEqual([
    ...['Ring', 'One: ! albumDisc 5 1', '- track 0 ! album 5 0', 'track 1 ! album 5 1'],
    ...['Two:', '- track 0 ! album 5 0', 'Extra:', '    track 1 ! album 5 1', '    track 2 ! album 5 2'],
  ])
  // Now only what is downloaded can be played. Track 1 of disc One is missing from the barred
  // rows, while the track of the same id under Extra is among them, as that item isn't downloaded.
  sources.connection.next('connecting')
  expect((await build(sources, 'albumDetail', '5')).filter(line => line.startsWith('-'))).toEqual([
    ...['- track 0 ! album 5 0', '- track 0 ! album 5 0'],
    ...['-     track 1 ! album 5 1', '-     track 2 ! album 5 2'],
  ])
})

test('a playlist fills the rows that a car has, one of which shuffles it', async () => {
  const rows = async (items: number) =>
    (await build(new TestSources(), 'playlistDetail', '5', { items })).slice(1)
  // With room for two, shuffle takes one row and a track the other. With room for one, shuffle
  // would stand there without any track, so the empty text is shown instead.
  expect([await rows(2), await rows(1)]).toEqual([
    ['Shuffle ! playlist 5 shuffled', 'track 1 ! playlist 5 1 0'],
    ['(No items to display)'],
  ])
})

test('a long playlist can be shuffled for the sake of tracks that the car does not show', async () => {
  const sources = new TestSources()
  const silent = item('track', '0', { isPlayable: false })
  const last = item('track', '600', { isDownloaded: true })
  // The screen itself gets just the silent track; the full list is what differs between the two
  // calls.
  const shuffle = async (allTracks: readonly MediaItem[]) => {
    sources.library.playlistDetail = async () => ({
      title: 'Long',
      tracks: [silent],
      allTracks: async () => allTracks,
    })
    // The line after the title is the shuffle row.
    return (await build(sources, 'playlistDetail', '5'))[1]
  }
  sources.connection.next('connecting')
  // Without a server a downloaded track somewhere in the full list is enough to enable shuffle. In
  // the second list the added track isn't downloaded, so the row is barred.
  expect([await shuffle([silent, last]), await shuffle([silent, ...items('track', 1)])]).toEqual([
    'Shuffle ! playlist 5 shuffled',
    '- Shuffle ! playlist 5 shuffled',
  ])
})

test('home has six things of each kind, or more covers where the car has room for them', async () => {
  const sources = new TestSources()
  const wide = { titledCovers: true, displayWidth: 800, displayHeight: 480 }
  // Keeps headers, which have a colon, and strips, which have a bracket; the titles of the items
  // have neither.
  const headers = async (changes?: Partial<CarPlayLimits>) =>
    (await build(sources, 'home', undefined, changes)).filter(line => /:|\[/.test(line))
  expect(await headers()).toEqual([
    ...['Recently played: > recentlyPlayedList', 'Recently added: > recentlyAddedList'],
    ...['Listen Later: > listenLaterList', 'Your Daily Mixes:'],
    ...['New Releases For You: > newReleasesList', 'Playlists by Tarn: > playlistsByTarnList'],
  ])
  // 30 lines: the title, six headers and then the rows, with no kind exceeding six.
  expect(await build(sources, 'home')).toHaveLength(1 + 6 + 6 + 6 + 3 + 1 + 1 + 6)

  sources.browse.continueListening = () => ({
    title: 'Continue Listening',
    subtitle: 'Blue',
    imageId: 'tile',
  })
  const lines = await build(sources, 'home', undefined, wide)
  // Continue Listening counts as one of the six things recently played, so the playlists after it
  // end at 5.
  expect(lines.slice(0, 4)).toEqual([
    ...['Home', 'Recently played: > recentlyPlayedList', 'Continue Listening (Blue) ! continueListening'],
    'playlist 1 > playlistDetail 1',
  ])
  // The strip replaces both header and rows of its section, and its seven covers exceed the usual
  // six.
  expect(lines.slice(7, 9)).toEqual([
    'playlist 5 > playlistDetail 5',
    '[Recently added x7] > recentlyAddedList',
  ])

  sources.connection.next('chosenOffline')
  // Only what is downloaded remains, and sections left with nothing disappear. Headers and the
  // strip lose their action.
  expect(await build(sources, 'home', undefined, wide)).toEqual([
    ...['Home', offline, 'Recently played:', 'Continue Listening (Blue) ! continueListening'],
    ...['playlist 2 > playlistDetail 2', '[Recently added x1]'],
  ])
})

// A header costs one item, just as a row does. With 5 items, A and its two rows take 3, B the
// fourth and b1 the fifth. With 4, B stays without rows because its header can be tapped. With 1,
// A would be a bare header that does nothing, so it is dropped at no cost and B gets the room.
test.each<[items: number, sections: number, ...lines: string[]]>([
  [500, 100, 'A:', 'a1', 'a2', 'B: > newReleasesList', 'b1', 'b2', 'C:', 'c1'],
  [5, 100, 'A:', 'a1', 'a2', 'B: > newReleasesList', 'b1'],
  [4, 100, 'A:', 'a1', 'a2', 'B: > newReleasesList'],
  [500, 1, 'A:', 'a1', 'a2'],
  [1, 100, 'B: > newReleasesList'],
])('of a screen, %i items in %i sections have room', (items, sections, ...lines) => {
  const rowsOf = (...titles: string[]) => titles.map(title => row(title, title, nothing))
  const screen = screenData('s', {
    title: 'T',
    sections: [
      { header: 'A', rows: rowsOf('a1', 'a2') },
      { header: 'B', seeMoreAction: opening('newReleasesList', 'B'), rows: rowsOf('b1', 'b2') },
      { header: 'C', rows: rowsOf('c1') },
    ],
  })
  const warnings: string[] = []
  const fitting = enforceScreenBudget(screen, { ...limits, items, sections }, text => warnings.push(text))
  expect(shown(fitting)).toEqual(['T', ...lines])
  // Uncut, the screen has 8 lines besides its title: three headers and five rows. Anything shorter
  // must have given one warning, however much was cut.
  expect(warnings).toHaveLength(lines.length < 8 ? 1 : 0)
})

test('the driver plays and switches, and hears when nothing comes of it', async () => {
  const { transport } = new TestSources()
  // Nothing aborts this signal, so the failures below have other causes.
  const { signal } = new AbortController()
  const tap = async (action: ActionRef) =>
    (await executeAction(transport, action, signal)).errorMessage ?? 'ok'
  const { shuffleMode, repeatMode, favorite } = transport.current
  // The starting point matters, since the toggles below are relative to it.
  expect([shuffleMode, repeatMode, favorite]).toEqual(['off', 'off', 'unavailable'])
  for (const kind of [
    'toggleShuffle',
    'cycleRepeat',
    'cycleRepeat',
    'toggleFavorite',
    'toggleRadio',
  ] as const)
    expect(await tap({ kind })).toBe('ok')
  // Repeat gets from off to one in two steps. Toggling an unavailable favorite changes nothing,
  // yet it isn't reported as an error.
  expect(transport.current).toMatchObject({
    shuffleMode: 'on',
    repeatMode: 'one',
    favorite: 'unavailable',
    radioMode: 'on',
  })

  const target = { behavior: 'album', objectId: '1', shuffle: false } as const
  expect(await tap({ kind: 'playItem', playTarget: target })).toBe('ok')
  expect(transport.played).toEqual([target])
  // From here on playing fails, and the handler must turn the rejection into a message instead of
  // passing it on.
  transport.play = () => Promise.reject(new Error('gone'))
  // The last two never get as far as playing: one lacks a target, the other has nothing to do. The
  // driver is told the same in all three cases.
  for (const action of [
    { kind: 'playItem', playTarget: target },
    { kind: 'playItem' },
    { kind: 'none' },
  ] as const)
    expect(await tap(action)).toBe('Something went wrong')
})
