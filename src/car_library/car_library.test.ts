/*
 * These tests run the car library against a phone and a music server that the helpers set up. The
 * first follows CarLibraryClient from a server that answers its requests to one that refuses them,
 * and then through a loss of the network. The second fills the download store by hand and reads it
 * through CarPlayRepository. The last walks that repository's pages, lists and pictures. Where a
 * test switches an answer of the server, the order of steps matters, because what was read before
 * the switch is compared with what comes after it.
 */
import { expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { decodePixels } from '#platform/painter/picture.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { Playlist } from '#src/library/playlists/playlist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { CarLibraryClient, CarLibraryFormatException } from './car_library_client.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { CarPlayRepository } from './car_play_repository.ts'

const phone = givenCore()
/**
 * Stands for the addresses of both kinds that the client asks for, albums and artists, so that one
 * switch changes the answers to all four lists.
 */
const path = '/browse/carlibrary/:kind'

test('a car has the same lists of a server that knows no cars, until that may be another one', async () => {
  const core = await phone.startWithLibrary()
  const client = CarLibraryClient.forCore(core)
  const contents = async () => {
    const lists = await Promise.all([
      client.albums('androidAuto', 'alphabetical'),
      client.albums('androidAuto', 'recentlyAdded'),
      client.albums('carPlay', 'mostPlayed'),
      client.artists('androidAuto', 'name'),
    ])
    // A part from the middle, places 2 to 4, shows whether sections count from the same start as
    // the whole list.
    const sections = await Promise.all(lists.map(list => list.section(2, 3)))
    // A result in chunks would leave the empty ids in place, and the comparison with totalCount
    // below would then fail for a library that isn't empty.
    return lists.map(({ result }, index) => ({ ids: [], ...result, section: sections[index] }))
  }
  const served = await contents()
  const { albums } = phone.server.musicServer.library
  // The second list is the one by recentlyAdded, so its import dates must run from the latest
  // down.
  const dates = served[1]!.ids.map(id => albums.get(id)!.importDate)
  expect(dates).toEqual(dates.toSorted().toReversed())
  for (const { ids, section, totalCount } of served)
    expect([ids.length, ids.slice(2, 5)]).toEqual([totalCount, section])

  const asked = () =>
    phone.server.arrivals.musicServer.filter(arrival => arrival.path.includes('/browse/carlibrary/')).length
  // From here the client has to fall back on the browser pages, and the lists it cuts itself must
  // equal those that the server made.
  phone.server.switch({ path, fault: { kind: 'status', status: 404 } })
  expect(await contents()).toEqual(served)
  // Counted after the first round of refusals, since that round still asks the server. The second
  // round must add no request, as the client remembers the refusal.
  const before = asked()
  expect(await contents()).toEqual(served)
  expect(asked()).toBe(before)

  // Going offline makes the client forget the refusal. Both waits are needed: the first lets it
  // see the server as gone, the second lets requests through again before the next answers are
  // read.
  phoneControl.networkState.report('none')
  await vi.waitFor(() => expect(core.connectivity.serverAnswering).toBe('no'))
  phoneControl.networkState.report('wifi')
  await vi.waitFor(() => expect(core.connectivity.serverAnswering).toBe('well'))
  const chunk = { offset: 0, count: 2, label: 'A' }
  const answer = (json: object) =>
    phone.server.switch({ path, fault: { kind: 'json', value: { threshold: 2, totalCount: 5, ...json } } })
  // Two neighbours named A become A (1) and A (2), while the single A inside the second keeps its
  // label, because repeats are numbered within one level. The null children of B count as none.
  answer({ chunks: [chunk, { ...chunk, children: [chunk] }, { ...chunk, label: 'B', children: null }] })
  expect((await client.albums('carPlay', 'alphabetical')).result).toEqual({
    totalCount: 5,
    chunks: [
      { ...chunk, label: 'A (1)' },
      { ...chunk, label: 'A (2)', children: [chunk] },
      { ...chunk, label: 'B' },
    ],
  })
  // Has the counts but neither ids nor chunks, which the client must reject instead of showing an
  // empty list.
  answer({})
  await expect(client.artists('carPlay', 'name')).rejects.toBeInstanceOf(CarLibraryFormatException)
})

test('downloads are listed as on the phone, or the last completed first', async () => {
  const { store, downloadManager } = await phone.startWithLibrary()
  // Reading downloads takes no more of the core than these two, so the cast leaves out the rest.
  const repository = new CarPlayRepository({ store, downloadManager } as unknown as CarLibraryCore)
  // The index becomes the objectId: 0, 2 and 3 have a completion date, 1 and 4 have none.
  const items = ['2026-01-03', undefined, '2026-01-05', '2026-01-04', undefined]
  const download = (completedAt: string | undefined, index: number) =>
    new DownloadableEntity({
      objectId: `${index}`,
      objectType: 'album',
      dbStatus: 'completed',
      completedAt,
      requestedAt: '',
    })
  store.box(DownloadableEntity).putMany(items.map(download))
  // Still in progress, so it must not turn up even when 9 are asked for and 5 are there.
  const coming = { objectId: 'coming', objectType: 'album', dbStatus: 'inProgress' } as const
  store.box(DownloadableEntity).put(new DownloadableEntity(coming))
  const ids = async (count: number, newestFirst: boolean) =>
    (await repository.getDownloads(count, { newestFirst })).map(({ objectId }) => objectId)
  // By date the order is 2, 3, 0, and the undated 1 and 4 follow. Without newestFirst the dates
  // play no part, and the last stored come first: 4, then 3.
  expect([await ids(3, true), await ids(9, true), await ids(2, false)]).toEqual([
    ['2', '3', '0'],
    ['2', '3', '0', '1', '4'],
    ['4', '3'],
  ])
})

test('pages, lists and pictures for cars come from the server', async () => {
  const core = await phone.startWithLibrary()
  const repository = new CarPlayRepository(core)
  const { library } = phone.server.musicServer

  const { albumBrowserPreferences } = di.get(PreferencesManager)
  albumBrowserPreferences.sort = 'AlbumBrowserSort.dateAdded'
  albumBrowserPreferences.sortIsAscending = false
  const newest = await repository.getLibraryAlbumIds()
  const dates = newest.map(id => library.albums.get(id)!.importDate)
  expect(dates.length).toBeGreaterThan(5)
  expect(dates).toEqual(dates.toSorted().toReversed())

  // A pinned sort replaces the user's choice for one call and leaves the preferences as they are.
  const pinned = (pinnedSort: string, count?: number) =>
    repository.getLibraryAlbumIds({ overrideSortPreference: true, pinnedSort, count })
  const oldest = await pinned('AlbumBrowserSort.dateAdded')
  // The preference is descending, yet the pinned order comes out ascending, so the direction isn't
  // taken from the preference here.
  expect(oldest).toEqual(newest.toReversed())
  expect(await pinned('AlbumBrowserSort.dateAdded', 2)).toEqual(oldest.slice(0, 2))
  albumBrowserPreferences.sort = 'AlbumBrowserSort.date'
  expect(await pinned('AlbumBrowserSort.date')).toEqual(await repository.getLibraryAlbumIds())

  const boxSet = [...library.albums.values()].find(({ discs }) => discs.length > 1)!
  const album = (await repository.getAlbum(boxSet.id))!
  const page = await repository.getAlbumPageWithDiscs(album)
  // Tracks must come disc after disc, in the order within each disc.
  expect(page.tracks.map(({ id }) => id)).toEqual(boxSet.discs.flatMap(({ trackIds }) => trackIds))
  expect(page.discs?.discs).toHaveLength(boxSet.discs.length)

  const { genres } = await repository.getSearchPage(3)
  const { libraryAlbums, genre } = await repository.getGenreDetails(genres[0]!)
  expect([genres.length, libraryAlbums.length > 2, genre.name]).toEqual([3, true, genres[0]!.name])

  const artist = (await repository.getArtist(boxSet.artistIds[0]!))!
  const ofArtist = await repository.getArtistPage(artist, { popularTracksCount: 2 })
  expect(ofArtist.popularTracks).toHaveLength(2)
  expect(ofArtist.libraryAlbums.length).toBeGreaterThan(0)
  const artistPage = await repository.loadArtistPage(artist)
  // The artist page was loaded just before, so both calls below have to find their albums in the
  // page they are given, though the server now fails to send it.
  phone.server.switch({ path: '/pages/artist', fault: { kind: 'status', status: 500 } })
  expect(await repository.getLibraryAlbumsByArtist(artist, artistPage, 1)).toHaveLength(1)
  expect(await repository.getArtistRecommendedAlbums(artist, artistPage, 1)).toHaveLength(1)

  const cover = await decodePixels((await repository.getAlbumImageData(album, 64))!)
  const tile = await decodePixels((await repository.getGenreImageData(genres[0]!, 64))!)
  // This playlist is made without covers, and a mosaic of the full size is expected all the same.
  const mosaic = await decodePixels(
    await repository.getPlaylistImageData(
      new Playlist(core, new PlaylistData({ playlistId: 'p', name: '' })),
      100,
    ),
  )
  expect([cover.width, tile.width, mosaic.width]).toEqual([64, 64, 100])
})
