import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { bindingOf, givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { keyOf } from '#src/connectivity/session/testing/test_session.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { Logging } from '#src/logging/logging.ts'
import { AccountEffects } from './account_effects.ts'

let time: VirtualClock
const heard: unknown[] = []
const hear = ({ type, payload }: Event) => heard.push([type, (payload as TarnAccount | undefined)?.userId])

beforeEach(() => {
  time = new VirtualClock().install()
  heard.length = 0
  bus.addEventHandler('ConnectionEvent.', hear)
})
afterEach(() => {
  bus.removeEventHandler('ConnectionEvent.', hear)
  time.restore()
  vi.restoreAllMocks()
})

test('the application hears who signs in and out, when the phone is back online, and of a server that was left', async () => {
  const report = vi.spyOn(Analytics, 'report')
  const setSuperProperty = vi.spyOn(Analytics, 'setSuperProperty')
  const { controller, session } = await givenConnected()
  await time.advance(1000)
  const root = {
    controller,
    session,
    get storedAccount() {
      return { userId: session.state.account?.userId } as TarnAccount
    },
  }
  const effects = new AccountEffects(root)
  await settle()
  expect(heard.splice(0)).toEqual([['ConnectionEvent.loggedIn', 'ada']])
  expect(setSuperProperty.mock.calls).toEqual([
    ['connection_state', 'reachable'],
    ['perceived_connection_state', 'connected'],
  ])
  expect(Logging.remoteTags.get('core_id')).toBe('core')

  controller.setForcedOffline(true)
  await settle()
  controller.setForcedOffline(false)
  await settle()
  expect(heard.splice(0)).toEqual([['ConnectionEvent.online', undefined]])

  controller.selectServer(bindingOf('other'))
  await settle()
  controller.unpair()
  await settle()
  expect(report).not.toHaveBeenCalled()
  controller.selectServer(bindingOf('core'))
  await time.advance(1000)
  controller.unpair()
  await settle()
  expect(report.mock.lastCall?.[0].properties).toMatchObject({ core_id: 'zazido/core', name: 'Server core' })

  await session.logout()
  await session.onLoggedIn(keyOf('bob'))
  await settle()
  expect(heard.splice(0)).toEqual([
    ['ConnectionEvent.clearAccountData', 'ada'],
    ['ConnectionEvent.loggedIn', 'bob'],
  ])
  effects.close()
  await session.logout()
  new AccountEffects(root).close()
  await settle()
  expect(heard).toEqual([['ConnectionEvent.noStoredAccount', undefined]])
})
