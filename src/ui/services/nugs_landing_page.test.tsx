/*
 * Mounts the landing page, sends it four sections by hand and goes through the three tabs to see
 * which tiles and titles each of them shows.
 */
import { Subject } from 'rxjs'
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { NugsLandingPage } from './nugs_landing_page.tsx'

const app = givenTestApp()
// Vitest takes a function returned from `beforeEach` for a cleanup, so `void` drops the result of
// the registration.
beforeEach(() => void di.registerSingleton(PreferencesManager, new PreferencesManager(app.preferences)))

test('followed artists are among the new things and under what is mine; decades without shows are nowhere', async () => {
  const answer = new Subject<ResponseFragment>()
  // Only the landing page's request exists on this API, and it must be registered before the page
  // is mounted and asks for it.
  di.registerSingleton(API, { getNugsLandingPage: () => answer } as unknown as API)
  const core = new SampleCore()
  Object.assign(core.connectivity, new TestPageCore().connectivity)
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={<NugsLandingPage />} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  // Goes straight to those subscribed; the subject keeps nothing for later, so the page has to be
  // mounted first.
  const send = (section: string, data: object) => answer.next(partOf(`page.nugslanding.${section}`, data))
  const artists = Array.from({ length: 20 }, (_, index) => ({
    nugsArtistId: index,
    artistId: `artist ${index}`,
    artistName: `Artist ${index}`,
  }))
  const decades = [
    { decadeText: '1990s', years: [1995] },
    { decadeText: '1980s', years: [] },
  ]
  send('followed_artists', { artists })
  send('browse_artists', { artists: [] })
  send('browse_years', { decades })
  send('my_shows', { shows: [] })
  // Lets the page take in all four sections before anything is counted.
  await settle()
  const count = (id: string) => screen.allById(id).length
  // Not all 20 tiles need to be built in a row that scrolls, so one is enough; the more button is
  // counted exactly.
  expect([count('nugs_artist_tile') > 0, count('section_header_more_followed_artists')]).toEqual([true, 1])
  await screen.tap('nugs_tab_my_nugs')
  // The grid stops at six of the 20 artists, and the empty list of shows has no title.
  expect([count('nugs_artist_tile'), screen.has('My shows')]).toEqual([6, false])
  await screen.tap('nugs_tab_browse')
  // Only the decade with a year has a heading; the empty list of artists to browse leaves no title
  // either.
  expect(['1990s', '1980s', 'Artists'].map(text => screen.has(text))).toEqual([true, false, false])
})
