/*
 * Runs IsolateRequestGate against IsolateRequestBridge within one thread, so that the messages
 * between them can be followed step by step. `givenBridge` connects a first gate and gives its
 * tests the ports, the spies and the key vault. A test then changes the main thread's side or
 * speaks through the gate, lets `settle` deliver the messages, and looks at what has reached the
 * other end. The limits pass on a virtual clock, which moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clock } from '#common/clock.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { ReceivePort } from '#platform/threads/port.ts'
import { SessionRefusedException } from '#src/connectivity/network/gate_exceptions.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { TestTransport } from '#src/connectivity/network/testing/test_transport.ts'
import type { BytesTeller } from '#src/connectivity/network/wire/endpoint_bytes.ts'
import type { KeypairResponse } from '#src/connectivity/session/cloud_keys.ts'
import { keyOf } from '#src/connectivity/session/testing/test_session.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import type { BridgeMessage, GateMessage } from './isolate_messages.ts'
import { IsolateRequestBridge } from './isolate_request_bridge.ts'
import { IsolateRequestGate } from './isolate_request_gate.ts'

const seconds = 1000
/**
 * Passes `checkForWorker` as it stands: its refusal is no answer, and it reports evidence.
 */
const toServer = new RequestSpec({ source: 'server', method: 'get', path: 'a' })

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

/** Both ends in this thread, with everything between them but the thread. */
async function givenBridge() {
  const given = await givenConnected()
  await time.advance(5 * seconds)
  const inbox = new ReceivePort()
  const vault = new Map<string, KeypairResponse>()
  const keypairId = given.session.state.credentials?.keypair?.keypairId ?? ''
  vault.set(keypairId, { keypairId } as KeypairResponse)
  const onBackgroundTask = vi.fn()
  const noteIsolateBytes = vi.fn()
  const bridge = new IsolateRequestBridge({
    ...given,
    endpoints: { mobileService: 'https://cloud/' } as CloudEndpoints,
    inbox,
    // Looked up in the vault at each call, so a test can take keys away or put them back while the
    // bridge runs.
    keypairOf: id => vault.get(id),
    onBackgroundTask,
    noteIsolateBytes,
  })
  const wire = new TestTransport()
  let tellerOf: (origin: string) => BytesTeller = () => () => false
  // The gate calls this when 'start' arrives, so each gate that connects puts its own tellers in
  // place of the last.
  const transportOf = (_: CloudEndpoints, __: unknown, tellers: typeof tellerOf) => {
    tellerOf = tellers
    return wire
  }
  // Not awaited at once: `connect` resolves only when 'start' has come, and `settle` has to
  // deliver that first.
  const connecting = IsolateRequestGate.connect({ bridge: inbox.port, transportOf })
  await settle()
  const gate = await connecting
  if (!gate) throw new Error('The bridge gave no answer')
  return {
    ...given,
    bridge,
    inbox,
    vault,
    gate,
    wire,
    onBackgroundTask,
    noteIsolateBytes,
    // Reads the variable late, since a later `connect` assigns it anew.
    tellerOf: (origin: string) => tellerOf(origin),
    connect: () => IsolateRequestGate.connect({ bridge: inbox.port, transportOf, isWorker: true }),
  }
}

test('a worker calls by itself, with what the main thread tells it, and reports back', async () => {
  const { gate, controller, session, wire } = await givenBridge()
  const send = vi.spyOn(wire, 'send')
  const report = vi.spyOn(controller, 'report')
  expect((await gate.send(toServer)).result.status).toBe(200)
  expect(send.mock.calls[0]?.slice(0, 4)).toMatchObject([{}, session.state.credentials, {}, 'http://home/'])
  // The evidence goes to the bridge as a 'result' message, so the controller hears of it only
  // after this.
  await settle()
  expect(report).toHaveBeenCalledWith(expect.objectContaining({ kind: 'reached' }))

  const before = session.state.credentials?.keyGeneration ?? 0
  // A refusal fails the worker's request, but the main thread acts on it: the key generation rises
  // there, and the new credentials come back in a context.
  send.mockResolvedValueOnce({
    result: { status: 401, firstByteReceived: true },
    headers: {},
    body: new Uint8Array(),
  })
  await expect(gate.send(toServer)).rejects.toThrow(SessionRefusedException)
  await time.advance(100)
  expect(session.state.credentials?.keyGeneration).toBeGreaterThan(before)
  expect(gate.context?.session.credentials).toEqual(session.state.credentials)

  await expect(gate.send(new RequestSpec({ ...toServer, refusalIsAnswer: true }))).rejects.toThrow(
    'main gate',
  )
})

test('a keypair whose keys the worker lacks is asked for, once', async () => {
  const { gate, session, vault } = await givenBridge()
  const noteUnusable = vi.spyOn(session, 'noteKeypairUnusable')
  const keypairId = session.state.credentials?.keypair?.keypairId ?? ''
  const keys = vault.get(keypairId)
  vault.clear()
  await session.onLoggedIn(keyOf('ada'))
  await settle()
  const requests = [gate.send(toServer), gate.send(toServer)]
  await settle()
  // Two requests wait, yet one call is made: the gate sends 'keypairUnusable' only for another
  // keypair id than it last told of.
  expect(noteUnusable).toHaveBeenCalledTimes(1)
  if (keys) vault.set(keypairId, keys)
  // Keys in the vault don't reach the worker by themselves. The login brings about a context that
  // carries them, and both requests go on.
  await session.onLoggedIn(keyOf('ada'))
  await settle()
  expect((await Promise.all(requests)).map(({ result }) => result.status)).toEqual([200, 200])
})

test('over another network a worker makes new connections', async () => {
  const { controller, wire } = await givenBridge()
  controller.probeNow()
  await time.advance(seconds)
  // A probe leaves `epoch.network` as it was, and `#take` resets the client only when that
  // differs.
  expect(wire.calls).toEqual([])
  controller.onNetworkChanged({ type: 'cellular' })
  await settle()
  expect(wire.calls).toEqual(['reset'])
})

test('bytes count only while network and server are the same', async () => {
  const { tellerOf, controller, noteIsolateBytes } = await givenBridge()
  const tell = tellerOf('http://home')
  expect(tell()).toBe(true)
  await settle()
  controller.onNetworkChanged({ type: 'cellular' })
  await settle()
  // The teller keeps the network and binding of its making. Once either has changed it returns
  // false and sends nothing, so the bytes are noted once.
  expect(tell()).toBe(false)
  expect(noteIsolateBytes.mock.calls).toEqual([['http://home']])
})

test('a task counts for as long as it speaks', async () => {
  const { gate, onBackgroundTask } = await givenBridge()
  const task = gate.runTask(() => new Promise<void>(resolve => clock.after(300 * seconds, resolve)))
  // Far beyond the 90 seconds after which a silent task is given up, so the alive messages must
  // have arrived.
  await time.advance(299 * seconds)
  expect(onBackgroundTask.mock.calls).toEqual([[true]])
  await time.advance(seconds)
  await task
  expect(onBackgroundTask.mock.calls).toEqual([[true], [false]])
})

test('a task that falls silent is given up, and taken back when it speaks again', async () => {
  const { inbox, onBackgroundTask } = await givenBridge()
  const answers: string[] = []
  // A bare port in place of a gate: it sends no alive messages of its own, so the test decides
  // when the task is silent.
  const own = new ReceivePort()
  own.listen(message => answers.push((message as BridgeMessage).kind))
  const tell = async (message: GateMessage) => {
    inbox.port.send(message)
    await settle()
  }
  const task = { port: own.port, task: 0 }
  // Comes before the join, and the first answer is 'closed'; the same message is sent again once
  // the port has joined.
  await tell({ ...task, kind: 'taskStarted' })
  await tell({ ...task, kind: 'join', isWorker: false })
  await tell({ ...task, kind: 'taskStarted' })
  await time.advance(90 * seconds)
  expect(onBackgroundTask.mock.calls).toEqual([[true], [false]])
  await tell({ ...task, kind: 'taskAlive', isWorker: false })
  expect(onBackgroundTask.mock.calls).toEqual([[true], [false], [true]])
  expect(answers).toEqual(['closed', 'start', 'context', 'bridgeAlive'])
  // As when the phone has slept: the task ends at once, and the next waits for the server.
  await time.advance(90 * seconds)
  await tell({ ...task, kind: 'taskEnded' })
  expect(answers.slice(4)).toEqual(['context'])
  expect(onBackgroundTask.mock.calls.at(-1)).toEqual([false])
})

test('a bridge that answers no more is lost; one that closes ends its gates', async () => {
  const { gate, bridge, inbox, connect } = await givenBridge()
  const connecting = connect()
  await settle()
  const worker = await connecting
  // Ends only the gate that joined with `isWorker`; the first one must live on for the second
  // half.
  bridge.endWorkerTasks()
  await settle()
  await expect(worker?.send(toServer)).rejects.toMatchObject({ name: 'GateClosedException' })
  expect([worker?.bridgeLost, gate.bridgeLost]).toEqual([false, false])

  inbox.close()
  // A closed inbox says no farewell. The gate finds out through alive messages, which need a
  // running task, so this one never ends.
  void gate.runTask(() => new Promise(() => {}))
  await time.advance(99 * seconds)
  expect(gate.bridgeLost).toBe(false)
  await time.advance(seconds)
  expect(gate.bridgeLost).toBe(true)
  const late = connect()
  // As long as `startLimit`: without a 'start' the new gate closes, and `connect` gives undefined
  // instead of throwing.
  await time.advance(10 * seconds)
  expect(await late).toBeUndefined()
})
