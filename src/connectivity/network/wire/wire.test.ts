/*
 * Checks the parts around the transport on a virtual clock: what an unanswered hello learns from
 * other bytes, how often a worker tells of them, when discovery takes a server for offline, and
 * what the wrappers log and record. Time moves when a test advances it, so limits are tested to
 * either side without waiting. The clock is installed before each test and restored after it,
 * because the code under test reads a shared one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { HelloRecord } from '#src/connectivity/network/probing/hello_record.ts'
import type { RawResult } from '#src/connectivity/network/raw_result.ts'
import { TestTransport } from '#src/connectivity/network/testing/test_transport.ts'
import { Credentials } from '#src/connectivity/session/session_records.ts'
import { type LogRecord, levels } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { TarnHttpCloud } from './cloud_signing.ts'
import { DiscoverClient } from './discover_client.ts'
import { EndpointBytes } from './endpoint_bytes.ts'
import { HelloRecordingTransport, LoggedTransport } from './transport_wrappers.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

const never = new AbortController().signal

test.each([
  [
    'the endpoint itself, just before',
    'http://home/',
    400,
    { endpointSentBytes: true, serverSentBytes: true },
  ],
  [
    'the endpoint itself, long before',
    'http://home/',
    1200,
    { endpointSentBytes: false, serverSentBytes: true },
  ],
  ['another endpoint', 'http://away/', 400, { endpointSentBytes: false, serverSentBytes: true }],
])('a hello without an answer tells of other bytes: %s', async (_, other, before, expected) => {
  const bytes = new EndpointBytes()
  const lost: RawResult = { firstByteReceived: false, cause: 'timeout' }
  // The hello and the other call overlap. `meanwhile` runs between two notes, so a new era can
  // begin while both are under way.
  const hello = (meanwhile: () => void) =>
    bytes.hello('http://home:80/', async () => {
      const call = bytes.callTo(other)
      call.status(404)
      call.note()
      call.status(200)
      meanwhile()
      call.note()
      // The hello ends this long after the last note. After 400 ms the endpoint still counts as
      // sending, after 1200 ms it no longer does, but the server does in both cases.
      await time.advance(before)
      return lost
    })
  expect(await hello(() => {})).toEqual({ ...lost, ...expected })
  // `toBe` asks for the very same object: after a new era nothing is added, not even for a note
  // that the older call makes later.
  expect(await hello(() => bytes.startEra())).toBe(lost)
})

test('a worker tells of the bytes of an origin once a second', async () => {
  const told: string[] = []
  const bytes = new EndpointBytes(origin => () => told.push(origin) > 0)
  // The chunks come at 0, 500, 1000, 1500 and 2000 ms, and those at 0, 1000 and 2000 are told.
  // Each has a call of its own, so the limit holds for the origin and not for the call.
  for (let chunk = 0; chunk < 5; chunk++) {
    const call = bytes.callTo('http://home/api/')
    call.status(200)
    call.note()
    await time.advance(500)
  }
  expect(told).toEqual(['http://home', 'http://home', 'http://home'])
})

test('a server that the cloud has not heard of for half a minute is not online', async () => {
  const entry = { coreId: 'core', lastSeen: '2026-01-01T11:59:00Z', sameNetworkAsDevice: true }
  // Made anew for each request, so that the later change to `entry` shows. The 7 and the other
  // server have to be passed over.
  const body = () => Buffer.from(JSON.stringify({ cores: [7, { coreId: 'other' }, entry] }))
  const cloud = {
    send: async () => ({ result: { status: 200, firstByteReceived: true }, headers: {}, body: body() }),
  }
  const client = new DiscoverClient(cloud as unknown as TarnHttpCloud, 'http://cloud/2/')
  const hint = async () => (await client.discover('core', '', never)).hint
  expect(await hint()).toBe('none')
  // The half minute runs from when the phone first saw this `lastSeen`: 29 s is still within it,
  // 31 s is not. A new `lastSeen` starts it again.
  await time.advance(29_000)
  expect(await hint()).toBe('none')
  await time.advance(2000)
  expect(await hint()).toBe('notOnline')
  entry.lastSeen = '2026-01-01T12:00:30Z'
  expect(await hint()).toBe('none')
})

test('hellos are logged and remembered, save those that nobody waited for', async () => {
  const lines: string[] = []
  const listener = ({ message }: LogRecord) => lines.push(message)
  // The logger is shared by all, so its level is kept here and put back at the end.
  const { level } = Loggers.httpRequest
  Loggers.httpRequest.level = levels.info
  Loggers.httpRequest.addListener(listener)
  const wire = new TestTransport()
  const record = new HelloRecord()
  const transport = new LoggedTransport(new HelloRecordingTransport(wire, record))
  const credentials = new Credentials('secret', 1, { serverId: 'core', keypairId: 'k', validTo: 0 })
  const hello = async (endpoint: string, ending?: 'limit' | 'stop') => {
    const limit = new AbortController()
    // Not awaited yet: the clock has to move, and the abort to happen, while the hello is under
    // way.
    const result = transport.hello(endpoint, credentials, limit.signal)
    await time.advance(10)
    if (ending) limit.abort(ending)
    await result
  }
  await hello('http://home/')
  await hello('http://away/', 'stop')
  wire.serverSentBytes = true
  await hello('http://gone/', 'limit')
  expect(lines.filter(line => line !== 'POST hello')).toEqual([
    'POST hello returned 200 in 10 ms',
    'POST hello stopped in 10 ms',
    'POST hello failed: timeout (the server sent bytes) in 10 ms',
  ])
  // The three hellos end at 10, 20 and 30 ms. The stopped one at 20 is missing; the one that ran
  // into its limit is recorded as unanswered.
  expect([...record.outcomesOf('core').values()]).toEqual([
    { answered: true, at: 10 },
    { answered: false, at: 30 },
  ])
  Loggers.httpRequest.removeListener(listener)
  Loggers.httpRequest.level = level
})
