/*
 * Sends the logs of a launched app to a test cloud the way a user would, and checks which of the
 * three results comes back. It goes from logs that were not started, through one upload that
 * succeeds, to faults at the two requests an upload consists of. The log file must be open before
 * the second attempt, hence the wait after `init`.
 */
import { strFromU8, unzipSync } from 'fflate'
import { expect, test, vi } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { Bits } from '#src/bits/bits.ts'
import { givenPhoneHome, signIn } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Logging } from '#src/logging/logging.ts'
import { sendLogsToSupport } from './customer_log_upload.ts'
import { SupportLogsImpl } from './support_logs.ts'

const cloud = givenRealCloud()
const phoneHome = givenPhoneHome()

test('the user sends the logs, or learns whether to try again', async () => {
  const appStart = await phoneHome.launch()
  const { token } = await signIn(appStart, cloud.server)
  phoneControl.device.idAnswer.give('phone')
  const logs = new SupportLogsImpl()
  const send = () => sendLogsToSupport(token, appStart.cloudServices.supportUpload, logs)
  // "failed" also tells that no slot was granted, since a granted one would have given
  // "unavailable".
  expect(await send()).toBe('failed')

  const level = Bits.get('tarnmobile.logging.local_disk.level')
  level.set('INFO')
  logs.init()
  await vi.waitFor(() => expect(Logging.fileSink?.isOpen).toBe(true))
  expect(await send()).toBe('sent')
  const [upload] = cloud.server.cloud.support.uploads.values()
  // If nothing was uploaded, the empty array makes `unzipSync` throw, which fails the test here.
  const files = unzipSync(upload?.content ?? new Uint8Array())
  expect(strFromU8(files['customer_upload.txt']!)).toMatch(
    /^Customer-initiated upload.\nRequested at \S+Z \(UTC\)\nLocal time on device: \S+\n\nThe customer/,
  )

  // A 403 for the slot is a refusal, a 503 may pass. In the third case the slot is granted and the
  // upload itself fails, which is worth another try.
  for (const [path, status, expected] of [
    ['/2/lumo/support-upload', 403, 'failed'],
    ['/2/lumo/support-upload', 503, 'unavailable'],
    ['/support/uploads/:id', 500, 'unavailable'],
  ] as const) {
    cloud.server.switch({ path, fault: { kind: 'status', status } })
    expect(await send()).toBe(expected)
    cloud.server.clearSwitches()
  }
  level.unset()
  bus.emit(new Event('bits.updated'))
  phoneControl.device.idAnswer.reset()
})
