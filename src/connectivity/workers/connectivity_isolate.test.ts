/*
 * Runs a worker's link to the main thread's connectivity against a fake bridge on a virtual clock.
 * The bridge records in `heard` the kinds of messages it gets, and `tell` plays the main thread's
 * part, so a test sends a context, advances the clock and then looks at what the reader or the
 * task rules make of it. The tests cover reading and rejoining, a bridge that gives no answer, a
 * join given up halfway, and which tasks may start.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { portNames } from '#platform/threads/port_names.ts'
import { TaskRunnerConnectivity } from '#src/tasks/task_runner_connectivity.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import { Bridge, contextOf } from '#src/threads/testing/bridge.ts'
import { note } from '#src/threads/testing/tasks.ts'
import { connectivityBridge, connectivityBridgePort } from './connectivity_bridge_port.ts'
import { ConnectivityIsolate } from './connectivity_isolate.ts'
import type { IsolateContext } from './isolate_context.ts'

let time: VirtualClock
let bridge: Bridge
let isolate: ConnectivityIsolate
beforeEach(() => {
  time = new VirtualClock().install()
  bridge = new Bridge()
  // The transport is an empty object, as these tests send no request through it.
  isolate = new ConnectivityIsolate(() => ({}) as never)
})
afterEach(() => {
  isolate.close()
  bridge.close()
  time.restore()
})

test('a reader tells what the main thread last said, also after the bridge was lost and joined again', async () => {
  const reader = (await isolate.joinUntilAnswered(connectivityBridgePort()))!
  const changes: string[] = []
  // The network at the time of subscribing is only compared with and never emitted, so `changes`
  // begins with 'mobile'.
  reader.networkChanges.subscribe({ next: type => changes.push(type), complete: () => changes.push('end') })
  expect([reader.status, reader.isOnline, reader.cacheScope]).toEqual(['available', true, 'server'])
  expect(reader.imageUrlOf('api:images/1')).toBe('http://home/images/1')
  bridge.tell({ kind: 'context', context: contextOf({ networkType: 'cellular', outcome: 'awaitProbe' }) })
  await time.advance(0)
  expect([reader.networkType, reader.status]).toEqual(['mobile', 'serverUnavailable'])

  const { promise, resolve } = Promise.withResolvers<string>()
  // The task outlives the bridge: it is still pending when the bridge counts as lost, and its
  // result must come through all the same.
  const running = isolate.runTask(() => promise)
  await time.advance(110_000)
  resolve('done')
  expect(await running).toBe('done')
  await time.advance(0)
  bridge.heard.length = 0
  bridge.context = contextOf({ networkType: 'cellular' })
  // Both tasks find the bridge lost and wait for one shared rejoin, hence a single 'join' ahead of
  // two 'taskStarted'.
  const tasks = ['a', 'b'].map(name => isolate.runTask(async () => name))
  expect(await Promise.all(tasks)).toEqual(['a', 'b'])
  await time.advance(0)
  expect(bridge.heard).toEqual(['join', 'taskStarted', 'taskStarted', 'taskEnded', 'taskEnded'])
  expect(reader.status).toBe('available')
  bridge.tell({ kind: 'context', context: contextOf() })
  bridge.tell({ kind: 'closed' })
  await time.advance(0)
  // The rejoin brought 'cellular' again, which adds no second 'mobile'. 'closed' isn't a lost
  // bridge, so the stream ends.
  expect(changes).toEqual(['mobile', 'wifi', 'end'])
})

test('a bridge that is silent is asked again, until it is gone', async () => {
  bridge.isSilent = true
  const joining = isolate.joinUntilAnswered(connectivityBridgePort())
  await time.advance(20_000)
  // After 20 seconds two attempts have been given up, each with a 'leave', and the third is under
  // way. Without the registered name the loop finds no port for a fourth.
  expect(bridge.heard).toEqual(['join', 'leave', 'join', 'leave', 'join'])
  portNames.remove(connectivityBridge)
  await time.advance(10_000)
  expect(await joining).toBeUndefined()
})

test('what a join brings after it was given up is closed', async () => {
  const joining = isolate.join(bridge.inbox.port)
  // Raises the generation while the gate is still connecting, so the gate is closed on arrival,
  // which sends the 'leave'. The join after `close` sends nothing.
  isolate.leave()
  expect(await joining).toBeUndefined()
  isolate.close()
  expect(await isolate.join(bridge.inbox.port)).toBeUndefined()
  await time.advance(0)
  expect(bridge.heard).toEqual(['join', 'leave'])
})

test('tasks start when what they need can be reached', async () => {
  const trigger = vi.fn()
  const connectivity = await TaskRunnerConnectivity.join(isolate, trigger)
  const specOf = (needs: Partial<TaskSpec>) =>
    new TaskSpec({ taskFunction: note, key: '', name: '', args: '', ...needs } as TaskSpec)
  const lets = async (context: Partial<IsolateContext>) => {
    bridge.tell({ kind: 'context', context: contextOf(context) })
    await time.advance(0)
    return [{}, { requiresConnection: true }, { requiresCloud: true }].map(needs =>
      connectivity.lets(specOf(needs)),
    )
  }
  expect(await lets({})).toEqual([true, true, true])
  expect(trigger).not.toHaveBeenCalled()
  // The two needs are judged apart: a server waiting for a probe holds back only the second task,
  // and a cloud in 'sessionWait' doesn't hold back the third.
  expect(await lets({ outcome: 'awaitProbe', cloud: 'sessionWait' })).toEqual([true, false, true])
  expect(trigger).toHaveBeenCalled()
  expect(await lets({ outcome: 'awaitVerdict', cloud: 'awaitProbe' })).toEqual([true, true, false])
  expect(await lets({ forcedOffline: true })).toEqual([true, false, false])
  // Everything is allowed again before the mock is cleared, so the single trigger and the refusal
  // below come from 'closed' alone.
  await lets({})
  trigger.mockClear()
  bridge.tell({ kind: 'closed' })
  await time.advance(0)
  expect(trigger).toHaveBeenCalledOnce()
  expect([{}, { requiresCloud: true }].map(needs => connectivity.lets(specOf(needs)))).toEqual([true, false])
})
