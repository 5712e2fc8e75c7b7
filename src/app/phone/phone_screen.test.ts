/*
 * Checks how window changes and notification taps move the lifecycle state of the phone, using a
 * screen that is really started.
 */
import { expect, test } from 'vitest'
import { phone, phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { WindowFacts } from '#toolkit/protocol.ts'
import { startPhoneScreen } from './phone_screen.ts'

givenTestApp()

test('an application that was left stays in the background until somebody opens it, also when the window changes', async () => {
  const screen = await startPhoneScreen({ title: 'Phone', port: 0 })
  // Reads the state right after setting the window, so it relies on the listeners running
  // synchronously. `facts` may stand further down because this is called only after the module has
  // loaded.
  const stateWith = (window: Partial<WindowFacts>) => {
    screen.tree.window.value = { ...facts, ...window }
    return phone.lifecycle.state.value
  }
  expect([stateWith({}), stateWith({ visible: false }), stateWith({})]).toEqual([
    'resumed',
    'inactive',
    'resumed',
  ])
  phone.lifecycle.moveToBackground()
  // Even the last step, a visible window, leaves the state at 'paused'; only the tap below ends
  // it.
  expect([stateWith({ dark: true }), stateWith({ visible: false }), stateWith({})]).toEqual([
    'paused',
    'paused',
    'paused',
  ])
  const { onNotificationTap } = screen.tree.root.props as { onNotificationTap: (id: number) => void }
  onNotificationTap(1)
  expect(phone.lifecycle.state.value).toBe('resumed')
  // Clears what this test reported to the shared phone.
  phoneControl.lifecycle.report(undefined)
  phoneControl.window.reset()
  await screen.close()
})

const facts: WindowFacts = {
  width: 390,
  height: 844,
  pixelRatio: 2,
  displayWidth: 390,
  displayHeight: 844,
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
  keyboardInset: 0,
  dark: false,
  textScale: 1,
  locales: ['en'],
  visible: true,
}
