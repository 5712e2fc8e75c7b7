import { afterEach, expect, test } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { LocalNotificationService } from '#src/downloads/local_notification_service.ts'
import { SharedWakeLockInterface } from '#src/ui/now_playing/shared_wake_lock_interface.ts'
import { type BatteryInfo, batteryInfoStream } from './battery_info_stream.ts'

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
