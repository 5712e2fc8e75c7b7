/*
 * Tests the pages of the streaming services through their states, without mounting views. One
 * table of tests loads each page from a real server and counts its sections. The others replace
 * the API with subjects, send single parts and look at the lists, the requests, the reported
 * failures or the log right after. Failures go to a mock, so tests can tell a part that couldn't
 * be read from one that never came.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { ApiTestCore } from '#src/server_api/testing/api_core.ts'
import { askRealServer } from '#src/server_api/testing/real_server.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { partOf, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { KKBoxLandingPageFragmentsNotifier } from './kkbox/kkbox_landing_page.tsx'
import type { LandingPageState } from './landing_page_state.ts'
import { NugsLandingPageFragmentsNotifier } from './nugs/nugs_landing_page.tsx'
import { QobuzLandingPageFragmentsNotifier } from './qobuz/qobuz_landing_page.tsx'
import { chipPageTitle } from './tidal/chip_page_title.ts'
import { TidalLandingGenrePageState, TidalLandingMoodPageState } from './tidal/tidal_chip_pages.tsx'
import { TidalLandingPageFragmentsNotifier } from './tidal/tidal_landing_page.tsx'

givenTestApp()
const cloud = givenRealCloud()
/**
 * Asked for once before all tests and shared by the pages in the table.
 */
let connectivity: Awaited<ReturnType<typeof askRealServer>>
const failures = vi.fn()
beforeAll(async () => {
  connectivity = await askRealServer(cloud.server)
})
// The mock is shared by the whole file, so calls from an earlier test have to be forgotten before
// the sink is set again.
beforeEach(() => {
  failures.mockReset()
  setFailureSink(failures)
})
afterEach(() => setFailureSink(undefined))

/**
 * How many sections each tab has, in the order of the page's lists.
 */
const countsOf = (page: LandingPageState<string>) => Object.values(page.lists).map(({ length }) => length)

// One number for each tab: Qobuz has five tabs with 4 + 8 + 2 + 4 + 1 = 19 sections. A section
// that is added to or taken from a page changes its row here.
test.each<[service: string, open: (core: PageCore) => LandingPageState<string>, sections: number[]]>([
  ['Qobuz', core => new QobuzLandingPageFragmentsNotifier(core), [4, 8, 2, 4, 1]],
  ['TIDAL', core => new TidalLandingPageFragmentsNotifier(core), [6, 10, 4, 3]],
  ['a TIDAL genre', core => new TidalLandingGenrePageState(core, undefined, 'jazz'), [1, 1, 1]],
  ['a TIDAL mood', core => new TidalLandingMoodPageState(core, 'Focus', 'focus'), [1]],
  ['KKBOX', core => new KKBoxLandingPageFragmentsNotifier(core), [2, 5, 3]],
  ['nugs', core => new NugsLandingPageFragmentsNotifier(core), [6, 2, 2]],
])('the page of %s has all its sections', async (service, open, sections) => {
  // Comes before `open`, since a page asks the API while it is being made.
  di.registerSingleton(API, new API(new ApiTestCore(connectivity)))
  const page = open(new TestPageCore())
  await vi.waitUntil(() => !page.isLoading)
  expect(countsOf(page)).toEqual(sections)
  // Counts alone don't show why they are right or wrong; this also makes sure that neither the
  // request nor the reading of a part failed.
  expect([page.loadFailed, failures.mock.calls]).toEqual([false, []])
  page.dispose()
})

test('genres for narrowing the page are those of the latest answer, not of a stored one', () => {
  const answer = new Subject<ResponseFragment>()
  const calls: Partial<API> = { getQobuzLandingPage: () => answer }
  di.registerSingleton(API, calls as API)
  const page = new QobuzLandingPageFragmentsNotifier(new TestPageCore())
  // A subject delivers at once, so the genres can be read right after sending, without waiting.
  const offered = (genres: unknown, options?: { isFromCache: boolean }) => {
    answer.next(partOf('page.qobuzlanding.genres', { genres }, options))
    return page.availableGenres.map(({ name }) => name)
  }
  const jazz = { name: 'Jazz', id: '1' }
  // The same genres count when they come fresh, as the next line shows.
  expect(offered([jazz], { isFromCache: true })).toEqual([])
  expect(offered([jazz])).toEqual(['Jazz'])
  // A genre without an id is left out, and the others of the same answer stay.
  expect(offered([jazz, { name: 'Nameless' }])).toEqual(['Jazz'])
  expect(offered('none')).toEqual([])
  // Brings a genre back first, so that the last step shows missing genres emptying the list, not a
  // list that was empty already.
  expect(offered([jazz])).toEqual(['Jazz'])
  expect(offered(undefined)).toEqual([])
})

test('the page is asked for again when other genres are chosen, and only then', () => {
  const preferences = di.get(PreferencesManager).qobuzLandingPagePreferences
  // Chosen before the page is made, so the first request already carries both genres.
  preferences.filterGenreIds = ['1', '2']
  const asked: unknown[] = []
  const answers: Subject<ResponseFragment>[] = []
  const getQobuzLandingPage = () => {
    // Notes the genres chosen at the moment of each request; the order and number of requests are
    // checked by this list.
    asked.push(preferences.filterGenreIds)
    answers.push(new Subject())
    return answers.at(-1)!
  }
  di.registerSingleton(API, { getQobuzLandingPage } as unknown as API)
  const page = new QobuzLandingPageFragmentsNotifier(new TestPageCore())
  // Four assignments, two requests: `['2', '1']` are the same genres as before in another order,
  // and the second `['2']` changes nothing. With the page's first request that makes three.
  for (const ids of [['2', '1'], ['2'], ['2'], []]) preferences.filterGenreIds = ids
  expect(asked).toEqual([['1', '2'], ['2'], []])
  // Sends the part to the latest request and returns how many sections the tab has then. Without
  // an argument the part comes without data.
  const trending = (data?: object) => {
    answers.at(-1)!.next(partOf('page.qobuzlanding.new_releases.still_trending', data))
    return page.lists.newReleasesFragments.length
  }
  expect(trending({ albums: [{ albumId: 'a' }] })).toBe(1)
  // Sends the fourth request, so `trending` now answers that one.
  preferences.filterGenreIds = ['4']
  // There is nothing of this genre; what was there is of another.
  expect(trending()).toBe(0)
  // One answer without a genre doesn't cost the choice.
  answers.at(-1)!.next(partOf('page.qobuzlanding.genres', { genres: [{ id: '3', name: 'Jazz' }] }))
  // The answer offers only genre 3, yet genre 4 stays chosen and no fifth request is sent.
  expect([preferences.filterGenreIds, asked.length]).toEqual([['4'], 4])
  page.dispose()
  // A disposed page no longer follows the preferences, so the number of requests stays at 4.
  preferences.filterGenreIds = ['3']
  expect(asked).toHaveLength(4)
})

// A name wins once its outer spaces are cut. Where it is missing or blank, the title comes from
// the path: `moods/late-night_chill/` gives its last part, split at `-` and `_`, with a capital
// for each word. A path of separators alone gives no title.
test.each([
  [' Hip-Hop ', '/genres/hip_hop', 'Hip-Hop'],
  [undefined, 'moods/late-night_chill/', 'Late Night Chill'],
  ['  ', 'RAINY DAY', 'Rainy Day'],
  [undefined, ' / ', undefined],
  [undefined, '/-_/', undefined],
])('a genre or mood called %j at %j has the title %j', (name, path, title) => {
  expect(chipPageTitle(name, path)).toBe(title)
})

test('genres that can not be read cost their own section, and others no longer wait for them', () => {
  const answer = new Subject<ResponseFragment>()
  di.registerSingleton(API, { getTidalLandingPage: () => answer } as unknown as API)
  const page = new TidalLandingPageFragmentsNotifier(new TestPageCore())
  // Returns the keys of the tab's sections after each part, which shows both what is there and in
  // which order.
  const offered = (section: string, data: object) => {
    answer.next(partOf(`page.tidallanding.${section}`, data))
    return page.lists.exploreFragments.map(({ key }) => key)
  }
  // The tracks have arrived but aren't shown, because the genres ahead of them are still due.
  expect(offered('top_tracks', { tracks: [] })).toEqual([])
  // The blank path makes the genres fail. They get no section, and the tracks that waited for them
  // appear.
  expect(offered('explore_genres', { genres: [{ name: 'Jazz', path: ' ' }] })).toEqual(['top_tracks'])
  expect(failures).toHaveBeenCalledOnce()
  expect(`${failures.mock.calls[0]?.[0]}`).toContain('Genre payload must include non-empty name and path')
  // Unlike the blank path above, the entry that isn't an object is skipped without costing the
  // section. Of the other, the name is trimmed and the empty image address becomes `undefined`.
  const genres = ['none', { name: ' Hip-Hop ', path: '/genres/hip_hop', image: { uri: '' } }]
  // Genres that come later still take their place ahead of the tracks.
  expect(offered('explore_genres', { genres })).toEqual(['genres', 'top_tracks'])
  const chip = { name: 'Hip-Hop', path: '/genres/hip_hop', imageUri: undefined }
  expect(page.lists.exploreFragments[0]?.payload).toEqual([chip])
  page.dispose()
})

test('the log tells each thing that comes of a page once', () => {
  const answer = new Subject<ResponseFragment>()
  di.registerSingleton(API, { getQobuzLandingPage: () => answer } as unknown as API)
  // Set before the page is made, because the log writes its opening lines in the constructor.
  const info = vi.spyOn(Loggers.landingPages, 'info')
  const page = new QobuzLandingPageFragmentsNotifier(new TestPageCore())
  const trending = { albums: [{ albumId: 'a' }, { albumId: 'b' }] }
  answer.next(partOf('page.qobuzlanding.new_releases.still_trending', trending))
  answer.next(partOf('page.qobuzlanding.my_qobuz.my_playlists', { playlists: [] }))
  // The closing line is written at the level `fine`, so it isn't among the lines of `info`
  // compared below.
  page.dispose()
  const nothingYet = 'tabHasAnyContent fragments=[], returning false'
  // The logger also takes functions that return the text, so those are called to compare what they
  // say.
  const lines = info.mock.calls.map(([line]) => (typeof line === 'string' ? line : line()))
  // Restored before the comparison, so that a failing test doesn't leave the spy on the shared
  // logger.
  info.mockRestore()
  // Compares the whole list: at each change the page's words cover all that has come so far, and a
  // line that got through twice would make this longer.
  expect(lines).toEqual(
    [
      'initState',
      'requesting initial fragment load',
      nothingYet,
      `received fragment key=still_trending_albums, data=${JSON.stringify(trending)}`,
      'fragment=still_trending_albums totalAlbums=2 sampleIds=a,b',
      'myQobuzLoader fragments keys=[my_playlists]',
      'myQobuzLoader fragment keys: [my_playlists]',
    ].map(text => `QobuzLandingPage: ${text}`),
  )
})
