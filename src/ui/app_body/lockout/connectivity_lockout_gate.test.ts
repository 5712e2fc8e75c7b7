/*
 * Drives the gate through the three inputs that change its types: connectivity facts, the forced
 * lockout, and synchronisation answers on the event bus. Each test starts from the same connected
 * facts and a fresh gate, whose actions append words to `done`, so both the effects and their
 * order can be compared. The helpers wait for the gate's deferred effects before they give back
 * its types.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { StateHolder } from '#common/state_holder.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import type { ConnectivitySnapshot, Facts } from '#src/connectivity/network/facts.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { ConnectivityLockoutGate } from './connectivity_lockout_gate.ts'
import type { LockoutType } from './lockout_type.ts'

const mismatch = ['coreSyncVersionMismatch']
let connected: Facts
let facts: StateHolder<Facts>
let forced: ValueNotifier<LockoutType | undefined>
let gate: ConnectivityLockoutGate
let done: string[]

beforeEach(async () => {
  const { controller } = await givenConnected()
  const { connection, ...others } = controller.state
  connected = { ...others, connection: { ...connection, verdict: 'reachable' } }
  facts = new StateHolder(connected)
  forced = new ValueNotifier<LockoutType | undefined>(undefined)
  done = []
  gate = new ConnectivityLockoutGate({
    syncApiVersion: 5,
    forced,
    isShuttingDown: () => false,
    // The gate calls this at once but defers pause and sync to a microtask, which is why 'watch'
    // stands before 'pause' in the expected order.
    holdSyncMismatchWatch: isHeld => done.push(isHeld ? 'watch' : 'stop watching'),
    pause: () => done.push('pause'),
    // The gate catches and logs this rejection, so a failing report must not disturb the pause or
    // the types.
    report: () => Promise.reject(new Error('nobody to report to')),
    sync: () => done.push('sync'),
  })
})

// Takes the gate's handler off the shared bus, or gates of earlier tests would go on reacting to
// later events.
afterEach(() => gate.dispose())

/**
 * Changes are laid over `connected`, not over the previous call's facts, so `given({})` restores
 * the plain connected state.
 */
const given = async (changes: Partial<ConnectivitySnapshot>) => {
  facts.emit({ ...connected, connection: { ...connected.connection, ...changes } })
  await settle()
  return [...gate.types]
}
const synchronised = async (status: string) => {
  bus.emit(new Event('sync.responseStatus', status))
  await settle()
  return [...gate.types]
}

// Facts that haven't started are ignored, so even a forced lockout gives no types. Later the types
// go from offline to forced, back to offline and then to none; only the first step starts from an
// empty set, hence a single 'pause'.
test('a lockout begins once, whatever page it shows, and only when connectivity has started', async () => {
  forced.value = 'standardLockout'
  const notStarted = new StateHolder({ ...connected, rootStarted: false })
  const leave = gate.follow(notStarted)
  expect([...gate.types]).toEqual([])
  leave()

  forced.value = undefined
  gate.follow(facts)
  const offline = { verdict: 'unreachable', cloudHint: 'notOnline', unreachableLong: true } as const
  expect(await given(offline)).toEqual(['tarnServerOfflineOS'])
  forced.value = 'standardLockout'
  expect([...gate.types]).toEqual(['standardLockout'])
  forced.value = undefined
  expect(await given({})).toEqual([])
  expect(done).toEqual(['pause'])
})

test('who works offline is not locked out for the versions, until they are asked for again', async () => {
  gate.follow(facts)
  expect(await synchronised('clientUpdateRequired')).toEqual(mismatch)
  expect(await given({ offlineMode: true })).toEqual([])
  expect(gate.isLifted).toBe(true)
  gate.startAtReturn(() => done.push('update'))

  // Leaving offline mode asks for a sync but keeps the types empty, so the waiting update isn't
  // used up. It runs after the next mismatch answer, following that lockout's pause.
  expect(await given({ offlineMode: false })).toEqual([])
  expect(await synchronised('coreUpdateRequired')).toEqual(mismatch)
  expect(done).toEqual(['watch', 'pause', 'stop watching', 'sync', 'watch', 'pause', 'update'])
  expect(await synchronised('ok')).toEqual([])
})

// The forced lockout uses up the waiting action without running it, so the later mismatch finds
// nothing to start.
test('an update that waits is dropped when another lockout comes first', async () => {
  gate.follow(facts)
  gate.startAtReturn(() => done.push('update'))
  forced.value = 'tarnServerOfflinePC'
  forced.value = undefined
  await synchronised('coreUpdateRequired')
  expect(done).not.toContain('update')
})
