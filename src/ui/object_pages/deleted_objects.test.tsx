/*
 * Tests that pages already open let go of what has been deleted. In the first test the server
 * sends a cached part and then says that the object is not found; in the second a tag is deleted
 * locally. Both mount real views on a sample core and move a virtual clock forward, since the
 * views change only after asynchronous work.
 */
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { TagData } from '#src/database/tag_data.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { ArtistMetadata, CompositionMetadata } from '#src/records/metadata.ts'
import { API } from '#src/server_api/api.ts'
import { LibrarySampleCore } from '#src/ui/objects/testing/library_sample_core.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { AlbumPage } from './albums/album_page.tsx'
import { ArtistPage } from './artists/artist_page.tsx'
import { CompositionPage } from './compositions/composition_page.tsx'
import { ObjectTags } from './object_texts.tsx'

const app = givenTestApp()
/**
 * Serves all three kinds of page: each finds its own id here, and every id is 'x'.
 */
const info = { albumId: 'x', artistId: 'x', compositionId: 'x', mainArtistsIds: [], genres: [] }

beforeEach(() => {
  const none = async () => ({ data: { groups: [], filterInfo: {} } })
  // Any property read from this API is the same function, so whatever the pages browse comes back
  // with no groups.
  di.registerSingleton(API, new Proxy({} as API, { get: () => none }))
})

test.each([
  ['album', <AlbumPage key="album" albumId="x" />],
  ['artist', <ArtistPage key="artist" artistId="x" />],
  ['composition', <CompositionPage key="composition" compositionId="x" />],
])(
  'the server has no more of an opened %s: its page says so, and lists and offers nothing of it',
  async (kind, view) => {
    const core = new SampleCore()
    // One page plays the server for all three kinds, as each of the core's page calls is pointed
    // at its open function below.
    const page = new TestPage()
    // The objects are stored locally beforehand, so the pages have something to show that must
    // later go away.
    await core.objects.storeObject('album', albumMetadata('x', { title: 'Tidewater' }))
    await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'x', name: 'Tidewater' }))
    await core.objects.storeObject('track', trackMetadata('river', { title: 'River' }))
    const work = { compositionId: 'x', title: 'Tidewater', composers: [] }
    await core.objects.storeObject('composition', CompositionMetadata.parse(work))
    Object.assign(core.connectivity, new TestPageCore().connectivity)
    Object.assign(core.api, {
      getAlbumPage: page.open,
      getArtistPage: page.open,
      getCompositionPage: page.open,
    })
    Object.assign(core, { flags: { enableBoxSets: false, enableNugs: false } })
    const { screen } = mountControl(
      <MainThemeProvider data={new LightThemeData()}>
        <SampleCoreScope core={core}>
          <NavigatorView home={view} />
        </SampleCoreScope>
      </MainThemeProvider>,
    )
    // Gives the view time to mount and ask for its page before any part is sent.
    await app.time.advance(100)
    page.send(partOf(`page.${kind}.info`, info, { isFromCache: true }))
    const tracks = [{ trackId: 'river', credits: [], isCompositionInteresting: false }]
    // Only an album has tracks of its own, which is why 'River' is expected on that page alone.
    if (kind === 'album') page.send(partOf('page.album.tracks', { tracks }, { isFromCache: true }))
    await app.time.advance(100)
    // Proves that the track was on screen; without this, its absence at the end would show
    // nothing.
    expect(screen.has('River')).toBe(kind === 'album')
    // A function, so that the screen is searched anew both before and after the object is gone.
    const isOffered = () => screen.has(`${kind}_listen_later`)
    // The composition page has no such button even while its object exists.
    expect(isOffered()).toBe(kind !== 'composition')
    // Arrives after the cached parts, so the page has to take back what it is already showing.
    page.send(partOf('page.not_found', {}))
    page.end()
    await app.time.advance(1000)
    // In order: the error is shown, the track is gone, and the button is gone.
    expect([screen.has('page_load_error'), screen.has('River'), isOffered()]).toEqual([true, false, false])
    screen.unmount()
  },
)

test('a deleted tag leaves the open page of what had it, also before the server knows', async () => {
  // Disposes of the core when the test ends, also if an expectation fails.
  await using core = new LibrarySampleCore()
  // The view below is given only the tag's id, so the name it shows has to come from this store.
  core.store.box(TagData).put(new TagData({ tagId: 'car', name: 'Car' }))
  const { screen } = mountControl(
    <SampleCoreScope core={core}>
      <ObjectTags tags={[{ tagId: 'car' }]} browserType="AlbumBrowser" />
    </SampleCoreScope>,
  )
  expect(screen.has('CAR')).toBe(true)
  // The tags passed to the view stay the same; the name can vanish only because the view follows
  // the tag itself.
  core.tagManager.getTag('car').delete()
  await app.time.advance(100)
  expect(screen.has('CAR')).toBe(false)
  screen.unmount()
})
