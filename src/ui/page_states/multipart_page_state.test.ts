/*
 * Checks when a `MultipartPageState` asks the server, gives up, tries again and has the library
 * synchronised. The tests set what the connectivity says with `core.answer`, send parts or errors
 * through `server`, and move the virtual clock. The number of streams tells how often the page was
 * asked for, because each call of `server.open` adds one. The last test does the same for the
 * refresh of a `ReloadableNullPageState`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { MultipartPageState, type PageLoadSyncBehavior } from './multipart_page_state.ts'
import { ReloadableNullPageState } from './page_state.ts'

let time: VirtualClock
let core: TestPageCore
let server: TestPage
beforeEach(() => {
  time = new VirtualClock().install()
  core = new TestPageCore()
  server = new TestPage()
})
afterEach(() => time.restore())

class Page extends MultipartPageState {
  /**
   * Can be changed in the middle of a test, as the page reads it anew at each load.
   */
  syncBehavior: PageLoadSyncBehavior = 'syncAfterLoad'

  /**
   * Takes the `core` of the running test, so a page can only be made after `beforeEach` has set
   * it.
   */
  constructor() {
    super(core, 'Test')
  }

  override get pageLoadSyncBehavior(): PageLoadSyncBehavior {
    return this.syncBehavior
  }

  get shown(): string {
    return this.loadFailed ? 'failed' : this.isLoading ? `loading (${this.loadInitiation})` : 'loaded'
  }
}

/** When the server was asked and what the page showed, whenever that changed, in seconds. */
async function follow(page: Page, seconds: number): Promise<string[]> {
  const story: string[] = []
  let last = ''
  for (let second = 0; second <= seconds; second++) {
    const now = `asked ${server.streams.length}×, ${page.shown}`
    if (now !== last) story.push(`${second}: ${now}`)
    last = now
    // The last round only looks, so the clock stops exactly at `seconds`.
    if (second < seconds) await time.advance(1000)
  }
  return story
}

// Silence fails after 5 seconds, the retry follows 1 second later and fails after 5 more: 5, 6,
// 11. A first fragment lifts that limit, so the one of 15 seconds for the primary content counts:
// 15, 16, 21. A refusal or an error fails at once: 0, 1, 6. The first failure doesn't show in the
// story, since the page goes on loading until the retry.
test.each<[what: string, send: () => void, story: string[]]>([
  ['nothing', () => {}, ['6: asked 2×, loading (programmatic)', '11: asked 2×, failed']],
  [
    'only that it will answer',
    () => server.send(ResponseFragment.initial),
    ['16: asked 2×, loading (programmatic)', '21: asked 2×, failed'],
  ],
  [
    'a refusal',
    () => server.send(new ResponseFragment({}, undefined, { isFailure: true })),
    ['1: asked 2×, loading (programmatic)', '6: asked 2×, failed'],
  ],
  [
    'an error',
    () => server.streams[0]?.error(new Error('broken')),
    ['1: asked 2×, loading (programmatic)', '6: asked 2×, failed'],
  ],
])('a page of which the server sends %s is asked for once more', async (_, send, story) => {
  core.answer('no')
  const page = new Page()
  page.load(server.open)
  await settle()
  send()
  expect(await follow(page, 40)).toEqual(['0: asked 1×, loading (programmatic)', ...story])
  page.dispose()
  // Failing doesn't cancel the other limits of an attempt. Where the second one began at 16, its
  // limit of 30 seconds would run until 46, so `dispose` has to cancel it.
  expect(time.pendingTimers).toBe(0)
})

test('an earlier answer to a page no longer counts', async () => {
  const page = new Page()
  page.load(server.open)
  await time.advance(3000)
  page.reload('interactive')
  // This stream belongs to the first generation and the page is at the second, so both its part
  // and its end are ignored. If the end counted, the page would be `loaded` here.
  const [first] = server.streams
  first?.next(partOf('a', 1))
  first?.complete()
  expect(page.shown).toBe('loading (interactive)')
  server.send(partOf('a', 2))
  server.end()
  expect([page.shown, page.loadInitiation, page.primaryContentReceived]).toEqual(['loaded', 'none', true])
})

test('a page that has failed is loaded when the server answers again', async () => {
  core.answer('no')
  const page = new Page()
  page.load(server.open)
  await time.advance(20_000)
  expect([page.shown, server.streams.length]).toEqual(['failed', 2])
  core.answer('onPoorLink')
  expect(page.shown).toBe('loading (programmatic)')
  // It came back while the page was loading, so the failure is followed by another try.
  core.answer('well')
  // The third stream began at 20 and fails at 25, the fourth runs from 26 to 31, and the fifth is
  // opened at 31 at once, without the pause of a retry.
  await time.advance(11_000)
  expect([page.shown, server.streams.length]).toEqual(['loading (programmatic)', 5])
  server.send(partOf('a', 1))
  // A part has come by now, so this answer earns no further load. The sixth stream is just the
  // usual retry.
  core.answer('well')
  await time.advance(60_000)
  expect([page.shown, server.streams.length]).toEqual(['failed', 6])
  page.dispose()
  core.answer('well')
  expect(server.streams).toHaveLength(6)
})

/**
 * Counts the streams that still have a subscriber, including those whose parts the page ignores by
 * now.
 */
const waiting = () => server.streams.filter(stream => stream.observed).length

test('an answer that comes too late for the page is still kept, so that a slow server can show it the next time', async () => {
  core.answer('well')
  const page = new Page()
  page.load(server.open)
  await time.advance(7000)
  // The server wasn't known to be away when the first stream was opened, so the retry leaves it
  // subscribed.
  expect([server.streams.length, waiting()]).toEqual([2, 2])
  page.dispose()
})

test('a server that comes back is asked for a page once, however often that was wanted meanwhile', async () => {
  core.answer('no')
  const page = new Page()
  page.load(server.open)
  for (let visit = 0; visit < 5; visit++) {
    await time.advance(20_000)
    page.reload()
  }
  // While the server doesn't answer, each new attempt unsubscribes the stream of the one before.
  expect(waiting()).toBe(1)
  core.answer('well')
  expect(waiting()).toBe(1)
  // What has begun to come is read to its end, and kept.
  server.send(partOf('a', 1))
  page.reload()
  expect(waiting()).toBe(2)
  page.dispose()
  expect(waiting()).toBe(0)
})

test('a page that broke off is loaded anew when the server came back during the second attempt', async () => {
  core.answer('well')
  const page = new Page()
  page.load(server.open)
  await settle()
  server.send(partOf('a', 1))
  core.answer('no')
  // The part that came isn't enough for the limit of 15 seconds, so the second attempt starts at
  // 16.
  await time.advance(17_000)
  expect([page.shown, server.streams.length]).toEqual(['loading (programmatic)', 2])
  core.answer('well')
  // The second attempt gets nothing and fails at 21. The watch was told of it when it started, so
  // the return at 17 leads to a third load.
  await time.advance(5000)
  expect([page.shown, server.streams.length]).toEqual(['loading (programmatic)', 3])
  page.dispose()
})

test('the library is synchronised once for loads that follow each other, and as a pull when one of them is', async () => {
  const page = new Page()
  page.load(server.open)
  page.reload('interactive')
  await time.advance(499)
  // Puts the synchronisation off to 999, 500 after this call, and keeps the `pull` of the reload
  // before, though this one is programmatic.
  page.reload()
  let isRefreshed = false
  page.refreshFinished.then(() => {
    isRefreshed = true
  })
  await time.advance(499)
  expect([core.syncs, isRefreshed]).toEqual([[], false])
  await time.advance(1)
  expect([core.syncs, isRefreshed]).toEqual([['pull'], true])

  page.syncBehavior = 'noSync'
  page.reload('interactive')
  await page.refreshFinished
  page.syncBehavior = 'syncBeforeLoad'
  page.reload()
  const finished = page.refreshFinished
  // Cancels the waiting synchronisation but resolves its promise, or the next line would wait
  // forever.
  page.dispose()
  await finished
  page.reload()
  await time.advance(10_000)
  // One load and four reloads make five streams. The reload after `dispose` adds none.
  expect([core.syncs, server.streams.length]).toEqual([['pull'], 5])
})

test('a refresh that takes long is not waited for', async () => {
  const refresh = Promise.withResolvers<void>()
  const page = new ReloadableNullPageState(() => refresh.promise)
  page.reload('interactive')
  let isFinished = false
  page.refreshFinished.then(() => {
    isFinished = true
  })
  await time.advance(9999)
  expect([page.isLoading, page.loadInitiation, isFinished]).toEqual([true, 'interactive', false])
  // After 10 seconds `refreshFinished` is done, although the refresh itself still runs and the
  // page isn't idle.
  await time.advance(1)
  expect([page.isReloadIdle, isFinished]).toEqual([false, true])
  // A refresh that fails ends the loading too.
  refresh.reject(new Error('no'))
  await settle()
  expect([page.isLoading, page.isReloadIdle, page.loadInitiation]).toEqual([false, true, 'none'])
})
