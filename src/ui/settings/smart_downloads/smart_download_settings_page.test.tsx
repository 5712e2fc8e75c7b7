import { beforeEach, expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { SmartDownloadSettingsPage } from './smart_download_settings_page.tsx'

const GB = 2 ** 30
givenTestApp()
let preferences: PreferencesManager

/**
 * Assigning the value alone tells nobody; listeners hear of it through notifyListeners().
 */
const freeSpace = Object.assign(new ChangeNotifier(), { value: 0 })
const smartDownloads = Object.assign(new ChangeNotifier(), {
  effectiveState: 'idle',
  maxTotalContentSize: 5 * GB,
  space: {
    // Inclusive: 10 GB is just enough and 9 GB is not, which are the two values used below.
    validateOperationalStorageCapacityRequirements: async () => freeSpace.value >= 10 * GB,
    availableStorageCapacityRequirements: 10 * GB,
    potentialAvailableStorageCapacity: async () => freeSpace.value,
    totalStorageCapacity: async () => 100 * GB,
    consumedStorageCapacity: async () => 0,
  },
  requestUpdate: async () => 'noUpdatesExist',
})
const downloadManager = Object.assign(new ChangeNotifier(), {
  freeDiskSpaceNotifier: freeSpace,
  smartDownloads,
  isPaused: false,
  // No estimate, so the page shows no duration of music.
  estimatedMediaBytesPerSecond: async () => 0,
  completedSmartDownloads: async () => [],
  hasDownloadsWithTypeSync: () => false,
})
/**
 * Without an account in connectivity, a tap on the feedback link would do nothing.
 */
const core = { downloadManager, connectivity: {} } as unknown as Core

beforeEach(() => {
  preferences = di.get(PreferencesManager)
})

const spaceNote = 'You must have at least 10 GB of free space to use Smart Downloads.'

test('on a full phone smart downloads can be switched off, but not on', async () => {
  freeSpace.value = 9 * GB
  const { screen } = mountControl(
    <CoreScope core={core}>
      <SmartDownloadSettingsPage />
    </CoreScope>,
  )
  const { smartDownloadPreferences } = preferences
  // Room is assumed until the check has finished, so tapping before this could switch smart
  // downloads on.
  await settle()
  expect(screen.has(spaceNote)).toBe(true)
  await screen.tap('smart_downloads_enable')
  await screen.tap('smart_downloads_toggle')
  expect(smartDownloadPreferences.enabled).toBe(false)

  freeSpace.value = 10 * GB
  freeSpace.notifyListeners()
  await settle()
  expect(screen.has(spaceNote)).toBe(false)
  await screen.tap('smart_downloads_enable')
  expect([smartDownloadPreferences.enabled, screen.has('All set')]).toEqual([true, true])

  // Now they are on and the space is gone: the switch has to keep working for the way off.
  freeSpace.value = 0
  freeSpace.notifyListeners()
  await settle()
  expect(['Not enough free space', '0 B Free'].map(text => screen.has(text))).toEqual([true, true])
  await screen.tap('smart_downloads_toggle')
  expect(smartDownloadPreferences.enabled).toBe(false)
  screen.unmount()
})
