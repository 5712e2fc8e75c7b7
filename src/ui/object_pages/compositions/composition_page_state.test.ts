/*
 * Tests CompositionPageState by sending it parts of an answer through a TestPage that plays the
 * server, and reviewToShow as a plain function. Each test gets a new server and an empty list of
 * browsed ids; open() builds a state on them, which the test disposes of at its end.
 */
import { NEVER } from 'rxjs'
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { API } from '#src/server_api/api.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { CompositionPageState } from './composition_page_state.ts'
import { reviewToShow } from './composition_tablet_intro.tsx'

givenTestApp()
let server: TestPage
let browsed: string[]
beforeEach(() => {
  server = new TestPage()
  browsed = []
  // Albums and recordings share this function, so browsed gets one entry for each request of
  // either kind.
  const browse = async (compositionId: string) => {
    browsed.push(compositionId)
    return { data: { groups: [], filterInfo: {} } }
  }
  const calls = { browseAlbumsByComposition: browse, browseRecordingsByComposition: browse }
  di.registerSingleton(API, calls as never)
})

const open = () => {
  const core = Object.assign(new TestPageCore(), {
    api: { getCompositionPage: server.open },
    favoriteManager: { isFavorite: () => false, changes: NEVER },
  })
  // Differs from the 'known' that the server answers with, so the tests can tell which of the two
  // ids was used.
  return new CompositionPageState(core as never, 'asked')
}
const part = (name: string, json?: object) => partOf(`page.composition.${name}`, json)

test('recordings are loaded once it is known what the composition is, and stay when the page loads again', async () => {
  const state = open()
  const overview = ['top_performers', 'top_conductors', 'popular_form_by_composer'].map(name => part(name))
  server.send(part('info', { compositionId: 'known', lengthSeconds: 245.9 }), ...overview)
  const browsers = state.payload('overview', 'browsers')
  server.end()
  state.reload()
  server.send(part('info', { compositionId: 'known', isClassical: true }))
  await settle()
  // Two entries are one request for albums and one for recordings; a third would mean that the
  // reload had fetched them again.
  expect([state.compositionId, state.isClassical, browsed]).toEqual(['known', true, ['known', 'known']])
  // Compares identity: an equal but newly made browser state would fail.
  expect(state.payload('overview', 'browsers')).toBe(browsers)
  state.dispose()
})

// Each of the first three rows fills one source of hasInfo and leaves the others empty. The last
// sends the same parts with nothing in them, so arrival alone does not count.
test.each([
  ['tags', { tags: [{ tagId: 't', name: 'Car' }] }, [], '', true],
  ['parts', {}, [{ title: 'Adagio', parts: [] }], '', true],
  ['a review', {}, [], 'Written in a week.', true],
  ['nothing', { tags: [] }, [], '', false],
])('with %s there is something to say about a composition', (_, info, parts, text, expected) => {
  const state = open()
  server.send(
    part('info', { compositionId: 'c', ...info }),
    part('parts', { parts }),
    part('description', { text }),
  )
  expect(state.hasInfo).toBe(expected)
  state.dispose()
})

test('a tablet shows the beginning of the first text that says anything', () => {
  const [empty, short, long] = ['', 'Short.', 'Long.'].map((text, index) => ({
    text,
    source: 'wikipedia',
    language: `${index}`,
  })) as never[]
  const classic = { text: 'By [[1|Ada]]. ' }
  // The empty text is passed over and 'Short.' is chosen; it moves to the front while the others
  // keep their order.
  expect(reviewToShow([empty!, short!, long!], classic)).toEqual({
    excerpt: 'Short.',
    localized: [short, empty, long],
  })
  // With no usable localized text the classic one steps in, its link markup reduced to 'Ada' and
  // the trailing space gone.
  expect(reviewToShow([empty!], classic)).toEqual({ excerpt: 'By Ada.', classic })
  expect(reviewToShow([empty!], { text: ' ' })).toBeUndefined()
})
