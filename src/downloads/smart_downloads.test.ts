/*
 * Takes smart downloads through one long run: switched off, held back by the battery, filling the
 * room, refusing an early update, and cleared out. The steps build on each other and can't be
 * reordered. The disk answers with fixed figures, which don't fall as downloads fill it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { profileIds } from '#dev_server/music_server/user_data.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'

const phone = givenCore()
/** In megabytes. */
const reserve = 5120
const { battery, disk } = phoneControl
beforeEach(() => disk.freeSpaceAnswer.give(reserve + 100))
afterEach(() => {
  disk.freeSpaceAnswer.reset()
  battery.levelAnswer.reset()
})
const soon = { timeout: 30_000 }

test('smart downloads fill the room that they have, wait for the phone, and make room again', async () => {
  const core = await phone.start()
  await core.init()
  // The profile is selected only after the first sync has ended.
  await vi.waitFor(() => expect(core.initialSyncCompleted).toBe(true), soon)
  core.profileManager.selectProfile(profileIds.ada)
  const { downloadManager: downloads } = core
  const { smartDownloads } = downloads
  const { downloadsPreferences, smartDownloadPreferences: preferences } = di.get(PreferencesManager)
  downloads.changeQuality('lossy')
  expect([downloadsPreferences.downloadQuality, preferences.enabled]).toEqual(['lossy', false])
  expect(await smartDownloads.requestUpdate({ forceUpdate: true })).toBe('notEnabled')

  // One below the level that lets the same request through further down.
  battery.levelAnswer.give(19)
  preferences.enabled = true
  expect(await smartDownloads.requestUpdate({ forceUpdate: true })).toBe('prohibitedByEnvironmentRules')
  expect(downloads.hasDownloads).toBe(false)

  battery.levelAnswer.give(20)
  await smartDownloads.requestUpdate({ forceUpdate: true })
  await vi.waitFor(() => expect(smartDownloads.state).toBe('active'), soon)
  // All three are needed, as nothing is pending before the first choice either.
  const isFull = async () => {
    expect(downloads.hasPendingDownloads).toBe(false)
    expect(preferences.lastUpdateWasTerminal).toBe(true)
    expect((await downloads.completedSmartDownloads()).length).toBeGreaterThan(0)
  }
  await vi.waitFor(isFull, { timeout: 60_000 })
  const consumed = await smartDownloads.consumedStorageCapacity()
  expect(consumed).toBeGreaterThan(20 * 2 ** 20)
  // The bound is the room above the reserve: 5220 less 5120 MB.
  expect(consumed).toBeLessThanOrEqual(100 * 2 ** 20)
  expect(await smartDownloads.requestUpdate()).toBe('intervalNotExpired')

  // Exactly the reserve leaves 0 bytes available, so the downloads are expected to go.
  disk.freeSpaceAnswer.give(reserve)
  await vi.waitFor(async () => expect(await smartDownloads.availableStorageCapacity()).toBe(0), soon)
  await smartDownloads.requestUpdate({ forceUpdate: true })
  await vi.waitFor(() => expect(downloads.hasDownloads).toBe(false), soon)
}, 180_000)
