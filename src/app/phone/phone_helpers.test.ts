/*
 * Checks the helpers around the phone against the simulated `phoneControl`, with time moved by
 * hand through `app.time`: wake lock, battery, SQLite support and notices. Tests that replace an
 * answer of the phone reset it before they end, because the next test uses the same phone.
 */
import { afterEach, expect, test } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { LocalNotificationService } from '#src/downloads/local_notification_service.ts'
import { SharedWakeLockInterface } from '#src/ui/now_playing/shared_wake_lock_interface.ts'
import { type BatteryInfo, batteryInfoStream } from './battery_info_stream.ts'
import { type DeviceChargingStateInfo, PlatformConfiguration } from './platform_configuration.ts'

const app = givenTestApp()
// Takes away the sink of the battery test even when one of its expectations fails.
afterEach(() => setFailureSink(undefined))

test('the screen stays on as long as anybody wants it', async () => {
  await SharedWakeLockInterface.toggle('lyrics', true)
  await SharedWakeLockInterface.toggle('other', true)
  // The lock is held by name: 'lyrics' has let go, but 'other' still wants it. It goes off when
  // the last name is invalidated.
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
  // The first minute fails and the second succeeds, which gives exactly one failure and one
  // reading.
  phoneControl.battery.levelAnswer.fail(new Error('no'))
  await app.time.advance(60_000)
  phoneControl.battery.levelAnswer.reset()
  await app.time.advance(60_000)
  following.unsubscribe()
  expect(readings).toEqual([{ level: 100, state: 'full', isInSaverMode: false }])
  // No pending timers means that unsubscribing has also cancelled the timer of the stream.
  expect([failures, app.time.pendingTimers]).toEqual([['reading the battery'], 0])
})

// The percentage becomes a share from 0 to 1: 57 gives 0.57, while 101 is cut to 1 and -1 raised
// to 0. Being connected counts as external power even without charging; an unknown state does not.
test.each([
  [57, 'connectedNotCharging', 0.57, true],
  [101, 'unknown', 1, false],
  [-1, 'discharging', 0, false],
] as const)('a battery at %j %% that is %s', async (level, state, unitStateOfCharge, isExternallyPowered) => {
  phoneControl.battery.levelAnswer.give(level)
  phoneControl.battery.stateAnswer.give(state)
  const readings: DeviceChargingStateInfo[] = []
  const following = PlatformConfiguration.chargingStateStream.subscribe(info => readings.push(info))
  // The first reading comes only after a full minute.
  await app.time.advance(60_000)
  following.unsubscribe()
  expect(readings).toEqual([{ state, isExternallyPowered, unitStateOfCharge }])
  expect(await PlatformConfiguration.deviceBatteryUnitStateOfCharge()).toBe(unitStateOfCharge)
  expect(await PlatformConfiguration.isDeviceAttachedToExternalPower()).toBe(isExternallyPowered)
  phoneControl.battery.levelAnswer.reset()
  phoneControl.battery.stateAnswer.reset()
})

// The two rows sit on either side of the limit: 29 is refused and 30 is the first level accepted.
test.each([
  [29, false],
  [30, true],
])('the SQLite of SDK %i will do: %j', async (sdkLevel, willDo) => {
  const { informationAnswer } = phoneControl.device
  // The spread keeps the other device facts, so that only the SDK level differs.
  informationAnswer.give({ ...(await phoneControl.device.information()), sdkLevel })
  expect(await PlatformConfiguration.platformBoolAttribute('compliantSqliteVersion')).toBe(willDo)
  informationAnswer.reset()
})

test('notices are tried again after a failure, and tell which one was tapped', async () => {
  const service = new LocalNotificationService()
  const notice = { title: 'Downloads paused', body: 'Phone is too hot', payload: 'hot' }
  phoneControl.notifications.initializeAnswer.fail(new Error('no'))
  // Both calls overlap while the initialization fails, and each resolves to false instead of
  // rejecting. The call after the reset shows that the failure is not remembered.
  expect(await Promise.all([1, 2].map(id => service.showSimpleNotification({ ...notice, id })))).toEqual([
    false,
    false,
  ])
  phoneControl.notifications.initializeAnswer.reset()
  expect(await service.showSimpleNotification(notice)).toBe(true)
  // The notice has no id this time and is shown under 0, which is why the tap below uses 0.
  expect(phoneControl.notifications.shown.get(0)).toMatchObject({ ...notice, playSound: false })
  const tapped: unknown[] = []
  service.onTap = payload => tapped.push(payload)
  phoneControl.notifications.tap(0)
  expect(tapped).toEqual(['hot'])
})
