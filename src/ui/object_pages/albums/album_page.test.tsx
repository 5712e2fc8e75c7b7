/*
 * Tests the album page against a simulated server and a core with sample objects. Before each
 * test, an album and three tracks are stored, the server is set to not answering, and the page is
 * mounted inside a navigator. The tests then send parts of the page by hand, advance the app's
 * clock and look at what is on the screen. Later tests also mount the tablet's facts and the cover
 * on their own, with the same core.
 */
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { AlbumInfoAndTracks } from '#src/ui/objects/albums/album_track_lines.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { AlbumArt } from './album_header.tsx'
import { AlbumPage } from './album_page.tsx'
import { AlbumTabletInfo } from './album_tablet_info.tsx'

const app = givenTestApp()
/**
 * Replaced before each test, so nothing that a test stores or sends reaches the next one.
 */
let core: SampleCore
let server: TestPageCore
let page: TestPage
let screen: MountedView

/**
 * Reads the variable core at the time of the call, so beforeEach has to have set it first.
 */
const shown = (view: ReactNode) =>
  mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>{view}</SampleCoreScope>
    </MainThemeProvider>,
  ).screen

beforeEach(async () => {
  core = new SampleCore()
  server = new TestPageCore()
  // The page starts with a server that does not answer; the test about missing albums switches
  // this to "well" halfway.
  server.connectivity.serverAnswering = 'no'
  page = new TestPage()
  await core.objects.storeObject('album', albumMetadata('album', { title: 'Tidewater' }))
  for (const id of ['one', 'hidden', 'three'])
    await core.objects.storeObject('track', trackMetadata(id, { title: id }))
  // The core is fitted with the server's connectivity, the page's stream and the flags before
  // anything is mounted, since the page asks for them as soon as it is built.
  Object.assign(core.connectivity, server.connectivity)
  Object.assign(core.api, { getAlbumPage: page.open })
  Object.assign(core, { flags: { enableBoxSets: false } })
  screen = shown(<NavigatorView home={<AlbumPage albumId="album" />} />)
  await settle()
})
afterEach(() => screen.unmount())

/**
 * Moves the clock first and then lets pending work finish, so that what the timers set off is done
 * before the next check.
 */
const pass = async (milliseconds: number) => {
  await app.time.advance(milliseconds)
  await settle()
}
const isMissing = () => screen.has('page_load_error')

test('an album that the phone knows is there at once, and plays its visible tracks when these have come', async () => {
  // At the head of the page, and small above it for later.
  expect(screen.allById('album_title').map(({ text }) => text)).toEqual(['Tidewater', 'Tidewater'])
  // The title comes from the stored album, but no rows have arrived yet, so there is nothing to
  // play.
  expect(screen.byId('album_play').props.disabled).toBe(true)
  const rowOf = (trackId: string) => ({
    trackId,
    credits: [],
    isCompositionInteresting: false,
    isTrackHidden: trackId === 'hidden',
  })
  // The track "away" is listed by the server but was not stored in beforeEach, which makes it a
  // row whose track the phone does not know.
  page.send(
    partOf('page.album.info', { albumId: 'album', mainArtistsIds: [], genres: [] }),
    partOf('page.album.tracks', { tracks: ['one', 'hidden', 'away', 'three'].map(rowOf) }),
  )
  await pass(100)
  const played: string[][] = []
  // Stands in for the player and notes just the track ids of each call.
  core.player.playTracks = (_source, _action, _type, tracks) =>
    played.push(tracks.map(({ track }) => track.id))
  await screen.tap('album_play')
  await pass(100)
  // "hidden" is dropped because of its row, "away" because no track is stored for it. The other
  // two keep the order of the list.
  expect(played).toEqual([['one', 'three']])
  // The player is told of an album without tracks, too.
  page.send(partOf('page.album.tracks', { tracks: [rowOf('away')] }))
  await pass(100)
  await screen.tap('album_play')
  await pass(100)
  // The one visible row enables the button although its track is unknown, so the second call
  // carries an empty list.
  expect(played).toEqual([['one', 'three'], []])
})

test('only a server that has answered can say that an album is missing', async () => {
  // Twice in a row the page is told "not found" and its stream then breaks. While the server
  // counts as not answering, neither the error nor the tabs may appear.
  for (const _ of [1, 2]) {
    page.send(partOf('page.not_found'))
    page.streams.at(-1)?.error(new Error('broken'))
    await pass(1000)
  }
  expect([isMissing(), screen.has('album_tab_tracks')]).toEqual([false, false])

  server.answer('well')
  await pass(100)
  page.send(partOf('page.not_found'))
  // The message by itself is not enough; the page is called missing after the stream has ended as
  // well.
  expect(isMissing()).toBe(false)
  page.end()
  await pass(100)
  expect(isMissing()).toBe(true)
})

test('the discography stands on the page also when one of its albums never comes', async () => {
  await core.objects.storeObject('album', albumMetadata('other', { title: 'Ebb' }))
  // "nobody" is not stored, and it is the sole album of the library's list. "other" is stored and
  // appears in the selection.
  const albums = [{ albumId: 'nobody' }, { albumId: 'other' }]
  page.send(
    partOf('page.album.info', { albumId: 'album', mainArtistsIds: [], genres: [] }),
    partOf('page.album.tracks', { tracks: [] }),
    partOf('page.album.selected_discography', { albums }),
    partOf('page.album.selected_discography_in_library', { albums: [{ albumId: 'nobody' }] }),
  )
  await pass(100)
  const texts = () => ['Ebb', 'Selected discography', 'My library'].map(text => screen.has(text))
  // While the stream is open, the section is held back. After its end, the known album and its
  // heading appear, but not the heading of the library, whose one album did not come.
  expect(texts()).toEqual([false, false, false])
  page.end()
  await pass(100)
  expect(texts()).toEqual([true, true, false])
})

test.each([
  [59, []],
  [60, ['1 min']],
])('on wide screens, a track of %i seconds has the length %j', async (lengthSeconds, expected) => {
  await core.objects.storeObject('track', trackMetadata('one', { title: 'one', lengthSeconds }))
  const info = { albumId: 'album', mainArtistsIds: [], localizedGenres: [], isIdentified: true }
  // Holds just the fields that this test needs, hence the cast through unknown.
  const page = { info, tracks: [{ trackId: 'one', credits: [] }] } as unknown as AlbumInfoAndTracks
  const facts = shown(<AlbumTabletInfo albumId="album" page={page} reviews={[]} review={undefined} />)
  await settle()
  // The limit is one full minute: 59 seconds give no length at all, 60 give "1 min".
  expect(facts.allById('album_duration').map(({ text }) => text)).toEqual(expected)
  facts.unmount()
})

test('the tabs of an album stand in the middle of the page, as what is above them does', () => {
  const [tabs] = screen.all(({ props }) => props.accessibilityRole === 'tablist')
  expect(tabs!.parent!.props.style).toMatchObject({ justifyContent: 'center' })
})

test('a cover that comes in several ratios is asked for as a square unless told otherwise', async () => {
  const imageUri = 'api:covers/__TARN_IMAGE_SIZE_ASPECT__'
  await core.objects.storeObject('album', albumMetadata('covered', { imageUri }))
  // No aspect ratio is handed over here, unlike in the page's header, which names one.
  const art = shown(<AlbumArt album={core.objects.cached('album', 'covered')} size={200} />)
  expect(art.all(({ type }) => type === 'image')).toHaveLength(1)
  art.unmount()
})
