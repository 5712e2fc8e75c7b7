/*
 * Flattens the analyzer's figures into the properties of one analytics event. For total, build and
 * rasterization time the constructor passes minimum, maximum, average and percentiles to
 * timeProperties, which names them by a common prefix. The figures are read during construction,
 * so frames added to the analyzer later don't change them.
 */
import { Double } from '#common/double.ts'
import { AnalyticsEvent, type AnalyticsProperties } from './analytics_event.ts'
import type { FrameTimingAnalyzer } from './frame_timing_analyzer.ts'

const standardPercentiles = [25, 50, 75, 90, 99]
/**
 * These fractions are the keys of the percentile maps. The look-up in timeProperties repeats the
 * same division, so the floating-point keys match exactly.
 */
const fractions = standardPercentiles.map(percentile => percentile / 100)

/**
 * The map must hold an entry for each standard percentile, since the look-up asserts that it is
 * there. Double marks whole numbers as fractional ones: a minimum of 1 is still reported as FLOAT.
 * A prefix of frame_build_time gives names like frame_build_time_percentile25_ms.
 */
function timeProperties(
  name: string,
  min: number,
  max: number,
  average: number,
  percentiles: ReadonlyMap<number, number>,
): AnalyticsProperties {
  return {
    [`${name}_min_ms`]: new Double(min),
    [`${name}_max_ms`]: new Double(max),
    [`${name}_average_ms`]: new Double(average),
    ...Object.fromEntries(
      standardPercentiles.map(percentile => [
        `${name}_percentile${percentile}_ms`,
        new Double(percentiles.get(percentile / 100)!),
      ]),
    ),
  }
}

/** How smoothly a page was drawn. */
export class UiPerformanceAnalyticsEvent extends AnalyticsEvent {
  constructor(frames: FrameTimingAnalyzer, page: string) {
    super('tarnmobile.ui_performance', {
      properties: {
        analytics_event_version: '1.5.1',
        page,
        frame_count: frames.count,
        ...timeProperties(
          'frame_total_time',
          frames.minTotalFrameTimeMs,
          frames.maxTotalFrameTimeMs,
          frames.averageTotalFrameTimeMs,
          frames.totalFrameTimePercentiles(fractions),
        ),
        ...timeProperties(
          'frame_build_time',
          frames.minBuildDurationMs,
          frames.maxBuildDurationMs,
          frames.averageBuildDurationMs,
          frames.buildDurationPercentiles(fractions),
        ),
        ...timeProperties(
          'frame_rasterization_time',
          frames.minRasterizationDurationMs,
          frames.maxRasterizationDurationMs,
          frames.averageRasterizationDurationMs,
          frames.rasterizationDurationPercentiles(fractions),
        ),
      },
    })
  }
}
