/*
 * Checks `changedSettings` against real preferences: none are listed at first, then exactly those
 * with another value.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { changedSettings } from './browse_settings_info.tsx'

const app = givenTestApp()

test('settings that are not the usual ones are found, whatever the order of languages', () => {
  const { browseSettings } = new PreferencesManager(app.preferences)
  expect(changedSettings(browseSettings)).toEqual([])
  // The same languages in another order: this must not count as a change.
  browseSettings.languageLocalizationPreferences = browseSettings.languageLocalizationPreferences.toReversed()
  browseSettings.orderAlbumsByDate = 'releaseDate'
  browseSettings.includeHiddenItems = true
  browseSettings.needsToRebuildPageCache = false
  // In the order of the table of names, not in that of the assignments above.
  const changed = ['includeHiddenItems', 'orderAlbumsByDate', 'needsToRebuildPageCache']
  expect(changedSettings(browseSettings)).toEqual(changed)
})
