import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { MediaStorage } from '#src/downloads/media_storage.ts'
import { backgroundTaskDispatcher } from './background_task.ts'

const app = givenCore()
const { scheduler } = phoneControl
const taskName = 'com.tarnhaus.lumo.background_download'
beforeEach(() => scheduler.initialize(backgroundTaskDispatcher))
afterEach(() => scheduler.cancelByUniqueName(taskName))

test('a task joins the application, does its pass, says when the next is due, and stops', async () => {
  expect(await scheduler.runAnswer.ask(taskName)).toBe(true)
  const core = await app.start()
  await core.init()
  await vi.waitFor(() => expect(core.initialSyncCompleted).toBe(true), 5000)
  expect(await scheduler.runAnswer.ask(taskName)).toBe(true)
  // There was no application at first, and then nobody who listens.
  expect(scheduler.waiting.size).toBe(0)

  core.profileManager.selectProfile(core.profileManager.profiles[0]!.profileId)
  await MediaStorage.open()
  expect(await scheduler.runAnswer.ask(taskName)).toBe(true)
  expect(scheduler.waiting.get(taskName)?.task.initialDelay).toBe(12 * 3600)
  await vi.waitFor(() => expect(core.backgroundTaskManager.hasBackgroundTasks).toBe(false))
}, 60_000)
