/*
 * Runs the car's sources against a test core with a library, from lists and searches to pictures
 * and playback. Where a test needs a slow, incomplete or missing server, it replaces methods of
 * that core's API or switches off the phone's network. Most results are compared as short texts of
 * kind and title, and failures by their code. The core is started anew before each test, so what
 * one test plays, saves or replaces in it doesn't reach the next.
 */
import { readFile } from 'node:fs/promises'
import { concat, filter, NEVER, type Observable } from 'rxjs'
import { beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { readPicture } from '#platform/painter/picture.ts'
import { phoneControl } from '#platform/phone.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import type { Core } from '#src/core/core.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import type { PlayWish } from '#src/library/kinds/play_from_library.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { type MediaSummary, SourceFailure } from '../domain.ts'
import { AndroidAutoArtworkSource } from './artwork_source.ts'
import { AndroidAutoDownloadsSource } from './downloads_source.ts'
import { AndroidAutoHomeSource } from './home_source.ts'
import { AndroidAutoLibrarySource } from './library_source.ts'
import { AndroidAutoBrowseSource } from './search_source.ts'
import { AndroidAutoTransportSource } from './transport_source.ts'

const phone = givenCore()
let core: Core
beforeEach(async () => {
  // The expected titles and sort names are English, so the language has to be set before anything
  // reads a text.
  S.load(new Locale('en'))
  core = await phone.startWithLibrary()
})

/**
 * A missing list is shown like an empty one; where the difference matters, a test has to look at
 * the answer itself.
 */
const shown = (summaries: readonly MediaSummary[] = []) =>
  summaries.map(({ kind, title }) => `${kind} ${title}`)
/**
 * Gives a text in any case, so that successes and failures can be compared in one array: `none`,
 * the code of a `SourceFailure`, or the text of any other error.
 */
const failureOf = async (answer: Promise<unknown>) =>
  answer.then(
    () => 'none',
    error => (error instanceof SourceFailure ? error.error.code : String(error)),
  )

test('what is in the things of the library', async () => {
  const library = new AndroidAutoLibrarySource(core)
  const discs = await library.albumSections('47:1:winters-box')
  expect(discs.map(({ title, tracks }) => `${title}: ${tracks.length}`)).toEqual([
    'The Net Loft: 10',
    'Far Side of the Fjord: 8',
    'Demos and Kitchens: 4',
    'At the Fish Hall, Skjervøy: 6',
  ])
  // One section with an undefined title is what an album without named discs gives.
  expect((await library.albumSections('47:1:net-loft')).map(({ title }) => title)).toEqual([undefined])
  const { albums, topTracks } = await library.artistSections('49:1:halden-winter')
  expect([shown(albums)[0], shown(topTracks)[0]]).toEqual(['album The Net Loft', 'track Your Brother’s Coat'])
  expect(shown(await library.genres())).toContain('genre Folk')
  expect(shown(await library.albumsOfGenre('Folk'))).toContain('album The Net Loft')

  const { playlistManager } = core
  const playlistId = playlistManager.createPlaylist('Twice')
  const trackId = topTracks[0]!.id
  // Three lines, of which the middle one can't be resolved: two rows are expected, and the gap
  // doesn't make the playlist fail.
  playlistManager.getPlaylist(playlistId)!.addItems([trackId, 'unknown', trackId])
  const rows = await library.playlistTracks('playlist', playlistId)
  // Both rows are the same track, so only a set of two row ids shows that the car can tell them
  // apart.
  expect([shown(rows), new Set(rows.map(({ rowId }) => rowId)).size]).toEqual([
    ['track Your Brother’s Coat', 'track Your Brother’s Coat'],
    2,
  ])
  expect((await library.playlistTracks('tarnPlaylist', '40:1:night-drive')).length).toBeGreaterThan(2)
  expect(await failureOf(library.playlistTracks('playlist', 'gone'))).toBe('notFound')
})

test('a page waits for nothing that the car does not show', async () => {
  const { api } = core
  // These parts are withheld from the answers below. A page that insisted on one of them would get
  // no further.
  const isShown = ({ type = '' }: ResponseFragment) => !/recommended_albums|daily_mixes/.test(type)
  for (const name of ['getArtistPage', 'getGenrePage', 'getHomePage'] as const) {
    const get = api[name].bind(api) as (...asked: unknown[]) => Observable<ResponseFragment>
    // `NEVER` keeps the stream open after its last fragment, as a slow server would. A source that
    // waited for the end, and not just for the parts it shows, would run into its timeout.
    api[name] = (...asked: unknown[]) => concat(get(...asked), NEVER).pipe(filter(isShown))
  }
  const library = new AndroidAutoLibrarySource(core)
  const answers = [
    library.artistSections('49:1:halden-winter'),
    library.albumsOfGenre('Folk'),
    new AndroidAutoHomeSource(core).discovery(1),
  ]
  expect(await Promise.all(answers.map(failureOf))).toEqual(['none', 'none', 'none'])
})

test('an artist’s page needs the albums of the library, and no popular tracks', async () => {
  const { api } = core
  // The original is kept outside `without`, so the second call leaves out only its own part and
  // not that of the first as well.
  const get = api.getArtistPage.bind(api)
  const without = async (missing: string) => {
    api.getArtistPage = (...asked) =>
      get(...asked).pipe(filter(({ type }) => type !== `page.artist.${missing}`))
    const { albums, topTracks } = await new AndroidAutoLibrarySource(core).artistSections(
      '49:1:halden-winter',
    )
    return [shown(albums)[0], topTracks.length]
  }
  // The library's albums are essential: without them the page fails, and the error names the
  // missing part. Without popular tracks it only has an empty list of them.
  await expect(without('library_albums')).rejects.toThrow('library_albums')
  expect(await without('popular_tracks')).toEqual(['album The Net Loft', 0])
})

test('what is open in the car plays from the page that the phone has kept, though the server is silent', async () => {
  const album = { kind: 'album', id: '47:1:net-loft' } as const
  const playlist = { kind: 'tarnPlaylist', id: '40:1:night-drive' } as const
  const library = new AndroidAutoLibrarySource(core)
  // Opening the album and the playlist first is what makes the phone keep their pages; the rest of
  // the test depends on it.
  await library.albumSections(album.id)
  const listed = await library.playlistTracks(playlist.kind, playlist.id)
  // Promises that never settle stand for the silent server. If playing needed one of these
  // answers, the test would hang until its time is up.
  core.api.getAlbumTracks = core.api.getPlaylistTracks = () => new Promise(() => {})
  const car = new AndroidAutoTransportSource(core)
  const lengthOf = async (wish: PlayWish) => {
    await car.play(wish)
    // The track that plays isn't among the upcoming ones, hence the one more.
    return core.transport.playQueue.queue.upcoming.length + 1
  }
  // The playlist starts at its second track, so the first is missing from the count: one less than
  // was listed.
  expect([await lengthOf(album), await lengthOf({ ...playlist, start: { id: listed[1]!.id } })]).toEqual([
    10,
    listed.length - 1,
  ])
})

test('an album without tracks leaves the music alone, and the recents as they are', async () => {
  const car = new AndroidAutoTransportSource(core)
  // Something has to play first, or there would be neither music to leave alone nor a recent album
  // to find unchanged.
  await car.play({ kind: 'album', id: '47:1:net-loft' })
  // Set on the prototype, since the test has no hold of the instance that is used, and only for
  // the next call.
  vi.spyOn(CarPlayRepository.prototype, 'getAlbumPage').mockResolvedValueOnce({ tracks: [], trackRows: [] })
  expect(await failureOf(car.play({ kind: 'album', id: '47:1:ring-road' }))).toBe('playbackRejected')
  const { rows } = await new AndroidAutoHomeSource(core).recentlyPlayed(1, false)
  const { desiredPlaybackState } = core.transport.interruptionManager
  // The rejected album must not have stopped the playback nor taken the first place among the
  // recents.
  expect([desiredPlaybackState, shown(rows)]).toEqual(['active', ['album The Net Loft']])
})

test('a long list opens piece by piece, also when it has changed meanwhile', async () => {
  const library = new AndroidAutoLibrarySource(core)
  const { carLibraryPreferences } = di.get(PreferencesManager)
  // Odd numbers get an A and even ones a B, which makes 80 of each and a list too long for one
  // piece.
  for (let index = 0; index < 160; index++)
    core.playlistManager.createPlaylist(`${index % 2 ? 'A' : 'B'}${index}`)
  const listing = await library.sortedList('playlist')
  // Fails with a clear message if the list isn't divided, and also tells the compiler that there
  // are chunks from here on.
  if (!('chunks' in listing)) throw new Error('The list is in one piece')
  const [first, ...others] = listing.chunks
  expect(first).toMatchObject({ label: 'A', offset: 0, count: 80 })
  const itemsOf = async (range: { offset: number; count: number }) => {
    const piece = await library.chunk('playlist', range)
    // Counts rows or chunks, whichever came, so the expected numbers below mean one or the other.
    return 'items' in piece ? piece.items.length : piece.chunks.length
  }
  expect([await itemsOf(first!), await itemsOf({ offset: 3, count: 7 })]).toEqual([80, 7])
  // A range of 151 is too long for one piece and comes back divided, into as many chunks as the
  // listing had.
  expect(await itemsOf({ offset: 0, count: 151 })).toBe(1 + others.length)
  // The A playlists stand first and fill 80 places. If the list were cut to 150 before the filter,
  // at most 70 of the B ones would be left; 80 show that the filter comes first.
  const even = await library.sortedPlaylists(async all => all.filter(({ title }) => title.startsWith('B')))
  expect(even.items).toHaveLength(80)
  carLibraryPreferences.playlistSort = 'trackCount'
  expect(await library.sortedList('playlist')).toMatchObject({
    sortName: 'Track count',
    isAlphabetical: false,
  })
  // The range was made for the alphabetical list. Sorted by track count the list is in one piece,
  // so the old range of 80 is answered with the 150 rows that the list now has.
  expect(await itemsOf(first!)).toBe(150)
})

test('the home of the car, and what it finds', async () => {
  const home = new AndroidAutoHomeSource(core)
  const discovery = await home.discovery(2)
  expect([shown(discovery.newReleases).length, discovery.newReleasesHasMore]).toEqual([2, true])
  expect(shown(discovery.tarnPlaylists)[0]).toBe('tarnPlaylist Slow Mornings')
  // Without new releases there must be no hint of more either, though the server's page has some.
  expect(await home.discovery(1, { newReleases: false })).toMatchObject({
    newReleases: [],
    newReleasesHasMore: false,
  })
  const { rows, hasMore } = await home.recentlyPlayed(3, false)
  expect([rows.length, hasMore]).toEqual([3, true])
  const track = await core.objects.readObject('track', '46:1:net-loft-1-1', { fetchOnDemand: true })
  const onChange = vi.fn()
  const listening = home.changes.subscribe(onChange)
  // Both tracks saved here belong to one album, which the check of the list below relies on.
  track!.addToListenLater(undefined, undefined)
  const next = await core.objects.readObject('track', '46:1:net-loft-1-2', { fetchOnDemand: true })
  next!.addToListenLater(undefined, undefined)
  // Only that there was a signal is checked, not how many: two changes in a row needn't give two.
  expect(onChange).toHaveBeenCalled()
  listening.unsubscribe()
  // The two tracks have become one album, so the second place is free for another one. Cutting
  // before removing duplicates would show a single row.
  expect(shown(await home.listenLater(2))).toEqual(['album The Net Loft', 'album Summer Tape'])
  di.get(PreferencesManager).listenLaterPreferences.showListenLaterOnHome = false
  // Switched off is `undefined`, which an empty list would not satisfy.
  expect(await home.listenLater(1)).toBeUndefined()

  // The constructor starts the refresh without waiting for it, so the offer appears only after a
  // while.
  await vi.waitFor(() => expect(home.continueListening()?.title).toBe('Continue Listening'))
  const artwork = new AndroidAutoArtworkSource(core)
  const tile = await artwork.resolveArtwork(home.continueListening()!.imageId, 100)
  // The file is decoded, which shows that the path leads to a real picture of the requested width.
  expect((await readPicture(await readFile(tile)))?.width).toBe(100)

  const found = await new AndroidAutoBrowseSource(core).search('halden')
  expect(found.map(({ kind, items }) => `${kind}: ${shown(items)[0]}`)).toEqual([
    'topResult: artist Tobias Haldenvik',
    'artists: artist Tobias Haldenvik',
    'albums: album The Net Loft',
  ])
  // Finding nothing is an empty answer and not a failure.
  expect(await new AndroidAutoBrowseSource(core).search('zzqqx')).toEqual([])
})

test('a playlist that was played is there to go on with, though the library does not have it', async () => {
  const time = new Date().toISOString()
  // The three entries have the same time, so their order says nothing; that is why the rows are
  // sorted before they are compared.
  const recents = ['tidal', 'tarnEditorial', 'tarn'].map(type => {
    const playlist = { playlistId: `a ${type}`, name: `Of ${type}`, type }
    return RecentData.fromRecent({ recentId: type, time, type: 'play', count: 1, playlist })
  })
  core.store.box(RecentData).putMany(recents)
  const { rows } = await new AndroidAutoHomeSource(core).recentlyPlayed(3, false)
  expect(shown(rows).toSorted()).toEqual([
    'playlist Of tarn',
    'playlist Of tidal',
    'tarnPlaylist Of tarnEditorial',
  ])
  // Showing the rows may bring the first of these to the phone's playlists, but must not do so for
  // the second, which is still shown as a row.
  const ofPhone = ['a tidal', 'a tarn'].map(id => core.playlistManager.getPlaylist(id)?.name)
  expect(ofPhone, 'a deleted one does not come back').toEqual(['Of tidal', undefined])
})

test('in a tunnel the car has what the phone has', async () => {
  const albumIds = ['47:1:net-loft', '47:1:winters-box']
  const downloads = new AndroidAutoDownloadsSource(core)
  const ofMaker = { objectId: '40:1:night-drive', objectType: 'playlist', dbStatus: 'completed' } as const
  // At this point the playlist is the only completed download, and the section still has to count
  // as unavailable.
  core.store.box(DownloadableEntity).put(new DownloadableEntity(ofMaker))
  expect(await downloads.availability(), 'which no car can play').toBe('unavailable')
  // The second album is completed a day after the first, and the expected list has the newest in
  // front.
  const entities = albumIds.map((objectId, day) => {
    const completedAt = `2026-01-0${day + 1}T12:00:00Z`
    return new DownloadableEntity({ objectId, objectType: 'album', dbStatus: 'completed', completedAt })
  })
  core.store.box(DownloadableEntity).putMany(entities)
  expect(shown(await downloads.completedDownloads())).toEqual([
    'album Winters: Everything So Far',
    'album The Net Loft',
  ])

  const library = new AndroidAutoLibrarySource(core)
  const artwork = new AndroidAutoArtworkSource(core)
  const album = await core.objects.readObject('album', albumIds[0]!)
  const picture = (pixels: number) => artwork.resolveArtwork(album!.imageUri!, pixels)
  // Opened while there is still a network, so that the album's page and its picture are on the
  // phone when the network goes.
  const sections = await library.albumSections(albumIds[0]!)
  // Two requests at once for the same file; the path of one is enough for the comparison below.
  const [large] = await Promise.all([picture(512), picture(512)])

  phoneControl.networkState.report('none')
  // The report takes a while to reach the core. Without waiting, the following calls could still
  // be answered online.
  await vi.waitFor(() => expect(core.connectivity.isOnline).toBe(false))
  expect(await library.albumSections(albumIds[0]!)).toEqual(sections)
  // At 512 pixels the exact file is there and its path is the same as before. At 300 it isn't, so
  // the offline answer is an approximate picture with its own ending.
  expect([await picture(512), await picture(300)]).toEqual([large, expect.stringContaining('-approx.img')])
  // None of these was opened before, so nothing kept can help, and each source has to say
  // `offline` and not that the thing doesn't exist.
  expect(
    await Promise.all([
      failureOf(library.albumSections('47:1:sideways')),
      failureOf(new AndroidAutoBrowseSource(core).search('halden')),
      failureOf(artwork.resolveArtwork('api:images/album/other/__TARN_IMAGE_SIZE__', 300)),
    ]),
  ).toEqual(['offline', 'offline', 'offline'])

  phoneControl.networkState.report('wifi')
  // The approximate file still lies there, but doesn't count as found. The request is repeated
  // until the connection is back and the exact picture has been fetched.
  await vi.waitFor(async () => expect(await picture(300)).not.toContain('approx'))
})
