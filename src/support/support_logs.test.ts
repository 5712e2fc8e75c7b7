/*
 * Runs the support logs against a test cloud in both directions: support asks a connected phone
 * for its logs, and the user sends them unasked. Settings, log listeners, the phone's id and the
 * random source are shared by the whole process, so they are put in place before a test and taken
 * back after it. Much happens in the background without a promise to await, hence the many waits
 * for a visible effect.
 */
import { readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { strFromU8, unzipSync } from 'fflate'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { realRandom, replaceRandom } from '#common/random.ts'
import { directories } from '#platform/files/files.ts'
import { phoneControl } from '#platform/phone.ts'
import { Bits } from '#src/bits/bits.ts'
import { givenPhoneHome } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Logger, type LogRecord, levels } from '#src/logging/logger.ts'
import { Logging } from '#src/logging/logging.ts'
import { SupportLogsImpl } from './support_logs.ts'

const cloud = givenRealCloud()
givenPhoneHome()
const level = Bits.get('tarnmobile.logging.local_disk.level')
const remoteUpload = Bits.get('tarnmobile.logging.local_disk.upload.enabled')
/**
 * Contains the id "phone" that `beforeEach` gives the device.
 */
const deviceId = 'Android phone_tarnLumo'
const warnings: string[] = []
const hear = (record: LogRecord) => {
  if (record.level.value >= levels.warning.value) warnings.push(record.message)
}
let logs: SupportLogsImpl

beforeEach(async () => {
  phoneControl.device.idAnswer.give('phone')
  Logger.root.addListener(hear)
  // Connects the root logger with the file sink, so that the warning logged below can reach the
  // package.
  Logger.root.addListener(Logging.onLogRecord)
  warnings.length = 0
  logs = new SupportLogsImpl()
  // A package left from before. The first test expects the temporary directory to be empty in the
  // end, so this has to go as well.
  writeFileSync(join(directories.temporary, 'lumo_support_1.zip'), '')
})
afterEach(async () => {
  level.unset()
  remoteUpload.unset()
  bus.emit(new Event('bits.updated'))
  // Waits for the connection to end, so that it can't reach into the next test.
  await vi.waitFor(() => expect(cloud.server.cloud.support.isConnected(deviceId)).toBe(false))
  Logger.root.removeListener(Logging.onLogRecord)
  Logger.root.removeListener(hear)
  phoneControl.device.idAnswer.reset()
  replaceRandom(undefined)
})

const newSlot = () => cloud.server.cloud.support.newSlot(cloud.server.environment.SUPPORT_UPLOAD_ORIGIN)
const uploads = () => [...cloud.server.cloud.support.uploads.values()]

async function start(): Promise<void> {
  level.set('INFO')
  logs.init()
  // `init` returns before the file is open.
  await vi.waitFor(() => expect(Logging.fileSink?.isOpen).toBe(true))
}

test('support finds the phone, asks for its logs and gets them', async () => {
  // Set before the start, so the logs find it on when they begin.
  remoteUpload.set(true)
  await start()
  const { support } = cloud.server.cloud
  bus.emit(new Event('ConnectionEvent.loggedIn', { userId: 'ada' }))
  await vi.waitFor(() => expect(support.registeredDevices).toHaveLength(1))
  expect(support.registeredDevices[0]).toMatchObject({
    device: { id: deviceId, info: { type: 'TarnLumo', machine_model: 'Lumo Phone' } },
    neighborhood: [{ id: 'tarnaccount/ada' }],
  })
  await vi.waitFor(() => expect(support.isConnected(deviceId)).toBe(true))

  Logger.root.warning('what support wants to know')
  const command = 'tarn:upload_logs_and_settings2'
  const message = support.push(deviceId, { command, url: newSlot() })
  // A slot is listed before its content has arrived, so the wait is for the content.
  await vi.waitFor(() => expect(uploads().at(-1)?.content).toBeDefined())
  expect(support.acknowledged).toEqual([message])
  const { filename, size, content = new Uint8Array() } = uploads().at(-1) ?? {}
  // The space in the device id has become an underscore in the file name.
  expect(filename).toMatch(/^Logs-Lumo-Android_phone_tarnLumo-\d{8}T\d{6}\.\d{3}Z\.zip$/)
  expect(size).toBe(content.length)
  const files = Object.entries(unzipSync(content)).map(([name, bytes]) => [name, strFromU8(bytes)])
  expect(files).toEqual([
    [expect.stringMatching(/^TarnLogs\/lumo_log\./), expect.stringContaining('what support wants to know')],
    ['system_info.txt', expect.stringContaining('hardware_model: Lumo Phone\n')],
  ])
  await vi.waitFor(() => expect(readdirSync(directories.temporary)).toEqual([]))

  // The count must stay the same: an address outside the allowlist is declined without a request
  // to the cloud.
  const before = cloud.server.arrivals.cloud.length
  support.push(deviceId, { command, url: 'https://elsewhere.example/x' })
  await vi.waitFor(() => expect(warnings.at(-1)).toMatch('declined'))
  expect(warnings.at(-2)).toMatch('outside the allowlist')
  expect(cloud.server.arrivals.cloud).toHaveLength(before)

  // Fixed, so that chance has no part in how the phone comes back after the cut.
  replaceRandom({ ...realRandom, next: () => 0 })
  const [cut] = support.sockets.clients
  cut?.terminate()
  // The old socket must be gone first, or the next check could pass on the connection that was
  // just cut.
  await vi.waitFor(() => expect(support.sockets.clients.has(cut!)).toBe(false))
  await vi.waitFor(() => expect(support.isConnected(deviceId)).toBe(true))
  bus.emit(new Event('MusicAppSharedEvent.appLifecycleChanged', 'paused'))
  await vi.waitFor(() => expect(support.isConnected(deviceId)).toBe(false))
})

test('the user sends logs with texts of their own, once at a time', async () => {
  // Nothing has been started yet, so there is nothing to send.
  expect(await logs.uploadTo(new URL(newSlot()))).toBe(false)
  await start()
  // Chosen for their clean names: the first two both become "a_b.txt", ".." becomes "_", and the
  // last is reserved for the package itself.
  const extraTextEntries = ['a/b.txt', 'a:b.txt', '..', 'system_info.txt'].map(name => ({
    name,
    contents: `of ${name}`,
  }))
  const options = { naming: 'slotStable', extraTextEntries } as const
  // Both calls are made before either is awaited, so the second meets the first still at work and
  // gets false.
  const sent = [1, 2].map(() => logs.uploadTo(new URL(newSlot()), options))
  expect(await Promise.all(sent)).toEqual([true, false])
  // The refused call had a slot too, which stays without content and has to be skipped.
  const last = uploads().findLast(({ content }) => content)
  expect(last?.filename).toBe('Logs-Lumo.zip')
  const files = unzipSync(last?.content ?? new Uint8Array())
  // The first entry is the log file, whose name depends on the day. "system_info.txt" is the
  // package's own, not the text given above.
  expect(Object.keys(files).slice(1)).toEqual(['a_b.txt', '_', 'system_info.txt', 'ERROR_GETTING_FILES.txt'])
  expect(strFromU8(files['ERROR_GETTING_FILES.txt'] ?? new Uint8Array())).toBe(
    'these entries were left out:\na:b.txt: the name a_b.txt is already taken\nsystem_info.txt: the name system_info.txt is already taken',
  )

  cloud.server.switch({ path: '/support/*rest', fault: { kind: 'status', status: 403 } })
  expect(await logs.uploadTo(new URL(newSlot()))).toBe(false)
  expect(warnings.at(-1)).toMatch(/^support upload init to 127\.0\.0\.1:\d+ failed with status 403$/)
  // The package is deleted after a failed upload too.
  expect(readdirSync(directories.temporary)).toEqual([])
})
