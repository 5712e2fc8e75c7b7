import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { replaceRandom } from '#common/random.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import type { Evidence } from '#src/connectivity/network/answers/evidence.ts'
import { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import { entryLocksServer } from './account_lock.ts'
import { CloudTracker } from './cloud_tracker.ts'
import { discoveredOfEntry } from './discovered_server.ts'
import { entryEndpoints, entryHintOf } from './discovery_entry.ts'
import { usableEndpoint } from './endpoints.ts'
import { parseStoredTarnLumoLinkAddress } from './link_address.ts'

describe("a server's entry", () => {
  test.each([
    ['https://[[fe80::1]]:9331/api', 'https://[fe80::1]:9331/api'],
    ['http://10.0.0.2', 'http://10.0.0.2'],
    ['HTTP://attic:80/', 'HTTP://attic:80/'],
    ['ftp://attic/', undefined],
    ['http://', undefined],
    ['http:///attic/', undefined],
    ['http://attic:0/', undefined],
    ['http://attic:65536/', undefined],
    ['attic', undefined],
  ])('the endpoint %s can be used as %s', (address, expected) => {
    expect(usableEndpoint(address)).toBe(expected)
  })

  test('that lists endless endpoints has some of each kind', () => {
    const list = (host: string) => Array.from({ length: 3000 }, (_, index) => `http://${host}${index}/`)
    const endpoints = entryEndpoints({ localEndpoints: list('home'), publicEndpoints: list('away') })
    expect(endpoints.length).toBeLessThan(300)
    expect(endpoints).toEqual(expect.arrayContaining(['http://home50/', 'http://away50/']))
  })

  test('reads whatever it lacks or has in another form as a default', () => {
    const odd = { clientData: 7, machineId: 12, sameNetworkAsDevice: 'yes' }
    expect(discoveredOfEntry(odd)).toEqual({
      accountStatus: 'unknown',
      deviceType: '',
      loadStatus: 'ready',
      currentSyncApiVersion: undefined,
      minSyncApiVersion: undefined,
      updateStatus: 'unknown',
      focusSupported: false,
      nugsSupported: false,
      boxSetsSupported: false,
      machineId: '12',
      machineVersion: undefined,
    })
    expect(entryHintOf(odd)).toBe('portForwarding')
    const clientData = {
      accountStatus: 'TokenExpired',
      loadStatus: 'Dreaming',
      currentSyncApiVersion: 3.9,
      minSyncApiVersion: '3',
      serverCapabilities: { nugsSupported: true, focusSupported: 1 },
    }
    expect(discoveredOfEntry({ clientData })).toMatchObject({
      loadStatus: 'other',
      currentSyncApiVersion: 3,
      minSyncApiVersion: undefined,
      nugsSupported: true,
      focusSupported: false,
    })
    expect(entryLocksServer({ clientData })).toBe(true)
  })

  const link = { endpointId: 'a1'.repeat(32), relayUrl: 'https://relay.example/r', protocol: 1 }
  test.each([
    ['a good one', {}, true],
    ['a foreign id', { endpointId: 'A1'.repeat(32) }, false],
    ['an open address', { relayUrl: 'http://relay.example/' }, false],
    ['an address without a host', { relayUrl: 'https:///relay' }, false],
    ['an address with a password', { relayUrl: 'https://ada:secret@relay.example/' }, false],
    ['no protocol', { protocol: 0 }, false],
  ])('the address on the relay: %s', (_, fields, isGood) => {
    const record = JSON.stringify({ coreId: 'core', tarnLumoLink: { ...link, ...fields } })
    expect(parseStoredTarnLumoLinkAddress(record)).toEqual(
      isGood ? { coreId: 'core', address: link } : undefined,
    )
  })
})

describe('the cloud is asked again', () => {
  const seconds = 1000
  const epoch = { network: 0, binding: 0, sequence: 0 }
  const told = { source: 'cloud', epoch } as const
  const failed: Evidence = { ...told, kind: 'transportFailure', cause: 'timeout' }
  const refused: Evidence = { ...told, kind: 'authRefused', status: 401, keyGeneration: 1 }
  const reached: Evidence = { ...told, kind: 'reached', endpoint: undefined }

  let time: VirtualClock
  let tracker: CloudTracker
  beforeEach(() => {
    time = new VirtualClock().install()
    replaceRandom({ next: () => 0.5, uuid: () => '' })
    tracker = new CloudTracker(new RetryPolicy(() => undefined))
  })
  afterEach(() => {
    time.restore()
    replaceRandom(undefined)
  })

  const dueAt = () => tracker.dueAt({ isLossy: false, isWanted: true })

  /** Asks as often as that is due; gives the pauses in between, in seconds. */
  async function pausesAfter(evidence: Evidence, count: number, isInKeypairGap = false): Promise<number[]> {
    const isTaken = evidence.kind === 'reached'
    const pauses: number[] = []
    for (let asked = 0; asked < count; asked++) {
      tracker.noteSent()
      tracker.noteDone({ isCurrent: true })
      tracker.next(evidence, { isInKeypairGap, isTaken })
      const pause = (dueAt() ?? Number.POSITIVE_INFINITY) - time.elapsed()
      pauses.push(pause / seconds)
      if (pause < Number.POSITIVE_INFINITY) await time.advance(pause)
    }
    return pauses
  }

  test('after the first success with a server, and later and later while it fails', async () => {
    tracker.serverSucceeded(epoch)
    expect(dueAt()).toBe(0)
    expect(await pausesAfter(failed, 7)).toEqual([1, 2, 4, 8, 16, 30, 30])
    expect(await pausesAfter(reached, 1)).toEqual([Number.POSITIVE_INFINITY])
    tracker.serverSucceeded(epoch)
    expect(dueAt()).toBeUndefined()
  })

  test('not before a refusal is over', async () => {
    tracker.serverSucceeded(epoch)
    expect(await pausesAfter(refused, 5)).toEqual([1, 2, 4, 8, 16])
    expect(tracker.isLossDiscoverDue(epoch)).toBe(false)
  })

  test('for as long as the server is not signed in', async () => {
    const locked = discoveredOfEntry({ clientData: { accountStatus: 'Banned' } })
    tracker.serverSucceeded(epoch)
    tracker.take({ result: { firstByteReceived: true }, endpoints: [], hint: 'none', discovered: locked })
    expect(await pausesAfter(reached, 3)).toEqual([5, 10, 20])
  })

  test('quickly while the session lacks a keypair', async () => {
    tracker.noteKeypairGap(true)
    expect(await pausesAfter(failed, 3, true)).toEqual([1.35, 1.35, 1.35])
    expect(await pausesAfter(reached, 2, true)).toEqual([30, 30])
    tracker.apply(reached)
    tracker.noteKeypairGap(false)
    expect(dueAt()).toBeUndefined()
  })

  test('when the server is lost: soon at first, then once a minute', async () => {
    const times: number[] = []
    for (let second = 0; second < 200; second++) {
      if (tracker.isLossDiscoverDue(epoch)) {
        times.push(second)
        tracker.noteSent()
        tracker.noteLossDiscover(epoch)
      }
      await time.advance(seconds)
    }
    expect(times).toEqual([0, 30, 90, 150])
  })
})
