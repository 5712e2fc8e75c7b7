/*
 * Checks the playback diagnostics from the bus inward: most tests emit events as the engine and
 * the play queue would, then read the slots, the log or the gathered analytics. A fresh
 * `EventHandlersManager` over a hand-made core listens during each test, and `Analytics.report` is
 * replaced so that events land in `reported`. The last two groups of tests leave the bus aside and
 * call the reporting functions directly. Time comes from the test app's clock, so ages and
 * durations are exact.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Double } from '#common/double.ts'
import { setFailureSink } from '#common/failures.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { TrackRequestFailureEvent } from '#src/library/objects/play_behavior.ts'
import { Logger, type LogRecord } from '#src/logging/logger.ts'
import { SmartDownloadPreferences } from '#src/preferences/download_preferences.ts'
import { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import { PlaybackAnalytics } from '#src/transport/analytics/playback_analytics.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { PlayHistoryFeedback } from '../play_history_feedback.ts'
import { givenQueueTrack } from '../testing/queue_track.ts'
import { EventHandlersManager } from './event_handlers_manager.ts'
import type { PlayingCore } from './playback_event_handler.ts'

const app = givenTestApp()
let reported: AnalyticsEvent[] = []
let stored: ReturnType<typeof temporaryStore>
let core: PlayingCore
let manager: EventHandlersManager

beforeEach(() => {
  reported = []
  // The callback reads the variable `reported` at each call, so it fills the new array that the
  // line above has just put there.
  vi.spyOn(Analytics, 'report').mockImplementation(event => void reported.push(event))
  stored = temporaryStore()
  // Just the parts that the handlers read. The play queue's 'stopped' becomes the handler's first
  // state, which a later test expects back as `previousState`.
  core = {
    store: stored.store,
    zoneFacts: {
      zoneId: 'lumo',
      isPlaybackActive: true,
      streamingQuality: 'cd',
      isUsbDriverEnabled: false,
      outputDevice: { type: 'internal', name: 'Phone' },
      mqa: undefined,
      headphoneEqualizer: undefined,
    },
    transport: { playQueue: { state: 'stopped' } },
  }
  manager = new EventHandlersManager(core)
})
// One test disposes the manager itself and another closes the store, so both have to bear being
// ended a second time here.
afterEach(() => {
  manager.dispose()
  stored[Symbol.dispose]()
  vi.restoreAllMocks()
})

/**
 * Waits until the work set off by the event has settled, so that a test can look at the outcome on
 * its next line.
 */
async function emit(type: string, payload?: unknown) {
  bus.emit(new Event(type, payload))
  await settle()
}

/**
 * Has no `trackId`, which a test adds in the engine's own spelling.
 */
const engineFormat = {
  id: 1,
  sampleRate: 44_100,
  bitsPerSample: 16,
  channelCount: 2,
  format: 'FLAC',
  contentSource: 'Local',
}

// The engine's id loses its last part, "-lossyHigh", and leaves "59-1-ab-cd", which is the track's
// id with "-" for ":". The dash inside "ab-cd" must not disturb this.
test('a queued track that begins to play brings along what the engine told of it', async () => {
  const { playSlot, queueSlot } = manager.playbackEventHandler
  const trackId = '59:1:ab-cd'
  const engineId = '59-1-ab-cd-lossyHigh'
  const track = givenQueueTrack({ trackId })
  await emit('playback.qslot.target', { track })
  await emit('playback.engine.trackFormat', { ...engineFormat, trackId: engineId })
  await emit('playback.engine.buffering', { trackId: engineId, id: 1, secsBuffered: 4.5, bufferTarget: 10 })
  await emit('playback.engine.cacheTest', { trackId: 'other-cd', id: 1, fullyCached: true })
  // Two entries: the target and the format. Buffering changes numbers without leaving a line, and
  // the cache test names a track that neither slot holds, so it is dropped.
  expect(queueSlot.history).toHaveLength(2)

  await emit('playback.pslot.tstate', { targetLoadState: 'SentToPBE', targetRequestId: 1 })
  await emit('playback.pslot.pbe', 'Playing')
  await emit('playback.pslot.target', { track })
  // 44,100 Hz is rounded to 44, and 4.5 of 10 seconds make 45.0%. Both came from the queued slot
  // along with the target.
  expect(playSlot.status).toBe('playing Local FLAC 16/44 2ch [buff: 45.0%] - track "Song"')
  await emit('playback.pslot.tstate', { targetLoadState: 'ReadyToLoad', targetRequestId: 2 })
  await emit('playback.pslot.target')
  // The feedback is still 'Playing', but it counts only while the state is 'SentToPBE'. With no
  // target the format is gone, which leaves two spaces, and a buffer target of 0 gives 0.0%.
  expect(playSlot.status).toBe('ready to load  [buff: 0.0%] - No playable target')
})

test('the history is told newest first, with repeated lines as one', async () => {
  const { playSlot } = manager.playbackEventHandler
  for (let time = 0; time < 5; time++) await emit('playback.pslot.pbe', 'Time')
  await app.time.advance(65_000)
  await emit('playback.engine.voskoutput', { state: 'Open' })
  await app.time.advance(694_000)
  // The output opened 694 s ago, which is 11m 34s. The five equal lines lie another 65 s back, at
  // 759 s or 12m 39s.
  expect(playSlot.historySummary).toBe('[11m 34s ago] VOSK Open\n(5) [12m 39s ago] time\n')
  for (let time = 0; time < 20; time++)
    for (const word of ['Loading', 'Info']) await emit('playback.pslot.pbe', word)
  // The two words alternate, so none of the 40 new entries can be joined with its neighbour, and
  // the summary stops at 30 lines.
  expect(playSlot.historySummary.match(/\n/g)).toHaveLength(30)
})

test('the log warns of nothing but what is unknown', async () => {
  const warnings: string[] = []
  const logger = Logger.named('PlaybackEventHandler')
  const hear = ({ message }: LogRecord) => warnings.push(message)
  logger.addListener(hear)
  // This event and the next have a case of their own that does nothing. The tempo has the right
  // prefix but no case, so it is the one that is warned of.
  await emit('playback.user_paused', true)
  bus.emit(new TrackRequestFailureEvent())
  await emit('playback.tempo', 3)
  logger.removeListener(hear)
  expect(warnings).toEqual(['unhandled playback event: playback.tempo 3'])
})

test('the last change of the queue is remembered', async () => {
  const handler = manager.playbackEventHandler
  await emit('playback.playqueue.state', 'playing')
  await app.time.advance(1000)
  // The same state again is no change: it must neither move 'playing' into `previousState` nor
  // start the time anew, or the result would be 0 instead of 1000.
  await emit('playback.playqueue.state', 'playing')
  expect([handler.previousState, handler.state, handler.timeSinceStateChange]).toEqual([
    'stopped',
    'playing',
    1000,
  ])
})

test('a failure is reported with what the track knows of it, once', async () => {
  const error = TransportError.playbackFailedError
  const engineFailure = { errorCode: '7', errorDesc: 'no host' }
  // The failure carries the same error that is emitted below, which is how the slot knows that it
  // belongs to it.
  const track = givenQueueTrack({}, { failure: { errorCode: error, playbackTrackId: 'T', engineFailure } })
  await emit('playback.pslot.target', { track })
  await emit('playback.error', error)
  await emit('playback.error', error)
  // The first report takes the engine's code '7' from the track and removes the failure there, so
  // the second has the type alone.
  expect(
    reported.map(({ properties }) => [properties['playback_failure_type'], properties['error_code']]),
  ).toEqual([
    ['playback_failed_error', '7'],
    ['playback_failed_error', undefined],
  ])
})

test('the decoder meter and the smart-download settings reach analytics with their kinds', async () => {
  await emit('metering.mqa.core_decoder_usage', { seconds: 3 })
  const smart = new SmartDownloadPreferences(app.preferences)
  smart.enabled = true
  smart.maxTotalContentSize = 7
  await settle()
  // Ends the listening before the last change, so `enabled = false` must leave no fourth event.
  manager.dispose()
  smart.enabled = false
  await settle()
  expect(reported.map(event => event.toJson()['properties'])).toEqual([
    { 'duration_seconds:FLOAT': new Double(3) },
    { 'enabled:BOOLEAN': true, 'analytics_event_version:STRING': '1.0.0' },
    { 'storage_budget:INTEGER': 7, 'analytics_event_version:STRING': '1.0.0' },
  ])
})

// Each row gives a signal path, whether the play came from the cache, and the properties looked
// for. A missing path and an empty one differ: 'none' against 'lossless'. The same downloaded
// source counts as 'downloaded' or 'cache' depending on the flag.
test.each([
  [undefined, false, { signal_path_quality: 'none' }],
  [[], false, { signal_path_quality: 'lossless' }],
  [
    [{ type: 'source', content_source: 'LOCAL' }, { quality: 'high' }, { quality: 'low' }],
    false,
    { signal_path_quality: 'low', media_source: 'core' },
  ],
  [[{ type: 'source', is_downloaded: true }], false, { media_source: 'downloaded' }],
  [[{ type: 'source', is_downloaded: true }], true, { media_source: 'cache' }],
  [[{ type: 'source', sample_rate: 44_100 }], false, { media_source: 'unknown', sample_rate: 44_100 }],
])('a play over %j (cached: %s) is reported as %j', (signalPath, cached, expected) => {
  PlaybackAnalytics.reportTrackPlayed(core, 60, cached, signalPath, givenQueueTrack())
  // Compares the named properties only; others may be there as well.
  expect(reported[0]?.properties).toMatchObject(expected)
})

test('a play reaches the history also when analytics fails', () => {
  const plays: never[] = []
  // `plays` is handed in to collect what the track's history is told.
  const ttrack = givenQueueTrack({ trackId: 't' }, { agent: 'radio' }, plays)
  const feedback: PlayHistoryFeedback = {
    ttrack,
    playTime: 60,
    data: PlaybackSessionData.tarnMobile('api:x', undefined, 'cd'),
    deviceId: 'phone',
    signalPath: undefined,
    playedFromCache: false,
    format: undefined,
    startedAt: undefined,
    endedAt: undefined,
    ranges: undefined,
  }
  // With this download on record, requested as 'smart', the first report can say
  // `is_smart_download`.
  stored.store.box(TrackDownloadEntity).put(
    new TrackDownloadEntity({
      trackId: 't',
      referencedBy: [],
      dbStatus: 'completed',
      requestContext: 'smart',
    }),
  )
  PlayHistoryFeedback.report(feedback, core)
  // From here on the download can't be looked up, so the second report fails on its analytics
  // side. The empty sink keeps that expected failure from counting against the test, and is taken
  // away again afterwards.
  stored.store.close()
  setFailureSink(() => {})
  PlayHistoryFeedback.report(feedback, core)
  setFailureSink(undefined)
  expect(
    reported.map(({ properties }) => [properties['playback_object'], properties['is_smart_download']]),
  ).toEqual([['tarn_radio', true]])
  // Two plays against one analytics event: the history got the second play although its analytics
  // failed.
  expect(plays).toMatchObject([{ playedHow: 'radio' }, { playedHow: 'radio' }])
})
