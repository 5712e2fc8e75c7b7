/*
 * Runs the car's sources against a started core and a simulated music server, from reading lists
 * to playing what was tapped. Each test gets a fresh core and fresh sources. Server faults and
 * spies stand in for missing network answers, so the tests can show which data is reused and which
 * is fetched. Expected texts are in English and depend on the server's demo library.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import type { MediaKind, PlayTarget } from '#platform/car/carplay_api.ts'
import { readPicture } from '#platform/painter/picture.ts'
import { phoneControl } from '#platform/phone.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { Bits } from '#src/bits/bits.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import type { Core } from '#src/core/core.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { CarConnections } from '../../connection.ts'
import type { LibraryListing, MediaItem } from '../facades.ts'
import { defaultLimits } from '../limits.ts'
import { ScreenDataRouter } from '../screen_data_router.ts'
import { AppSources } from './app_sources.ts'

const phone = givenCore()
let core: Core
let sources: AppSources
beforeEach(async () => {
  // The expectations compare whole titles and subtitles, so the language has to be fixed before
  // anything is built.
  S.load(new Locale('en'))
  core = await phone.startWithLibrary()
  // The sources only store the connections, and no test here uses them, so an empty object will
  // do.
  sources = new AppSources(core, {} as CarConnections)
})
// One test switches a setting off; left in place, it would change how albums are split in the
// tests after it.
afterEach(() => Bits.clearAllOverrides())

/**
 * Gives undefined for an empty list, so a missing list shows up as a plain mismatch. A missing
 * subtitle leaves empty brackets, as for the genre below.
 */
const firstOf = ([item]: readonly MediaItem[]) =>
  item && `${item.kind} ${item.title} (${item.subtitle ?? ''})`
const box = '47:1:winters-box'

test('the car finds things by their lists and pages, each with its picture in the size that it wants', async () => {
  const { browse, library, artwork } = sources
  // The listen later list needs an entry, or its part of the expectation would be undefined.
  const track = await core.objects.readObject('track', '46:1:net-loft-1-1', { fetchOnDemand: true })
  track!.addToListenLater(undefined, undefined)
  const lists = await Promise.all([
    browse.dailyMixes(1),
    browse.playlistsByTarn(),
    browse.searchGenres(),
    browse.recentlyPlayed(2, false),
    browse.listenLater(),
  ])
  expect(lists.map(firstOf)).toEqual([
    'mix Halden & the Long Winter Mix (Featuring Halden & the Long Winter and Maren Skjelvik)',
    'tarnPlaylist Slow Mornings (Playlist by The Tarn Desk)',
    'genre Pop/Rock ()',
    'album Far Side of the Fjord (Halden & the Long Winter)',
    'track Stove Song (Halden & the Long Winter)',
  ])
  // These come from the lists just read, so the pages below are opened by id alone, as the car
  // does it.
  const [[mix], [editorial], [genre]] = lists
  const pages = [browse.mixDetail(mix!.id), browse.tarnPlaylistDetail(editorial!.id)]
  expect((await Promise.all(pages)).map(({ title, tracks }) => [title, tracks.length > 5])).toEqual([
    [mix!.title, true],
    [editorial!.title, true],
  ])
  expect(await browse.genrePage(genre!.id)).toMatchObject({ name: 'Pop/Rock' })
  const { name, canPlay, popularTracks } = await browse.artistPage('49:1:halden-winter')
  expect([name, canPlay, firstOf(popularTracks)]).toEqual([
    'Halden & the Long Winter',
    true,
    'track Your Brother’s Coat (Halden & the Long Winter)',
  ])

  // It has no tracks, and is still expected to have a picture.
  const playlistId = core.playlistManager.createPlaylist('Mine')
  // The offer isn't there at once, and the picture list below needs its image id.
  await vi.waitFor(() => expect(browse.continueListening()).toBeDefined())
  // The kind playlist stands twice, for an editorial playlist and for one of the user's, which
  // take different ways through the loader.
  const pictures: [MediaKind, string][] = [
    ['album', box],
    ['artist', '49:1:halden-winter'],
    ['mix', mix!.id],
    ['genre', genre!.id],
    ['playlist', editorial!.id],
    ['playlist', playlistId],
    ['image', browse.continueListening()!.imageId],
  ]
  // The bytes are decoded again, so this shows both that the image is readable and that it has the
  // requested width.
  for (const [kind, objectId] of pictures) {
    const bytes = await artwork.loadImage({ kind, objectId }, 120)
    expect((await readPicture(bytes!))?.width, kind).toBe(120)
  }
  // Unknown ids give nothing instead of throwing. For tracks this holds for every id.
  for (const kind of ['album', 'track', 'image'] as const)
    expect(await artwork.loadImage({ kind, objectId: 'none' }, 120)).toBeUndefined()

  const headingsOf = async (albumId: string) => {
    const { performances } = await library.albumDetail(albumId)
    return performances.map(({ kind, title, tracks }) => `${kind} ${title}: ${tracks.length}`)
  }
  // Splitting by disc is told from splitting by work through the first word of each heading.
  expect((await headingsOf(box))[1]).toBe('disc Far Side of the Fjord: 8')
  expect(await headingsOf('47:1:everling-piano')).toEqual(['work Everling: Late Piano Works: 6'])
  // With this off, the album is expected as works: runs of 2, 2 and 4 tracks.
  await Bits.setOverride('tarnmobile.boxsets.enabled.prod2', false)
  expect(await headingsOf('47:1:telegraph-pieces')).toEqual([
    'work Before midnight: 2',
    'work After midnight: 2',
    'work Lindqvarn: Telegraph Pieces · Everling: Symphony No. 4: 4',
  ])
})

test('the car calls artists as the phone does, whatever their own language has', async () => {
  const listing = await sources.library.listing('artist', 500)
  // Narrows the type for the lines below, and fails with a clear message if the list should come
  // as sections.
  if (!('items' in listing)) throw new Error('The list comes in parts')
  const { artists } = phone.server.musicServer.library
  const foreign = listing.items.filter(({ id }) => artists.get(id)?.nativeName !== undefined)
  // Without this the next expectation would also pass on an empty list and prove nothing.
  expect(foreign.length).toBeGreaterThan(0)
  expect(foreign.map(({ title }) => title)).toEqual(foreign.map(({ id }) => artists.get(id)!.name))
})

test('long lists come in parts, which keep their order though the user chooses another', async () => {
  const { library } = sources
  // Odd numbers get an A and even ones a B, 260 of each, and 520 together are more than the 500
  // asked for below.
  for (let index = 0; index < 520; index++)
    core.playlistManager.createPlaylist(`${index % 2 ? 'A' : 'B'}${index}`)
  const listing = await library.listing('playlist', 500)
  if (!('sections' in listing)) throw new Error('The list is in one piece')
  const { sortKey, sections } = listing
  const countOf = (part: LibraryListing) => ('items' in part ? part.items.length : 'parts')
  // Changed between the listing and the opening of its sections: the sections must still follow
  // the sort key that they came with.
  di.get(PreferencesManager).carLibraryPreferences.playlistSort = 'trackCount'
  // The same section is opened twice, first cut by the limit of 100 and then whole, with its 260
  // playlists.
  expect(countOf(await library.section('playlist', { sortKey, ...sections[0]! }, 100))).toBe(100)
  expect(countOf(await library.section('playlist', { sortKey, ...sections[0]! }, 500))).toBe(260)
  // A new listing does follow the changed preference, and comes as items and not as sections.
  expect(countOf(await library.listing('playlist', 500))).toBe(499)

  // What the car was just shown of a long list is enough to open its parts.
  const [first] = [...phone.server.musicServer.library.albums.keys()]
  const chunks = [{ offset: 0, count: 400, label: 'A' }]
  const value = { threshold: 499, totalCount: 600, chunks, ids: null }
  const path = '/browse/carlibrary/:kind'
  // Answers one request only, with a list in sections. The next fault, also for one request,
  // answers with the ids of the part.
  phone.server.switch({ path, times: 1, fault: { kind: 'json', value } })
  const albums = await library.listing('album', 500)
  if (!('sections' in albums)) throw new Error('The list is in one piece')
  phone.server.switch({ path, times: 1, fault: { kind: 'json', value: { ids: [first] } } })
  const page = { sortKey: albums.sortKey, ...albums.sections[0]! }
  // The section claims 400 albums, but the answer had one id, so the count of 1 shows that the
  // rows come from that answer.
  expect(countOf(await library.section('album', page, 500))).toBe(1)

  // Read while there is still a network, since the expectations further down run without one.
  await library.albumDetail(box)
  const completed = { objectId: box, objectType: 'album', dbStatus: 'completed' } as const
  // The record alone marks the album as downloaded; no file is fetched.
  core.store.box(DownloadableEntity).put(new DownloadableEntity(completed))
  // Registered before the network goes away, so that it is restored even when an expectation
  // fails.
  onTestFinished(() => phoneControl.networkState.report('wifi'))
  phoneControl.networkState.report('none')
  // The core learns of the lost network with a delay, and the list of downloads is to be read only
  // after that.
  await vi.waitFor(() => expect(core.connectivity.isOnline).toBe(false))
  expect(firstOf(await library.downloaded('album', 5))).toContain('Winters')
  // The album stays readable under a profile other than the one that it was stored for, still
  // without a network, with its four discs.
  core.profileManager.selectProfile(profileIds.family)
  expect((await library.albumDetail(box)).performances, 'for who has not downloaded it').toHaveLength(4)
})

test('what the driver taps on plays, from there on', async () => {
  const { library, transport } = sources
  const { performances } = await library.albumDetail(box)
  // The third track of the second disc, so that playing the album and playing the disc leave
  // different numbers of tracks behind it.
  const third = performances[1]!.tracks[2]!
  const reported = vi.spyOn(Analytics, 'report')
  // Plays and then describes the queue as the current title and the number of tracks after it. The
  // 50 is above every number expected here.
  const play = async (target: Omit<PlayTarget, 'shuffle'>) => {
    await transport.play({ shuffle: false, ...target }, new AbortController().signal)
    const { current, upcoming } = await transport.queue(50)
    return `${current?.title} and ${upcoming.length} more`
  }
  const fromThird = { objectId: box, fromTrackId: third.id }
  // The car has just shown its tracks.
  const night = '40:1:night-drive'
  const [, second] = (await sources.browse.tarnPlaylistDetail(night)).tracks
  const fromNight = { objectId: night, fromTrackId: second!.id }
  // From here on the server fails for these tracks, so what plays below has to come from what was
  // already read.
  for (const path of ['/albums/:id/tracks', '/playlists/:id/tracks'])
    phone.server.switch({ path, fault: { kind: 'status', status: 500 } })
  // The same track stands twice between entries that don't exist. Only places 2 and 4 give rows,
  // and all tracks together are the same two.
  const trackIds = ['gone', 'gone', third.id, 'gone', third.id]
  const items = trackIds.map(trackId => ({ trackId, playlistItemId: undefined }))
  const id = core.playlistManager.createPlaylist('Twice', { items })
  const { tracks, allTracks } = await library.playlistDetail(id, 2)
  expect([tracks.map(({ place }) => place), (await allTracks?.())?.length]).toEqual([[2, 4], 2])
  const limits = {
    ...defaultLimits,
    gridRule: { landscape: 0, portrait: 0, userPrefersGrid: false, minPixels: 0 },
  }
  // Goes through the real screen, so that the target played below is the one that a row would
  // carry.
  const { sections } = await new ScreenDataRouter(sources).build('s', { kind: 'playlistDetail', id }, limits)
  // The second row is the second entry of the same track. Started from there, nothing may follow;
  // starting from the first would leave one more.
  const secondOfTwo = sections.at(-1)!.rows[1]!.action.playTarget!
  // Each play is awaited before the next one starts, so every text describes its own queue. The
  // disc has 8 tracks, and from the third 5 are left; the album goes on into the later discs and
  // leaves 15.
  expect([
    await play({ behavior: 'album', ...fromThird }),
    await play({ behavior: 'albumDisc', ...fromThird }),
    await play({ behavior: 'artistPopular', objectId: '49:1:halden-winter' }),
    await play(secondOfTwo),
    await play({ behavior: 'tarnPlaylist', ...fromNight }),
    await play({ behavior: 'track', objectId: third.id }),
  ]).toEqual([
    `${third.title} and 15 more`,
    `${third.title} and 5 more`,
    'Your Brother’s Coat and 9 more',
    `${third.title} and 0 more`,
    `${second!.title} and 18 more`,
    `${third.title} and 0 more`,
  ])
  // Leaves out events that aren't about playing a whole list, and those without properties.
  const reportsOf = () =>
    reported.mock.calls.flatMap(([{ properties = {} }]) =>
      properties['is_play_all'] ? `${properties['item_type']} in ${properties['play_all_browser']}` : [],
    )
  // Reports can arrive after the play has finished. The set drops repeats, since several of the
  // plays above report the same kind.
  await vi.waitFor(() =>
    expect(new Set(reportsOf())).toEqual(
      new Set(['album in carplay', 'artist in carplay', 'playlist in carplay', 'track in carplay']),
    ),
  )
  // The last play was a single track of the box, so its album and artist are the ones linked.
  expect(transport.current).toMatchObject({
    hasQueue: true,
    albumLink: { name: 'Winters: Everything So Far' },
    artistLink: { name: 'Halden & the Long Winter' },
  })
  // Each fails for its own reason: a track that isn't on the album, an entry that isn't in the
  // queue, a playlist that doesn't exist, and downloads where there are none.
  const failing: Omit<PlayTarget, 'shuffle'>[] = [
    { behavior: 'album', objectId: box, fromTrackId: 'gone' },
    { behavior: 'queueJump', objectId: 'gone' },
    { behavior: 'playlist', objectId: 'gone' },
    { behavior: 'downloads', objectId: '' },
  ]
  // The message has to name the behavior, which also tells these apart from failures of another
  // kind.
  for (const target of failing) await expect(play(target), target.behavior).rejects.toThrow(target.behavior)
  // After four failures the track from before is still the current one.
  expect((await transport.queue(1)).current?.title).toBe(third.title)
})

test('a tap on what has nothing to play leaves the music alone, and the recents as they are', async () => {
  const { browse, transport } = sources
  const play = (target: Omit<PlayTarget, 'shuffle'>) =>
    transport.play({ shuffle: false, ...target }, new AbortController().signal)
  // Gives the test music that is playing and a latest entry in the recents, both of which must
  // outlast the failed taps.
  await play({ behavior: 'album', objectId: box })
  // Set on the prototype because the sources make their own repositories. It holds for one call,
  // which the first target uses up.
  vi.spyOn(CarPlayRepository.prototype, 'getArtistPopularTracks').mockResolvedValueOnce([])
  const track = await core.objects.readObject('track', '46:1:net-loft-1-1', { fetchOnDemand: true })
  // The track exists and can be read, but can't be played, which is another way to end up with
  // nothing than the empty list above.
  vi.spyOn(track!, 'isAvailableForPlayback', 'get').mockReturnValue(false)
  for (const target of [
    { behavior: 'artistPopular', objectId: '49:1:maren-skjelvik' },
    { behavior: 'track', objectId: track!.id },
  ] as const) {
    // Both ways must end in the same message, whether the list was empty or its track unavailable.
    await expect(play(target)).rejects.toThrow('no playable tracks')
    const [latest] = await browse.recentlyPlayed(1, false)
    const { desiredPlaybackState } = core.transport.interruptionManager
    // The state is still the one that the box left, and the box is still the latest in the
    // recents, so the failed target was neither started nor recorded.
    expect([desiredPlaybackState, latest?.id], target.behavior).toEqual(['active', box])
  }
})
