/*
 * Drives FrameMonitor with made-up frames on a virtual clock and compares what reaches analytics
 * and the log. Page reports and log summaries are checked side by side, since they count different
 * frames: covered ones are left out of the first alone.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { FrameMonitor } from './frame_monitor.ts'
import { PageFrameTimingTargetChangeNotification as Change } from './page_frame_timing_target.ts'

afterEach(() => vi.restoreAllMocks())

test('frames count for the page that is seen, and not while drawers cover it', async () => {
  const time = new VirtualClock().install()
  const reports: unknown[] = []
  vi.spyOn(Analytics, 'report').mockImplementation(({ properties }) => {
    reports.push([properties['page'], properties['frame_count']])
  })
  const log = vi.spyOn(Loggers.uiPerformance, 'info').mockImplementation(() => {})
  const monitor = new FrameMonitor()
  const draw = (count: number) => {
    // Only the number of frames matters here, so they are all the same.
    const frame = { start: 0, build: 4, raster: 2, total: 6, displayWait: 0 }
    monitor.add({ frames: Array(count).fill(frame), refreshRate: 60, pictureCache: 0 })
  }
  monitor.follow(new Change('setTarget', 'Home'))
  draw(3)
  monitor.follow(new Change('pauseCurrent'))
  // Two drawers lie over the page now, so one resume must not be enough to end the pause.
  monitor.follow(new Change('pauseCurrent'))
  draw(5)
  monitor.follow(new Change('resumeCurrent'))
  expect(reports).toEqual([])
  monitor.follow(new Change('resumeCurrent'))
  // The five frames drawn under the drawers are missing from the page's count.
  expect(reports).toEqual([['Home', 3]])
  expect(log).toHaveBeenCalledTimes(1)
  draw(1)
  // More than both the 45 seconds between summaries and the 60 seconds of a page's analysis, so
  // the next frame sets off both.
  await time.advance(61_000)
  draw(1)
  // Both frames were reported by the time limit already, so the change of page adds no empty
  // report.
  monitor.follow(new Change('setTarget', 'Search'))
  expect(reports).toEqual([
    ['Home', 3],
    ['Home', 2],
  ])
  expect(log).toHaveBeenCalledTimes(2)
  time.restore()
})
