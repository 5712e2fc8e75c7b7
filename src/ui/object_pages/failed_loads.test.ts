import { NEVER } from 'rxjs'
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { API } from '#src/server_api/api.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { CompositionPageState } from './compositions/composition_page_state.ts'
import { LiveShowPageState } from './shows/show_page_state.ts'

const app = givenTestApp()
let page: TestPage
beforeEach(() => {
  page = new TestPage()
})

test('the page of a live show that could not be loaded says so', async () => {
  const core = Object.assign(new TestPageCore(), { api: { getShowPage: page.open } })
  const state = new LiveShowPageState(core as never, 'show')
  await app.time.advance(60_000)
  expect([state.loadFailed, state.hasNothingToShow]).toEqual([true, true])
  state.dispose()
})

test('recordings that failed twice come later by themselves, though the server has answered all along', async () => {
  let failures = 0
  const recording = { trackId: 'a', isInLibrary: true }
  const browse = async () =>
    ++failures <= 4
      ? { error: new Error('503') }
      : { data: { groups: [{ items: [recording] }], filterInfo: {} } }
  di.registerSingleton(API, {
    browseAlbumsByComposition: browse,
    browseRecordingsByComposition: browse,
  } as never)
  const api = { getCompositionPage: page.open }
  const core = Object.assign(new TestPageCore(), {
    api,
    favoriteManager: { isFavorite: () => false, changes: NEVER },
  })
  const state = new CompositionPageState(core as never, 'work')
  const parts = ['top_performers', 'top_conductors', 'popular_form_by_composer'].map(name =>
    partOf(`page.composition.${name}`),
  )
  page.send(partOf('page.composition.info', { compositionId: 'work' }), ...parts)
  page.end()
  await app.time.advance(600_000)
  const { recordings } = state.payload('overview', 'browsers')!
  expect(recordings.data?.groups).toHaveLength(1)
  state.dispose()
})
