/*
 * Checks the state of an artist's page from three sides. The first test opens pages for artists
 * picked from the test cloud's library and looks at the lists and panes that result. The second
 * feeds answers in by hand, to see what a later one may change. The last runs the choice of album
 * layout through a table. The tests share one server answer and one mock that collects failures,
 * and a test registers its API in the locator before it makes a page state.
 */
import { NEVER } from 'rxjs'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { API } from '#src/server_api/api.ts'
import { ApiTestCore } from '#src/server_api/testing/api_core.ts'
import { askRealServer } from '#src/server_api/testing/real_server.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { ArtistPageState } from './artist_page_state.ts'
import { recommendedAlbumsLayout } from './artist_sections.tsx'

const app = givenTestApp()
const cloud = givenRealCloud()
const failures = vi.fn()
let server: Awaited<ReturnType<typeof askRealServer>>
beforeAll(async () => {
  server = await askRealServer(cloud.server)
})
beforeEach(() => {
  // Forgets earlier calls, so an empty call list speaks for the running test alone.
  failures.mockReset()
  setFailureSink(failures)
})
afterEach(() => setFailureSink(undefined))

/**
 * Taken from the constructor, because the state's own core type isn't exported.
 */
type PageCore = ConstructorParameters<typeof ArtistPageState>[0]

/**
 * The cast lets a test give just the API methods it needs. Favourites stay as they are, since
 * NEVER emits nothing.
 */
const coreWith = (api: Partial<API>, enableNugs = true) =>
  Object.assign(new TestPageCore(), {
    api,
    flags: { enableNugs },
    favoriteManager: { isFavorite: () => false, changes: NEVER },
  }) as unknown as PageCore

test('the page of an artist has all its sections, and a pane for each kind of thing that there is', async () => {
  const { artists } = cloud.server.musicServer.library
  const api = new API(new ApiTestCore(server))
  di.registerSingleton(API, api)
  const open = async (isWanted: (artist: { composer?: string; liveAlbum: boolean }) => boolean) => {
    const { albums } = cloud.server.musicServer.library
    // An album id that the library doesn't know counts as not live. The library must hold a
    // fitting artist, or reading its id below throws.
    const artist = [...artists.values()].find(({ composer, albumIds }) =>
      isWanted({ ...(composer && { composer }), liveAlbum: albumIds.some(id => albums.get(id)?.live) }),
    )!
    const state = new ArtistPageState(coreWith(api), artist.id)
    // This wait has to come first: before the page has loaded the payloads are undefined, and the
    // waits below would pass at once. Afterwards the same undefined is welcome, as an artist
    // without compositions mustn't hang the test.
    await vi.waitUntil(() => !state.isLoading)
    await vi.waitUntil(() => !state.payload('discography', 'discography')?.albums.loading)
    await vi.waitUntil(() => !state.payload('compositions', 'compositions')?.loading)
    await vi.waitUntil(() => !state.isExternalContentLoading)
    return state
  }
  const composer = await open(artist => artist.composer === 'classical')
  // Other sections and another order are fine here, while the panes below must match exactly.
  expect(composer.lists.overview.map(({ key }) => key)).toEqual(
    expect.arrayContaining(['popular_tracks', 'library_albums', 'library_compositions', 'similar_composers']),
  )
  expect(composer.lists.info.map(({ key }) => key)).toEqual(
    expect.arrayContaining(['artist_info', 'biography', 'biography.wikipedia:en']),
  )
  expect(composer.panes()).toEqual(['overview', 'info', 'discography', 'compositions'])

  const band = await open(artist => artist.liveAlbum)
  expect(band.lists.overview.map(({ key }) => key)).toContain('live_shows')
  expect(band.panes()).toEqual(['overview', 'info', 'discography', 'shows'])
  expect([band.loadFailed, failures.mock.calls]).toEqual([false, []])
  for (const state of [composer, band]) state.dispose()
})

const info = (artistId: string, isFromCache = false) =>
  partOf('page.artist.info', { artistId, genres: [] }, { isFromCache })

test('what the server says later goes into the page, but its lists stay the same', async () => {
  const asked: string[] = []
  const browse = (kind: string) => async (artistId: string) => {
    // The request is noted, then answered with an error as a value, so the promise still resolves.
    asked.push(`${kind} of ${artistId}`)
    return { error: new Error('away') }
  }
  const api = {
    browseAlbumsByArtist: browse('albums'),
    browseRecordingsByArtist: browse('recordings'),
    browseCompositionsByArtist: browse('works'),
  }
  di.registerSingleton(API, api as unknown as API)
  const page = new TestPage()
  const state = new ArtistPageState(coreWith({ getArtistPage: page.open }, false), 'artist')
  // The id given to the constructor isn't echoed; it takes an answer to know the artist.
  expect([state.isEmpty, state.artistId]).toEqual([true, undefined])
  expect([state.panes('shows'), state.panes()]).toEqual([
    ['overview', 'info', 'shows'],
    ['overview', 'info'],
  ])
  page.send(
    info('artist', true),
    partOf('page.artist.popular_tracks'),
    partOf('page.artist.popular_tracks_in_library', null),
    partOf('page.artist.also_known_as'),
    partOf('page.artist.around_the_web'),
  )
  // Kept from the cached answer, because toBe below compares identity: the fresh answer must not
  // put another browser in its place.
  const { discography } = state.lists
  page.send(info('artist'))
  expect(state.lists.discography[0]!.payload).toBe(discography[0]!.payload)
  await app.time.advance(0)
  // One request of each kind, although the artist's info came twice. They go to the API in the
  // locator, as the core's has only getArtistPage.
  expect(asked).toEqual(['albums of artist', 'recordings of artist', 'works of artist'])
  expect(state.payload('overview', 'popular_tracks')).toEqual({ popular: [], inLibrary: [] })
  expect(state.payload('info', 'artist_info')).toMatchObject({ alsoKnownAs: [], aroundTheWeb: [] })
  state.dispose()
})

// The rows with 3 and 4 sit on both sides of the limit for the carousel; the last two differ only
// in whether the artist is in the library.
test.each([
  [0, true, false, 'hidden'],
  [1, true, false, 'tabletRows'],
  [3, false, false, 'phoneList'],
  [4, false, false, 'phoneCarousel'],
  [4, false, true, 'phoneList'],
])('%i recommended albums, wide: %s, in the library: %s → %s', (count, isWideScreen, isInLibrary, layout) => {
  expect(recommendedAlbumsLayout(count, { isWideScreen, isInLibrary })).toBe(layout)
})
