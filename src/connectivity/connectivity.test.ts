import { text } from 'node:stream/consumers'
import { afterEach, expect, test } from 'vitest'
import { callThread } from '#platform/threads/call.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { stay } from '#platform/threads/testing/isolate_entries.ts'
import { waitForState } from '#src/connectivity/timing/wait_for_state.ts'
import { RequestSpec } from './network/request_spec.ts'
import { endedKeyOf } from './session/protocol/auth_records.ts'
import { accountAt, givenRealCloud, startPhone, type TestSecrets } from './testing/real_cloud.ts'
import { startLayer } from './testing/real_layer.ts'
import { callFromWorker } from './testing/working_thread.ts'

const cloud = givenRealCloud()
const endings: (() => void)[] = []
afterEach(() => {
  for (const end of endings.splice(0).reverse()) end()
})

async function start(storage?: TestSecrets) {
  const { server } = cloud
  const mobileService = server.environment.TARN_MOBILE_SERVICE_BASE_URL
  const layer = await startLayer(startPhone(storage), mobileService)
  endings.push(() => layer.close())
  return layer
}
type Layer = Awaited<ReturnType<typeof start>>

/** As the user does it: signs in and chooses the server. */
async function pair({ protocol, session, controller }: Layer): Promise<void> {
  const { musicServer } = cloud.server
  const account = accountAt(cloud.server)
  const key = await protocol.signIn(account)
  await session.onLoggedIn(key.kind === 'granted' ? key.value : endedKeyOf(account))
  const entry = musicServer.discoveryEntry()
  controller.selectServer({
    coreId: musicServer.coreId,
    name: entry.name,
    connectivityEndpoints: entry.localEndpoints,
    profileId: undefined,
    record: JSON.stringify(entry),
  })
  await reached(controller)
  await controller.storeWritten
}

const reached = (controller: Layer['controller']) =>
  waitForState(controller, ({ connection }) => connection.verdict === 'reachable' || undefined)

const hello = () =>
  new RequestSpec({
    source: 'server',
    method: 'post',
    path: '/hello',
    headers: { 'Content-Type': 'application/json' },
    body: Buffer.from(JSON.stringify({ coreId: cloud.server.musicServer.coreId })),
  })

test('from the sign-in to sealed answers; after a restart without asking anyone; logged out without a trace', async () => {
  const layer = await start()
  await expect(layer.gate.send(hello())).rejects.toMatchObject({ name: 'ServerUnreachableException' })
  await pair(layer)
  const answer = await layer.gate.send(hello())
  expect(JSON.parse(Buffer.from(answer.body).toString())).toMatchObject({ name: 'Living Room' })
  endings.pop()?.()

  const arrivals = cloud.server.arrivals.cloud.length
  const restarted = await start(layer.storage)
  expect(JSON.parse(await text((await restarted.gate.open(hello())).body))).toMatchObject({
    name: 'Living Room',
  })
  const asked = cloud.server.arrivals.cloud.slice(arrivals).map(({ path }) => path)
  expect(asked.filter(path => /auth|keypair|login/.test(path))).toEqual([])

  restarted.controller.unpair()
  await restarted.protocol.signOut()
  await restarted.session.logout()
  await restarted.controller.storeWritten
  expect([...layer.storage.texts]).toEqual([])
})

test('a worker calls the server itself', async () => {
  const layer = await start()
  await pair(layer)
  const isolate = await Isolate.spawn(stay)
  endings.push(() => isolate.kill())
  const { environment } = cloud.server
  const answer = await callThread(isolate.thread, callFromWorker, environment, layer.bridgePort, {
    ...hello(),
  })
  expect(answer?.status).toBe(200)
  expect(JSON.parse(answer?.text ?? '')).toMatchObject({ name: 'Living Room' })
})

test('a request whose session has ended goes with the next one', async () => {
  const layer = await start()
  await pair(layer)
  const { environment, musicServer } = cloud.server
  const path = `${environment.TARN_MOBILE_SERVICE_BASE_URL}lumo/${musicServer.coreId}/keypair`
  cloud.server.switch({ path: '/2/lumo/:id/keypair', times: 1, fault: { kind: 'status', status: 401 } })
  const before = layer.session.state.credentials?.token
  const { result } = await layer.gate.send(new RequestSpec({ source: 'cloud', method: 'get', path }))
  expect(result.status).toBe(200)
  expect(layer.session.state.credentials?.token).not.toBe(before)
})

test('a server that has forgotten the keypair of the phone is reached with a new one', async () => {
  const layer = await start()
  await pair(layer)
  endings.pop()?.()
  cloud.server.cloud.keypairs.revokeAll()
  await reached((await start(layer.storage)).controller)
})
