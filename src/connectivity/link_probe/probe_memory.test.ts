/*
 * Checks network keys, the probe history, the time of the last speed test and the diagnostic ids.
 * The first tests call pure functions with literal input. The 'stored' group works on in-memory
 * preferences and a virtual clock, both made anew for every test, so ages of a day or of 90 days
 * are reached by passing a shifted time or by setting the clock.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import type { PhoneNetwork } from '#src/connectivity/phone_network/phone_network.ts'
import { type HostPort, networkKeyOf, parseHostPort } from './network_key.ts'
import { ProbeDiagnosticIds } from './probe_diagnostic_ids.ts'
import { isProbeDue, isSpeedTestDue, type PastProbe, ProbeMemory, withProbe } from './probe_memory.ts'

const minute = 60_000
const day = 1440 * minute

const wifi: PhoneNetwork = { transports: new Set(['wifi', 'vpn']), cellular: undefined }
/**
 * The assertion of a key holds because `wifi` has transports. Two of these keys differ in nothing
 * but the server id.
 */
const keyOf = (serverId: string) => ({
  serverId,
  network: networkKeyOf(wifi, { publicV4: '203.0.113.7:4242', publicV6: undefined })!,
})
const pastProbe = (serverId: string, endedAt: number): PastProbe => ({
  key: keyOf(serverId),
  endedAt: new Date(endedAt),
})

// Port 0 passes and 65536 does not. An IPv6 address needs its brackets, as its own colons would
// otherwise be taken for the one before the port.
test.each<[string | undefined, HostPort | undefined]>([
  ['203.0.113.7:4242', { host: '203.0.113.7', port: 4242 }],
  ['[2001:db8::1]:443', { host: '2001:db8::1', port: 443 }],
  ['host:0', { host: 'host', port: 0 }],
  ...['2001:db8::1', ':80', 'host:', 'host:65536', 'host:8a', '[]:80', 'host', undefined].map(
    (text): [string | undefined, undefined] => [text, undefined],
  ),
])('%j is the host and port %j', (text, hostPort) => expect(parseHostPort(text)).toEqual(hostPort))

// The port is dropped, and an IPv6 address is cut to its first four groups without leading zeros:
// 2001:0DB8:00A0:0001 becomes 2001:db8:a0:1. An address that can't be used turns its half into
// null, but there is still a key.
test.each([
  ['203.0.113.7:1', '[2001:0DB8:00A0:0001:1234::1]:1', '203.0.113.7', '2001:db8:a0:1::/64'],
  ['300.1.2.3:5', '2001:db8::1', null, null],
  [undefined, '[::ffff:1.2.3.4]:1', null, '0:0:0:0::/64'],
  [undefined, '[2001:db8::]:1', null, '2001:db8:0:0::/64'],
  ['host:1', '[fe80::1%wlan0]:1', null, null],
])('the network of %s and %s', (publicV4, publicV6, address, publicV6Prefix) =>
  expect(networkKeyOf(wifi, { publicV4, publicV6 })).toEqual({
    type: 'wifi',
    vpn: true,
    publicV4: address,
    publicV6Prefix,
  }),
)

// A known public address alone makes no key, whether the transports are unknown or empty.
test.each([undefined, new Set<never>()])('without a network there is no key', transports =>
  expect(
    networkKeyOf({ ...wifi, transports }, { publicV4: '1.2.3.4:5', publicV6: undefined }),
  ).toBeUndefined(),
)

describe('stored', () => {
  let time: VirtualClock
  let preferences: Preferences
  beforeEach(() => {
    time = new VirtualClock(Date.UTC(2026, 4, 2, 12)).install()
    preferences = new Preferences(':memory:')
  })
  afterEach(() => {
    time.restore()
    preferences.close()
  })

  test('probes of the last day count, one for each server and network', async () => {
    const memory = new ProbeMemory(preferences)
    const now = time.now()
    const before = [
      pastProbe('A', now - 60 * minute),
      pastProbe('B', now - day + 30 * minute),
      pastProbe('C', now - day - minute),
      pastProbe('D', now + minute),
    ]
    // The new probe of A replaces the one from an hour before. B, 23.5 hours old, stays; C is a
    // minute over the day, and D lies in the future, so both go.
    await memory.writeHistory(withProbe(before, pastProbe('A', now)))
    const history = memory.readHistory()
    expect(history).toEqual([pastProbe('A', now), before[1]])
    // One millisecond short of a day A is not due, at a full day it is. Seen from a millisecond
    // before its end the probe lies in the future and doesn't count. C is due because its probe
    // was dropped.
    expect([
      isProbeDue(history, keyOf('A'), now + day - 1),
      isProbeDue(history, keyOf('A'), now + day),
      isProbeDue(history, keyOf('A'), now - 1),
      isProbeDue(history, keyOf('C'), now),
    ]).toEqual([false, true, true, true])
  })

  test('what can not be read is left out', async () => {
    const memory = new ProbeMemory(preferences)
    const probe = pastProbe('A', time.now())
    // Broken JSON and a value that is no list both give an empty history; in a list, just the
    // entry with the incomplete network is lost.
    for (const [stored, read] of [
      ['{', []],
      ['{}', []],
      [JSON.stringify([{ ...probe, key: { serverId: 'A', network: { type: 'wifi' } } }, probe]), [probe]],
    ] as const) {
      await preferences.setText('TarnLumoLinkProbe_history', stored)
      expect(memory.readHistory()).toEqual(read)
    }
    await preferences.setBool('TarnLumoLinkProbe_lastSpeedTest', true)
    expect(memory.readLastSpeedTest()).toBeUndefined()
  })

  test('a speed test is due once a day, and when the last lies in the future', async () => {
    const memory = new ProbeMemory(preferences)
    await memory.writeLastSpeedTest(new Date(time.now()))
    const due = [0, day - 1, day, -1].map(later =>
      isSpeedTestDue(memory.readLastSpeedTest(), time.now() + later),
    )
    expect(due).toEqual([false, false, true, true])
  })

  test("a server's diagnostic id stays the same for 90 days", async () => {
    const ids = new ProbeDiagnosticIds(preferences)
    const first = await ids.readId('A')
    expect(first).toMatch(/^[0-9a-f]{32}$/)
    // A's id is now one millisecond short of 90 days. B's is made at this moment, so the next
    // millisecond ends A's but not B's: the age is counted for each server by itself.
    time.setNow(time.now() + 90 * day - 1)
    expect(await ids.readId('A')).toBe(first)
    const other = await ids.readId('B')
    time.setNow(time.now() + 1)
    expect(await ids.readId('A')).not.toBe(first)
    expect(await ids.readId('B')).toBe(other)
  })
})
