/*
 * Drives a real session through sign-in, renewal, refusal and keypair fetching, against a cloud
 * and a store that live in memory. Time is virtual and the random source fixed, so pauses come out
 * as exact seconds. A test replaces a handler of the protocol to choose the cloud's next answer
 * and reports an event to the session. It then lets pending promises run with settle, or time pass
 * with watchCalls, before it looks at the state, the store or the calls.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { replaceRandom } from '#common/random.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { denied, granted, noAnswer, type ProtocolResult, type RevocationVerdict } from './key_protocol.ts'
import type { KeyMaterial, ServerKeypair } from './session_records.ts'
import { givenSession, hours, keyOf, keypairFor } from './testing/test_session.ts'

const seconds = 1000
const minutes = 60 * seconds
const never = new Promise<never>(() => {})

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
  // In the middle of every spread.
  replaceRandom({ next: () => 0.5, uuid: () => '' })
})
afterEach(() => {
  time.restore()
  replaceRandom(undefined)
})

/** A session with a key and a keypair, bound to the server "core". */
async function givenSignedIn(key: KeyMaterial = keyOf('ada')) {
  const given = givenSession()
  given.session.onServerBound('core')
  await given.session.onLoggedIn(key)
  await settle()
  // Drops the keypair fetch of the sign-in, so that a test finds just the calls it caused itself.
  // Emptied in place, because the protocol goes on pushing to the same array.
  given.protocol.calls.length = 0
  return given
}

/** Lets time pass and notes when, in seconds, the cloud was asked for what. */
async function watchCalls({ calls }: { calls: string[] }, duration: number): Promise<string[]> {
  // A call is noted at the end of the one-second step in which it was made: one after 0.4 s reads
  // "at 1". Calls made before the watch began are left out, and the seconds count from its start,
  // not from the sign-in.
  const start = time.elapsed()
  const seen: string[] = []
  while (time.elapsed() < start + duration) {
    const before = calls.length
    await time.advance(seconds)
    for (const call of calls.slice(before))
      seen.push(`${call} at ${Math.round((time.elapsed() - start) / seconds)}`)
  }
  return seen
}

describe('starting and ending', () => {
  test('the stored session is shown, read and renewed', async () => {
    const { session, store, protocol } = givenSession()
    const stored = keyOf('ada', { validUntil: time.now() + 5 * minutes, keypair: keypairFor('core') })
    store.stored = stored
    expect(session.state.state).toBe('loading')
    session.seed(stored.account)
    expect(session.state).toMatchObject({ state: 'loading', account: stored.account })
    const renewal = Promise.withResolvers<ProtocolResult<KeyMaterial>>()
    protocol.onRenew = () => renewal.promise
    await session.load()
    expect(session.state).toMatchObject({
      state: 'refreshingScheduled',
      credentials: { token: stored.token },
    })
    const renewed = keyOf('ada')
    renewal.resolve(granted(renewed))
    await settle()
    expect(session.state).toMatchObject({ state: 'valid', credentials: { token: renewed.token } })
    // The granted key carries no keypair of its own, so the session has to hand on the one it
    // held.
    expect(store.stored).toEqual(renewed.withKeypair(stored.keypair))
  })

  test('nothing stored, or nothing readable, is nobody signed in', async () => {
    const { session, store } = givenSession()
    store.read = async () => {
      throw new Error('damaged')
    }
    session.seed(keyOf('ada').account)
    await session.load()
    expect(session.state).toMatchObject({ state: 'loggedOut', account: undefined })
  })

  test('a sign-out forgets the key, also in the store, and whatever is still under way', async () => {
    const { session, store, protocol } = await givenSignedIn()
    const renewal = Promise.withResolvers<ProtocolResult<KeyMaterial>>()
    protocol.onRenew = () => renewal.promise
    session.noteRefused('cloud', session.state.credentials?.keyGeneration ?? 0)
    expect(session.state.state).toBe('refreshingAfter401')
    await session.logout()
    expect(store.stored).toBeUndefined()
    // The answer arrives after the sign-out. If it were taken, the user would be signed in again
    // and the key back in the store.
    renewal.resolve(granted(keyOf('ada')))
    await settle()
    expect(session.state).toMatchObject({ state: 'loggedOut', credentials: undefined, account: undefined })
    expect(store.stored).toBeUndefined()
  })

  test('a failed write stops no later one', async () => {
    const { session, store } = await givenSignedIn()
    const write = store.write
    store.write = async () => {
      store.write = write
      throw new Error('full')
    }
    void session.onLoggedIn(keyOf('ada'))
    const last = keyOf('ada')
    await session.onLoggedIn(last)
    expect(store.stored?.token).toBe(last.token)
  })
})

describe('renewing the key', () => {
  // Offsets from the sign-in and not times, because the table is built before beforeEach installs
  // the clock. In the first row 2 h less 10 min would be 6600 s, and the limit of an hour wins.
  // The second gives 20 min less 10 min, so 600 s. The third would give 700 s less 600 s, so 100
  // s, but a new key is left alone for 300 s.
  const planned: [string, { refreshAt?: number; validUntil: number }, string][] = [
    ['at the latest after an hour', { refreshAt: 2 * hours, validUntil: 10 * hours }, 'renew at 3600'],
    ['ten minutes early', { refreshAt: 20 * minutes, validUntil: 10 * hours }, 'renew at 600'],
    ['never in a hurry', { refreshAt: 10 * minutes + 100 * seconds, validUntil: 10 * hours }, 'renew at 300'],
  ]
  test.each(planned)('%s', async (_, { refreshAt = 0, validUntil }, expected) => {
    const now = time.now()
    const { protocol } = await givenSignedIn(
      keyOf('ada', { refreshAt: now + refreshAt, validUntil: now + validUntil }),
    )
    expect((await watchCalls(protocol, 3700 * seconds))[0]).toBe(expected)
  })

  test('without an answer the key serves on until it has run out; then the pauses double', async () => {
    const { session, protocol } = await givenSignedIn(keyOf('ada', { validUntil: time.now() + 20 * minutes }))
    protocol.onRenew = async () => noAnswer
    // The key ends at 1200 s and is renewed ten minutes before, at 600 s. That renewal fails, yet
    // no other follows up to 1260 s and the state stays valid, a minute past the key's end.
    const calls = await watchCalls(protocol, 1260 * seconds)
    expect(calls).toEqual(['renew at 600'])
    expect(session.state.state).toBe('valid')
    // From here on the gaps are 5, 10, 20, 40 and 80 s. With the failure at 600 s these six make
    // the seven attempts expected below.
    expect(await watchCalls(protocol, 200 * seconds)).toEqual(
      [1, 6, 16, 36, 76, 156].map(second => `renew at ${second}`),
    )
    expect(session.state).toMatchObject({ state: 'expired', expiredByKeypair: false, attempt: 7 })
    protocol.onRenew = async () => granted(keyOf('ada'))
    // At 220 s the timer is not due: the last try was at 156 s, and the pause after it is no
    // shorter than the 80 s before it. So it is the stopped request that brings the renewal.
    await time.advance(20 * seconds)
    session.noteCloudRequestStopped()
    await settle()
    expect(session.state).toMatchObject({ state: 'valid', attempt: 0 })
  })

  test('a network that comes back shortens the pause', async () => {
    const { session, protocol } = await givenSignedIn(keyOf('ada', { validUntil: time.now() + 20 * minutes }))
    protocol.onRenew = async () => noAnswer
    await time.advance(hours)
    // The network must first be reported as gone, since just a change for the better restarts the
    // pauses. After an hour of failures they would be far longer than the 5 s seen here.
    session.onEnvironment(true, false)
    session.onEnvironment(true, true)
    expect(await watchCalls(protocol, 15 * seconds)).toEqual(['renew at 5', 'renew at 10'])
  })

  test('a request to the cloud renews a key that is due, but not one that was just taken', async () => {
    const { session, protocol } = await givenSignedIn(keyOf('ada', { refreshAt: time.now() + seconds }))
    // The key wants renewal after one second, but at 200 s it is still within the 300 s for which
    // a new key is left alone.
    await time.advance(200 * seconds)
    session.noteCloudRequest()
    expect(protocol.calls).toEqual([])
    await time.advance(101 * seconds)
    session.noteCloudRequest()
    expect(protocol.calls).toEqual(['renew'])
  })
})

describe('a refused key', () => {
  const generationOf = ({ session }: Awaited<ReturnType<typeof givenSignedIn>>) =>
    session.state.credentials?.keyGeneration ?? 0

  test('is renewed once; the server that refuses the new one too refuses this phone', async () => {
    const given = await givenSignedIn()
    const { session, protocol } = given
    const refusedGeneration = generationOf(given)
    session.noteRefused('server', refusedGeneration)
    expect(session.state.state).toBe('refreshingAfter401')
    await settle()
    expect(session.state).toMatchObject({ state: 'valid', refusingServer: undefined })
    // A late answer to a call made with the old key. It must not count as a refusal of the new
    // one.
    session.noteRefused('server', refusedGeneration)
    expect(session.state.refusingServer).toBeUndefined()
    // The new key is refused as well, so another renewal would not help: the server is named
    // instead, and the list of calls stays at one.
    session.noteRefused('server', generationOf(given))
    expect(session.state.refusingServer).toBe('core')
    expect(protocol.calls).toEqual(['renew'])
    session.onServerBound('core')
    expect(session.state.refusingServer).toBeUndefined()
  })

  test('that the cloud goes on refusing leads to longer and longer pauses', async () => {
    const given = await givenSignedIn()
    const { session, protocol } = given
    session.noteRefused('cloud', generationOf(given))
    await settle()
    session.noteRefused('cloud', generationOf(given))
    expect(session.state.state).toBe('refused')
    protocol.onRenew = async () => denied
    // The waits are 30, 60, 120 and 240 s, doubling with each denial: 30 + 60 = 90, 90 + 120 =
    // 210, 210 + 240 = 450.
    expect(await watchCalls(protocol, 500 * seconds)).toEqual(
      [30, 90, 210, 450].map(second => `renew at ${second}`),
    )
  })

  const verdicts: [RevocationVerdict, string, boolean][] = [
    ['revoked', 'refused', true],
    ['unavailable', 'refused', false],
    ['tokenUsable', 'valid', false],
  ]
  test.each(verdicts)(
    'and a denied renewal: the account services say %s',
    async (verdict, state, revoked) => {
      const { session, protocol } = await givenSignedIn(
        keyOf('ada', { validUntil: time.now() + 5 * minutes }),
      )
      protocol.revocationCheckOn = true
      protocol.onRenew = async () => denied
      const check = Promise.withResolvers<RevocationVerdict>()
      protocol.onCheck = () => check.promise
      await time.advance(300 * seconds)
      expect(session.state.state).toBe('refreshingAfter401')
      check.resolve(verdict)
      await settle()
      expect(session.state).toMatchObject({ state, revoked })
    },
  )
})

describe("the server's keypair", () => {
  test('is fetched for each server that is bound, and renewed in time', async () => {
    const { session, protocol, store } = await givenSignedIn()
    expect(session.state.credentials?.keypair?.serverId).toBe('core')
    // The old keypair is for another server and goes at once, but as long as the fetch is under
    // way the state stays valid.
    session.onServerBound('other')
    expect(session.state).toMatchObject({ state: 'valid', credentials: { keypair: undefined } })
    session.onServerBound('other')
    await settle()
    expect(protocol.calls).toEqual(['keypair of other'])
    expect(store.stored?.keypair?.serverId).toBe('other')
    // The keypair is valid for 24 h and is fetched anew ten minutes before its end, at 85800 s.
    // Renewals of the key are in the same list, hence toContain.
    expect(await watchCalls(protocol, 24 * hours)).toContain(`keypair of other at ${23 * 3600 + 50 * 60}`)
  })

  test('leaves a gap when it runs out: server requests wait, and a cloud that answers is asked again', async () => {
    const { session, protocol } = await givenSignedIn()
    protocol.onFetchKeypair = async () => noAnswer
    session.onServerBound('other')
    await settle()
    expect(session.state).toMatchObject({
      state: 'expired',
      expiredByKeypair: true,
      keypairRefused: false,
    })
    protocol.calls.length = 0
    session.noteCloudAnswered()
    await settle()
    // With the cloud known to answer, the pause stays at one second and does not grow over these
    // tries.
    expect(await watchCalls(protocol, 3 * seconds)).toEqual([1, 2, 3].map(s => `keypair of other at ${s}`))
    protocol.onFetchKeypair = async coreId => granted(keypairFor(coreId))
    await time.advance(seconds)
    expect(session.state).toMatchObject({ state: 'valid', expiredByKeypair: false })
  })

  test('that is denied is asked for again with a new key', async () => {
    const { session, protocol } = await givenSignedIn()
    // Denies once and then grants, so the order of calls shows that the key is renewed between the
    // two fetches.
    protocol.onFetchKeypair = async coreId => {
      protocol.onFetchKeypair = async () => granted(keypairFor(coreId))
      return denied
    }
    session.onServerBound('other')
    await settle()
    expect(protocol.calls).toEqual(['keypair of other', 'renew', 'keypair of other'])
    expect(session.state).toMatchObject({ state: 'valid', credentials: { keypair: { serverId: 'other' } } })
  })

  test('outlasts another sign-in of the same user, unless the cloud had ended the session', async () => {
    const { session, protocol } = await givenSignedIn()
    const keypairIdAfterSignIn = async () => {
      protocol.onRenew = async () => granted(keyOf('ada'))
      await session.onLoggedIn(keyOf('ada'))
      await settle()
      return session.state.credentials?.keypair?.keypairId
    }
    const before = session.state.credentials?.keypair?.keypairId
    // From here a fetch would bring the id "new", so an unchanged id proves that the keypair was
    // kept and not fetched again.
    protocol.onFetchKeypair = async coreId => granted({ ...keypairFor(coreId), keypairId: 'new' })
    expect(await keypairIdAfterSignIn()).toBe(before)

    protocol.onRenew = async () => denied
    session.noteRefused('cloud', session.state.credentials?.keyGeneration ?? 0)
    await settle()
    expect(session.state.state).toBe('refused')
    expect(await keypairIdAfterSignIn()).toBe('new')
  })

  test('a second fetch may pass one that probably went nowhere; the first good one counts', async () => {
    const { session, protocol } = await givenSignedIn()
    protocol.onFetchKeypair = async () => noAnswer
    session.onServerBound('other')
    await settle()
    const slow = Promise.withResolvers<ProtocolResult<ServerKeypair>>()
    protocol.onFetchKeypair = () => slow.promise
    await time.advance(40 * seconds)
    protocol.calls.length = 0
    session.noteCloudAnswered()
    expect(protocol.calls).toEqual(['keypair of other'])
    // Any further fetch stays open, so the keypair seen at the end can have come only from the
    // slow answer.
    protocol.onFetchKeypair = () => never
    slow.resolve(granted(keypairFor('other')))
    await settle()
    expect(session.state.credentials?.keypair?.serverId).toBe('other')
  })
})
