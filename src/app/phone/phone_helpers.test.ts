import { afterEach, expect, test } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { phoneControl } from '#platform/phone.ts'
import { CommonEphemeralStore } from '#src/app/caches/common_ephemeral_store.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { GooglePlayServicesAvailability } from '#src/environment/google_play_services_availability.ts'
import { type BatteryInfo, batteryInfoStream } from './battery_info_stream.ts'
import { LocalNotificationService } from './local_notification_service.ts'
import { SharedWakeLockInterface } from './shared_wake_lock_interface.ts'

const app = givenTestApp()
afterEach(() => setFailureSink(undefined))

test('the screen stays on as long as anybody wants it', async () => {
  await SharedWakeLockInterface.toggle('lyrics', true)
  await SharedWakeLockInterface.toggle('other', true)
  await SharedWakeLockInterface.toggle('lyrics', false)
  expect(phoneControl.wakeLock.isOn).toBe(true)
  await SharedWakeLockInterface.invalidate('other')
  expect(phoneControl.wakeLock.isOn).toBe(false)
})

test('the battery is read every minute, also after a reading that failed', async () => {
  const readings: BatteryInfo[] = []
  const following = batteryInfoStream.subscribe(info => readings.push(info))
  const failures: string[] = []
  setFailureSink((_, what) => failures.push(what))
  phoneControl.battery.levelAnswer.fail(new Error('no'))
  await app.time.advance(60_000)
  phoneControl.battery.levelAnswer.reset()
  await app.time.advance(60_000)
  following.unsubscribe()
  expect(readings).toEqual([{ level: 100, state: 'full', isInSaverMode: false }])
  expect([failures, app.time.pendingTimers]).toEqual([['reading the battery'], 0])
})

test('play services are asked for once', async () => {
  const availability = new GooglePlayServicesAvailability()
  expect(() => availability.isAvailable).toThrow('GooglePlayServicesAvailability not initialized')
  await availability.initialize()
  phoneControl.device.playServicesAnswer.give(false)
  await availability.initialize()
  phoneControl.device.playServicesAnswer.reset()
  expect(availability.isAvailable).toBe(true)
})

test('notices are tried again after a failure, and tell which one was tapped', async () => {
  const service = new LocalNotificationService()
  const notice = { title: 'Downloads paused', body: 'Phone is too hot', payload: 'hot' }
  phoneControl.notifications.initializeAnswer.fail(new Error('no'))
  expect(await Promise.all([1, 2].map(id => service.showSimpleNotification({ ...notice, id })))).toEqual([
    false,
    false,
  ])
  phoneControl.notifications.initializeAnswer.reset()
  expect(await service.showSimpleNotification(notice)).toBe(true)
  expect(phoneControl.notifications.shown.get(0)).toMatchObject({ ...notice, playSound: false })
  const tapped: unknown[] = []
  service.onTap = payload => tapped.push(payload)
  phoneControl.notifications.tap(0)
  expect(tapped).toEqual(['hot'])
})

test('values for developers are forgotten when nobody uses them', async () => {
  CommonEphemeralStore.initialize()
  const store = CommonEphemeralStore.instance!
  store.put(1, 'used')
  store.put(2, 'left alone')
  let changes = 0
  store.addListener(() => changes++)
  for (let minutes = 0; minutes < 12; minutes += 4) {
    await app.time.advance(4 * 60_000)
    store.value('used')
  }
  expect([store.value('used'), store.value('left alone'), changes]).toEqual([1, undefined, 1])
})
