/*
 * Checks the startup profiler against a clock that the test moves by hand, in one start that
 * succeeds and several that fail. Analytics is replaced by a spy that collects events in
 * `reported`, so both what is sent and what the developers' report says can be compared. The list
 * is shared by the tests and emptied after each.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { Analytics } from '#src/analytics/analytics.ts'
import type { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { givenQueueTrack } from '#src/playback/testing/queue_track.ts'
import { PlaybackStartupProfiler } from './playback_startup_profiler.ts'
import type { ZoneFacts } from './zone_properties.ts'

const app = givenTestApp()
const reported: AnalyticsEvent[] = []
vi.spyOn(Analytics, 'report').mockImplementation(event => void reported.push(event))
afterEach(() => void reported.splice(0))

const zoneFacts = { outputDevice: {} } as ZoneFacts
/**
 * Without a presets manager the profiler falls back to the phone as the device, which the report
 * shows as `internal Phone`.
 */
const givenProfiler = () => new PlaybackStartupProfiler({ dspPresetsManager: undefined, zoneFacts })

test("a start's time is told apart by its steps, as the engine corrects it", async () => {
  const profiler = givenProfiler()
  profiler.reportStart(givenQueueTrack({ trackId: 't', title: 'Song' }), 'initial')
  await app.time.advance(100)
  profiler.reportMetadataRequestStart()
  await app.time.advance(300)
  // 210 and 290 are the server's own times, kept as they are; the 300 of the request come from the
  // clock.
  profiler.reportMetadataRequestEnd({ playback_info_time: 210, media_url_time: 290 })
  profiler.reportPlaybackEngineData({
    mediaSource: 'core',
    mediaFormat: 'flac',
    sampleFormat: 'pcm',
    voskInitialised: true,
    resuming: false,
    initDecoderTime: 50,
    bufferingTime: 200,
  })
  await app.time.advance(400)
  for (const [name, time] of [
    ['feed stream', 10],
    ['feed stream', 15],
    ['output startup', 40],
  ] as const)
    profiler.reportPlaybackEngineTimeMeasurement(name, time)
  // The clock has run for 800 since the start, and 120 more make 920. This ends the start, so
  // `reportResult` below finds nothing to finish and a single event is expected.
  profiler.reportPlaybackEngineTimeMeasurement('playback startup adj', 120)
  profiler.reportResult(true)
  expect(reported.map(({ properties }) => properties)).toMatchObject([
    {
      time_overall: 920,
      time_overhead: 305,
      time_request_metadata: 300,
      time_feed_stream: 25,
      success: true,
      media_source: 'core',
      media_url_request_time: 290,
    },
  ])
  expect(profiler.generateProfilingReport()).toBe(`Playback startup profiler
1 core/flac pcm internal Phone mreq:[pbi:210,murl:290]
--> t track:[Song] album:[Album]
--> o:920 ?:305 c:0 m:300 d:50 b:200 u:0 f:25 s:40 r:y

Successful data points: 1; stats:
--> [o] overall avg:920ms stdev:0ms range:[920,920]
--> [?] overhead avg:305ms stdev:0ms range:[305,305]
--> [c] test cache avg:0ms stdev:0ms range:[0,0]
--> [m] req metadata avg:300ms stdev:0ms range:[300,300]
--> [d] init decoder avg:50ms stdev:0ms range:[50,50]
--> [b] buffering phase 1 avg:200ms stdev:0ms range:[200,200]
--> [u] buffering phase 2 avg:0ms stdev:0ms range:[0,0]
--> [f] feed stream avg:25ms stdev:0ms range:[25,25]
--> [s] start output avg:40ms stdev:0ms range:[40,40]

`)
})

test('failed starts are listed, and count in no statistics', () => {
  const profiler = givenProfiler()
  // Without a start there is nothing to end, and no data point comes of it.
  profiler.reportResult(false)
  expect(profiler.hasDataPoints).toBe(false)
  for (let start = 0; start < 5; start++) {
    profiler.reportStart(givenQueueTrack(), 'retry')
    profiler.reportResult(false)
  }
  expect(reported[0]?.properties).toMatchObject({ success: false, retry: true })
  const countOf = (limit: number) => profiler.generateProfilingReport({ limit }).match(/\[error\]/g)?.length
  // There are 5 starts. 0 sets no limit, 1 still shows one, 2 and 4 show one fewer than the limit,
  // and 9 would allow 8 but finds 5.
  expect([0, 1, 2, 4, 9].map(countOf)).toEqual([5, 1, 1, 3, 5])
  // With no success the statistics end after their heading.
  expect(profiler.dataPointsStats).toBe('Successful data points: 0; stats:\n')
})
