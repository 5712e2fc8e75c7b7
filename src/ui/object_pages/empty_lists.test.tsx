/*
 * Tests that sections whose lists arrive empty put no heading on the pages of an artist, a genre
 * and a live show. Each row of the table pairs a page with the parts that the server sends and the
 * text that must come last on the screen. A heading drawn further down for an empty list would
 * take that last place and fail the test.
 */
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { API } from '#src/server_api/api.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { ArtistPage } from './artists/artist_page.tsx'
import { GenrePage } from './genres/genre_page.tsx'
import { LiveShowPage } from './shows/show_page.tsx'

const app = givenTestApp()
beforeEach(async () => {
  // Setting an override is asynchronous, so it is awaited before a test mounts its page.
  await Bits.setOverride('tarnmobile.live_radio.enabled', true)
  const none = async () => ({ data: { groups: [], filterInfo: {} } })
  // Every call to this API resolves to an answer without groups, so the browsers on the pages are
  // empty too.
  di.registerSingleton(API, new Proxy({} as API, { get: () => none }))
})

/**
 * Keys are the last piece of a part's name: 'top_performers' is sent as
 * 'page.artist.top_performers'.
 */
const ofArtist = {
  info: { artistId: 'x', genres: [] },
  library_compositions: { items: [] },
  notable_compositions: { forms: [] },
  performing_the_music_of: { artist: { artistId: 'x' }, tracks: [] },
  top_performers: { artists: [] },
}
/**
 * The list of forms is not empty here, but its only form has no compositions, so checking the
 * outer list alone would still leave a heading.
 */
const ofGenre = {
  info: { name: 'Jazz', subGenres: [] },
  notable_compositions: { forms: [{ form: 'Symphony', compositions: [] }] },
  popular_stations: { stations: [] },
  local_stations: { stations: [] },
}
/**
 * A show's tracks come grouped in sets, and here there is not even one set.
 */
const ofShow = {
  info: { albumId: 'x' },
  tracks: { sets: [] },
  latest_live_shows: { shows: [] },
  popular_live_shows: { shows: [] },
  fans_also_listened_to: { shows: [] },
}

test.each([
  ['artist', <ArtistPage key="artist" artistId="x" />, ofArtist, 'INFO'],
  [
    'genre',
    <GenrePage key="genre" genre={{ name: 'Jazz', parentGenre: undefined }} />,
    ofGenre,
    'Start radio',
  ],
  ['show', <LiveShowPage key="show" albumId="x" />, ofShow, 'INFO'],
])('on the page of an %s, lists with nothing in them have no headings', async (kind, view, parts, last) => {
  const core = new SampleCore()
  const page = new TestPage()
  // Stored for every row, though only the artist page is opened with this id as an artist.
  await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'x', name: 'Tilda Marrow' }))
  Object.assign(core.connectivity, new TestPageCore().connectivity)
  // All three calls lead to the same TestPage; each row opens just one of them.
  Object.assign(core.api, { getArtistPage: page.open, getGenrePage: page.open, getShowPage: page.open })
  Object.assign(core, { flags: { enableNugs: false } })
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={view} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  await app.time.advance(100)
  // The parts are sent in the order in which the objects above list them, with the row's kind in
  // their names.
  page.send(...Object.entries(parts).map(([name, json]) => partOf(`page.${kind}.${name}`, json)))
  page.end()
  // Lets the sections and the browsers' own requests finish, so that a late heading would be
  // caught as well.
  await app.time.advance(2000)
  // Looks at the last text of the whole mounted tree, whichever section it belongs to.
  expect(screen.all(({ type }) => type === 'text').at(-1)?.text).toBe(last)
  screen.unmount()
})
