/*
 * Checks when the connectivity banner speaks and what it says, on a virtual clock, so that waits
 * of up to a minute pass at once. Each test emits connection and session facts through the shared
 * helper, advances the clock and reads the banner's text. Facts are always laid over the same
 * connected state, so an emission replaces the previous one instead of adding to it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { StateHolder } from '#common/state_holder.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { Bit } from '#src/bits/bit.ts'
import type { ConnectivitySnapshot, Facts } from '#src/connectivity/network/facts.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { bannerStringOf } from './banner_text.ts'
import { ConnectivityBanner } from './connectivity_banner.ts'

let connected: Facts
let time: VirtualClock
let source: StateHolder<Facts>
/**
 * The banner reads this through a closure, so a test can set it after the banner has been built.
 */
let activatedAt: number | undefined
let lifecycle: ValueNotifier<LifecycleState | undefined>
let offer: Bit
let banner: ConnectivityBanner

beforeEach(async () => {
  const { controller } = await givenConnected()
  const { connection, ...others } = controller.state
  connected = { ...others, connection: { ...connection, verdict: 'reachable', cloudReach: 'reachable' } }
  // Must come before the banner is built, as its constructor may already start timers.
  time = new VirtualClock().install()
  source = new StateHolder(connected)
  activatedAt = undefined
  lifecycle = new ValueNotifier<LifecycleState | undefined>('resumed')
  offer = new Bit('offer')
  banner = new ConnectivityBanner({ source, offer, lifecycle, activatedAt: () => activatedAt })
})
// The banner goes first, so that its timers are cancelled while the clock they were started on is
// still installed.
afterEach(() => {
  banner.dispose()
  time.restore()
})

const unreachable = { verdict: 'unreachable' } as const
/** What it says after so many milliseconds. */
const given = async (
  connection: Partial<ConnectivitySnapshot>,
  after: number,
  session: Partial<SessionSnapshot> = {},
) => {
  source.emit({
    ...connected,
    connection: { ...connected.connection, ...connection },
    session: { ...connected.session, ...session },
  })
  await time.advance(after)
  return banner.text
}

test('what is over in a moment is never said', async () => {
  expect(await given(unreachable, 900)).toBeUndefined()
  expect(await given({}, 5000)).toBeUndefined()
  // The 900 ms from before don't count: the return to a good connection cancelled that hold, and a
  // full 1000 ms is needed again.
  expect(await given(unreachable, 1000)).toBe('serverUnreachable')
  expect(await given({ offlineMode: true }, 999)).toBe('serverUnreachable')
  // Both emissions lead to the same text, so the second doesn't restart the hold: 999 + 1 makes
  // the 1000 ms.
  expect(await given({ offlineMode: true, online: false }, 1)).toBe('offlineMode')
  expect(await given({ ...unreachable, cloudHint: 'portForwarding' }, 1000)).toBeUndefined()
})

test('a renewal of the session shows only when it takes long; who was signed out can log in again', async () => {
  expect(await given({}, 4900, { state: 'refreshingAfter401' })).toBeUndefined()
  await time.advance(100)
  expect(banner.text).toBe('unauthorized')
  offer.set(true)
  // Both texts belong to one family, so the change shows at once, without a hold.
  expect(banner.text).toBe('connectToContinue')
  expect(await given({}, 0, { state: 'refused', revoked: true })).toBe('logInAgain')
  // The string is not the boolean true, and only that counts as an offer.
  offer.set('true')
  expect(banner.text).toBe('unauthorized')
})

test('after a time in the background the server gets a minute before anything is said about it', async () => {
  activatedAt = time.now()
  lifecycle.value = 'hidden'
  expect(await given(unreachable, 30_000)).toBeUndefined()
  lifecycle.value = 'resumed'
  // Being offline isn't subject to the minute, so it shows 31 seconds after activation, once its
  // hold is over.
  expect(await given({ online: false }, 1000)).toBe('offline')
  // This ends at 59 seconds. The text has passed its hold by then but is kept back until the full
  // 60.
  expect(await given(unreachable, 28_000)).toBeUndefined()
  await time.advance(1000)
  expect(banner.text).toBe('serverUnreachable')
})

test('the time since the server was last seen stays true', async () => {
  const s = S.load(new Locale('en'))
  const said: string[] = []
  banner.addListener(() => {
    const { text, lastSeen } = banner
    if (text) said.push(bannerStringOf(s, text, lastSeen))
  })
  // At 90 seconds since the last answer, the hold ends at 91, which reads as 1 minute. The redraw
  // comes at 120, 30 seconds into the test, and the following one would be at 180, beyond the 32
  // seconds advanced.
  const lastSuccessAt = time.now() - 90_000
  await given({ ...unreachable, cloudHint: 'notOnline', lastSuccessAt }, 32_000)
  expect(said).toEqual(['Tarn Server last seen 1 minute ago', 'Tarn Server last seen 2 minutes ago'])
})
