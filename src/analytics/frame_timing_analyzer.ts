/*
 * Collects the timings of drawn frames and works out averages, extremes and percentiles from them.
 * `addTimings` appends frames, and the statistics, apart from the time span, hand a `Measure` to
 * one of the four private helpers at the end. These go through the whole list at each reading, so
 * a result reflects the frames held at that moment.
 */
import type { FrameTiming, FrameTimings } from '#toolkit/frame_timing.ts'

type Measure = (timing: MeasuredFrame) => number
interface MeasuredFrame extends FrameTiming {
  /** In megabytes. */
  readonly pictureCacheSize: number
}

/**
 * The fraction goes before anything is summed: builds of 1.9 and 2.9 ms count as 1 and 2 and
 * average 1.5, not 2.4.
 */
const buildDuration: Measure = ({ build }) => Math.trunc(build)
const rasterizationDuration: Measure = ({ raster }) => Math.trunc(raster)
const totalFrameTime: Measure = ({ total }) => Math.trunc(total)

/** Tells how smoothly screens are drawn. Times are whole milliseconds; there must be frames before it is asked. */
export class FrameTimingAnalyzer {
  #frames: MeasuredFrame[]

  constructor({ initialTimings = [] }: { initialTimings?: readonly MeasuredFrame[] } = {}) {
    // The copy keeps later additions out of the caller's array; `clone` depends on it to get a
    // list of its own.
    this.#frames = [...initialTimings]
  }

  addTimings({ frames, pictureCache }: FrameTimings): void {
    // The size is given once for the whole batch, so its frames share it: 52,428,800 bytes become
    // 50.
    const pictureCacheSize = pictureCache / 2 ** 20
    this.#frames.push(...frames.map(frame => ({ ...frame, pictureCacheSize })))
  }

  clone(): FrameTimingAnalyzer {
    return new FrameTimingAnalyzer({ initialTimings: this.#frames })
  }

  clear(): void {
    // A new array rather than an emptied one, so a list obtained from `frames` before keeps its
    // content.
    this.#frames = []
  }

  get frames(): readonly FrameTiming[] {
    // The list itself, not a copy: it grows with `addTimings` until `clear` replaces it.
    return this.#frames
  }

  get count(): number {
    return this.#frames.length
  }

  get averageBuildDurationMs(): number {
    return this.#average(buildDuration)
  }
  get maxBuildDurationMs(): number {
    return this.#largest(buildDuration)
  }
  get minBuildDurationMs(): number {
    return this.#smallest(buildDuration)
  }

  get averageRasterizationDurationMs(): number {
    return this.#average(rasterizationDuration)
  }
  get maxRasterizationDurationMs(): number {
    return this.#largest(rasterizationDuration)
  }
  get minRasterizationDurationMs(): number {
    return this.#smallest(rasterizationDuration)
  }

  get averageTotalFrameTimeMs(): number {
    return this.#average(totalFrameTime)
  }
  get maxTotalFrameTimeMs(): number {
    return this.#largest(totalFrameTime)
  }
  get minTotalFrameTimeMs(): number {
    return this.#smallest(totalFrameTime)
  }

  get averageVsyncOverhead(): number {
    return this.#average(({ displayWait }) => Math.trunc(displayWait))
  }

  get averagePictureCacheSizeMbytes(): number {
    // Unlike the times, this keeps its fraction.
    return this.#average(({ pictureCacheSize }) => pictureCacheSize)
  }

  /** By the fractions asked for: 0.5 is the median. */
  buildDurationPercentiles(fractions: readonly number[]): Map<number, number> {
    return this.#percentiles(buildDuration, fractions)
  }
  rasterizationDurationPercentiles(fractions: readonly number[]): Map<number, number> {
    return this.#percentiles(rasterizationDuration, fractions)
  }
  totalFrameTimePercentiles(fractions: readonly number[]): Map<number, number> {
    return this.#percentiles(totalFrameTime, fractions)
  }

  /** From the beginning of the first frame to the end of the last. */
  get totalTimeSpanMs(): number {
    // Takes the first and last frames of the list without comparing times, so frames have to be
    // added in the order they were drawn. A first start at 1000 and a last at 1100.5 lasting 16.2
    // give 116.
    const last = this.#frames.at(-1)!
    return Math.trunc(last.start + last.total - this.#frames[0]!.start)
  }

  /**
   * Without frames this is 0 / 0, hence NaN, while the two below give -Infinity and Infinity.
   */
  #average(measure: Measure): number {
    return this.#frames.reduce((sum, frame) => sum + measure(frame), 0) / this.#frames.length
  }

  #largest(measure: Measure): number {
    return this.#frames.reduce((largest, frame) => Math.max(largest, measure(frame)), -Infinity)
  }

  #smallest(measure: Measure): number {
    return this.#frames.reduce((smallest, frame) => Math.min(smallest, measure(frame)), Infinity)
  }

  #percentiles(measure: Measure, fractions: readonly number[]): Map<number, number> {
    // `map` makes a new array, so sorting leaves the frames in their order. The comparison is
    // needed because a plain `sort` compares as text and puts 10 before 9.
    const values = this.#frames.map(measure).sort((a, b) => a - b)
    // Picks the nearest existing value and doesn't interpolate: of 5 values, 0.9 gives 0.9 * 4 =
    // 3.6, rounded to index 4, the largest. Fractions outside 0 to 1 count as the nearer end.
    const valueAt = (fraction: number) =>
      values[Math.round(Math.min(Math.max(fraction, 0), 1) * (values.length - 1))]!
    // The keys are the fractions as asked for, even those that were limited; a repeated one gives
    // a single entry.
    return new Map(fractions.map(fraction => [fraction, valueAt(fraction)]))
  }
}
