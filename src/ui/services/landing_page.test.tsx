/*
 * Mounts the KKBOX page with an API whose answers the test sends by hand, and follows its
 * collection tab from the first part to the closed hint. Parts go in while the request is still
 * open, then the request completes, and what is on the screen is compared before and after.
 */
import { Subject } from 'rxjs'
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { KKBoxLandingPage } from './kkbox/kkbox_landing_page.tsx'

givenTestApp()

test('what somebody has at a service is shown once all is known, and says how there comes to be more', async () => {
  // One subject for each request; `at(-1)` is the latest, so parts reach the page even if it has
  // asked more than once.
  const answers: Subject<ResponseFragment>[] = []
  const getKKBoxLandingPage = () => {
    answers.push(new Subject())
    return answers.at(-1)!
  }
  // Has to be registered before the page is mounted, since its state asks for the page as soon as
  // it is made.
  di.registerSingleton(API, { getKKBoxLandingPage } as unknown as API)
  const core = new SampleCore()
  // Stored beforehand so that the tile and the rows have titles, by which the test finds them.
  await core.objects.storeObject('album', albumMetadata('long', { title: 'Long' }))
  await core.objects.storeObject('track', trackMetadata('tide', { title: 'Tide' }))
  const page = new TestPageCore()
  // Loading and connectivity come from the page's test core, objects and the rest from the sample
  // core.
  const pageCore = Object.assign(core, {
    sync: () => page.sync({ cause: 'pageLoad' }),
    connectivity: { ...core.connectivity, ...page.connectivity },
  })
  const { screen } = mountOnNavigator(
    <MainThemeProvider data={new LightThemeData()}>
      <Localizations locale={new Locale('en')}>
        <SampleCoreScope core={pageCore}>
          <KKBoxLandingPage />
        </SampleCoreScope>
      </Localizations>
    </MainThemeProvider>,
  )
  await screen.tap('kkbox_tab_my_library')
  const hint = 'Favorites added in the KKBOX app automatically show up here in Tarn.'
  const send = (section: string, data: object) =>
    answers.at(-1)!.next(partOf(`page.kkboxlanding.${section}`, data))
  send('favorite_playlists', { playlists: [] })
  // The album without an id gets no tile, so two listed albums make one `album_tile`.
  send('favorite_albums', { albums: [{ albumId: '' }, { albumId: 'long' }] })
  send('favorite_tracks', { tracks: Array.from({ length: 1000 }, () => ({ trackId: 'tide' })) })
  const shown = () => ['Long', hint, "You don't have any playlists"].map(text => screen.has(text))
  await settle()
  // All three parts have arrived, but the request is still open, so the tab stays empty.
  expect(shown()).toEqual([false, false, false])
  answers.at(-1)!.complete()
  await settle()
  // The empty list of playlists brings both its own message and the hint.
  expect(shown()).toEqual([true, true, true])
  expect(screen.allById('album_tile')).toHaveLength(1)
  // Somebody may have thousands of tracks there.
  const rows = screen.all(({ type, text }) => type === 'text' && text === 'Tide').length
  // Of 1000 rows only those near the visible part may be built: at least one, fewer than 50.
  expect([rows > 0, rows < 50]).toEqual([true, true])
  await screen.tap(screen.all(({ props }) => props.accessibilityLabel === 'Close')[0]!)
  // Closing takes away the hint alone; the album stays.
  expect([hint, 'Long'].map(text => screen.has(text))).toEqual([false, true])
})
