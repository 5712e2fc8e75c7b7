/*
 * Drives RootStarts and LateGate through failing, repeated and slow starts on a test phone. start
 * builds both from parts(), whose first results are made to fail until `failures` is used up; the
 * first two tests wait with failed() before they act, so that they meet a start that has already
 * failed. Limits run on the virtual time of the test app and pass only when it is advanced.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { carChannels } from '#platform/car/car_channels.ts'
import { MethodChannel } from '#platform/channels/method_channel.ts'
import { phoneControl } from '#platform/phone.ts'
import { portNames } from '#platform/threads/port_names.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { CarConnection } from '#src/connectivity/car/car_connection.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { bindingOf } from '#src/connectivity/network/testing/test_connectivity.ts'
import { PlaybackRelay } from '#src/connectivity/playback_relay.ts'
import { connectivityBridge } from '#src/connectivity/workers/connectivity_bridge_port.ts'
import { GooglePlayServicesAvailability } from '#src/environment/google_play_services_availability.ts'
import { appDependenciesOf, type ConnectivityDependencies } from './connectivity_dependencies.ts'
import { appParts } from './connectivity_parts.ts'
import { LateGate } from './late_gate.ts'
import { RootStarts } from './root_starts.ts'

const app = givenTestApp()
let dependencies: ConnectivityDependencies
let failures: number
let starts: RootStarts

const serverRequest = (fields = {}) =>
  new RequestSpec({ source: 'server', method: 'get', path: 'x', ...fields })

/** The first starts fail, as many as `failures` says. */
async function parts() {
  // With `failures` at 1, the first call finds 1 and gives failing parts; the second finds 0 and
  // gives working ones.
  const made = await appParts(dependencies)
  if (failures-- <= 0) return made
  return {
    ...made,
    registerBridge: () => {
      throw new Error('no bridge')
    },
  }
}

async function start(failing: number): Promise<LateGate> {
  failures = failing
  // The first parts come from parts() too, so the first start already uses up one failure.
  starts = new RootStarts(await parts(), parts)
  return new LateGate(starts)
}

/** Resolves when the latest start has failed. */
const failed = () => starts.current.value.started.catch(() => {})

beforeEach(async () => {
  await GooglePlayServicesAvailability.instance.initialize()
  dependencies = await appDependenciesOf(app.preferences, new CarConnection(), new PlaybackRelay())
})
afterEach(() => {
  starts.close()
  phoneControl.networkState.answer.reset()
})

test('what is done while no start runs is done on the next one, which workers then find', async () => {
  await start(1)
  await failed()
  const controllers: unknown[] = []
  // One entry is expected, since the kept actions run before the new start becomes current.
  starts.controller.addListener(() => controllers.push(starts.controller.value))
  starts.act(controller => controller.selectServer(bindingOf('core')))
  // The first act has set the restart going; this one is only kept, and both run on the new
  // controller.
  starts.act(controller => controller.setForcedOffline(true))
  const root = await starts.waitForRoot()
  expect(controllers).toEqual([root.controller])
  expect(root.controller.state.connection).toMatchObject({ binding: { coreId: 'core' }, offlineMode: true })
  expect(portNames.lookUp(connectivityBridge)?.id).toBe(root.parts.inbox.port.id)
  starts.close()
  expect(portNames.lookUp(connectivityBridge)).toBeUndefined()
})

test('only requests that hold without a limit start the connectivity again, and end with it', async () => {
  const gate = await start(3)
  await failed()
  // Sets off no restart, and the failure that ends `holding` doesn't end it; only its 5000 ms do.
  const waiting = gate.send(serverRequest({ timeout: 5000 }))
  const ended = new AbortController()
  const cancelled = gate.send(serverRequest(), ended.signal)
  ended.abort()
  await expect(cancelled).rejects.toMatchObject({ name: 'ResponseAbortedException' })
  const holding = gate.send(serverRequest({ holdsWithNoLimit: true }))
  await expect(holding).rejects.toMatchObject({ name: 'ServerUnreachableException' })
  // Of the 3 failures the first start took one and `holding` the second; `waiting` and `cancelled`
  // took none.
  expect(failures).toBe(1)
  // The expectation is attached before the time runs, so the rejection doesn't go unhandled.
  await Promise.all([
    expect(waiting).rejects.toMatchObject({ name: 'ServerUnreachableException' }),
    app.time.advance(5000),
  ])

  const cloud = gate.send(
    serverRequest({ source: 'cloud', path: 'https://c.example/', holdsWithNoLimit: true }),
  )
  // Takes the last failure, and the source of the request makes it a cloud failure.
  await expect(cloud).rejects.toMatchObject({ name: 'CloudUnreachableException' })
  // This start goes well; the gate then says that there is no server.
  const last = gate.send(serverRequest({ holdsWithNoLimit: true }))
  await expect(last).rejects.toMatchObject({ name: 'ServerUnreachableException' })
  // Tells this refusal by the gate from one by a failed start, which has the same name.
  expect(starts.root).toBeDefined()
})

test('a start waits ten seconds for the car and the network, and hears of them later', async () => {
  phoneControl.networkState.answer.hang()
  const car = Promise.withResolvers<boolean>()
  new MethodChannel(carChannels.connection, phoneControl.messenger.otherEnd).setHandler(() => car.promise)
  await start(0)
  await app.time.advance(9_900)
  expect(starts.root).toBeUndefined()
  await app.time.advance(100)
  const { controller } = await starts.waitForRoot()
  // With neither answer in, the root starts as offline and with no car.
  expect(controller.state).toMatchObject({ connection: { online: false }, app: { carAttached: false } })
  car.resolve(true)
  phoneControl.networkState.report('mobile')
  await settle()
  expect(controller.state).toMatchObject({
    connection: { online: true, networkType: 'cellular' },
    app: { carAttached: true },
  })
  // Put back for the next test, since afterEach resets the answer but not the reported network.
  phoneControl.networkState.report('wifi')
})
