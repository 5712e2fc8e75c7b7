/*
 * Checks when the settings get two columns and where the list of rows is cut between them.
 */
import { expect, test } from 'vitest'
import { SettingsColumns } from './settings_columns.ts'
import type { SettingsItem } from './settings_item.ts'

test('there are two columns on a screen that lies on its side, where both have room', () => {
  const screen = { width: 1180, height: 820 }
  // The columns need 376 + 48 + 400 = 824. A page of 920 has just that between margins of 48; 919
  // is one short.
  expect([919, 920].map(width => SettingsColumns.fit(screen, width))).toEqual([false, true])
  expect(SettingsColumns.fit({ width: 1180, height: 1366 }, 1180)).toBe(false)
})

test('the right column begins with the first section after the profiles', () => {
  const profile: SettingsItem[] = [{ type: 'coreStatus' }, { type: 'header', section: 'profile' }]
  const browsing: SettingsItem[] = [{ type: 'header', section: 'browsing' }, { type: 'divider' }]
  expect(SettingsColumns.split([...profile, ...browsing])).toEqual({ left: profile, right: browsing })
  // Without a later section the right column is empty.
  expect(SettingsColumns.split(profile)).toEqual({ left: profile, right: [] })
})
