/*
 * Mounts the landing page in a navigator and feeds it sections by hand, through a subject that
 * takes the place of the server's answer. The first test checks what the tabs show of full and
 * empty sections. The second goes from a year to its artists and on to their shows, while the
 * landing page below is dropped and kept again.
 */
import { Subject } from 'rxjs'
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import type { NavTargetInfo } from '#src/ui/navigation/nav_target_info.ts'
import type { ViewAllNugsArtistsData } from '#src/ui/navigation/page_data.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { NavigatorKey, NavigatorView, type RouteRequest } from '#toolkit/views/navigator.tsx'
import { Route } from '#toolkit/views/route.ts'
import { ViewAllNugsArtistsPage } from './nugs_artists_page.tsx'
import { NugsLandingPage } from './nugs_landing_page.tsx'

givenTestApp()

/**
 * `api` holds the further requests that a test needs, such as the artists of a year. They go to
 * the core's API, which the year tiles use, while the landing page's own request goes to the
 * registered one.
 */
function openPage(api: object = {}) {
  // A subject doesn't replay: a section sent before the page has subscribed would be lost, so
  // `send` is of use only after mounting.
  const answer = new Subject<ResponseFragment>()
  di.registerSingleton(API, { getNugsLandingPage: () => answer } as unknown as API)
  const core = new SampleCore()
  Object.assign(core.connectivity, new TestPageCore().connectivity)
  Object.assign(core.api, api)
  const key = new NavigatorKey()
  const generateRoute = ({ name, data }: RouteRequest) => {
    const list = (data as NavTargetInfo).extraData as ViewAllNugsArtistsData
    // Only the list of a year's artists carries `onArtistTap`. Other routes are created with their
    // name but build nothing, which is enough for a test that looks at the name.
    return new Route({ name, build: () => 'onArtistTap' in list && <ViewAllNugsArtistsPage data={list} /> })
  }
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView navigatorKey={key} home={<NugsLandingPage />} generateRoute={generateRoute} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  const send = (section: string, data: object) => answer.next(partOf(`page.nugslanding.${section}`, data))
  // The key has a navigator only once the view is mounted, so it is read here and not earlier.
  return { core, screen, send, navigator: key.current! }
}

test('followed artists are among the new things and under what is mine; decades without shows are nowhere', async () => {
  const { screen, send } = openPage()
  const artists = Array.from({ length: 20 }, (_, index) => ({
    nugsArtistId: index,
    artistId: `artist ${index}`,
    artistName: `Artist ${index}`,
  }))
  // One decade with a year and one without: only the first may get a heading.
  const decades = [
    { decadeText: '1990s', years: [1995] },
    { decadeText: '1980s', years: [] },
  ]
  send('followed_artists', { artists })
  send('browse_artists', { artists: [] })
  send('browse_years', { decades })
  send('my_shows', { shows: [] })
  await settle()
  const count = (id: string) => screen.allById(id).length
  // The carousel needn't build all 20 tiles, so their number is left open; the more button must be
  // there exactly once.
  expect([count('nugs_artist_tile') > 0, count('section_header_more_followed_artists')]).toEqual([true, 1])
  await screen.tap('nugs_tab_my_nugs')
  // The same 20 artists, sent once as `followed_artists`, give six tiles here, which is the limit
  // of that grid. The empty list of shows leaves no title behind.
  expect([count('nugs_artist_tile'), screen.has('My shows')]).toEqual([6, false])
  await screen.tap('nugs_tab_browse')
  expect(['1990s', '1980s', 'Artists'].map(text => screen.has(text))).toEqual([true, false, false])
})

test("a year's artists lead to their shows also when the page with the years has been given up meanwhile", async () => {
  const artist = { nugsArtistId: 1, artistId: 'a', artistName: 'Tilda Marrow', numShows: 2 }
  const { core, screen, send, navigator } = openPage({
    getArtistsWithShowsInYear: async () => ({ data: [artist] }),
  })
  // The row draws its tile from the stored object that it finds by id, so the artist must be
  // stored before the tile can be tapped.
  await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'a', name: 'Tilda Marrow' }))
  send('browse_artists', { artists: [] })
  send('browse_years', { decades: [{ decadeText: '1990s', years: [1995] }] })
  await screen.tap('nugs_tab_browse')
  await screen.tap('nugs_year_tile')
  // The first route is the landing page, which now lies below the list of artists.
  const [landing] = navigator.routes
  // Settling after each change lets the landing page really go before it is kept again, so the
  // year tile that supplied `onArtistTap` is no longer the one that was tapped.
  for (const isKept of [false, true]) {
    landing!.maintainState = isKept
    await settle()
  }
  await screen.tap('nugs_artist_tile')
  // Without `onArtistTap` the row would have led to the artist's page instead.
  expect(navigator.current?.name).toBe('/viewAllShows')
})
