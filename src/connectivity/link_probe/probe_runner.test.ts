/*
 * Drives the runner through a whole check, with a connected test phone, a virtual clock and a fake
 * link library and pass client. A test sends signals, moves the clock past the two seconds of
 * waiting, and then looks at the calls of the fakes, the reported properties, the memory or the
 * log lines. The bits, the network state and the logger are shared by the whole process, so they
 * are set before and put back after every test.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { Bits } from '#src/bits/bits.ts'
import { HelloRecord } from '#src/connectivity/network/probing/hello_record.ts'
import { bindingOf, givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { entryOf } from '#src/connectivity/network/testing/test_transport.ts'
import { type LogRecord, levels } from '#src/logging/logger.ts'
import { ProbeResult, readLinkAnswer } from './link_answers.ts'
import { probeLogger } from './probe_logger.ts'
import { ProbeMemory } from './probe_memory.ts'
import { TarnLumoLinkProbeRunner } from './probe_runner.ts'
import type { RelayPassAnswer } from './relay_pass_client.ts'
import { probeAnswer } from './testing/probe_answer.ts'

/**
 * The bits a test may set. One that isn't in this list would not be unset afterwards and would
 * carry over into the next test.
 */
const bits = ['enabled', 'trigger_foreground', 'speed_test_enabled'] as const
const bit = (name: (typeof bits)[number]) => Bits.get(`tarnmobile.connection.tarn_lumo_link_probe.${name}`)

let time: VirtualClock
let lines: string[]
const listener = ({ message }: LogRecord) => void lines.push(message)
beforeEach(() => {
  time = new VirtualClock().install()
  lines = []
  // The reasons for not probing are logged at the level fine, so without this they would not reach
  // `lines`.
  probeLogger.level = levels.fine
  probeLogger.addListener(listener)
  bit('enabled').set(true)
})
afterEach(() => {
  probeLogger.level = undefined
  probeLogger.removeListener(listener)
  for (const name of bits) bit(name).unset()
  // Some tests leave the phone on mobile or without a network; the next one counts on wifi.
  phoneControl.networkState.report('wifi')
  time.restore()
})

const relayUrl = 'https://relay.example/'
const tarnLumoLink = { endpointId: 'a1'.repeat(32), relayUrl, protocol: 1 }
/**
 * Both servers have the same link address and differ by their id, which is what the runner
 * compares.
 */
const linkedEntries = ['core', 'other'].map(coreId => entryOf(coreId, { tarnLumoLink }))

const resultWith = (fields: object) =>
  readLinkAnswer(ProbeResult, JSON.stringify({ ...probeAnswer, ...fields }))

/** A phone that is signed in and connected, with the runner at work; the library answers at once. */
async function givenRunner() {
  const connected = await givenConnected()
  connected.transport.entries = linkedEntries
  // The binding carries the server's entry as its record, link address included. A binding without
  // a record, as in a test below, has no such address.
  connected.controller.selectServer(bindingOf('core', { record: JSON.stringify(linkedEntries[0]) }))
  // The server has to be bound before the runner starts, or its binding would show up as a server
  // change.
  await settle()
  const foreground = new Subject<void>()
  const parts = {
    controller: connected.controller,
    helloRecord: new HelloRecord(),
    memory: new ProbeMemory(new Preferences(':memory:')),
    passClient: { requestPass: vi.fn(async (): Promise<RelayPassAnswer> => ({ pass: 'pass' })) },
    report: vi.fn(),
    link: {
      version: '0.3.1',
      createDeviceKey: () => ({ secretKey: 'secret', endpointId: 'phone' }),
      // The address is the same on wifi and mobile, so the keys of the two networks differ by the
      // type.
      findPublicAddress: async () => ({ publicV4: '203.0.113.7:4242', publicV6: undefined }),
      probe: vi.fn(async (_: object, signal: AbortSignal) => resultWith({})),
    },
  }
  const runner = new TarnLumoLinkProbeRunner(parts, {
    networkChanges: phoneControl.networkState.changes,
    foreground,
  })
  // Reads one property out of every report so far, in order; a report without it gives undefined.
  const told = (property: string) => parts.report.mock.calls.map(([{ properties }]) => properties[property])
  return { ...connected, ...parts, runner, foreground, told }
}

test('what happens at once leads to one check, which is not repeated for a day', async () => {
  const { runner, link, report, told, foreground } = await givenRunner()
  runner.start()
  // The signals come at 0, 500 and 1000 ms, and the loop ends at 1500. The check is due two
  // seconds after the last, at 3000, so 1499 ms more are too few by one. The last trigger replaces
  // app_start, hence the network_change told below.
  for (const _ of [1, 2, 3]) {
    phoneControl.networkState.report('wifi')
    await time.advance(500)
  }
  await time.advance(1499)
  expect(link.probe).not.toHaveBeenCalled()
  await time.advance(1)
  expect(link.probe).toHaveBeenCalledExactlyOnceWith(
    {
      secretKey: 'secret',
      coreEndpointId: 'a1'.repeat(32),
      tarnLumoLinkRelayUrl: relayUrl,
      tarnLumoLinkRelayPass: 'pass',
      speedTest: true,
      deadline: 25_000,
    },
    expect.any(AbortSignal),
  )
  expect(report).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ serverId: 'core' }))
  expect(told('probe_trigger')).toEqual(['network_change'])
  expect(told('probe_usual_connection')).toEqual(['local'])
  // The server and the network are the same, so the probe just made blocks this one. Going to
  // mobile makes another key, and that has no probe yet.
  foreground.next()
  await time.advance(2000)
  expect(lines.at(-1)).toBe('no tarn-lumo-link probe: the server and the network have a probe')
  phoneControl.networkState.report('mobile')
  await time.advance(2000)
  expect(link.probe).toHaveBeenCalledTimes(2)
  runner.close()
})

test('what happens during a check leads to the next, two seconds after it', async () => {
  const { runner, link, foreground } = await givenRunner()
  const first = Promise.withResolvers<ProbeResult>()
  // Keeps the first probe open until the test resolves it, so that a signal can arrive meanwhile.
  link.probe.mockReturnValueOnce(first.promise)
  runner.start()
  await time.advance(2000)
  foreground.next()
  // The signal is 20 seconds old when the probe ends, yet the two seconds are counted from that
  // end.
  await time.advance(20_000)
  // A second probe follows within the day, so a result with a changed network doesn't count as the
  // day's probe.
  first.resolve(resultWith({ network_changed: true }))
  await time.advance(1999)
  expect(link.probe).toHaveBeenCalledTimes(1)
  await time.advance(1)
  expect(link.probe).toHaveBeenCalledTimes(2)
  runner.close()
})

test('a trigger that is off only says so; an odd value leaves it on', async () => {
  const { runner, foreground, link } = await givenRunner()
  runner.start()
  await time.advance(2000)
  // Nothing is left pending once the trigger is off, so no check starts; the line about it is
  // written as the signal arrives.
  bit('trigger_foreground').set(false)
  foreground.next()
  await time.advance(2000)
  expect(lines.at(-1)).toBe('no tarn-lumo-link probe: the trigger foreground is off')
  // Four signals give two lines: an odd value is logged when it first appears, not again while it
  // stays. The clock doesn't move here, so the check they ask for hasn't run and the count of
  // probes stays at one.
  for (const value of ['off', 'off', 0, 0]) {
    bit('trigger_foreground').set(value)
    foreground.next()
  }
  expect(lines.filter(line => line.endsWith('so the tarn-lumo-link probe keeps it on'))).toHaveLength(2)
  expect(link.probe).toHaveBeenCalledTimes(1)
  runner.close()
})

test('another server, or the same one bound again, is a reason to probe', async () => {
  const { runner, controller, told } = await givenRunner()
  runner.start()
  await time.advance(2000)
  // Losing the server is no reason to probe, so after two more seconds app_start is still the sole
  // trigger told.
  controller.unpair()
  await time.advance(2000)
  expect(told('probe_trigger')).toEqual(['app_start'])
  controller.selectServer(bindingOf('other', { record: JSON.stringify(linkedEntries[1]) }))
  await time.advance(2000)
  expect(told('probe_trigger')).toEqual(['app_start', 'server_change'])
  runner.close()
})

describe('nothing is probed', () => {
  // Taken from the function itself, so the rows can pick out any part it returns.
  type Given = Awaited<ReturnType<typeof givenRunner>>
  test.each<[string, (given: Given) => unknown]>([
    ['the flag is off', () => bit('enabled').set('yes')],
    ['no session works', ({ session }) => session.logout()],
    ['no server is bound', ({ controller }) => controller.unpair()],
    [
      'the server has no tarn-lumo-link address',
      ({ controller }) => controller.selectServer(bindingOf('old')),
    ],
    ['the phone has no network', () => phoneControl.networkState.report('none')],
  ])('when %s', async (reason, change) => {
    const given = await givenRunner()
    // The change comes before the start, so app_start is the one signal, and the check it leads to
    // has to stop by itself.
    await change(given)
    await settle()
    given.runner.start()
    await time.advance(3000)
    expect(lines).toContain(`no tarn-lumo-link probe: ${reason}`)
    // The check ends before it asks for a pass, not just before it probes.
    expect(given.passClient.requestPass).not.toHaveBeenCalled()
    given.runner.close()
  })
})

test('without a pass that is told, and asked again after an hour', async () => {
  const { runner, passClient, foreground, told, link } = await givenRunner()
  // Holds for every request, so the one after an hour fails too.
  passClient.requestPass.mockResolvedValue({ failure: 'unavailable', status: 503 })
  runner.start()
  await time.advance(2000)
  expect(told('probe_no_pass_status')).toEqual([503])
  foreground.next()
  await time.advance(2000)
  // Two seconds after the failure the missing pass is still remembered for this server and
  // network, so none is requested.
  expect(lines.at(-1)).toBe('no tarn-lumo-link probe: the server and the network had no pass')
  await time.advance(3_600_000)
  foreground.next()
  await time.advance(2000)
  expect(passClient.requestPass).toHaveBeenCalledTimes(2)
  expect(link.probe).not.toHaveBeenCalled()
  runner.close()
})

test('a failed check is logged without its text, and the next one runs', async () => {
  const { runner, link, foreground, report } = await givenRunner()
  // The message stands for something that must not reach the log; the line below has the error's
  // name alone.
  link.probe.mockRejectedValueOnce(new TypeError('secret'))
  runner.start()
  await time.advance(2000)
  expect(lines.at(-1)).toBe('the check of the tarn-lumo-link probe failed: TypeError')
  // A check that threw leaves no probe in the history, so the same server and network are probed
  // again at once, and that one is reported.
  foreground.next()
  await time.advance(2000)
  expect(report).toHaveBeenCalledTimes(1)
  runner.close()
})

test('nothing is told of a probe that outlives its account; the speed test counts all the same', async () => {
  const { runner, link, session, memory, report } = await givenRunner()
  // The account ends while the probe is under way, but the probe still returns a result with a
  // finished speed test.
  link.probe.mockImplementation(async () => {
    await session.logout()
    const run = { bytes: 1, first_byte_ms: 1, transfer_ms: 1, direct_bytes: 1, tarn_lumo_link_relay_bytes: 0 }
    return resultWith({ speed_test: { state: 'done', ...run } })
  })
  runner.start()
  await time.advance(2000)
  expect(report).not.toHaveBeenCalled()
  expect(memory.readHistory()).toEqual([])
  // The fake answers without moving the clock, so the time stored is exactly the present one.
  expect(memory.readLastSpeedTest()?.getTime()).toBe(time.now())
  runner.close()
})

test('closing ends the probe', async () => {
  const { runner, link, memory, report } = await givenRunner()
  // Answers the abort with a cancelled result instead of a rejection, so the check goes on after
  // its await and has to drop the result itself.
  link.probe.mockImplementation(
    (_, signal) =>
      new Promise(resolve =>
        signal.addEventListener('abort', () =>
          resolve(resultWith({ outcome: 'incomplete', incomplete: 'cancelled' })),
        ),
      ),
  )
  runner.start()
  await time.advance(2000)
  runner.close()
  // Lets the aborted check run to its end; without this the expectations would hold simply because
  // nothing had happened yet.
  await settle()
  expect(report).not.toHaveBeenCalled()
  expect(memory.readHistory()).toEqual([])
})
