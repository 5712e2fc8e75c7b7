/*
 * Runs real background tasks through the phone's scheduler, with a test application and its server
 * on the other side. The one long test is a sequence whose steps build on each other: no
 * application, an application without a chosen profile, a pass that schedules the next, downloads
 * while the application rests, and runs that are broken off.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TestPhone } from '#dev_server/testing/test_phone.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { MediaStorage } from '#src/downloads/storage/media_storage.ts'
import { Locale } from '#src/l10n/locale.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { backgroundTaskDispatcher } from './background_task.ts'

const app = givenCore()
const tasks = '/proc/self/task'
/** Where the system tells them. */
const countBrokers = () =>
  (existsSync(tasks) ? readdirSync(tasks) : []).filter(task => {
    // On Linux this file holds the thread's name, cut at 15 characters, which the 13 of this one
    // fit into. A thread may end after it was listed, hence the check that the file exists.
    const name = join(tasks, task, 'comm')
    return existsSync(name) && readFileSync(name, 'utf8').trim() === 'IsolatePubSub'
  }).length

/** Forty threads start here, which takes minutes on a machine that has others to start as well. */
const patience = 600_000
// Ten minutes, for the whole test and for its longer waits.
vi.setConfig({ testTimeout: patience })

const { scheduler } = phoneControl
const taskName = 'com.tarnhaus.lumo.background_download'
beforeEach(() => scheduler.initialize(backgroundTaskDispatcher))
afterEach(() => scheduler.cancelByUniqueName(taskName))

test('a task joins the application, does its pass, says when the next is due, and stops', async () => {
  // Without the application there is no bridge, and the task answers true without doing anything.
  expect(await scheduler.runAnswer.ask(taskName)).toBe(true)
  const core = await app.start()
  await core.init()
  await vi.waitFor(() => expect(core.initialSyncCompleted).toBe(true), patience)
  expect(await scheduler.runAnswer.ask(taskName)).toBe(true)
  // There was no application at first, and then nobody who listens.
  expect(scheduler.waiting.size).toBe(0)

  core.profileManager.selectProfile(core.profileManager.profiles[0]!.profileId)
  await MediaStorage.open()
  expect(await scheduler.runAnswer.ask(taskName)).toBe(true)
  // Delays are in seconds, so the next pass is due in twelve hours.
  expect(scheduler.waiting.get(taskName)?.task.initialDelay).toBe(12 * 3600)
  const { backgroundTaskManager } = core
  await vi.waitFor(() => expect(backgroundTaskManager.hasBackgroundTasks).toBe(false))

  // It downloads while the application rests, which knows all of that without a restart.
  const { downloadManager: downloads, favoriteManager } = core
  const album = (await core.objects.readObject('album', '47:1:net-loft', { fetchOnDemand: true }))!
  downloads.initializeDownload(album)
  await album.download()
  // A second phone changes a favourite on the server. The application can learn of it only by a
  // synchronisation, here the one in the background.
  const other = new TestPhone(app.server)
  await other.signIn()
  const timestamp = new Date().toISOString()
  const mark = { mutationType: 'addMarker', marker: 'favorite', objectType: 'album', timestamp }
  const { profileId } = core.profile!
  const mutations = [{ ...mark, objectId: '47:1:ring-road', profileId }]
  await other.ask('/sync', { syncApiVersion: 5, token: null, mutations })
  // Makes sure that the mark is not known yet; otherwise the wait for it below would prove
  // nothing.
  expect(favoriteManager.isFavorite('47:1:ring-road')).toBe(false)
  LocaleManager.setLocale(new Locale('de'))
  // Requests up to here are left out of the count, as they were sent before the background task.
  const arrivals = app.server.arrivals.musicServer.length
  downloads.notifyDidChangeAppLifecycleState('paused', false)
  await vi.waitFor(() => expect(backgroundTaskManager.hasBackgroundTasks).toBe(true))
  await vi.waitFor(() => expect(backgroundTaskManager.hasBackgroundTasks).toBe(false), patience)
  await vi.waitFor(() => expect(downloads.isDownloaded(album.objectId)).toBe(true))
  await vi.waitFor(() => expect(favoriteManager.isFavorite('47:1:ring-road')).toBe(true))
  const syncs = app.server.arrivals.musicServer.slice(arrivals).filter(({ path }) => path === '/sync')
  // The language set in the application must reach the worker. Comparing sets also fails when
  // there was no synchronisation at all, as an empty set differs from one with 'de'.
  expect(new Set(syncs.map(({ json }) => (json as { uiLanguage: string }).uiLanguage))).toEqual(
    new Set(['de']),
  )

  // The application may end it at any moment, also while it starts.
  for (const moment of [0, 300, 900]) {
    // Not awaited yet, because the run has to be under way when it is terminated.
    const run = scheduler.runAnswer.ask(taskName)
    await vi.waitFor(() => expect(backgroundTaskManager.hasBackgroundTasks).toBe(true))
    await new Promise(resolve => setTimeout(resolve, moment))
    await backgroundTaskManager.terminateBackgroundTasks()
    // Being ended by the application is no failure, so the answer is still true.
    expect(await run).toBe(true)
  }
  // A broker thread left over by one of the runs would raise the count to two or more.
  await vi.waitFor(() => expect(countBrokers()).toBeLessThan(2))
})
