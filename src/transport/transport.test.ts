/*
 * Runs a Transport against doubles for playback, interruptions, devices and usage reports, and
 * checks what its commands do to the queue, to the wish for playback and to analytics. Before each
 * test a new library, core and transport are made; a test then usually calls restore() and
 * lateInit(), because commands are only put aside until both are done. Delays pass through
 * app.time.advance, so the waits of the transport have to be stepped over by hand. Queue layouts
 * are compared as text, with the current track in brackets.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { StatusFeedback } from '#src/engine/playback_engine_wrapper.ts'
import { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'
import { bus } from '#src/events/event_bus.ts'
import { DspSettingsChangeEvent, type DspSettingsChangePriority } from '#src/events/events.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { AudioDevices, Interruptions, UsageReports } from './playback_services.ts'
import { TestPlayback } from './testing/test_playback.ts'
import { layout, TestLibrary, testTransportCore } from './testing/test_queue.ts'
import { Transport } from './transport.ts'

const app = givenTestApp()
const noOutput = new VOSKNullOutput([])
let library: TestLibrary
let core: ReturnType<typeof testTransportCore>
let transport: Transport
/**
 * The listener that the transport gives the engine for status feedback. Calling it plays the
 * engine's part; it is set only once the engine is ready, so restore() has to come first.
 */
let tell: (status: StatusFeedback) => unknown
let reported: AnalyticsEvent[]

/**
 * 'as before' stands for whatever wish was there: seeing it in notifyUserPlayAction proves that
 * the transport passed the present state on instead of choosing 'active' or 'paused'.
 */
const interruptions = {
  desiredPlaybackState: 'as before',
  initialize: vi.fn(async () => {}),
  notifyUserPlayAction: vi.fn(),
  notifyUserPauseAction: vi.fn(),
  cleanup: vi.fn(),
}
const devices = { wantFullAudioDeviceData: vi.fn(), notifyAudioDeviceChange: vi.fn() }
const reports = { loadState: vi.fn(async () => {}), storeState: vi.fn(), destroy: vi.fn() }

function openTransport(): void {
  transport = new Transport(core, new ValueNotifier<VOSKNullOutput | undefined>(noOutput), {
    playbackManager: (_, engine, callbacks) => new TestPlayback(engine, callbacks),
    usageReportManager: () => reports as Partial<UsageReports> as UsageReports,
    audioDeviceManager: () => devices as unknown as AudioDevices,
    interruptionManager: () => interruptions as unknown as Interruptions,
  })
  // In time although the constructor has already begun to start the engine: the transport
  // subscribes only after awaiting interruptions.initialize, which can't finish before this
  // synchronous function does.
  vi.spyOn(transport.playbackEngine, 'subscribeStatusFeedback').mockImplementation(listener => {
    tell = listener
  })
}

const engineIsReady = () =>
  vi.waitFor(async () => {
    await app.time.advance(10)
    expect(interruptions.initialize).toHaveBeenCalled()
  })

/** Until the stored queue is there. */
async function restore(): Promise<void> {
  await engineIsReady()
  // As long as the transport waits between the engine's start and loading; with a shorter step
  // queueRestored might stay pending.
  await app.time.advance(200)
  await transport.queueRestored
}

beforeEach(() => {
  library = new TestLibrary()
  core = testTransportCore(library)
  reported = []
  vi.spyOn(Analytics, 'report').mockImplementation(event => void reported.push(event))
  openTransport()
})
afterEach(async () => {
  transport.destroy()
  await core.disposer.disposeAll()
  vi.restoreAllMocks()
  // The doubles at the top are shared by the tests, so calls left over from one would be counted
  // in the next.
  vi.clearAllMocks()
})

test('what is asked for too early waits for the stored queue, and for nothing once all is ready', async () => {
  transport.playTracks('album', 'playNow', 'album', library.offer('a b c'))
  transport.next()
  await restore()
  // Loading alone runs nothing. Both commands wait for lateInit(), which gives [a] b c and then,
  // by next(), a [b] c.
  expect(layout(transport.playQueue)).toBe('[]')
  await transport.lateInit()
  expect(layout(transport.playQueue)).toBe('a [b] c')
  transport.next()
  expect(layout(transport.playQueue)).toBe('a b [c]')
  // Lets one storing interval of 3000 ms pass, so that the second transport, on the same core,
  // finds a b [c] and previous() leads back to b.
  await app.time.advance(3000)
  transport.destroy()

  // engineIsReady() only asks whether initialize was ever called; without this the first
  // transport's call would pass for the second's.
  interruptions.initialize.mockClear()
  openTransport()
  transport.previous()
  await restore()
  await transport.lateInit()
  expect(layout(transport.playQueue)).toBe('a [b] c')
  expect(core.connectivityAppStart.playbackRelay.report).toHaveBeenCalledWith(true)
})

// With 'a gone' one of two tracks can be played, so one item is reported and the wish is 'active'.
// With 'gone' alone nothing is reported, and the wish is 'paused' for playNow but unchanged for
// addNext.
test.each<
  [PlayAction, string, string, consents: number, wish: string | undefined, items: number | undefined]
>([
  ['playNow', 'a b', '[a] b', 1, 'active', 2],
  ['playNow', 'a gone', '[a]', 1, 'active', 1],
  ['playNow', 'gone', '[]', 0, 'paused', undefined],
  ['queue', 'a', '[a]', 0, 'as before', 1],
  ['addNext', 'gone', '[]', 0, 'as before', undefined],
])('%s of %s makes %s', async (action, ids, expected, consents, desiredPlaybackState, items) => {
  await restore()
  await transport.lateInit()
  const told: unknown[] = []
  transport.subscribeOnError((_, ...error) => told.push(error))
  library.track('gone').isAvailableForPlayback = false
  transport.playTracks('album', action, 'track', library.offer(ids), { mixId: 'm' })
  expect(layout(transport.playQueue)).toBe(expected)
  expect(core.api.confirmDeviceTakeover).toHaveBeenCalledTimes(consents)
  expect(interruptions.notifyUserPlayAction.mock.calls).toEqual([[{ desiredPlaybackState }]])
  expect(reported.map(({ properties }) => [properties['item_count'], properties['mix_id']])).toEqual(
    items === undefined ? [] : [[items, 'm']],
  )
  await settle()
  expect(told).toEqual(ids === 'a gone' ? [['someTracksNotAvailableForPlayback', 'notApplicable']] : [])
})

test('a USB device is used when it is open, and left when it is gone', async () => {
  transport.transportPreferences.enableUsbDriverAndroid = true
  const reconfigure = vi.spyOn(transport.playbackEngine, 'reconfigureVOSK').mockResolvedValue()
  vi.spyOn(transport.playbackEngine, 'getUSBDeviceInfo').mockResolvedValue({ deviceId: 'dac' })
  await restore()
  await transport.lateInit()
  transport.playTracks('album', 'playNow', 'album', library.offer('a b'))
  await app.time.advance(5000)
  const steps: string[] = []
  transport.reconfigureEvent.subscribe(({ usbDeviceName, usbDeviceUnplugged }) =>
    steps.push(`${usbDeviceName} ${usbDeviceUnplugged}`),
  )
  const errors: string[] = []
  transport.subscribeOnDevError((_, { name }) => errors.push(name))
  // Forgets the calls made while starting, so that the two counted below come from the statuses
  // alone.
  reconfigure.mockClear()
  for (const status of [{ dac: 'requesting' }, { dac: 'granted', other: 'open' }, { dac: 'open' }, {}])
    await tell({ id: 'usb event', status })
  expect(steps).toEqual(['dac false', 'undefined true'])
  expect(reconfigure).toHaveBeenCalledTimes(2)
  expect(errors).toEqual(['usbDriverErrorOpeningDevice'])
  // Playback is paused where it stood, after the 5000 ms played above, and not taken back to the
  // beginning.
  expect([transport.pauseRequested, transport.currentTrackPosition]).toEqual([true, 5000])
})

test('the engine gets new sound settings soon, but not for every step of a slider', async () => {
  let gain = 0
  const set = vi.spyOn(transport.playbackEngine, 'setPlaybackSettings').mockReturnValue(true)
  const playbackSettings = { encodeForPlaybackEngine: () => ({ gain }) }
  Object.assign(core, { dspPresetsManager: { playbackSettingsNotifier: { playbackSettings } } })
  await restore()
  await transport.lateInit()
  const change = async (value: number, priority: DspSettingsChangePriority) => {
    gain = value
    bus.emit(new DspSettingsChangeEvent(priority))
    await app.time.advance(50)
  }
  for (let step = 1; step <= 6; step++) await change(step, 'interactive')
  await change(7, 'immediate')
  await change(7, 'immediate')
  await app.time.advance(1000)
  // 0 comes from lateInit(), 4 is the one value sent out of six slider steps 50 ms apart, and 7 is
  // the immediate change. The repeated 7 adds no call.
  expect(set.mock.calls.map(([text]) => JSON.parse(text).gain)).toEqual([0, 4, 7])
})

test('devices are passed on with what else is known of them, and nonsense isn’t', async () => {
  await restore()
  const report = { id: 'current device info', type: 'usbdac', alias: '', telephony: 'no' }
  tell({ ...report, deviceId: 'dac' })
  // Without a deviceId nothing is passed on, hence the single call below. In that call the empty
  // alias has become undefined and the type is spelled 'usbDAC'.
  tell(report)
  expect(devices.notifyAudioDeviceChange.mock.calls).toEqual([
    [{ name: 'dac', deviceId: 'dac', alias: undefined, type: 'usbDAC' }, { telephony: 'no' }],
  ])
})

test('a transport that ends leaves nobody waiting, and does nothing more', async () => {
  transport.playTracks('album', 'playNow', 'album', library.offer('a'))
  const ready = transport.lateInit()
  await engineIsReady()
  transport.destroy()
  await ready
  // Far beyond the 200 ms after which loading would begin, so zero loadState calls show that it
  // was given up.
  await app.time.advance(10_000)
  expect([layout(transport.playQueue), reports.loadState.mock.calls.length]).toEqual(['[]', 0])
})
