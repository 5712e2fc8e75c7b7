/*
 * Tests the wrappers around the playback engine with the controllable phone of the test app:
 * messages, log lines, USB devices, volume and the engine's files. `post` plays the engine by
 * sending on the port that the library was created with, while `answers` plays the phone's side of
 * the channel. Answers that are needed during the start must be given before it. Waits run on a
 * virtual clock, so several tests start an operation, move the clock and only then await the
 * result.
 */
import { existsSync, mkdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { directories } from '#platform/files/files.ts'
import { phoneControl } from '#platform/phone.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import type { StandingEvents } from '#platform/playback_engine/engine_library.ts'
import { ObfuscationHelper } from '#platform/playback_engine/obfuscation_helper.ts'
import type { Port } from '#platform/threads/port.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Logger, type LogRecord, levels } from '#src/logging/logger.ts'
import { PbeError } from './pbe_error.ts'
import { PlatformWrapper } from './platform_wrapper.ts'
import { PlaybackEngineWrapper, type StatusFeedback } from './playback_engine_wrapper.ts'
import { VOSKConfig } from './vosk_config.ts'

const app = givenTestApp()
const { playbackEngine } = phoneControl
const { answers } = playbackEngine.channel
const logger = Logger.named('engine bridge test')
let logged: LogRecord[]
let failures: string[]
let wrapper: PlaybackEngineWrapper | undefined
/**
 * Assigned by the spy on `create`, so it can be used only once the engine has been created.
 */
let post: (...message: unknown[]) => Promise<void>
const keepLog = (record: LogRecord) => logged.push(record)

beforeEach(() => {
  logged = []
  failures = []
  setFailureSink((_, what) => failures.push(what))
  logger.level = levels.all
  logger.addListener(keepLog)
  // Taken before the spy replaces it; the mock calls this function, and would otherwise call
  // itself.
  const { create } = playbackEngine.library
  vi.spyOn(playbackEngine.library, 'create').mockImplementation((port: Port, events: StandingEvents) => {
    post = async (...message) => {
      port.send(message)
      await settle()
    }
    return create(port, events)
  })
})
afterEach(() => {
  // Not every test makes a wrapper. Clearing the variable keeps a later test from disposing of the
  // same one again.
  wrapper?.dispose()
  wrapper = undefined
  logger.removeListener(keepLog)
  // The answers belong to the shared `phoneControl` and would otherwise carry over into the next
  // test.
  for (const answer of Object.values(answers)) answer.reset()
  vi.restoreAllMocks()
  setFailureSink(undefined)
})

const bytes = (text: string) => [...Buffer.from(text)]
const notices = {
  becameNoisy: vi.fn(),
  audioOutputChanged: vi.fn(),
  interruption: vi.fn(),
  notificationSeek: vi.fn(),
  usbUpdate: vi.fn(),
  volumeChanged: vi.fn(),
}

/**
 * Returns the arguments of the first `configure` call as texts. The spy is set before the wrapper
 * is made, so that this call isn't missed.
 */
async function startWrapper(changes: Partial<VOSKConfig> = {}, volumes = {}): Promise<string[]> {
  const platform = new PlatformWrapper()
  await platform.initialise(notices, logger)
  const configure = vi.spyOn(playbackEngine.library, 'configure')
  // A constructor can't be awaited, so the wrapper gets `resolve` as its last argument and the
  // promise waits for that call.
  const configured = Promise.withResolvers<PlaybackEngineWrapper>()
  wrapper = new PlaybackEngineWrapper(
    logger,
    platform,
    Object.assign(new VOSKConfig(), changes),
    volumes,
    configured.resolve,
  )
  await configured.promise
  return configure.mock.calls[0]?.map(String) ?? []
}

test('messages go where they belong, and one that makes no sense is lost alone', async () => {
  await startWrapper()
  const heard: unknown[] = []
  wrapper?.volumeState.subscribe(state => heard.push(state))
  wrapper?.transportControl.subscribe(control => heard.push(control))
  const id = wrapper?.registerPauseCallback(status => heard.push(status))
  // Ids count up from 0, so 4 means that four receivers were registered before. The first number
  // of a posted message is the id it is for: here 1 is the transport control, 2 the volume and 3 a
  // log line.
  expect(id).toBe(4)
  // This one, with -1 in second place, must not be told; the next, with 0 there, is the only
  // volume state expected below.
  await post(2, -1, 0, 1, 1, false, 0, 0, 0)
  await post(2, 0, -40, 0, -3.5, true, 0, 0, 0)
  // The byte 0xff never occurs in UTF-8, so decoding fails. That is the one expected failure, and
  // the message after it must still arrive.
  await post(1, [0xff])
  await post(1, bytes('{"button":"nächster"}'))
  await post(4, 1)
  // A pause callback is dropped with its first answer, so the second message for id 4 finds nobody
  // and is logged.
  await post(4, 1)
  expect(heard).toEqual([
    { rangeMin: -40, rangeMax: 0, level: -3.5, muted: true },
    '{"button":"nächster"}',
    'Unpause',
  ])
  expect(logged.at(-1)?.message).toBe('Received feedback "[4,1]" but found no callback')
  expect(failures).toEqual(['A message of the playback engine'])
})

test('lines of the engine are logged in pieces, and some are told', async () => {
  await startWrapper()
  const told: StatusFeedback[] = []
  wrapper?.subscribeStatusFeedback(status => void told.push(status))
  // The rejected promise of this listener must not keep the other one from hearing everything.
  wrapper?.subscribeStatusFeedback(() => Promise.reject(new Error('a listener’s own affair')))
  // Drops what the start has logged, so that only the pieces of the next line are counted: 45
  // lines make 20, 20 and 5.
  logged = []
  const trace = (line: string) => post(3, bytes(line))
  await trace(`WARN  ${Array.from({ length: 45 }, (_, line) => `line ${line}`).join('\n')}`)
  expect(logged.map(({ level, message }) => [level.name, message.split('\n').length])).toEqual([
    ['WARNING', 20],
    ['WARNING', 20],
    ['WARNING', 5],
  ])
  // What stands before `>` becomes `id` and what follows becomes `msg`; a line without `>` is told
  // as `id` alone. The `evbus` text is sent encoded and must arrive readable.
  await trace(`INFO      evbus> ${ObfuscationHelper.obfuscate('{"subject":"mqa_usage"}')}`)
  await trace('INFO      devcon> buffers full')
  await trace('ERROR     connectivity error')
  expect(told).toEqual([
    { id: 'evbus', msg: '{"subject":"mqa_usage"}' },
    { id: 'devcon', msg: 'buffers full' },
    { id: 'connectivity error' },
  ])
})

test('a USB device is opened at the volume it had, and the phone’s volume keys reach it', async () => {
  const usb = { usbDriverEnabled: true, usbDeviceName: 'dac' }
  // Given before the start, because the device is opened during it; the 17 comes back as `fd:17`
  // in the output.
  answers.openUSBDevice.give(17)
  answers.getUSBAudioDeviceInformation.give({ deviceId: 'usb-1', type: 'usbdac' })
  const [, , , , config = ''] = await startWrapper(usb)
  expect(JSON.parse(config).output).toEqual({
    type: 'android-usb',
    device: 'fd:17',
    dsd_mode: 'dop',
    app: 'tarn lumo',
  })
  // Checks the text itself, because parsing would hide the indentation by four spaces and the
  // difference between `1.0` and `1`.
  expect(config).toMatch(/^\{\n {4}"unique_id": .*\n {4}"output": \{\n {8}"type"/)
  // No volumes were passed to the start, so nothing is known for `usb-1` and the level is 0.6.
  expect(config).toContain('"initial_volume_level": 0.6\n')

  const told: StatusFeedback[] = []
  wrapper?.subscribeStatusFeedback(status => void told.push(status))
  wrapper?.onUSBAudioDeviceUpdate({ dac: 'open' }, { dac: 'usb-1' })
  const reconfiguring = wrapper?.prepareVOSKConfig(Object.assign(new VOSKConfig(), usb))
  await app.time.advance(1000)
  await reconfiguring
  // 1.3 lies above the highest level. After both calls the table has been told once, with 1, and
  // the state is muted at level 1.
  wrapper?.onVolumeChanged(false, 1.3)
  wrapper?.onVolumeChanged(true, 1)
  await settle()
  expect(told.filter(({ id }) => id !== 'current device info')).toEqual([
    { id: 'usb event', status: { dac: 'open' } },
    { id: 'usbDeviceVolumeLevelTableChanged', table: { 'usb-1': 1 } },
  ])
  expect(wrapper?.getVolumeState()).toMatchObject({ level: 1, muted: true })
  // The next configuration starts from the volume that was set meanwhile, 1.0 instead of 0.6.
  const again = wrapper?.prepareVOSKConfig(Object.assign(new VOSKConfig(), usb))
  await app.time.advance(1000)
  expect(await again).toContain('"initial_volume_level": 1.0\n')
  wrapper?.setMute(false)
})

test('a USB device that can’t be opened leaves the sound where it was', async () => {
  // `openUSBDevice` has been given no answer here, so the config must name Android's default
  // output instead of a USB device.
  const [, , , , config = ''] = await startWrapper({ usbDriverEnabled: true, usbDeviceName: 'dac' })
  expect(JSON.parse(config).volume).toEqual({ type: 'android', device: 'default' })
})

test('USB devices are asked for before they are opened', async () => {
  const invoked: [method: string, args: unknown][] = []
  for (const [method, answer] of Object.entries(answers)) {
    // Records the calls of all methods in one list, so that their order can be checked. Only
    // `openUSBDevice` answers with a value.
    answer.giveBy(args => {
      invoked.push([method, args])
      return method === 'openUSBDevice' ? 3 : undefined
    })
  }
  // Comes after the loop, since it replaces the recording answer for this one method.
  answers.getCurrentAudioOutputDevice.give({ deviceId: 'speaker', alias: null })
  const platform = new PlatformWrapper()
  await platform.initialise(notices, logger)
  expect(notices.audioOutputChanged).toHaveBeenLastCalledWith({
    id: 'current device info',
    deviceId: 'speaker',
  })
  const devicesIDs = { a: '1', b: '2' }
  const update = async (devicesPermissionStatus: object) => {
    const handling = playbackEngine.channel.call('onUsbAudioDeviceUpdate', {
      devicesPermissionStatus,
      devicesIDs,
    })
    await app.time.advance(250)
    await handling
  }
  await update({ a: 'no', b: 'granted' })
  expect(notices.usbUpdate).toHaveBeenLastCalledWith(undefined, devicesIDs)
  await update({ a: 'denied', b: 'granted' })
  await update({ a: 'denied', b: 'open' })
  expect(notices.usbUpdate).toHaveBeenLastCalledWith({ a: 'denied', b: 'open' }, devicesIDs)
  // Three updates lead to one call each: `a` is asked for once and not again after `denied`, and
  // `b` is opened once although it was `granted` in two updates.
  expect(invoked.filter(([method]) => method !== 'logUSBDevices')).toEqual([
    ['requestUSBAudioPermission', { devName: 'a' }],
    ['openUSBDevice', { devName: 'b' }],
  ])

  // Empties the array in place, because the recording answers keep pushing to this same one.
  invoked.length = 0
  let refusals = 2
  answers.configureUSBAudio.giveBy(() => {
    // The first two calls are refused and later ones succeed. Despite the refusals, the four
    // settings below must lead to exactly two detections.
    if (refusals-- > 0) throw new PlatformException('busy')
  })
  for (const value of [true, true, false, true]) {
    const setting = platform.setConfigOption('enableUSBAndroid', value)
    await app.time.advance(200)
    await setting
  }
  expect(invoked.filter(([method]) => method === 'detectUSBAudioDevices')).toHaveLength(2)
})

test('the engine’s files are put in place, where those of an earlier start do on a full disk; its old cache goes', async () => {
  const old = join(directories.support, 'vosk')
  mkdirSync(old)
  writeFileSync(join(old, 'stream'), 'old')
  const platform = new PlatformWrapper()
  await platform.initialise(notices, logger)
  expect(existsSync(old)).toBe(false)
  expect(existsSync(platform.appDataDir)).toBe(true)
  expect(readFileSync(platform.pathCACert, 'utf8')).toContain('BEGIN CERTIFICATE')

  // From here no asset can be fetched and no directory made, so `next` can only come up with what
  // the earlier start left behind.
  const asset = vi.spyOn(phoneControl.playbackEngine, 'asset').mockRejectedValue(new Error('ENOSPC'))
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  rmdirSync(platform.appDataDir)
  // `rmdirSync` removes only an empty directory. The plain file put in its place makes creating
  // the directory fail.
  writeFileSync(platform.appDataDir, 'No directory can be made here')
  const next = new PlatformWrapper()
  await next.initialise(notices, logger)
  expect(next.appDataDir).toBe(platform.appDataDir)
  report.mockRestore()
  expect(next.pathCACert).toBe(platform.pathCACert)
  asset.mockRestore()
})

test('errors of the second library are equal by what they say', () => {
  const notFound = new PbeError({ tag: 1, status: 404 })
  expect(String(notFound)).toBe('PbeError.httpStatus(status: 404)')
  // Two separate objects are equal when the tag and the status agree; another status alone makes
  // them differ.
  expect(notFound.equals(new PbeError({ tag: 1, status: 404 }))).toBe(true)
  expect(notFound.equals(new PbeError({ tag: 1, status: 500 }))).toBe(false)
  expect(String(new PbeError({ tag: 4 }))).toBe('PbeError.badArgument()')
})
