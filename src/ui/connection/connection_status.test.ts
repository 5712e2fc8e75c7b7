/*
 * Checks the mapping from connectivity facts to a status with a table of cases. Each row starts
 * from the state of a connected fixture, changes a few facts and names the status expected for
 * them. The fixture is awaited while the module loads, since the table is built from it before the
 * test runs.
 */
import { expect, test } from 'vitest'
import type { ConnectivitySnapshot, Facts } from '#src/connectivity/network/facts.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import { type ConnectionStatus, connectionStatusOf } from './connection_status.ts'

const { connection, ...others } = (await givenConnected()).controller.state
/**
 * `change` is spread last, so a case can override the two values that otherwise say that server
 * and cloud are reachable. Session changes are merged one level down and leave the rest of the
 * session as it was.
 */
const given = (change: Partial<ConnectivitySnapshot>, session: Partial<SessionSnapshot> = {}): Facts => ({
  ...others,
  session: { ...others.session, ...session },
  connection: { ...connection, verdict: 'reachable', cloudReach: 'reachable', ...change },
})
const unreachable = { verdict: 'unreachable' } as const

/**
 * Some rows depend on more than the obvious fact: `unpaired` also clears `discovered`, because a
 * discovered server would turn the result into `searching`, and `coreUnreachable` uses a hint that
 * the mapping doesn't name, to reach its fallback.
 */
const cases: [status: ConnectionStatus, facts: Facts][] = [
  ['operational', given({})],
  ['poorLink', given({ poorLink: true })],
  ['cloudDown', given({ cloudReach: 'unreachable' })],
  ['poorConnectivity', given({ cloudReach: 'unreachable', poorLink: true })],
  ['poorConnectivity', given({ ...unreachable, cloudReach: 'unreachable' })],
  ['searching', given({ verdict: 'unknown' })],
  ['hardOffline', given({ online: false })],
  ['forceOffline', given({ online: false, offlineMode: true })],
  ['coreDown', given({ ...unreachable, cloudHint: 'notOnline' })],
  ['coreUnreachable', given({ ...unreachable, cloudHint: 'accountIssue' })],
  ['portForwarding', given({ ...unreachable, cloudHint: 'portForwarding' })],
  ['unpaired', given({ binding: undefined, discovered: undefined })],
  ['unauthorized', given({}, { state: 'refreshingAfter401' })],
  ['signedOut', given({}, { state: 'loggingIn' })],
]

test('what is said about the connection follows from what is known of it', () => {
  // Comparing whole lists shows every status that differs in one failure, not just the first.
  expect(cases.map(([, facts]) => connectionStatusOf(facts))).toEqual(cases.map(([status]) => status))
})
