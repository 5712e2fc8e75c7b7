/*
 * Checks a single pass of the worker's downloads: whether it downloads, when it ends and after how
 * many seconds the scheduler is to start the next. Most tests go through run(), which changes a
 * few of the default conditions, moves the virtual clock and reads the scheduler's waiting task.
 * The preferences and the store are taken anew before each test, and the waiting tasks are cleared
 * after it, so that no delay is carried over.
 */
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import type { Store } from '#platform/object_store/store.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { openStore } from '#src/database/open_store.ts'
import type { PauseReason } from '#src/downloads/pause_reason.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { endWorkerRun, runWorkerDownloads } from './worker_downloads.ts'

const app = givenTestApp()
let preferences: PreferencesManager
let store: Store
beforeEach(async () => {
  preferences = di.get(PreferencesManager)
  store = await openStore(join(process.env['LUMO_HOME']!, 'store'))
})
afterEach(() => {
  store.close()
  phoneControl.scheduler.waiting.clear()
})

/** Something is to be downloaded, which takes a while. */
function givenDownloads() {
  // The defaults let a download go ahead: storage is there, nothing is paused and 1 GiB is free.
  // hasDownloadWork says yes twice and then no, so a pass finds its end by itself. The mocks are
  // made afresh by each call, as their queued answers are used up.
  return {
    storage: {
      moveRunsInThisProcess: false,
      waitsForUiEngine: false,
      isAvailable: true,
      whileWorkerDownloads: (download: () => Promise<void>) => download(),
    },
    smartDownloads: {
      hasUpdateIntervalExpired: true,
      timeToUpdate: 300_000,
      requestUpdate: vi.fn(async () => 'noUpdatesExist' as const),
    },
    hasPendingDownloads: true,
    pendingSmartDownloadsCount: 0,
    availableDownloadStorageSpace: 2 ** 30,
    isPaused: false,
    pauseReason: undefined as PauseReason | undefined,
    hasDownloadWork: vi
      .fn(async () => false)
      .mockResolvedValueOnce(true)
      .mockResolvedValueOnce(true),
    resumeDownloads: vi.fn(async () => {}),
    holdDownloadsForMove: vi.fn(async () => {}),
  }
}
type Downloads = ReturnType<typeof givenDownloads>

/**
 * Gives the delay of the next pass in seconds, or undefined if none was scheduled, and whether
 * downloads were resumed.
 */
async function run(
  change: (downloads: Downloads) => void = () => {},
  networkType: 'wifi' | 'mobile' = 'wifi',
) {
  const downloads = givenDownloads()
  change(downloads)
  const end = runWorkerDownloads(downloads as never, store, { networkType }, preferences)
  // The clock moves only when it is told to, so time has to advance before the end is awaited; a
  // pass that waits between its checks would otherwise not finish.
  await app.time.advance(30_000)
  await end
  const [next] = [...phoneControl.scheduler.waiting.values()].map(({ task }) => task.initialDelay)
  return { next, downloaded: downloads.resumeDownloads.mock.calls.length > 0, downloads }
}

test('a pass downloads what it may, and says when the next one is due', async () => {
  // With smart downloads off and the work done, there is no reason for another pass.
  expect(await run()).toMatchObject({ next: undefined, downloaded: true })
  preferences.smartDownloadPreferences.enabled = true
  const { next, downloads } = await run()
  // 300,000 ms until the next update become 300 seconds. The three calls are the two that found
  // work and the one that found none.
  expect([next, downloads.hasDownloadWork.mock.calls.length]).toEqual([300, 3])
  // On mobile data nothing is downloaded with these preferences, and the next try comes in an
  // hour. Missing storage below has the same outcome.
  expect(await run(undefined, 'mobile')).toMatchObject({ next: 3600, downloaded: false })
  const isOut = (given: Downloads) => Object.assign(given.storage, { isAvailable: false })
  expect(await run(isOut)).toMatchObject({ next: 3600, downloaded: false })
  const isIdle = (given: Downloads) => Object.assign(given, { hasPendingDownloads: false })
  expect(await run(isIdle)).toMatchObject({ next: 300, downloaded: false })
  const hasSmart = (given: Downloads) => Object.assign(given, { pendingSmartDownloadsCount: 1 })
  // Smart downloads that are still pending come first, so no update is asked for.
  expect((await run(hasSmart)).downloads.smartDownloads.requestUpdate).not.toHaveBeenCalled()
})

test('smart downloads that may not run now are looked at again in five minutes, not at once', async () => {
  const { runAnswer } = phoneControl.scheduler
  onTestFinished(() => runAnswer.reset())
  let passes = 1
  // Counts the tasks that the scheduler starts. The count begins at 1 for the pass called
  // directly, so a 1 at the end means that none was started within the 30 seconds.
  runAnswer.giveBy(() => ++passes > 1)
  const { next } = await run(given => {
    // An update that is due now but refused would be due again at once; the pass has to use 300
    // seconds in place of the 0.
    const requestUpdate = async () => 'prohibitedByEnvironmentRules'
    Object.assign(given.smartDownloads, { timeToUpdate: 0, requestUpdate })
    given.hasPendingDownloads = false
  })
  expect([passes, next]).toEqual([1, 300])
})

test.each<PauseReason>(['lowStorage', 'noConnectivity'])(
  'a full phone puts downloads off for an hour, whatever held them up first: %s',
  async pauseReason => {
    // Three more answers are added to the two already queued, so five checks in a row find work.
    // The lack of space has to decide whichever reason for the pause is given.
    const { next } = await run(given => {
      Object.assign(given, { availableDownloadStorageSpace: 0, isPaused: true, pauseReason })
      // There is work for half a minute.
      for (let round = 0; round < 3; round++) given.hasDownloadWork.mockResolvedValueOnce(true)
    })
    expect(next).toBe(3600)
  },
)

test('it stops for a move of the downloads, and does nothing when the user has paused them', async () => {
  const { next, downloads } = await run(given => {
    // The first attempt to hold the downloads fails, and the pass must try again: two calls are
    // expected.
    given.holdDownloadsForMove.mockRejectedValueOnce(new Error('busy'))
    // The move begins seven seconds into the pass, while there is still work.
    app.time.after(7000, () => Object.assign(given.storage, { moveRunsInThisProcess: true }))
  })
  expect([next, downloads.holdDownloadsForMove.mock.calls.length]).toEqual([3600, 2])
  // Removes the task scheduled above, so that the undefined below can only stem from the paused
  // run.
  phoneControl.scheduler.waiting.clear()
  preferences.downloadsPreferences.userPaused = true
  expect(await run()).toMatchObject({ next: undefined, downloaded: false })
})

test('what was under way waits for the next run', async () => {
  // Two items are in progress and one is completed. Ending the run puts the first two back to
  // pending, so that a later run takes them up, and leaves the completed one alone.
  const box = store.box(DownloadableEntity)
  const item = (objectId: string, dbStatus: string) =>
    new DownloadableEntity({ objectId, objectType: 'album', dbStatus })
  box.putMany([item('a', 'inProgress'), item('b', 'completed'), item('c', 'inProgress')])
  const { directory } = store
  await endWorkerRun(store)
  expect(store.isClosed).toBe(true)
  // The ended run has closed its store, so the result is read from a newly opened one. Assigning
  // it to the shared variable lets afterEach close it.
  store = await openStore(directory)
  expect(
    store
      .box(DownloadableEntity)
      .getAll()
      .map(({ dbStatus }) => dbStatus),
  ).toEqual(['pending', 'completed', 'pending'])
})

test.each([
  { minutes: 1, next: undefined, what: 'as in a tunnel, ends no pass' },
  { minutes: 60, next: 3600, what: 'as with a server that is off, puts downloads off for an hour' },
])('a pause of $minutes min, $what', async ({ minutes, next }) => {
  const downloads: Downloads = givenDownloads()
  Object.assign(downloads, { isPaused: true, pauseReason: 'noConnectivity' })
  // There is work for exactly as long as the pause lasts, so the pass can end by the pause ending
  // or by giving up.
  downloads.hasDownloadWork = vi.fn(async () => downloads.isPaused)
  app.time.after(minutes * 60_000, () => Object.assign(downloads, { isPaused: false }))
  const end = runWorkerDownloads(downloads as never, store, { networkType: 'wifi' }, preferences)
  // 130 seconds are more than the pause of one minute and far less than that of sixty. In the
  // second case the pass must therefore give up by itself, or the next line would not return.
  await app.time.advance(130_000)
  await end
  const [waiting] = phoneControl.scheduler.waiting.values()
  // Undefined after the short pause, as the work was finished; 3600 seconds after the long one.
  expect(waiting?.task.initialDelay).toBe(next)
})
