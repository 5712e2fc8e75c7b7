/*
 * Gathers frame timings in two analyzers: one for a log summary at intervals, one for analytics
 * about the page that is seen. Each batch goes through add, which decides by the clock whether a
 * summary or a page report is due. Notifications from pages and drawers go through follow, which
 * closes the running page analysis when the page changes or the last drawer goes. Both analyzers
 * are emptied after they are told of, so no frame counts twice in either.
 */
import { clock } from '#common/clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { FrameTimingAnalyzer } from '#src/analytics/frame_timing_analyzer.ts'
import { UiPerformanceAnalyticsEvent } from '#src/analytics/ui_performance_analytics_event.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { FrameTimings } from '#toolkit/frame_timing.ts'
import type { PageFrameTimingTargetChangeNotification } from './page_frame_timing_target.ts'

const summaryInterval = 45_000
const longestAnalysis = 60_000

/** Logs how smoothly the screen is drawn, and reports it page by page. */
export class FrameMonitor {
  readonly #frames = new FrameTimingAnalyzer()
  /**
   * Undefined until the first batch, which is therefore logged at once.
   */
  #lastSummary: number | undefined
  readonly #pageFrames = new FrameTimingAnalyzer()
  #pageName = ''
  #pageStart: number | undefined
  /** How many drawers lie over the page. */
  #pauses = 0

  add(timings: FrameTimings): void {
    this.#frames.addTimings(timings)
    const now = clock.elapsed()
    if (this.#lastSummary === undefined || now - this.#lastSummary > summaryInterval) this.#logSummary(now)
    // Covered frames have gone into the log's analyzer above, but must not count for the page.
    if (this.#pauses > 0) return
    this.#pageFrames.addTimings(timings)
    this.#pageStart ??= now
    if (now - this.#pageStart > longestAnalysis) this.#reportPage()
  }

  follow({ operation, targetName = '' }: PageFrameTimingTargetChangeNotification): void {
    if (operation === 'pauseCurrent') this.#pauses++
    else if (operation === 'setTarget') {
      // Must come before the new name is set: the frames so far belong to the old page.
      this.#reportPage()
      this.#pageName = targetName
    } else if (this.#pauses > 0 && --this.#pauses === 0) this.#reportPage()
  }

  #logSummary(now: number): void {
    this.#lastSummary = now
    const frames = this.#frames
    // A batch can be empty; the interval starts anew even then.
    if (frames.count === 0) return
    const averages = [
      ['frame build time (milliseconds)', frames.averageBuildDurationMs],
      ['frame rasterization time (milliseconds)', frames.averageRasterizationDurationMs],
      ['frame picture cache size (MB)', frames.averagePictureCacheSizeMbytes],
      ['vsync overhead (milliseconds)', frames.averageVsyncOverhead],
      ['total frame rendering time (async. aggregation) (milliseconds)', frames.averageTotalFrameTimeMs],
    ]
    Loggers.uiPerformance.info(
      `\n---\nFrame building/rendering performance for the last ${frames.count} frame(s) (${frames.totalTimeSpanMs}ms timespan):` +
        `${averages.map(([what, average]) => `\n\tAverage ${what}: ${average}`).join('')}\n---\n`,
    )
    frames.clear()
  }

  #reportPage(): void {
    // Set even when there is nothing to report, so the 60 seconds count from the page's change or
    // the end of a pause.
    this.#pageStart = clock.elapsed()
    if (this.#pageFrames.count === 0) return
    Analytics.report(new UiPerformanceAnalyticsEvent(this.#pageFrames, this.#pageName))
    this.#pageFrames.clear()
  }
}
