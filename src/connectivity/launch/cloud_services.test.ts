import { expect, test } from 'vitest'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { ConnectivityCloudSyncService } from '#src/connectivity/cloud_sync_service.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { Message } from '#src/database/message.ts'
import { ConnectivityMessagingService } from '#src/messaging/connectivity_messaging_service.ts'
import { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import { ApiTestCore } from '#src/server_api/testing/api_core.ts'
import { givenPhoneHome, pair, signIn } from './testing/launched_app.ts'

const cloud = givenRealCloud()
const phoneHome = givenPhoneHome()

async function givenCloudServices(prepare = signIn) {
  const appStart = await phoneHome.launch()
  const account = await prepare(appStart, cloud.server)
  return { appStart, account, services: appStart.cloudServices }
}

test('messages are fetched, reported on and deleted; a phone is registered', async () => {
  const { services, account } = await givenCloudServices()
  const messaging = new ConnectivityMessagingService(services)
  const { userId } = account
  const answer = await messaging.fetchMessages(userId)
  const [message] = 'data' in answer ? answer.data : []
  expect(message).toBeInstanceOf(Message)
  expect(message).toMatchObject({ userId, type: 'inbox', tags: [], createdAt: expect.any(Date) })
  const { id } = message as Message
  expect(await messaging.registerEngagement(id, 'seen', userId)).toBe(true)
  const [stored] = cloud.server.cloud.messages.of(userId)
  expect(stored?.status).toBe('seen')
  expect(await messaging.deleteMessage(id, userId)).toBe(true)
  expect(await messaging.fetchMessages(userId)).toEqual({ data: [] })
  const texts = {
    id: 'phone',
    token: 'push',
    tarnPlatform: 'android',
    tarnVersion: '1',
    tarnProduct: 'TarnLumo',
  }
  expect(await messaging.registerDevice({ ...texts, userId, language: 'en' })).toBe(true)
  expect(Object.keys(cloud.server.cloud.messages.devices)).toEqual(['phone'])

  cloud.server.switch({ path: '/2/api/*rest', fault: { kind: 'json', value: [] } })
  expect(await messaging.fetchMessages(userId)).toMatchObject({ error: { name: 'FormatError' } })
  cloud.server.switch({ path: '/2/api/*rest', fault: { kind: 'status', status: 404 } })
  expect(await messaging.deleteMessage(id, userId)).toBe(false)
})

test.each([
  [undefined, { data: { uploadUrl: expect.any(URL) } }],
  [{ uploadUrl: 'https://elsewhere.example/' }, { error: { failure: 'unavailable' } }],
  [{}, { error: { failure: 'unavailable' } }],
  [403, { error: { failure: 'refused' } }],
  [429, { error: { failure: 'unavailable' } }],
])('where the user may send logs, when the service answers %o', async (wrong, expected) => {
  const { services, account } = await givenCloudServices()
  const path = '/2/lumo/support-upload'
  if (typeof wrong === 'number') cloud.server.switch({ path, fault: { kind: 'status', status: wrong } })
  else if (wrong) cloud.server.switch({ path, fault: { kind: 'json', value: wrong } })
  expect(await services.supportUpload.requestSupportUploadSlot(account.token)).toMatchObject(expected)
})

test('events and presets go to the cloud, tracks have addresses; nothing goes once all is closed', async () => {
  const { services, appStart, account } = await givenCloudServices(pair)
  const event = new AnalyticsEvent('tarnmobile.test', { properties: { what: 'x' } })
  const unsendable = new AnalyticsEvent('tarnmobile.bad', { properties: { what: [1, 'x'] } })
  expect(await services.analytics.submitEvents([event, unsendable])).toBe(true)
  expect(cloud.server.cloud.analytics.events.map(({ type }) => type)).toEqual(['tarnmobile.test'])

  const request = { application: 'lumo', token: null, registryPaths: [], mutations: [] }
  const sync = new ConnectivityCloudSyncService(services)
  expect(await sync.sync(request)).toMatchObject({ dspPreset: { updated: [], removed: [] } })

  const core = Object.assign(new ApiTestCore(appStart.port), {
    connectivity: appStart.port,
    connectivityAppStart: appStart,
  })
  const service = new TarnMobileService(core)
  const [track] = cloud.server.musicServer.library.tracks.values()
  const found = await service.getPlaybackUris('cd', track?.id ?? '', 'ask')
  const [address = ''] = 'data' in found ? found.data : []
  const [endpoint = ''] = cloud.server.cloud.addresses.endpoints
  expect(await service.transformPlaybackUri(address)).toBe(address.replace('api:', endpoint))
  service.confirmDeviceTakeover()
  expect([service.takeDeviceTakeover(), service.takeDeviceTakeover()]).toEqual(['allow', 'ask'])

  appStart.port.setForcedOffline(true)
  expect(await services.analytics.submitEvents([event])).toBe(false)
  await expect(services.bits.fetchBits(new Set(['x']), {}, undefined)).rejects.toThrow('Force offline mode')
  services.close()
  await expect(sync.sync(request)).rejects.toThrow('the cloud services closed')
  expect(await new ConnectivityMessagingService(services).fetchMessages(account.userId)).toHaveProperty(
    'error',
  )
})
