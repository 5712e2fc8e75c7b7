import { afterEach, expect, test } from 'vitest'
import { toJson } from '#common/json_records.ts'
import { Bits } from '#src/bits/bits.ts'
import { DiscoveredTarnCore, serverInfoOf } from './discovered_tarn_core.ts'

const entryWith = (clientData: unknown, endpoint = 'http://10.0.0.2:9330/') => ({
  ...{ coreId: 'core', machineId: 'machine', name: 'Attic', platform: 'linux', osVersion: '1' },
  ...{ machineVersion: '1', displayVersion: '1', product: 'server', deviceType: 'box', deviceClass: 'box' },
  ...{ isDev: false, endpoints: [endpoint], localEndpoints: [], publicEndpoints: [] },
  sameNetworkAsDevice: true,
  lastSeen: '2026-01-01T10:00:00.000Z',
  isNewer: true,
  clientData,
})
const coreWith = (clientData: unknown) => DiscoveredTarnCore.parse(entryWith(clientData))
const version = Bits.get('tarnmobile.core_sync.api_version')
afterEach(() => version.unset())

test('a server is read and written without what is not known of it', () => {
  const entry = entryWith({ currentSyncApiVersion: 5.7, serverCapabilities: {} }, 'http://[[fe80::1]]:9330/a')
  const core = DiscoveredTarnCore.parse(entry)
  expect(core).toMatchObject({
    endpoints: ['http://[fe80::1]:9330/a'],
    lastSeen: new Date('2026-01-01T10:00:00Z'),
    clientData: { currentSyncApiVersion: 5, serverCapabilities: { focusSupported: false } },
  })
  const written = toJson(DiscoveredTarnCore, core)
  expect(written).toMatchObject({ lastSeen: entry.lastSeen, lastPortTestAt: null })
  expect(written).not.toHaveProperty('isNewer')
  expect(DiscoveredTarnCore.parse(written)).toEqual(core)
  expect(() => coreWith({ accessStatus: 'Unknown' })).toThrow()
})

test.each([
  [5, { currentSyncApiVersion: 5 }, [false, false, false]],
  [5, { updateStatus: 'Pending' }, [true, false, true]],
  [5, { currentSyncApiVersion: 4, updateStatus: 'Checking' }, [true, false, false]],
  [5, { currentSyncApiVersion: 7, minSyncApiVersion: 6 }, [false, true, false]],
  [2, undefined, [false, false, false]],
  [2, { currentSyncApiVersion: 1 }, [true, false, false]],
])('the application at version %i and a server with %o', (appVersion, clientData, expected) => {
  version.set(appVersion)
  const info = serverInfoOf(coreWith(clientData))
  expect([info.isServerSyncOutOfDate, info.isAppSyncOutOfDate, info.canUpdateForSync]).toEqual(expected)
})
