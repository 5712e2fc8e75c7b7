/*
 * Tests the loading of the server list against a made-up cloud on a virtual clock, then the status
 * and the order of the servers to choose from. `givenChoice` supplies a `ServerChoice` whose
 * requests are written down and answered a second later, so a test must advance `time` before it
 * sees a result. Tests steer the cloud by replacing `cloud.answer` and compare the published lists
 * as short texts such as 'loaded a! b!'. The last two need no cloud and hand their rows straight
 * to an `OnboardingCoresNotifier`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { SessionRefusedException } from '#src/connectivity/network/gate_exceptions.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { OnboardingCoresNotifier } from './onboarding_cores_notifier.ts'
import { ServerChoice } from './server_choice.ts'
import { type ServerList, serverRowOf } from './server_list.ts'

/**
 * Enough for the status 'Success'; the `fields` of an entry are spread later and so override
 * these.
 */
const online = { lastSeen: '2026-01-01T11:59:50.000Z', lastPortTestStatus: 'success' }
const entryOf = (coreId: string, fields: object = {}, clientData: object | undefined = {}) => ({
  ...{ coreId, machineId: 'm', name: `${coreId}!`, platform: 'linux', osVersion: '1', machineVersion: '1' },
  ...{ displayVersion: '1', product: 'server', deviceType: 'core', deviceClass: 'server', isDev: false },
  ...{ endpoints: [], localEndpoints: ['http://home/'], publicEndpoints: [], sameNetworkAsDevice: false },
  ...online,
  ...fields,
  clientData: { currentSyncApiVersion: 5, minSyncApiVersion: 5, ...clientData },
})

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

/** The cloud takes a second for each answer; an error is thrown instead. */
async function givenChoice() {
  const { controller, session } = await givenConnected()
  const starts = {
    controller: new ValueNotifier<ConnectivityCubit>(controller),
    isRestartPending: false,
    retry: () => {},
    act: (action: (controller: ConnectivityCubit) => void) => action(controller),
  }
  const cloud = { answer: { cores: [entryOf('a')] } as unknown, asked: [] as string[] }
  const appStart = {
    starts,
    port: new MainConnectivityPort(starts),
    cloudServices: { cloudEndpoints: { mobileService: 'https://cloud.example/2/' } },
    async send({ path, query }: RequestSpec) {
      cloud.asked.push(`${new URL(path).pathname} ${query['refresh']}`)
      // Taken when the request is made, not when the second is over, so a later change of
      // `cloud.answer` affects later requests only.
      const { answer } = cloud
      await new Promise<void>(resolve => time.after(1000, resolve))
      if (answer instanceof Error) throw answer
      const body = new TextEncoder().encode(JSON.stringify(answer))
      return { result: { status: 200, firstByteReceived: true }, headers: {}, body }
    },
    lockedDiscoverWait: (attempt: number) => 5000 * 2 ** attempt,
    refusedDiscoverWait: (attempt: number) => 1000 * 2 ** attempt,
  }
  const choice = new ServerChoice(appStart as unknown as ConnectivityAppStart)
  const lists: string[] = []
  // Subscribed before the first load, as a list published earlier isn't repeated.
  choice.lists.subscribe(({ state, rows }: ServerList) =>
    lists.push([state, ...rows.map(({ name }) => name)].join(' ')),
  )
  return { choice, lists, cloud, controller, session }
}

test('loads join each other, and only the latest result counts', async () => {
  const { choice, lists, cloud } = await givenChoice()
  void choice.load({ refresh: false })
  void choice.load({ refresh: false })
  // The first request already has its answer with 'a', so 'a!' would turn up in `lists` if that
  // result counted.
  cloud.answer = { cores: [entryOf('b'), 'no entry', { coreId: 'c', name: 'odd' }] }
  void choice.load()
  // Joins the second request, which refreshes and so gives more than is wanted here.
  void choice.load({ refresh: false })
  await time.advance(1000)
  expect(cloud.asked).toEqual(['/2/lumo/discover false', '/2/lumo/discover true'])
  // Without `cores` the answer can't be read. The rows of the last good list stay, and only the
  // state turns to 'failed'.
  cloud.answer = {}
  void choice.load()
  await time.advance(1000)
  expect(lists).toEqual(['loading', 'loaded b! odd', 'failed b! odd'])
})

test('the cloud is left alone after a refusal, for longer each time', async () => {
  const { choice, lists, cloud, session } = await givenChoice()
  const poll = async (seconds: number) => {
    cloud.asked.length = 0
    for (let second = 0; second < seconds; second++) {
      void choice.load({ refresh: second === 0 })
      await time.advance(1000)
    }
    return cloud.asked.length
  }
  cloud.answer = new SessionRefusedException(session.state, true)
  // Requests go out at 0, 2 and 5 seconds. Their refusals at 1, 3 and 6 seconds bring waits of 1,
  // 2 and 4 seconds, the last until second 10, which is after this poll.
  expect(await poll(8)).toBe(3)
  const locked = entryOf('a', {}, { accountStatus: 'Unauthorized' })
  cloud.answer = { cores: [locked] }
  // Moves from second 8 to 16, past the end of that hold.
  await time.advance(8000)
  // The answer at second 17 starts the first wait for locked servers, 5 seconds, which ends at 22
  // just as the poll does.
  expect(await poll(6)).toBe(1)
  // One server that isn't locked is enough to lift the hold, so each of the six seconds brings a
  // request.
  cloud.answer = { cores: [locked, entryOf('b')] }
  await time.advance(20_000)
  expect(await poll(6)).toBe(6)
  expect(lists).toEqual(['loading', 'sessionError', 'loaded a!', 'loaded a! b!'])
})

test('a list that failed is loaded again as soon as the cloud can be reached', async () => {
  const { choice, lists, cloud, controller } = await givenChoice()
  controller.setForcedOffline(true)
  cloud.answer = new Error('offline')
  void choice.load()
  await time.advance(1000)
  cloud.answer = { cores: [] }
  // Nobody calls `load` here: the change from closed to open does it.
  controller.setForcedOffline(false)
  await time.advance(1000)
  expect(lists).toEqual(['loading', 'failed', 'loaded'])
  choice.close()
  // Resolves without a request once closed, so the count stays at two.
  await choice.load()
  expect(cloud.asked).toHaveLength(2)
})

// Rows differ from a 'Success' entry only in what they name. The two times 11:59:50 and 11:59:39
// lie on either side of the 20-second limit, and the row with version 4 and 'Error' shows that an
// outdated server comes before a failed update.
test.each([
  ['Success', {}, {}],
  ['ErrorCannotConnect', { lastSeen: '2026-01-01T11:59:39.000Z' }, {}],
  ['ErrorCannotConnect', { lastSeen: null }, {}],
  ['Warn', { lastPortTestStatus: 'failed', sameNetworkAsDevice: true }, {}],
  ['ErrorCoreInaccessible', { lastPortTestStatus: null }, {}],
  ['ErrorCouldNotUpdate', {}, { updateStatus: 'Error' }],
  ['WarnUpdateRequired', {}, { currentSyncApiVersion: 4, updateStatus: 'Pending' }],
  ['WarnUpdateRequiredNoUpdateAvailable', {}, { currentSyncApiVersion: 4, updateStatus: 'Error' }],
  ['WarnClientUpdateRequired', {}, { currentSyncApiVersion: 7, minSyncApiVersion: 6 }],
])('%s: a server that is %o and says %o', (status, fields, clientData) => {
  const servers = new OnboardingCoresNotifier([serverRowOf(entryOf('a'))])
  const rows = [serverRowOf(entryOf('a', fields, clientData))]
  const [core] = servers.cores
  servers.updateRows(rows)
  // The new facts are in place, but without a listener the status isn't worked out.
  expect(core!.status).toBe('ErrorCannotConnect')
  core!.addListener(() => {})
  servers.updateRows(rows)
  expect(core!.status).toBe(status)
})

test('servers keep their places; those that cannot be read are only named', () => {
  const odd = (coreId: string) => serverRowOf({ coreId, name: `odd ${coreId}` })
  const servers = new OnboardingCoresNotifier([
    odd('x'),
    serverRowOf(entryOf('a')),
    serverRowOf(entryOf('b')),
  ])
  const [a, b] = servers.cores
  let changes = 0
  a!.addListener(() => changes++)
  servers.updateRows([
    serverRowOf(entryOf('c')),
    odd('b'),
    odd('y'),
    serverRowOf(entryOf('a', { name: 'A' })),
  ])
  // 'b' keeps its last readable server although its row can't be read now, and 'c' goes to the end
  // although its row came first.
  expect(servers.cores.map(({ server }) => server.name)).toEqual(['A', 'b!', 'c!'])
  expect(servers.cores.slice(0, 2)).toEqual([a, b])
  // 'x' is gone because these are taken afresh from the new rows, and 'b' is missing because it is
  // still among the cores.
  expect(servers.unreadable.map(({ name }) => name)).toEqual(['odd y'])
  // Once for the new name, and once for the status, which goes from 'ErrorCannotConnect' to
  // 'Success'.
  expect(changes).toBe(2)
})
