/*
 * Checks the performance reports from end to end: frame timings through the analyzer into an
 * analytics event and a benchmark result, then the startup profiler and the text table. The frame
 * tests feed made-up timings whose sums can be done by hand. The profiler test runs on a virtual
 * clock, so its elapsed times are exact.
 */
import { expect, test, vi } from 'vitest'
import { PlainTextTable } from '#common/plain_text_table.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Analytics } from './analytics.ts'
import { AppStartupProfiler } from './app_startup_profiler.ts'
import { FrameTimingAnalyzer } from './frame_timing_analyzer.ts'
import { UiBenchmarkResult } from './ui_benchmark_result.ts'
import { UiPerformanceAnalyticsEvent } from './ui_performance_analytics_event.ts'

/**
 * Raster time is fixed at 2 ms, so the total differs from the build time by a constant and
 * expected totals follow from the builds.
 */
const frame = (start: number, build: number) => ({
  start,
  build,
  raster: 2,
  total: build + 2,
  displayWait: 0.5,
})

test('a page reports how long its frames took', () => {
  const analyzer = new FrameTimingAnalyzer()
  const builds = [9.9, 1.9, 2.1, 3, 4, 5, 6, 7, 8, 1]
  for (const [index, build] of builds.entries())
    analyzer.addTimings({ frames: [frame(1000 + 16 * index, build)], refreshRate: 60, pictureCache: 2 ** 21 })
  // Cache bytes become megabytes (2 ** 21 is 2), and the overhead of 0.5 ms counts as 0 whole
  // milliseconds. The span runs from the first start, 1000, to the end of the last frame, 1144 +
  // 3, which gives 147.
  expect(analyzer).toMatchObject({
    averagePictureCacheSizeMbytes: 2,
    averageVsyncOverhead: 0,
    totalTimeSpanMs: 147,
  })
  // Builds are cut to whole milliseconds and sorted: 1, 1, 2, 3, 4, 5, 6, 7, 8, 9. Half of ten is
  // index 5, so the value is 5. A fraction above 1 gives the largest value, and a repeated one
  // gives a single entry.
  expect(analyzer.buildDurationPercentiles([0.5, 0.5, 1.5])).toEqual(
    new Map([
      [0.5, 5],
      [1.5, 9],
    ]),
  )
  const event = new UiPerformanceAnalyticsEvent(analyzer.clone(), 'Home')
  const { properties } = JSON.parse(JSON.stringify(event.toJson()))
  // The average comes from the cut values: 46 / 10 is 4.6, where the raw builds would give 4.79.
  // The suffix of a key tells its type, so a whole number such as 1 still goes out as FLOAT.
  expect(properties).toMatchObject({
    'page:STRING': 'Home',
    'frame_count:INTEGER': 10,
    'frame_build_time_min_ms:FLOAT': 1,
    'frame_build_time_average_ms:FLOAT': 4.6,
    'frame_build_time_percentile99_ms:FLOAT': 9,
    'frame_total_time_max_ms:FLOAT': 11,
    'frame_rasterization_time_percentile25_ms:FLOAT': 2,
  })
})

test('a benchmark tells how smooth it was', () => {
  const frames = Array.from({ length: 120 }, (_, index) => frame(1000 + 16 * index, 3))
  const result = new UiBenchmarkResult(2000, [{ frames, refreshRate: 60, pictureCache: 0 }])
  // 120 frames in 2000 ms make 60 a second; there is one interval fewer than frames.
  expect([result.averageFrameRate, result.frameIntervals.length, result.frameTimestamps[2]]).toEqual([
    60, 119, 32,
  ])
  expect([result.frameTimeForPercentile(0.9), result.frameTimeForPercentile(0.95)]).toEqual([5, undefined])
  expect(new UiBenchmarkResult(0.9, [])).toMatchObject({ averageFrameRate: 0, frameCount: 0 })
})

test('the start of the application is reported once, step by step', async () => {
  const time = new VirtualClock().install()
  const report = vi.spyOn(Analytics, 'report')
  const profiler = new AppStartupProfiler()
  // Steps before start() are dropped, so the report is still empty here.
  profiler.reportEvent('too early')
  expect(profiler.generateReport()).toBe('-- Nothing to report --')
  profiler.start()
  await time.advance(234)
  profiler.reportEvent('  store opened')
  await time.advance(1000)
  profiler.end()
  // The second end() must not send a second event; the expected list has exactly one.
  profiler.end()
  time.restore()
  expect(report.mock.calls.map(([event]) => event.toJson())).toMatchObject([
    { type: 'tarnmobile.startup_time', properties: { 'startup_time_ms:INTEGER': 1234 } },
  ])
  report.mockRestore()
  // Real timestamps are masked by 23 letters, the width of their column. The share is the step's
  // own time over the total: 234 / 1234 is 18.96%.
  expect(profiler.generateReport().replaceAll(/\d{4}-\S+/g, 'T'.repeat(23))).toBe(
    [
      '| Event              | Timestamp               | Elapsed | Elapsed since last | %       |',
      '|--------------------|-------------------------|---------|--------------------|---------|',
      `| Startup initiated  | ${'T'.repeat(23)} |     0ms |                0ms |   0.00% |`,
      `|   store opened     | ${'T'.repeat(23)} |   234ms |              234ms |  18.96% |`,
      `| Startup completed  | ${'T'.repeat(23)} |  1234ms |             1000ms |  81.04% |`,
      '',
    ].join('\n'),
  )
})

test('tables are as wide as their widest texts', () => {
  const columns = [
    { title: 'Name', alignment: 'left', formatter: (row: number) => 'x'.repeat(row) },
    { title: 'Size', alignment: 'right', formatter: String },
  ] as const
  // Seven letters widen the first column from the 4 of its title to 7. Without rows the titles
  // alone set the widths.
  expect(new PlainTextTable([1, 7], columns).render()).toBe(
    '| Name    | Size |\n|---------|------|\n| x       |    1 |\n| xxxxxxx |    7 |\n',
  )
  expect(new PlainTextTable([], columns).render()).toBe('| Name | Size |\n|------|------|\n')
})
