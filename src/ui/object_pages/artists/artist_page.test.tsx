/*
 * Mounts the artist page on a sample core and plays the server by hand. Before each test, core,
 * page and screen are built anew and the page is mounted. A test then sends parts with page.send,
 * may close the stream with page.end, and moves the virtual clock with pass before it looks at the
 * screen. Tests that count rows or tiles call showRows first, because lazy lists have to be told
 * their range.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { bus } from '#src/events/event_bus.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { TagEvent } from '#src/library/tags/tag.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { API } from '#src/server_api/api.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { ArtistPage } from './artist_page.tsx'

const app = givenTestApp()
let core: SampleCore
let page: TestPage
let screen: MountedView

/**
 * Uses the id of the album stored in beforeEach, so that the browser has one tile to show.
 */
const albumsOfArtist = {
  groups: [{ type: 'mainAlbums', items: [{ albumId: 'album', sortKey: '1', isInLibrary: true }] }],
}

beforeEach(async () => {
  // Recordings and compositions come back without groups, so a tile found in a browser stems from
  // the albums.
  const none = async () => ({ data: { groups: [], filterInfo: {} } })
  const api = {
    browseAlbumsByArtist: async () => ({ data: albumsOfArtist }),
    browseRecordingsByArtist: none,
    browseCompositionsByArtist: none,
  }
  // The cast goes through unknown because the object has just three methods; a page that calls
  // another one fails here.
  di.registerSingleton(API, api as unknown as API)
  core = new SampleCore()
  page = new TestPage()
  // Stored before the mount: the first test expects the artist's name before the server has sent
  // anything.
  await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'artist', name: 'Tilda Marrow' }))
  await core.objects.storeObject('album', albumMetadata('album', { title: 'Tidewater' }))
  // The ids run from '0' to '9'. The tests rely on 'away' and 'nobody' not being stored.
  for (let index = 0; index < 10; index++)
    await core.objects.storeObject('track', trackMetadata(`${index}`, { title: `Song ${index}` }))
  // The core is patched in place before the mount, so that the first request of the page already
  // reaches page.open.
  Object.assign(core.connectivity, new TestPageCore().connectivity)
  Object.assign(core.api, { getArtistPage: page.open })
  Object.assign(core, { flags: { enableNugs: false } })
  screen = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={<ArtistPage artistId="artist" />} />
      </SampleCoreScope>
    </MainThemeProvider>,
  ).screen
  await settle()
})
afterEach(() => screen.unmount())

/**
 * Time moves first and settling follows, so that work started by elapsed timers is done before a
 * test looks.
 */
const pass = async (milliseconds: number) => {
  await app.time.advance(milliseconds)
  await settle()
}

/** Lists are as long as the page says that there is room. */
const showRows = async () => {
  // Each list gets the range from 0 to its own count, which asks for all of its rows at once.
  for (const list of screen.all(({ type }) => type === 'lazy'))
    await screen.fire(list, 'onRange', { first: 0, last: list.props.count as number })
  await pass(100)
}

const isMissing = () => screen.has('page_load_error')
/**
 * Parts named without data arrive empty. They are sent all the same, since some sections are built
 * from two parts: popular tracks from both track lists, library albums from the albums and the
 * info.
 */
const sendOverview = (trackIds: string[]) =>
  page.send(
    partOf('page.artist.info', { artistId: 'artist', genres: [] }),
    partOf('page.artist.popular_tracks', { tracks: trackIds.map(trackId => ({ trackId })) }),
    partOf('page.artist.popular_tracks_in_library'),
    partOf('page.artist.library_albums', { groups: [] }),
    partOf('page.artist.library_compositions'),
    partOf('page.artist.recommended_albums', {
      isComposer: false,
      appearsOnAlbumIds: [],
      latestAlbumIds: [],
      recommendedAlbumIds: ['album'],
    }),
  )

test('an artist plays from the tapped track to the last, and leads to all albums', async () => {
  expect(screen.allById('artist_title').map(({ text }) => text)).toContain('Tilda Marrow')
  sendOverview(Array.from({ length: 10 }, (_, index) => `${index}`))
  await pass(1000)
  await showRows()
  // One entry for each call, so playing twice would show up as a second list.
  const played: string[][] = []
  core.player.playTracks = (_source, _action, _type, tracks) =>
    played.push(tracks.map(({ track }) => track.id))
  await screen.tap(screen.allById('track_row')[7]!)
  await pass(100)
  // Row 7 is the last of the eight on screen, yet playback goes on through tracks 8 and 9, which
  // have no row.
  expect([screen.allById('track_row').length, played]).toEqual([8, [['7', '8', '9']]])

  await screen.tap('section_header_more_artist_recommended_albums')
  await pass(1000)
  await showRows()
  expect(screen.has('album_browser_tile')).toBe(true)
})

test('a track that never comes holds nothing up once the page has loaded', async () => {
  // No track 'away' is stored, so the list can't be completed from what the phone has.
  sendOverview(['1', 'away'])
  await pass(1000)
  const shown = () => ['Popular', 'Recommended albums'].map(title => screen.has(title))
  expect(shown()).toEqual([false, false])
  // The end of the stream releases what was held back: both titles appear, with one row for track
  // '1' and no error.
  page.end()
  await pass(1000)
  await showRows()
  expect([shown(), screen.allById('track_row').length, isMissing()]).toEqual([[true, true], 1, false])
  // The second stream never sends anything, so this shows that the old sections stay while the
  // page loads again.
  bus.emit(new TagEvent())
  await pass(1000)
  expect([page.streams.length, shown()]).toEqual([2, [true, true]])
})

test('an artist is also known by the names that the phone has, whoever else there is', async () => {
  await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'alias', name: 'Mallow' }))
  // The unknown artist comes first, to show that it doesn't stop the known one behind it. The
  // empty part is sent because the info section is built from all three.
  page.send(
    partOf('page.artist.info', { artistId: 'artist', genres: [] }),
    partOf('page.artist.also_known_as', { artists: [{ artistId: 'nobody' }, { artistId: 'alias' }] }),
    partOf('page.artist.around_the_web'),
  )
  await screen.tap('artist_tab_info')
  await pass(1000)
  expect(screen.has('Mallow')).toBe(true)
})

test('an artist of whom the server sends nothing is missing', async () => {
  // The stream ends without a single part, which is what tells a missing artist from one that is
  // still loading.
  page.end()
  await pass(1000)
  expect(isMissing()).toBe(true)
})

test('the panels of the page take turns with the colours', async () => {
  page.send(
    partOf('page.artist.relationships', { relationships: [{ type: 'Followed', artistId: 'artist' }] }),
    partOf('page.artist.artists_born_in', {
      artists: [{ artistId: 'artist' }],
      isGroupsOnly: false,
      location: 'Lowlands',
    }),
    partOf('page.artist.in_their_prime', { startYear: 1971, endYear: 1979, albums: [{ albumId: 'album' }] }),
  )
  page.end()
  await pass(1000)
  // Only views with both a background image and a background colour count as panels. The three
  // parts sent above give three of them, in page order.
  const grounds = screen
    .all(() => true)
    .map(({ props }) => (flattenStyle(props.style) ?? {}) as Style)
    .filter(({ backgroundImage, backgroundColor }) => backgroundImage && backgroundColor)
    .map(({ backgroundColor }) => backgroundColor)
  // The last is always blue.
  expect(grounds).toEqual(['#4040f0', '#f24537', '#4040f0'])
  // The name has to be the text right before the title. Were the title absent, indexOf would give
  // -1 and the lookup at -2 undefined, so the test would still fail.
  const texts = screen.all(({ type }) => type === 'text').map(({ text }) => text)
  expect(texts[texts.indexOf('In their prime') - 1]).toBe('TILDA MARROW')
})

test('the page is loaded anew when the server has heard of a tag', async () => {
  // No time passes here: settling alone has to open the second stream, the first being that of the
  // mount.
  bus.emit(new TagEvent())
  await settle()
  expect(page.streams).toHaveLength(2)
})
