/*
 * Drives a real `AudioDeviceManager` against a hand-made engine, queue and presets, and checks
 * what it announces and what it asks of the engine. Each test plays the engine's part by reporting
 * devices and answering with formats, while `changes` collects the announcements in order.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import type { AudioDeviceChange } from '#src/transport/playback_services.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import { AudioDeviceManager } from './audio_device_manager.ts'

const engine = {
  // Calls back at once, so a wish for formats is handled within the call; only the request itself
  // waits for a microtask, hence `settle`.
  whenInitialised: (callback: () => void) => callback(),
  notifyAudioDeviceChange: vi.fn(),
  requestVoskFormats: vi.fn(),
}
const setPause = vi.fn()
const presets = { selectedPreset: { name: 'Ear' }, currentDevice: AudioOutputDevice.phone }
let devices: AudioDeviceManager
let changes: AudioDeviceChange[]

beforeEach(() => {
  vi.clearAllMocks()
  // A test may select another preset on this shared object, and clearing the mocks doesn't undo
  // that.
  presets.selectedPreset.name = 'Ear'
  const playQueue = { playbackManager: { engine }, setPause, destroying: false, state: 'playing' }
  devices = new AudioDeviceManager(playQueue as unknown as PlayQueue, { dspPresetsManager: presets })
  changes = []
  devices.audioDeviceChangeEvent.subscribe(change => changes.push(change))
})

const device = (deviceId: string, alias?: string) =>
  new AudioOutputDevice({ deviceId, alias, name: deviceId, type: 'headphones' })
/**
 * The token is the preset's name that the request carried, or '#/pbe/#' for formats that nobody
 * asked for.
 */
const answer = (token: string, ...formats: number[]) =>
  devices.notifyVoskFormatsResponse({ id: 'vosk output formats', token, format_list: formats })

test('a device is told once, and again with its formats or another alias', () => {
  devices.notifyAudioDeviceChange(device('ear'), { telephony: false })
  devices.notifyAudioDeviceChange(device('ear'), {})
  answer('#/pbe/#', 1)
  // Only the alias counts here: the empty data passed along is dropped, and the announcement
  // repeats what is stored for the device.
  devices.notifyAudioDeviceChange(device('ear', 'My ears'), {})
  expect(changes.map(({ device: { alias }, ...rest }) => ({ alias, ...rest }))).toEqual([
    { alias: undefined, extraData: { telephony: false }, isFullData: false },
    { alias: undefined, extraData: { telephony: false, formats: [1] }, isFullData: true },
    { alias: 'My ears', extraData: { telephony: false, formats: [1] }, isFullData: true },
  ])
  expect(engine.notifyAudioDeviceChange).toHaveBeenCalledOnce()
})

test('where the sound was before a removal, the engine keeps its output, and we its formats for the time being', () => {
  devices.notifyAudioDeviceChange(device('usb'), {})
  answer('#/pbe/#', 1, 2)
  // Together these two texts read as a removal that left the sound where it was. The formats [1,
  // 2] of 'usb' are carried over to 'phone' but not counted as full data, and the engine's one
  // call remains that for 'usb'.
  const removal = { 'became noisy broadcast': 'false', 'detection from removal': 'true' }
  devices.notifyAudioDeviceChange(device('phone'), removal)
  expect(changes.at(-1)).toMatchObject({ extraData: { formats: [1, 2] }, isFullData: false })
  expect(engine.notifyAudioDeviceChange).toHaveBeenCalledOnce()
})

test('formats are asked for with the music paused, and anew when another preset was selected meanwhile', async () => {
  const asking: boolean[] = []
  devices.audioDeviceFormatsEvent.subscribe(({ requesting }) => asking.push(requesting))
  devices.notifyAudioDeviceChange(device('ear'), {})
  devices.wantFullAudioDeviceData()
  // The second wish comes while the first is open, so it signals `requesting: true` again but
  // sends no request of its own.
  devices.wantFullAudioDeviceData()
  await settle()
  presets.selectedPreset.name = 'Other'
  // This answer no longer fits the selected preset, so its formats are dropped and a request for
  // 'Other' follows.
  answer('Ear', 1)
  await settle()
  answer('Other', 2)
  // An old answer once more: nobody needs to ask again.
  answer('Ear', 1)
  await settle()
  expect(engine.requestVoskFormats.mock.calls).toEqual([['Ear'], ['Other']])
  expect(setPause).toHaveBeenCalledTimes(2)
  expect(asking).toEqual([true, true, false, true, false, false])
  expect(changes.map(({ extraData }) => extraData['formats'])).toEqual([undefined, [2]])

  // Of another device nothing is known yet.
  devices.notifyAudioDeviceChange(device('dac'), {})
  // The change to 'dac' has cleared the stored formats, so the same late answer that was ignored
  // above now leads to a third request.
  answer('Ear', 1)
  await settle()
  expect(engine.requestVoskFormats).toHaveBeenCalledTimes(3)
})
