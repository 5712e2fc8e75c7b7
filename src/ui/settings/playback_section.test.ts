/*
 * Builds the playback rows from real preferences, picks from their menus, and checks both what the
 * menus then show and what was stored.
 */
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { playbackSection } from './playback_section.tsx'
import type { SettingsItemOf } from './settings_item.ts'

givenTestApp()

test('levels show once a way to level is chosen; nothing is said of DSD before somebody chooses', () => {
  S.load(new Locale('en'))
  const preferences = di.get(PreferencesManager)
  // The section is built again for each lookup, because `isVisible` is worked out while the rows
  // are built; a row kept from before a choice would still carry the old answer.
  const menu = (id: string) =>
    playbackSection(S.current, preferences).find(item => item.id === id) as SettingsItemOf<'dropdown'>
  const shown = (id: string) => {
    const { options, currentKey } = menu(id)
    return options.find(({ key }) => key === currentKey())?.title
  }
  expect([menu('target_volume_level').isVisible, shown('dsd_playback_strategy')]).toEqual([false, undefined])
  menu('volume_level_type').onSelected('track')
  menu('dsd_playback_strategy').onSelected('dcs')
  // Nothing here picks a level, so -14 is what the preferences hold by themselves.
  expect([menu('target_volume_level').isVisible, shown('target_volume_level')]).toEqual([true, '-14LUFS'])
  expect(preferences.transportPreferences.dsdPlaybackStrategy).toBe('dcs')
})
