/*
 * Runs the browsers of genres, stations and folders through a load that fails, first with nothing
 * stored and then with a stored part. In both runs the failure must be reported, but in the second
 * the stored entries must be listed as well.
 */
import { expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { API } from '#src/server_api/api.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { FolderBrowserPageState } from './folder_browser_page_state.ts'
import { GenreBrowserPageState } from './genre_browser_page_state.ts'
import { LibraryStationBrowserPageState } from './library_station_browser_page_state.ts'

const app = givenTestApp()
const sortKeys = { name: 'a', albumCount: '1' }
const location = { name: 'Music', locationId: '1', relativePath: '', locationType: 'defaultMusicFolder' }

test.each([
  ['genres', GenreBrowserPageState, 'genrebrowser.items', { genre: { name: 'Jazz' }, sortKeys }],
  [
    'stations',
    LibraryStationBrowserPageState,
    'stationbrowser.items',
    { station: { stationId: '1', name: 'A' }, sortKeys },
  ],
  ['folders', FolderBrowserPageState, 'folderbrowser.root_folders', { ...location, pathComponents: [] }],
])('%s that were stored are still listed where the server refuses them', async (_, State, part, entry) => {
  const page = new TestPage()
  const { open } = page
  di.registerSingleton(API, {
    getGenreBrowserPage: open,
    getStationBrowserPage: open,
    getFolderBrowserPage: open,
  } as never)
  // Object.assign copies only the own fields of the TestPageCore, not methods of its class.
  const core = Object.assign(new ChangeNotifier(), new TestPageCore(), { sync: async () => {} })
  const state = new State(core)
  // A stored part is sent before the clock moves, so it is there ahead of the failure.
  const fail = async (isStored: boolean) => {
    for (const _ of [1, 2]) {
      // The entry stands under both `items` and `folders`, so one list serves all three browsers.
      const list = { items: [{ ...entry, textFilterKeys: [] }], folders: [entry] }
      if (isStored) page.send(partOf(`page.${part}`, list, { isFromCache: true }))
      await app.time.advance(40_000)
    }
    await settle()
  }
  await fail(false)
  expect([state.loadFailed, state.hasNothingToShow]).toEqual([true, true])
  // The same state is loaded again, so the second run begins from a failed and empty page.
  state.reload()
  await fail(true)
  expect([state.loadFailed, state.hasNothingToShow]).toEqual([true, false])
  state.dispose()
})
