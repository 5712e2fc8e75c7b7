/*
 * Mounts the connectivity panel over a test controller and checks that its text follows a change
 * and that its button calls `onProbe`. A second test checks that both exports of a sign-in give a
 * failure and no data.
 */
import { expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { givenConnectivity } from '#src/connectivity/network/testing/test_connectivity.ts'
import { AuthExportFailure } from '#src/connectivity/session/auth_token_transfer.ts'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { exportCloudAuthOf, exportLoginAuth } from './auth_exports.ts'
import { ConnectivityStatePanel } from './connectivity_state_panel.tsx'

test('developers see each change, and can have the server asked', async () => {
  const { controller } = givenConnectivity()
  const onProbe = vi.fn()
  const screen = mount(
    <Inherited of={connectivityKey} value={controller}>
      <ConnectivityStatePanel onProbe={onProbe} />
    </Inherited>,
  )
  // Before any event the controller reports no network, which gives the later change something to
  // differ from.
  expect(screen.text).toContain('network: offline, none')
  expect(screen.text).toContain('key end: none')
  controller.onOsConnectivity(true, { type: 'wifi' })
  // Lets the change reach the mounted panel before its text is read again.
  await settle()
  expect(screen.text).toContain('network: online, wifi')
  // The first button found has to be 'Probe now', as no other control of the panel is given
  // `onProbe`.
  await screen.tap(screen.all(({ props }) => props.accessibilityRole === 'button')[0]!)
  expect(onProbe).toHaveBeenCalledOnce()
  controller.close()
})

test('a sign-in can not be taken out of the application', () => {
  // `toEqual` compares errors by what they hold, not by identity, so one new failure can stand for
  // both results.
  const failure = new AuthExportFailure('Not available in release builds')
  expect([exportLoginAuth(), exportCloudAuthOf({} as Facts)]).toEqual([failure, failure])
})
