/*
 * Turns batches of frame timings into the figures of one benchmark: frame rate, intervals and
 * percentiles. The constructor computes the lists and percentile maps once, and the methods look
 * them up or derive from them. Frames count in the order in which the batches give them.
 */
import type { FrameTimings } from '#toolkit/frame_timing.ts'
import { FrameTimingAnalyzer } from './frame_timing_analyzer.ts'

export const standardPercentiles = [0.25, 0.5, 0.75, 0.9, 0.99]

/** How smoothly the screen was drawn while something was done to it. All times are milliseconds. */
export class UiBenchmarkResult {
  readonly duration: number | undefined
  /** When each frame began, counted from the first. */
  readonly frameTimestamps: readonly number[]
  readonly frameIntervals: readonly number[]
  /**
   * Field initialisers run before the constructor's body, which therefore finds the analyzer
   * ready.
   */
  readonly analyzer = new FrameTimingAnalyzer()
  readonly #frameTimes: ReadonlyMap<number, number>
  readonly #buildDurations: ReadonlyMap<number, number>
  readonly #rasterizationDurations: ReadonlyMap<number, number>

  constructor(duration: number | undefined, timings: readonly FrameTimings[]) {
    const { analyzer } = this
    for (const batch of timings) analyzer.addTimings(batch)
    const starts = timings.flatMap(({ frames }) => frames.map(({ start }) => start))
    this.duration = duration
    this.frameTimestamps = starts.map(start => start - starts[0]!)
    // After slice(1) the index points at the previous frame in the full list: starts 1000, 1016,
    // 1032 give 16, 16.
    this.frameIntervals = starts.slice(1).map((start, before) => start - starts[before]!)
    // Without frames no percentile is asked for, so the maps stay empty and look-ups give
    // undefined.
    const percentiles = analyzer.count > 0 ? standardPercentiles : []
    this.#frameTimes = analyzer.totalFrameTimePercentiles(percentiles)
    this.#buildDurations = analyzer.buildDurationPercentiles(percentiles)
    this.#rasterizationDurations = analyzer.rasterizationDurationPercentiles(percentiles)
  }

  get frameCount(): number {
    return this.frameTimestamps.length
  }

  /** Frames a second. */
  get averageFrameRate(): number {
    // A missing duration counts as 0. Below one millisecond the rate is 0, which also avoids a
    // division by zero.
    const { duration = 0, frameCount } = this
    return duration < 1 ? 0 : (frameCount / duration) * 1000
  }

  // — For 0.25, 0.5, 0.75, 0.9 and 0.99; none for any other —

  frameTimeForPercentile(percentile: number): number | undefined {
    return this.#frameTimes.get(percentile)
  }
  buildDurationForPercentile(percentile: number): number | undefined {
    return this.#buildDurations.get(percentile)
  }
  rasterizationDurationForPercentile(percentile: number): number | undefined {
    return this.#rasterizationDurations.get(percentile)
  }
}
