/*
 * Checks how AlbumPageState turns the parts of an album's page into sections, flags and requests.
 * The first test loads a page through the real API class and the server in cloud; the others stub
 * getAlbumPage and, where they need answers, send the parts by hand through a TestPage. Reported
 * failures land in a mock that is reset before each test, so a test can assert that there were
 * none.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { API } from '#src/server_api/api.ts'
import { ApiTestCore } from '#src/server_api/testing/api_core.ts'
import { askRealServer } from '#src/server_api/testing/real_server.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { AlbumPageState } from './album_page_state.ts'

givenTestApp()
const cloud = givenRealCloud()
const failures = vi.fn()
let server: Awaited<ReturnType<typeof askRealServer>>
beforeAll(async () => {
  server = await askRealServer(cloud.server)
})
beforeEach(() => {
  failures.mockReset()
  setFailureSink(failures)
})
afterEach(() => setFailureSink(undefined))

type AlbumPageCore = ConstructorParameters<typeof AlbumPageState>[0]
/**
 * The cast lets a test supply just the calls that it expects, the rest of the API being absent at
 * run time.
 */
const coreWith = (api: Partial<API>) => Object.assign(new TestPageCore(), { api }) as unknown as AlbumPageCore

test('the page of an album has all its sections', async () => {
  // The review keys expected below need an album that has a review.
  const album = [...cloud.server.musicServer.library.albums.values()].find(({ review }) => review)!
  const state = new AlbumPageState(coreWith(new API(new ApiTestCore(server))), album.id)
  await vi.waitUntil(() => !state.isLoading)
  // Object.values keeps the order in which the lists were added, so the expected arrays are
  // matched by position. Only the second one tolerates further keys or another order.
  const keys = Object.values(state.lists).map(list => list.map(({ key }) => key))
  expect(keys).toEqual([
    ['header', 'play_now'],
    expect.arrayContaining([
      'tracks',
      'selected_discography',
      'similar_artists',
      'explore_albums',
      'credited_on',
    ]),
    ['album_info', 'review', 'review.rovi-albums:en', 'review.wikipedia:en'],
    ['credits', 'release_info'],
    ['versions'],
  ])
  expect([state.loadFailed, state.albumId, failures.mock.calls]).toEqual([false, album.id, []])
  state.dispose()
})

const info = (albumId: string) => partOf('page.album.info', { albumId, mainArtistsIds: [], genres: [] })

test('an album that the server misses is missing until it is there again', () => {
  const page = new TestPage()
  const asked: string[] = []
  const getAlbumPage = (albumId: string) => {
    asked.push(albumId)
    return page.open()
  }
  const state = new AlbumPageState(coreWith({ getAlbumPage }), 'old')
  const changes = vi.fn()
  state.addListener(changes)
  // As it was stored when the album was away.
  page.send(partOf('page.not_found', undefined, { isFromCache: true }))
  expect([state.isMissing, changes.mock.calls.length]).toEqual([true, 1])
  page.send(info('new'))
  // The id now comes from the header that the server sent, no longer from the one asked for.
  expect([state.isMissing, state.albumId]).toEqual([false, 'new'])
  state.reload()
  page.send(partOf('page.not_found'))
  // The reload asks for 'old' again, because the loader keeps the id given to the constructor.
  expect([state.isMissing, asked]).toEqual([true, ['old', 'old']])
  state.dispose()
})

// The three lists are counted together, and a choice takes more than one: 0 + 0 + 1 is none, 1 + 0
// + 1 is one.
test.each([
  [0, 0, 1, false],
  [1, 0, 1, true],
  [0, 2, 0, true],
])('with %i, %i and %i versions there is a choice: %s', (group, others, streaming, expected) => {
  const page = new TestPage()
  const state = new AlbumPageState(coreWith({ getAlbumPage: page.open }), 'album')
  const versions = (count: number) => Array.from({ length: count }, (_, index) => ({ albumId: `${index}` }))
  const part = {
    libraryGroupVersions: versions(group),
    libraryOtherVersions: versions(others),
    streamingVersions: versions(streaming),
  }
  page.send(partOf('page.album.versions', part))
  expect(state.hasVersions).toBe(expected)
  state.dispose()
})

test('without a server, the page that was kept for another profile is shown', () => {
  const getAlbumPage = vi.fn(new TestPage().open)
  const objects = { cached: () => ({ profileWithStoredPage: 'ben' }) }
  const core = Object.assign(coreWith({ getAlbumPage }), { objects }) as unknown as AlbumPageCore &
    TestPageCore
  const state = new AlbumPageState(core, 'album')
  core.answer('no')
  state.reload()
  // The constructor has already asked once, before the server was said to be away, hence the
  // undefined. The reload runs the same loader again, which now takes the profile from the cached
  // album.
  expect(getAlbumPage.mock.calls.map(([, , profileId]: unknown[]) => profileId)).toEqual([undefined, 'ben'])
  state.dispose()
})
