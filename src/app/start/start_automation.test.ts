/*
 * Starts the automation in a test application and checks both sides of it: a request over HTTP
 * that carries the token is answered, and the phone can stop the server through its channel.
 */
import { expect, test, vi } from 'vitest'
import { MethodChannel } from '#platform/channels/method_channel.ts'
import { phoneControl } from '#platform/phone.ts'
import { Bits } from '#src/bits/bits.ts'
import { drellLumoAutomationActive } from '#src/environment/automation_active.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { givenTestApp } from '../testing/test_app.ts'
import { startAutomation } from './start_automation.ts'

givenTestApp({
  DRELL_LUMO_ENABLED: 'true',
  DRELL_LUMO_TOKEN: 'a token',
  DRELL_LUMO_PORT: '0',
  DRELL_LUMO_BIND: 'loopback',
})

test('whoever starts the phone can have it driven, until the phone ends that', async () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => {})
  await Bits.setOverride('tarnmobile.dev_modal.enabled', true)
  const end = startAutomation(new ScreenTree())
  // `startAutomation` returns before the server listens. The printed line is the sign that it
  // does, and the only place from which the test learns the address.
  await vi.waitFor(() => expect(print).toHaveBeenCalled())
  const [, address] = /at (\S+)$/.exec(print.mock.calls[0]![0])!
  const answer = await fetch(`${address}/health`, { headers: { authorization: 'Bearer a token' } })
  expect(await answer.json()).toMatchObject({ app: 'tarn-lumo' })

  // The other end of the phone's messenger lets the test speak as the phone does.
  const channel = new MethodChannel('com.tarnhaus.tarn/drell_lumo', phoneControl.messenger.otherEnd)
  await expect(channel.invoke('startServer')).rejects.toThrow('No implementation')
  await channel.invoke('stopServer')
  expect(drellLumoAutomationActive.value).toBe(false)
  await end()
  await Bits.clearAllOverrides()
})
