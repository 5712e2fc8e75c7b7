/*
 * Checks how the Wi-Fi preference and the type of network together decide whether the background
 * may download: mobile is refused only while `wifiOnly` is set.
 */
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { BackgroundDownloadSupport } from './background_download_support.ts'

givenTestApp()

test.each([
  [true, 'mobile', false],
  [true, 'wifi', true],
  [false, 'mobile', true],
] as const)(
  'only by Wi-Fi: %s; on %s, the background may download: %s',
  async (wifiOnly, networkType, may) => {
    // Set anew for each row, so that no case depends on the one before.
    di.get(PreferencesManager).downloadsPreferences.wifiOnly = wifiOnly
    expect(await BackgroundDownloadSupport.isBackgroundDownloadPresentlyPermitted({ networkType })).toBe(may)
  },
)
