/*
 * Runs the probes of a launched application against a test cloud and reads the analytics batches
 * that reach it. The first test goes the whole way from app start to event; the others build
 * TarnLumoLinkProbes on a root themselves and call report directly. followBatches marks where to
 * begin counting, so it has to be called before the step whose batches matter.
 */
import { afterEach, expect, test } from 'vitest'
import { clock } from '#common/clock.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { AnalyticsEventsRepo } from '#src/analytics/analytics_events_repo.ts'
import { Bits } from '#src/bits/bits.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { TarnLumoLinkProbes } from './link_probes.ts'
import { givenPhoneHome, pair } from './testing/launched_app.ts'

const cloud = givenRealCloud()
const phoneHome = givenPhoneHome()
const isOn = Bits.get('tarnmobile.connection.tarn_lumo_link_probe.enabled')
const path = '/1/events/push'
afterEach(() => isOn.unset())

const day = 86_400_000
/** As earlier runs have left them. */
function storeEvents(count: number, age = 0): void {
  // Written to the database that the probes read from, and disposed before they open it.
  const repo = new AnalyticsEventsRepo()
  repo.init({ dbName: 'tarn_lumo_link_probe_events.db' })
  const timestamp = new Date(clock.now() - age)
  for (let number = 0; number < count; number++) repo.storeEvent(new AnalyticsEvent('probe', { timestamp }))
  repo.dispose()
}

/** Gives the batches that come from now on. */
function followBatches() {
  const from = cloud.server.arrivals.cloud.length
  return () =>
    cloud.server.arrivals.cloud
      .slice(from)
      .filter(arrival => arrival.path === path)
      .map(({ json }) => (json as { events: Record<string, unknown>[] }).events)
}

async function startProbes() {
  // Called before the launch, so that a batch sent during it would be counted too.
  const batches = followBatches()
  const appStart = await phoneHome.launch()
  const root = await appStart.waitForRoot()
  const probes = new TarnLumoLinkProbes(root, appStart.cloudServices.send)
  const record = { properties: { result: 'direct' }, serverId: 'core', at: new Date(clock.now()) }
  return { root, probes, batches, report: () => probes.report(record) }
}

test('the bound server is probed over its remote link, and the maker hears what was found', async () => {
  const appStart = await phoneHome.launch()
  await pair(appStart, cloud.server)
  const batches = followBatches()
  // Set after pairing, so that both the bit and a bound server are there when followRoot runs.
  isOn.set(true)
  appStart.followRoot()
  await expect.poll(batches).toHaveLength(1)
  const [[event] = []] = batches()
  expect(event).toMatchObject({
    type: 'tarnmobile.connection.tarn_lumo_link_probe',
    properties: {
      'probe_result:STRING': 'direct',
      'probe_direct_kind:STRING': 'lan',
      'probe_usual_connection:STRING': 'local',
      'probe_trigger:STRING': 'app_start',
      'probe_diag_id:STRING': expect.stringMatching(/^[0-9a-f]{32}$/),
    },
  })
})

test('a finished probe is told to the maker, without a user and rounded to the hour', async () => {
  const { report, batches, probes, root } = await startProbes()
  await report()
  const [[event] = []] = batches()
  expect(event).toMatchObject({
    type: 'tarnmobile.connection.tarn_lumo_link_probe',
    timestamp: expect.stringMatching(/T\d\d:00:00\.000Z$/),
    properties: {
      'result:STRING': 'direct',
      'hardware_model:STRING': 'Lumo Phone',
      'surface:STRING': 'lumo',
    },
  })
  expect(event).not.toHaveProperty('user_ids')
  // Forced offline, the second report must add no batch to the first.
  root.controller.setForcedOffline(true)
  await report()
  expect(batches()).toHaveLength(1)
  probes.close()
})

// The 250 events and the new one make 251, sent as 100 + 100 + 51; the one that is 31 days old is
// left out. After a 413 the next batches still go, while a 503 ends the sending at the first.
test.each([
  [200, [100, 100, 51]],
  [413, [100, 100, 51]],
  [503, [100]],
])('250 stored events and a new one, when the service answers %i', async (status, sizes) => {
  storeEvents(250)
  storeEvents(1, 31 * day)
  if (status !== 200) cloud.server.switch({ path, fault: { kind: 'status', status } })
  const { report, batches, probes } = await startProbes()
  // Construction has sent nothing; the stored events go out with the new one.
  expect(batches()).toEqual([])
  await report()
  expect(batches().map(({ length }) => length)).toEqual(sizes)
  probes.close()
})
