/*
 * Checks what two page states do when the server gives nothing useful. The first page opens a
 * stream on which nothing is ever sent. In the second, the page itself loads but the browser of
 * recordings inside it gets an error. Time is moved by hand through the test app, so minutes of
 * waiting pass at once.
 */
import { NEVER } from 'rxjs'
import { beforeEach, expect, test, vi } from 'vitest'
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
  // Nothing is sent or ended, so it is the passing of this minute alone that turns loading into
  // failure.
  await app.time.advance(60_000)
  expect([state.loadFailed, state.hasNothingToShow]).toEqual([true, true])
  state.dispose()
})

test('recordings that could not be loaded are asked for again when their order changes, and not before', async () => {
  // Taken from the front, one for each call: the error first, then an empty list.
  const answers = [{ error: new Error('503') }, { data: { groups: [], filterInfo: {} } }]
  const browseRecordingsByComposition = vi.fn(async () => answers.shift())
  di.registerSingleton(API, {
    browseAlbumsByComposition: async () => ({ data: { groups: [], filterInfo: {} } }),
    browseRecordingsByComposition,
  } as never)
  const core = Object.assign(new TestPageCore(), {
    api: { getCompositionPage: page.open },
    favoriteManager: { isFavorite: () => false, changes: NEVER },
  })
  const state = new CompositionPageState(core as never, 'work')
  const parts = ['top_performers', 'top_conductors', 'popular_form_by_composer'].map(name =>
    partOf(`page.composition.${name}`),
  )
  page.send(partOf('page.composition.info', { compositionId: 'work' }), ...parts)
  page.end()
  // Ten minutes without a second call show that the failure isn't retried by itself.
  await app.time.advance(600_000)
  expect(browseRecordingsByComposition).toHaveBeenCalledOnce()
  const { recordings } = state.payload('overview', 'browsers')!
  recordings.invertSortOrder()
  await app.time.advance(1000)
  // The new order has used up the second answer, which also clears the error.
  expect([recordings.error, recordings.data?.groups]).toEqual([undefined, []])
  state.dispose()
})
