/*
 * Runs the manager against a launched app and a test cloud, first with both report paths refused
 * and then with them open. Three reports gather in the store, one put there directly and two made
 * through the manager. The refusals must leave them there, and a resume of the app must then empty
 * the store. The app has to be paired first, as the reports are expected to carry its user id.
 */
import { expect, test } from 'vitest'
import { givenPhoneHome, pair } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { BugReportEntity } from '#src/database/bug_report_entity.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { bus } from '#src/events/event_bus.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { BugReportingManager } from './bug_reporting_manager.ts'

const cloud = givenRealCloud()
const phoneHome = givenPhoneHome()

test('reports wait on the phone until the service takes them', async () => {
  using opened = temporaryStore()
  const { store } = opened
  const appStart = await phoneHome.launch()
  const { userId } = await pair(appStart, cloud.server)
  const disposer = new CoreDisposer(bus)
  const manager = new BugReportingManager({
    store,
    connectivity: appStart.port,
    connectivityAppStart: appStart,
    disposer,
  })
  const { reports } = cloud.server.cloud.support
  const waiting = () => store.box(BugReportEntity).count()
  for (const path of ['/api/bugs', '/api/performance'])
    cloud.server.switch({ path, fault: { kind: 'status', status: 401 } })
  // Without a type it has to be sent as a bug.
  store.box(BugReportEntity).put(new BugReportEntity({ type: undefined, payload: { message: 'older' } }))
  const time = new Date('2031-05-04T12:00:00Z')
  await manager.reportPerformanceData(time, 'App startup profiling', '| table |')
  await manager.reportBug(time, 'No sound', 'a line')
  // The first flush finds two reports and tries both, the second finds three: 2 + 3 = 5 arrivals,
  // after which none may have been removed.
  await expect
    .poll(() => cloud.server.arrivals.cloud.filter(({ path }) => path.startsWith('/api/')).length)
    .toBe(5)
  expect(waiting()).toBe(3)

  cloud.server.clearSwitches()
  // Emptied in place, so that the comparison below sees just what arrives after the faults are
  // lifted.
  reports.length = 0
  manager.notifyDidChangeAppLifecycleState('resumed')
  await expect.poll(waiting).toBe(0)
  // Bugs come first, although the performance report was stored before "No sound".
  expect(reports.map(({ path, report }) => [path, (report as { message: string }).message])).toEqual([
    ['/api/bugs', 'older'],
    ['/api/bugs', 'No sound'],
    ['/api/performance', 'App startup profiling'],
  ])
  expect(reports[1]?.report).toMatchObject({
    userId,
    timestamp: '2031-05-04T12:00:00.000Z',
    recentLogs: 'a line',
    client: { platform: 'android', machineVersion: expect.any(Number) },
    connection: {
      status: 'ConnectivityStatus.available',
      tarnCoreConnectionState: 'ScreenAnswer.connected',
      connectivityResult: 'ConnectivityType.wifi',
      baseUrl: expect.stringContaining('http'),
      core: expect.stringMatching(/.+ \[.+\]/),
    },
  })
  await disposer.disposeAll()
})
