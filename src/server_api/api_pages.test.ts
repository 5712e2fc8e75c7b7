/*
 * Checks how a page is put together from its stored copy and the server's answer, without a
 * server: `post` returns the Subject `answer`, into which a test pushes fragments by hand, and
 * `core.pages` plays the store. A page that reads the store first subscribes to `answer` only
 * afterwards, and a Subject keeps nothing for latecomers, so such a test must settle before it
 * sends.
 */
import { Subject, toArray } from 'rxjs'
import { beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { PageStream } from '#src/connectivity/services/page_stream.ts'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from './api.ts'
import { formatUtcOffset } from './local_time.ts'
import { ApiTestCore } from './testing/api_core.ts'

const app = givenTestApp()
let core: ApiTestCore
let api: API
let settings: BrowseSettings
/** What the server sends of the page that is asked for. */
let answer: Subject<ResponseFragment>
const post = vi.fn<PageStream['post']>()
beforeEach(() => {
  settings = di.get(PreferencesManager).browseSettings
  answer = new Subject()
  // The arrow looks up `answer` when a request is made, so it finds the current test's Subject;
  // the reset also drops the calls counted so far.
  post.mockReset().mockImplementation(() => answer)
  // Only `pages` is usable here; a call that goes through `requests` would fail.
  core = new ApiTestCore({ requests: undefined as never, pages: { post } as unknown as PageStream })
  api = new API(core)
})

const fragment = (type: string, json: unknown, isFromCache = false) => {
  const headers = { 'x-tarnhaus-fragment-type': [type] }
  return new ResponseFragment({}, { headers, body: Buffer.from(JSON.stringify(json)) }, { isFromCache })
}
const stored = (type: string, json: unknown) => fragment(type, json, true)
/**
 * Ends a page without an error: whoever listens sees a completion, but nothing is kept.
 */
const failure = new ResponseFragment({}, undefined, { isFailure: true })

/**
 * The profile is part of the key, so two profiles don't share a stored page.
 */
const albumKey = '/pages/album/{"albumId":"a","profileId":"me"}'
const bodyOf = (content: HttpContent | undefined) => JSON.parse(String(content?.body))

/** What somebody sees who opens the album's page. */
async function openAlbum() {
  // The caller gets this very array, which goes on growing as the test sends more fragments.
  const seen: unknown[] = []
  api.getAlbumPage('a', settings).subscribe({
    next: ({ isInitial, isFailure, isFromCache, type }) =>
      seen.push(isInitial ? 'initial' : isFailure ? 'failure' : `${isFromCache ? 'stored' : 'live'} ${type}`),
    error: error => seen.push(error.name),
    complete: () => seen.push('end'),
  })
  await settle()
  return seen
}

test('a page comes from the phone and from the server, and is kept as the server has sent it', async () => {
  core.pages.set(albumKey, [stored('info', 1), stored('review', 1)])
  const seen = await openAlbum()
  const live = [fragment('object.album', albumMetadata('b')), fragment('info', 2)]
  const jpeg = { headers: { 'x-tarnhaus-fragment-type': ['cover'] }, body: Buffer.from([0xff, 0xd8]) }
  // The initial fragment has no type and the cover isn't text, so both are shown but neither is
  // kept. The album object is the reverse: kept, but not shown.
  for (const part of [ResponseFragment.initial, ...live, new ResponseFragment({}, jpeg)]) answer.next(part)
  answer.complete()
  expect(seen).toEqual(['stored info', 'stored review', 'initial', 'live info', 'live cover', 'end'])
  expect(core.pages.get(albumKey)).toEqual(live)
  // The page doesn't wait for its objects to be stored, so the records are examined only after
  // another pause.
  await settle()
  expect(core.repo.records.get('b')).toMatchObject({ title: 'Blue' })
})

test('a page that was stored for another profile is only read: the server is asked for one’s own', async () => {
  const othersKey = albumKey.replace('me', 'ben')
  core.pages.set(othersKey, [stored('info', 'ben')])
  const seen: unknown[] = []
  // The third argument only chooses which stored page is read; the request and the key for keeping
  // the answer still use one's own profile.
  api.getAlbumPage('a', settings, 'ben').subscribe(({ jsonData }) => seen.push(jsonData))
  await settle()
  const live = fragment('info', 'me')
  answer.next(live)
  answer.complete()
  expect(seen).toEqual(['ben', 'me'])
  expect(core.pages.get(albumKey)).toEqual([live])
  expect(bodyOf(post.mock.lastCall?.[1])).toMatchObject({ albumId: 'a', profileId: 'me' })
})

test('what has been learnt since a page was stored stays', async () => {
  // Stored before the page is opened, so that the older title in the page has something newer to
  // lose against.
  await core.objects.storeObject('album', albumMetadata('new', { title: 'New' }))
  core.pages.set(albumKey, [
    stored('object.album', albumMetadata('new', { title: 'Old' })),
    stored('object.album', albumMetadata('other')),
    stored('object.album', { of: 'an earlier version' }),
    stored('info', 1),
  ])
  // Offline, the page consists of the store alone and ends by itself, without anything from
  // `answer`.
  core.connectivity.isOnline = false
  expect(await openAlbum()).toEqual(['stored info', 'end'])
  await settle()
  expect(core.repo.records.get('new')).toMatchObject({ title: 'New' })
  expect(core.repo.records.has('other')).toBe(true)
})

test.each<[what: string, end: () => void, seen: string]>([
  ['refuses', () => answer.next(failure), 'end'],
  ['breaks off', () => answer.error(new TypeError()), 'TypeError'],
])('a page whose server %s is not kept', async (_, end, last) => {
  const seen = await openAlbum()
  answer.next(fragment('info', 1))
  end()
  expect(seen).toEqual(['live info', last])
  // Nothing was kept, and the page has let go of the server's answer, after a refusal as well as
  // after an error.
  expect([core.pages.size, answer.observed]).toEqual([0, false])
})

test('an object that is none costs a page nothing else', async () => {
  const seen = await openAlbum()
  // The empty object fails the album schema and is dropped with a warning; the review behind it
  // still arrives.
  for (const part of [fragment('object.album', {}), fragment('review', 1)]) answer.next(part)
  answer.complete()
  await settle()
  expect(seen).toEqual(['live review', 'end'])
})

test('what was found for some letters is there at once when they are typed again', async () => {
  api.getInstantSearchPage('blu', settings).subscribe()
  await settle()
  answer.next(fragment('results', 1))
  answer.complete()
  const found: unknown[] = []
  // `answer` has already completed, so the second request can only bring an end: the 1 must come
  // from the store.
  api.getInstantSearchPage('blu', settings).subscribe(({ jsonData }) => found.push(jsonData))
  await settle()
  expect(found).toEqual([1])
})

test('without a connection and a stored page there is nothing to show', async () => {
  core.connectivity.isOnline = false
  expect(await openAlbum()).toEqual(['failure', 'end'])
})

test('a browser is asked with what narrows it only where the server knows how to', async () => {
  const ask = (focusCriteria?: object) => {
    api.getAlbumBrowserPage(settings, focusCriteria).subscribe()
    return settle()
  }
  await ask({ a: 1 })
  await ask()
  // With the flag off, the criteria are left out and the older version is asked for, although the
  // caller passed them.
  core.flags.enableFocus = false
  await ask({ a: 1 })
  expect(post.mock.calls.map(([, content]) => bodyOf(content))).toMatchObject([
    { version: 3, focusCriteria: { a: 1 } },
    { version: 3 },
    { version: 2 },
  ])
  // Needed besides the comparison above, because `toMatchObject` tolerates additional properties.
  expect(post.mock.calls.slice(1).some(([, content]) => 'focusCriteria' in bodyOf(content))).toBe(false)
})

test('a focused browser that fails is empty', async () => {
  const seen: unknown[] = []
  const ask = () =>
    api
      .getFocusedTrackBrowserPage(settings, {})
      .pipe(toArray())
      .subscribe(all => seen.push(all))
  ask()
  // No pause is needed before this: a focused page skips the store and subscribes at once. The
  // error becomes an empty list, and the offline attempt makes no request, so the count stays at
  // 1.
  answer.error(new Error('500'))
  core.connectivity.isOnline = false
  ask()
  expect([seen, post.mock.calls.length]).toEqual([[[], []], 1])
})

test('the home page tells when it has really been asked for', async () => {
  core.profileManager.selectedProfile = undefined
  api.getHomePage(settings).subscribe()
  await settle()
  const [[, content, options] = []] = post.mock.calls
  // The request is taken to wait for 90 seconds; `contentAtSend` is called only then and must
  // write the later time.
  await app.time.advance(90_000)
  const [asked, sent] = [bodyOf(content), bodyOf(options?.contentAtSend?.())]
  expect(Date.parse(sent.localTime) - Date.parse(asked.localTime)).toBe(90_000)
  // Replacing `localTime` in the copied body keeps its place, so it is still second.
  expect(Object.keys(sent)).toEqual([
    'profileId',
    'localTime',
    'browseSettings',
    'whatYouveBeenListeningToPeriod',
  ])
  expect(sent.browseSettings).toEqual(settings.toJSON())
  expect([asked.profileId, options?.holdsWithNoLimit]).toEqual(['00000000-0000-0000-0000-000000000000', true])
  // Offsets are minutes east of UTC: 330 is 5 hours and 30 minutes, and -90 keeps its sign in
  // front of 01:30.
  expect([330, 0, -90].map(formatUtcOffset)).toEqual(['+05:30', '+00:00', '-01:30'])
})
