/*
 * Runs the controller with real servers on this machine and asks them over HTTP whether they
 * listen. Each test starts from a fresh store and controller that isn't attached yet; the
 * developer bit, once overridden, opens the way for a server. The tests follow it through changed
 * settings, a taken port, detaching and a missing launch token, and the last one covers the
 * binding for the car's screen.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { drellLumoNullOutputOverride } from '#src/engine/null_output_override.ts'
import { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'
import { drellLumoAutomationActive } from '#src/environment/automation_active.ts'
import { Logger } from '#src/logging/logger.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { DrellLumoCarScreenBinding } from './drell_lumo_car_screen_binding.ts'
import { DrellLumoServerController } from './drell_lumo_server_controller.ts'
import { DrellLumoDefines } from './drell_lumo_settings.ts'
import { DrellLumoSettingsStore } from './drell_lumo_settings_store.ts'
import { DrellLumoAudioRoute } from './mounts/drell_lumo_audio_route.ts'
import { ok } from './server/route.ts'

const app = givenTestApp()
const developerBit = 'tarnmobile.dev_modal.enabled'
let store: DrellLumoSettingsStore
let controller: DrellLumoServerController
const noMatter = () => {}

// Port 0 lets the system choose a free port, so tests read the real one from controller.port.
// Nothing listens yet, as the controller goes by the store only when it evaluates.
beforeEach(async () => {
  store = await DrellLumoSettingsStore.load({ preferences: app.preferences })
  controller = new DrellLumoServerController({ store, tree: new ScreenTree() })
  await store.setStoredBind('loopback')
  await store.setStoredPort(0)
  await store.setStoredEnabled(true)
})
afterEach(async () => {
  await controller.detach()
  await Bits.clearAllOverrides()
  phoneControl.lifecycle.report(undefined)
})

/**
 * The default token is read at each call, so one that was generated or changed in between is the
 * one sent. A failed fetch counts as 'nobody', which tells a closed port from a 401.
 */
const statusAt = (port: number | undefined, token = store.storedToken) =>
  fetch(`http://127.0.0.1:${port}/health`, { headers: { authorization: `Bearer ${token}` } }).then(
    ({ status }) => status,
    () => 'nobody',
  )

test('the server listens while the maker allows it, with a token that it has made for itself', async () => {
  await controller.attach()
  expect([controller.port, drellLumoAutomationActive.value, store.storedToken]).toEqual([
    undefined,
    false,
    '',
  ])
  await Bits.setOverride(developerBit, true)
  // The change of the bit starts an evaluation that nobody here awaits, hence the waiting.
  await vi.waitFor(() => expect(drellLumoAutomationActive.value).toBe(true))
  const { port } = controller
  expect([await statusAt(port), await statusAt(port, 'another')]).toEqual([200, 401])
  expect(store.storedToken).toMatch(/^[0-9a-f]{32}$/)
  await Bits.clearOverride(developerBit)
  await vi.waitFor(() => expect(drellLumoAutomationActive.value).toBe(false))
  expect(await statusAt(port)).toBe('nobody')
})

test('a phone that was told to play without a loudspeaker has it again when the server ends', async () => {
  class Silence extends DrellLumoAudioRoute {
    readonly prefix = '/silence'
    readonly routes = {
      '/': {
        POST: {
          answer: () => {
            this.nullOutput.value = new VOSKNullOutput([])
            return ok({})
          },
        },
      },
    }
  }
  // Takes the place of the one from beforeEach, so afterEach detaches this one; a second detach
  // only returns the first one's promise.
  controller = new DrellLumoServerController({ store, tree: new ScreenTree(), audioRoute: new Silence() })
  await Bits.setOverride(developerBit, true)
  await controller.attach()
  const headers = { authorization: `Bearer ${store.storedToken}` }
  await fetch(`http://127.0.0.1:${controller.port}/silence`, { method: 'POST', headers })
  expect(drellLumoNullOutputOverride.value).toBeInstanceOf(VOSKNullOutput)
  await controller.detach()
  expect(drellLumoNullOutputOverride.value).toBeUndefined()
})

test('it moves with its settings, and gives way where it must', async () => {
  await Bits.setOverride(developerBit, true)
  await controller.attach()
  const { port } = controller
  const published = vi.fn()
  controller.publishedSettings.addListener(published)
  await controller.evaluate()
  // With unchanged settings the server stays: the port is the same, and listeners hear nothing.
  // The stored port is 0, and it is compared with the published 0, not with the port that was
  // chosen.
  expect([controller.port, published.mock.calls.length]).toEqual([port, 0])
  await controller.setToken('y'.repeat(32), noMatter)
  expect([await statusAt(port), await statusAt(controller.port)]).toEqual(['nobody', 200])
  expect(published).toHaveBeenCalledTimes(1)

  // Where the car's screen would be.
  await controller.setPort(9461, noMatter)
  // The port equals carPort, so the running server is stopped and none is started in its place.
  expect([controller.port, controller.publishedSettings.value]).toEqual([undefined, undefined])

  const other = createServer()
  await new Promise<void>(resolve => other.listen(0, '127.0.0.1', resolve))
  const taken = (other.address() as AddressInfo).port
  await controller.setPort(taken, noMatter)
  // The failure to listen is logged and not thrown, so setPort resolves and only the missing port
  // shows it.
  expect([controller.port, drellLumoAutomationActive.value]).toEqual([undefined, false])
  await new Promise(resolve => other.close(resolve))
  // Coming to the foreground evaluates again even without a server, and by now the port is free.
  phoneControl.lifecycle.report('resumed')
  await vi.waitFor(() => expect(controller.port).toBe(taken))
})

test('once detached it listens no more', async () => {
  await Bits.setOverride(developerBit, true)
  await controller.attach()
  const { port } = controller
  expect(DrellLumoServerController.current.value).toBe(controller)
  // The second evaluation is asked for after detaching has begun, and must not start a server
  // again.
  await Promise.all([controller.evaluate(), controller.detach(), controller.evaluate()])
  expect([await statusAt(port), controller.port]).toEqual(['nobody', undefined])
  expect([DrellLumoServerController.current.value, drellLumoAutomationActive.value]).toEqual([
    undefined,
    false,
  ])
})

test('where the token must be given at launch, nothing listens without it, and the log says so once', async () => {
  const warning = vi.spyOn(Logger.prototype, 'warning').mockImplementation(() => {})
  await Bits.setOverride(developerBit, true)
  const given = new DrellLumoDefines(name => (name === 'DRELL_LUMO_TOKEN' ? 'x'.repeat(32) : undefined))
  const accessFor = () => 'loopbackWithLaunchToken' as const
  const ports: (number | undefined)[] = []
  for (const defines of [undefined, given]) {
    store = await DrellLumoSettingsStore.load({ preferences: app.preferences, ...(defines && { defines }) })
    controller = new DrellLumoServerController({ store, tree: new ScreenTree(), accessFor })
    await controller.attach()
    // attach has evaluated once already, so this evaluation would repeat the warning if it weren't
    // held back.
    await controller.evaluate()
    ports.push(controller.port)
    await controller.detach()
  }
  expect(ports).toEqual([undefined, expect.any(Number)])
  expect(warning.mock.calls).toEqual([[expect.stringContaining('needs a token from a define')]])
})

test("a server for the car's screen ends with each change, also after one that won't", async () => {
  const binding = new DrellLumoCarScreenBinding(controller)
  // Lets the stop that the constructor asks for pass, so that it doesn't take away the server set
  // below.
  await settle()
  // Only the first stop fails; the second round shows that the binding goes on after it.
  const stop = vi.fn().mockRejectedValueOnce(new Error('busy'))
  vi.spyOn(Logger.prototype, 'warning').mockImplementation(() => {})
  for (const count of [1, 2]) {
    binding.server = { stop }
    controller.recheckCount.value++
    await settle()
    expect([binding.server, stop.mock.calls.length]).toEqual([undefined, count])
  }
})
