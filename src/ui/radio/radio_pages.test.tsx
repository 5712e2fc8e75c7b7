/*
 * Mounts the entrance to live radio in a navigator, searches its categories and records which
 * route each tap opens. The routes build nothing, since only their names are compared.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { NavigatorKey, NavigatorView } from '#toolkit/views/navigator.tsx'
import { Route } from '#toolkit/views/route.ts'
import { LiveRadioPage } from './radio_pages.tsx'

givenTestApp()

test('a category that was searched for opens with its stations; the last of all leads to the others', async () => {
  const core = new SampleCore()
  const page = new TestPage()
  Object.assign(core.connectivity, new TestPageCore().connectivity)
  Object.assign(core.api, { getLiveRadioPage: page.open })
  const key = new NavigatorKey()
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView
          navigatorKey={key}
          home={<LiveRadioPage />}
          generateRoute={({ name }) => new Route({ name, build: () => null })}
        />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  // The order matters: the category sent last is the one that leads to all the others.
  const categories = ['Jazz', 'All categories'].map(name => ({ categoryId: name, name }))
  for (const section of ['recently_played', 'local_stations'])
    page.send(partOf(`page.liveradio.${section}`, { stations: [] }))
  page.send(partOf('page.liveradio.categories', { categories }))
  await settle()
  const opened: unknown[] = []
  await screen.tap('live_radio_search')
  // Each text leaves a single tile, so `category_tile` is unambiguous: "all" leaves "All
  // categories", "jazz" leaves "Jazz".
  for (const text of ['all', 'jazz']) {
    await screen.type('live_radio_field', text)
    await screen.tap('category_tile')
    opened.push(key.current?.current?.name)
    key.current?.pop()
    await settle()
  }
  // While "jazz" is searched for, Jazz is the last tile shown but still opens its own stations,
  // because the last category is judged by all that the server sent and not by what the search
  // leaves.
  expect(opened).toEqual(['/viewAllStationCategories', '/stationCategoryBrowser'])
})
