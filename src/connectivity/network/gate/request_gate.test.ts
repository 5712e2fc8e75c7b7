/*
 * Drives a `RequestGate` against a test transport, session and connection on a virtual clock, so
 * that waits of seconds or hours pass at once. `givenGate` brings the connection to `reachable`
 * before it sets its spies, and each test then upsets one thing: the server, the network, the key,
 * the keypair, the call or the stream. `outcomeOf` turns a request into a pair of status or error
 * and seconds taken, moving the clock itself, so whatever a test schedules must be in place before
 * it is called.
 */
import { PassThrough } from 'node:stream'
import { text } from 'node:stream/consumers'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { clock } from '#common/clock.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import {
  CloudUnreachableException,
  ResponseAbortedException,
  ServerUnreachableException,
  SessionRefusedException,
} from '#src/connectivity/network/gate_exceptions.ts'
import type { RawResponse } from '#src/connectivity/network/raw_result.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { bindingOf, givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import type { Transport } from '#src/connectivity/network/transport.ts'
import { noAnswer } from '#src/connectivity/session/key_protocol.ts'
import { keyOf, keypairFor } from '#src/connectivity/session/testing/test_session.ts'
import { RequestGate } from './request_gate.ts'

const seconds = 1000
/**
 * The server's path is relative because its endpoint reaches the transport as a separate argument;
 * the cloud's is a whole URL.
 */
const toServer = { source: 'server', method: 'get', path: 'a' } as const
const toCloud = { source: 'cloud', method: 'get', path: 'https://cloud.example/a' } as const

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

const answerOf = (status: number): RawResponse => ({
  result: { status, firstByteReceived: true },
  headers: {},
  body: new Uint8Array(),
})

/**
 * The gate and its admission look up `send` and `report` on these same objects at each call, so
 * spies set after construction still catch them, and miss the traffic of the first five seconds.
 */
async function givenGate() {
  const given = await givenConnected()
  await time.advance(5 * seconds)
  expect(given.controller.state.connection.verdict).toBe('reachable')
  // Wraps the application's own callback instead of replacing it, so that the application still
  // hears of waiting while the calls are recorded.
  const onRequestWaits = vi.fn((isWaiting: boolean) => given.app.onRequestWaits(isWaiting))
  const gate = new RequestGate({ ...given, onRequestWaits })
  const send = vi.spyOn(given.transport, 'send') as unknown as ReturnType<typeof vi.fn<Transport['send']>>
  const report = vi.spyOn(given.controller, 'report')
  /** What becomes of a request, and after how many seconds. */
  const outcomeOf = async (request: Promise<RawResponse>) => {
    const start = clock.elapsed()
    // Failures become values here, before the clock moves, so a request that fails during the
    // advance doesn't count as an unhandled rejection.
    const outcome = request.then(
      ({ result }) => result.status,
      error => error,
    )
    // Taken when the request settles, not after the whole advance: one that fails after 2 seconds
    // gives 2, not 30.
    const after = outcome.then(() => Math.round((clock.elapsed() - start) / seconds))
    // Longer than the longest limit tested, 13 seconds. Nothing moves the clock afterwards, so a
    // request still open then would leave the next line waiting.
    await time.advance(30 * seconds)
    return [await outcome, await after]
  }
  return { ...given, gate, send, report, onRequestWaits, outcomeOf }
}

test('a request goes with the key, to the endpoint; what becomes of it is told', async () => {
  const { gate, session, send, report } = await givenGate()
  expect((await gate.send(new RequestSpec(toServer))).result.status).toBe(200)
  // The fifth argument, the `moved` callback, is cut off; the empty object stands in for the
  // signal.
  expect(send.mock.calls[0]?.slice(0, 4)).toMatchObject([
    toServer,
    session.state.credentials,
    {},
    'http://home/',
  ])
  expect(report).toHaveBeenCalledWith(expect.objectContaining({ kind: 'reached', endpoint: 'http://home/' }))
  // The count stays at one from the request before, which shows that `reportsEvidence: false`
  // keeps this one silent.
  await gate.send(new RequestSpec({ ...toCloud, reportsEvidence: false }))
  expect(report).toHaveBeenCalledTimes(1)
})

describe('while the server', () => {
  test('does not answer, requests wait for a hello, but not for long', async () => {
    const { gate, transport, controller, outcomeOf } = await givenGate()
    transport.servers.clear()
    await time.advance(60 * seconds)
    expect(controller.state.connection.verdict).toBe('unreachable')
    expect(await outcomeOf(gate.send(new RequestSpec(toServer)))).toEqual([
      expect.any(ServerUnreachableException),
      2,
    ])
    // Outlasts an hour in which an ordinary request would have failed after 2 seconds. The time is
    // left open, as it depends on when the next hello finds the server.
    const patient = gate.send(new RequestSpec({ ...toServer, holdsWithNoLimit: true }))
    await time.advance(3600 * seconds)
    transport.servers.set('http://home/', 'usual')
    expect(await outcomeOf(patient)).toEqual([200, expect.any(Number)])
  })

  test('is not judged yet, they wait longer, and the application is told once', async () => {
    const { gate, transport, controller, onRequestWaits, outcomeOf } = await givenGate()
    transport.servers.clear()
    controller.selectServer(bindingOf('other'))
    await settle()
    const requests = [1, 2].map(() => outcomeOf(gate.send(new RequestSpec(toServer))))
    expect(await requests[0]).toEqual([expect.any(ServerUnreachableException), expect.any(Number)])
    // Both requests wait at the same time, yet there is one `true` and one `false` for the two of
    // them, not a pair for each.
    expect(onRequestWaits.mock.calls).toEqual([[true], [false]])
  })

  test('is gone with the network, nothing waits', async () => {
    const { gate, controller, outcomeOf } = await givenGate()
    controller.onOsConnectivity(false, { type: 'none' })
    expect(await outcomeOf(gate.send(new RequestSpec(toServer)))).toEqual([
      expect.any(ServerUnreachableException),
      0,
    ])
    // The cloud needs the network as well, but its failure has a type of its own.
    expect(await outcomeOf(gate.send(new RequestSpec(toCloud)))).toEqual([
      expect.any(CloudUnreachableException),
      0,
    ])
  })
})

describe('when the key is refused', () => {
  test('the request goes again with a new one', async () => {
    const { gate, send, outcomeOf } = await givenGate()
    // Only the first call is answered by the mock; the second falls through to the test transport,
    // which answers 200.
    send.mockResolvedValueOnce(answerOf(401))
    expect(await outcomeOf(gate.send(new RequestSpec(toServer)))).toEqual([200, 0])
    const [first, second] = send.mock.calls.map(([, credentials]) => credentials)
    expect(second?.keyGeneration).toBeGreaterThan(first?.keyGeneration ?? 0)
  })

  test('and the new one too, it fails', async () => {
    const { gate, send, outcomeOf } = await givenGate()
    // Here every call is refused, so the two sends are the first try and a single repeat with the
    // renewed key. A 403 counts as a refused key just as a 401 does.
    send.mockResolvedValue(answerOf(403))
    const [error] = await outcomeOf(gate.send(new RequestSpec(toServer)))
    expect(error).toBeInstanceOf(SessionRefusedException)
    expect(error).toMatchObject({ keyRefused: true })
    expect(send).toHaveBeenCalledTimes(2)
  })

  test('and the cloud gives no other, it fails in time', async () => {
    const { gate, send, protocol, outcomeOf } = await givenGate()
    // No new key ever comes, so the request must give up waiting by itself; 8 seconds is the upper
    // bound.
    protocol.onRenew = async () => noAnswer
    send.mockResolvedValue(answerOf(401))
    const [error, after] = await outcomeOf(gate.send(new RequestSpec(toServer)))
    expect(error).toBeInstanceOf(SessionRefusedException)
    expect(after).toBeLessThanOrEqual(8)
  })

  test('but a refusal is what the caller asked about, it is the answer', async () => {
    const { gate, send, outcomeOf } = await givenGate()
    send.mockResolvedValue(answerOf(403))
    expect(await outcomeOf(gate.send(new RequestSpec({ ...toServer, refusalIsAnswer: true })))).toEqual([
      403, 0,
    ])
  })
})

test.each([
  ['arrives in time', 5, 200, 5],
  ['does not arrive', 60, expect.any(SessionRefusedException), 8],
])(
  'a request for whose server there is no keypair waits for it: it %s',
  async (_, arrival, expected, after) => {
    const { gate, session, protocol, outcomeOf } = await givenGate()
    protocol.onFetchKeypair = async coreId => {
      await new Promise<void>(resolve => clock.after(arrival * seconds, resolve))
      return { kind: 'granted', value: keypairFor(coreId) }
    }
    // Signed in, but with a keypair whose `serverId` isn't the bound one, so `hasKeypair` is false
    // and `lacksKeypair` true.
    await session.onLoggedIn(keyOf('ada', { keypair: keypairFor('another server') }))
    await settle()
    expect(await outcomeOf(gate.send(new RequestSpec(toServer)))).toEqual([expected, after])
  },
)

describe('a call', () => {
  test('may take as long as it moves, and no longer', async () => {
    const { gate, send, outcomeOf } = await givenGate()
    const signals: AbortSignal[] = []
    send.mockImplementation((_, __, signal, ___, moved) => {
      signals.push(signal)
      // Movement at 3, 6 and 9 seconds restarts the 4-second limit each time, so the call ends at
      // 9 + 4 = 13 instead of at 4.
      for (const second of [1, 2, 3]) clock.after(second * 3 * seconds, moved)
      // Answers 200 even on abort: `runCall` must replace that result with a timeout, or the
      // request would seem to have succeeded.
      return new Promise(resolve => signal.addEventListener('abort', () => resolve(answerOf(200))))
    })
    const request = gate.send(new RequestSpec({ ...toServer, timeout: 4 * seconds }))
    expect(await outcomeOf(request)).toEqual([expect.any(ServerUnreachableException), 13])
  })

  test.each([
    ['the caller', ResponseAbortedException],
    ['another sign-in', SessionRefusedException],
  ])('that %s has overtaken gives no answer', async (who, kind) => {
    const { gate, session, send, report, outcomeOf } = await givenGate()
    const caller = new AbortController()
    // The transport ignores what happened and still answers 200. `runCall` passes that on, as its
    // own limit hasn't run out, so the gate has to discard it afterwards.
    send.mockImplementation(async () => {
      if (who === 'another sign-in') await session.onLoggedIn(keyOf('eve'))
      else caller.abort()
      return answerOf(200)
    })
    const [error] = await outcomeOf(gate.send(new RequestSpec(toServer), caller.signal))
    expect(error).toBeInstanceOf(kind)
    // An answer that was overtaken must not count as evidence about the server either.
    expect(report).not.toHaveBeenCalled()
  })
})

test('a streamed answer that breaks off or falls silent says so, with the status that it had', async () => {
  const { gate, transport } = await givenGate()
  const aborted = { name: 'ResponseAbortedException', status: 206 }
  const givenAnswer = async () => {
    const body = new PassThrough()
    vi.spyOn(transport, 'open').mockResolvedValue({ result: answerOf(206).result, headers: {}, body })
    return { body, answer: await gate.open(new RequestSpec(toServer)) }
  }
  const cut = await givenAnswer()
  cut.body.write('half')
  // The reader gets the guard's exception with the status 206, not this error.
  cut.body.destroy(new Error('cut'))
  await expect(text(cut.answer.body)).rejects.toMatchObject(aborted)

  const silent = await givenAnswer()
  silent.body.write('half')
  // Only its reader takes long.
  await time.advance(600 * seconds)
  // Silence counts from here, as nobody was reading before. The handler is attached at once
  // because the failure comes while the clock advances.
  const read = text(silent.answer.body).catch(error => error)
  await time.advance(20 * seconds)
  // Restarts the 30 seconds of patience: 40 seconds after reading began the silence is only 20,
  // and the body lives. The next 20 make it 40, and it is destroyed.
  silent.body.write('more')
  await time.advance(20 * seconds)
  expect(silent.body.destroyed).toBe(false)
  await time.advance(20 * seconds)
  expect(await read).toMatchObject(aborted)
  expect(silent.body.destroyed).toBe(true)
  await expect(gate.open(new RequestSpec(toCloud))).rejects.toThrow('is not of the server')
})
