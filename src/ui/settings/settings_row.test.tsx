/*
 * Mounts one row over a plain object and checks that its switch follows that object, both after a
 * tap and after a new render.
 */
import { expect, test } from 'vitest'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { switchFor } from './preference_rows.ts'
import { SettingsRow } from './settings_row.tsx'

test('a switch shows what is in force, also when only the page around its row has changed', async () => {
  const owner = { bell: false }
  const item = switchFor(owner, 'bell', { id: 'bell', title: 'Ring the bell' })
  const { screen, show } = mountControl(<SettingsRow item={item} />)
  const look = () => screen.byId('settings_switch_bell').props.accessibilityState
  await screen.tap(screen.byId('settings_switch_bell'))
  expect([owner.bell, look()]).toMatchObject([true, { checked: true }])
  // The same `item` with another `startsColumn`: the row renders anew, and must not fall back to
  // the value it began with.
  show(<SettingsRow item={item} startsColumn />)
  expect(look()).toMatchObject({ checked: true })
})
