/*
 * Checks what passes between the phone, the stored values and a connectivity controller, all on
 * virtual time. The first test hands OsConnectivityInput a mock controller and looks at its calls;
 * the other two use a connected test controller and look at what StoredFacts writes and how often
 * flushWhenBackOnline calls flush. Timeouts pass only when the clock is advanced, so the order of
 * advances and reports is part of what is tested.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { TestSecrets } from '#src/connectivity/testing/real_cloud.ts'
import { flushWhenBackOnline } from './flush_when_back_online.ts'
import { OsConnectivityInput } from './os_connectivity_input.ts'
import { StoredFacts } from './stored_facts.ts'
import { StoredValues } from './stored_values.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => {
  time.restore()
  phoneControl.networkState.answer.reset()
  // phoneControl outlives a test, so the next one finds the phone on wifi again.
  phoneControl.networkState.report('wifi')
})

test('a change of the network counts more than a reading that began before it', async () => {
  const controller = { onOsConnectivity: vi.fn(), onNetworkChanged: vi.fn() }
  const { networkState } = phoneControl
  const input = new OsConnectivityInput(controller, networkState)
  // The reading hangs, so start gives up after its 1000 ms and resolves with nothing told.
  networkState.answer.hang()
  const first = input.start(1000)
  await time.advance(1000)
  await first
  expect(controller.onOsConnectivity).not.toHaveBeenCalled()
  const late = Promise.withResolvers<['none']>()
  networkState.answer.giveBy(() => late.promise)
  const recheck = input.recheck()
  // This report raises the count that recheck noted when it began, so the late 'none' is dropped.
  networkState.report('wifi')
  late.resolve(['none'])
  await recheck
  networkState.report('mobile')
  networkState.report('none')
  // Neither presence nor type differs from the report before, so this makes no call.
  networkState.report('none')
  expect(controller.onOsConnectivity.mock.calls).toEqual([
    [true, { type: 'wifi' }],
    [false, { type: 'none' }],
  ])
  expect(controller.onNetworkChanged.mock.calls).toEqual([[{ type: 'cellular' }]])
  input.close()
  networkState.report('wifi')
  expect(controller.onOsConnectivity).toHaveBeenCalledTimes(2)
})

test("the server's answers are stored once a minute, and the last one when it is lost", async () => {
  const { controller, transport } = await givenConnected()
  const preferences = new Preferences(':memory:')
  const secrets = new TestSecrets()
  const values = new StoredValues(preferences, secrets)
  const facts = new StoredFacts(values, controller)
  for (const at of [1, 2, 3]) facts.onServerSuccess(at)
  await time.advance(1000)
  expect(await values.readLastSuccess()).toBe(1)
  transport.servers.clear()
  controller.probeNow()
  await time.advance(60_000)
  expect(await values.readLastSuccess()).toBe(3)
  controller.setForcedOffline(true)
  await settle()
  expect(await values.readForcedOffline()).toBe(true)
  facts.stop()
  // A text that is no number reads back as undefined.
  for (const key of secrets.texts.keys()) secrets.texts.set(key, 'yesterday')
  expect(await values.readLastSuccess()).toBeUndefined()
  preferences.close()
})

test('what waits is flushed once for each time that the phone comes back online', async () => {
  const { controller } = await givenConnected()
  const flush = vi.fn()
  const flushes = flushWhenBackOnline(controller, flush)
  await time.advance(1000)
  // Two returns, so two flushes; being online at the beginning counts as none.
  for (const isOffline of [true, false, true, false]) {
    controller.setForcedOffline(isOffline)
    await time.advance(1000)
  }
  expect(flush).toHaveBeenCalledTimes(2)
  flushes.unsubscribe()
})
