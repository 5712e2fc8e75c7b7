/*
 * Checks when a shown version mismatch is lifted, ended or followed by another synchronisation,
 * and how ServerInfo finds out which side is too old. SyncMismatch is immutable, so the tests pass
 * the returned next from call to call, as its owner has to.
 */
import { expect, test } from 'vitest'
import { discoveredOfEntry } from '#src/connectivity/network/discovery/discovered_server.ts'
import type { LockoutFacts } from './lockout.ts'
import { ServerInfo } from './server_info.ts'
import { SyncMismatch } from './sync_mismatch.ts'

/**
 * By default requests can be sent but the server isn't usable, so a test names just the facts that
 * matter to it.
 */
const facts = (changes: Partial<LockoutFacts>): LockoutFacts => ({
  reason: undefined,
  discovered: undefined,
  offlineMode: false,
  updateUnderWatch: false,
  updateWatchEnded: false,
  serverRequestsSend: true,
  serverUsable: false,
  sessionRevoked: false,
  ...changes,
})

test('a mismatch is lifted when the user comes back from being offline, until the next answer', () => {
  const shown = SyncMismatch.none.answered(true)
  const offline = facts({ offlineMode: true, serverRequestsSend: false })
  // Offline mode has ended but requests can't be sent yet, so the wish to synchronise is carried
  // over in next.
  const waiting = shown.after(offline, facts({ serverRequestsSend: false }), { isOnScreen: true })
  expect(waiting).toMatchObject({ syncsNow: false, next: { isShown: true, isLifted: true } })
  // Nothing changes between these two facts; the carried wish alone starts the synchronisation,
  // and it doesn't need the lockout on screen.
  const ready = waiting.next.after(facts({}), facts({}), { isOnScreen: false })
  expect(ready.syncsNow).toBe(true)
  // The wish was used up by the step before, so the same facts don't start a second
  // synchronisation.
  expect(ready.next.after(facts({}), facts({}), { isOnScreen: false }).syncsNow).toBe(false)
  expect(ready.next.answered(true)).toMatchObject({ isShown: true, isLifted: false })
})

test('a mismatch is over when the server has updated itself', () => {
  const shown = SyncMismatch.none.answered(true)
  const updating = facts({ updateUnderWatch: true })
  // Here isOnScreen matters: the end of an update counts while the lockout shows. The server
  // turning usable is what clears isShown.
  const updated = shown.after(updating, facts({ updateWatchEnded: true, serverUsable: true }), {
    isOnScreen: true,
  })
  expect(updated).toMatchObject({ syncsNow: true, next: { isShown: false } })
})

test.each([
  ['nothing known of the server', undefined, 5, 'fits'],
  ['the same version', { currentSyncApiVersion: 5, minSyncApiVersion: 4 }, 5, 'fits'],
  ['an older server', { currentSyncApiVersion: 4 }, 5, 'server too old'],
  ['a server that tells no version', {}, 5, 'server too old'],
  ['… to an application that never asked', { minSyncApiVersion: 3 }, 2, 'fits'],
  ['an older application', { currentSyncApiVersion: 7, minSyncApiVersion: 6 }, 5, 'application too old'],
])('whether both speak the same version: %s', (_, clientData, appVersion, expected) => {
  const info = new ServerInfo(clientData && discoveredOfEntry({ clientData }), appVersion)
  const answer = info.isAppSyncOutOfDate
    ? 'application too old'
    : info.isServerSyncOutOfDate
      ? 'server too old'
      : 'fits'
  expect(answer).toBe(expected)
})
