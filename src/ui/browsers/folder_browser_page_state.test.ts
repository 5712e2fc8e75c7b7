/*
 * Checks when the folder browser's state asks the server again and when it has the core
 * synchronise. A `TestPage` plays the server: the tests send it parts, end the answer by hand and
 * count the streams that were opened. Time is virtual, so the minute for which a request counts as
 * fresh passes at once.
 */
import { beforeEach, expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { API } from '#src/server_api/api.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { FolderBrowserPageState } from './folder_browser_page_state.ts'

const app = givenTestApp()
let server: TestPage
beforeEach(() => {
  server = new TestPage()
  di.registerSingleton(API, { getFolderBrowserPage: server.open } as never)
})

const place = { locationId: '1', relativePath: '' }
const location = { ...place, name: 'Music', locationType: 'defaultMusicFolder', pathComponents: [] }
const favorite = { contentLocation: place, type: 'folder', pathName: 'Jazz', item: {} }
const part = (name: string, folder: object, isFromCache = false) =>
  partOf(`page.folderbrowser.${name}`, { folders: [folder] }, { isFromCache })

function open() {
  // `Object.assign` copies own properties but not what a class keeps on its prototype, so `sync`
  // has to be handed over by itself.
  const core = Object.assign(new ChangeNotifier(), new TestPageCore(), { sync: TestPageCore.prototype.sync })
  return { core, state: new FolderBrowserPageState(core) }
}

test('stored locations are shown without the server, favourites as it says', async () => {
  const { state } = open()
  // Both parts come from the cache. The locations are accepted and the favourites are not, hence 1
  // and 0.
  server.send(part('root_folders', location, true), part('favorites', favorite, true))
  server.end()
  await settle()
  expect([state.locations.length, state.favorites.length, state.isEmpty]).toEqual([1, 0, false])
  state.reload('interactive')
  server.send(part('favorites', favorite), part('root_folders', location))
  server.end()
  expect([state.locations.length, state.favorites.length]).toEqual([1, 1])
})

test('a synchronisation and the page do not cause each other without end', async () => {
  const { core, state } = open()
  const answer = () => {
    server.send(part('root_folders', location))
    server.end()
  }
  answer()
  expect(core.syncs).toEqual(['pageLoad'])
  await app.time.advance(30_000)
  core.notifyListeners()
  state.reload()
  expect(server.streams).toHaveLength(1)

  // 30 and 31 seconds make 61, just past the 60 that count as fresh. The first notification opens
  // the second stream; the next one finds it under way.
  await app.time.advance(31_000)
  core.notifyListeners()
  core.notifyListeners()
  expect(server.streams).toHaveLength(2)
  answer()
  expect(core.syncs).toEqual(['pageLoad'])

  // Whoever pulls gets both.
  state.reload('interactive')
  answer()
  await state.refreshFinished
  expect(core.syncs).toEqual(['pageLoad', 'pull'])
  state.dispose()
})
