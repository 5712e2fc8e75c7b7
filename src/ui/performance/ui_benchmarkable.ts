import { clock } from '#common/clock.ts'
import { UiBenchmarkResult } from '#src/analytics/ui_benchmark_result.ts'
import type { FrameTimings } from '#toolkit/frame_timing.ts'
import { followFrameTimings } from '#toolkit/tree/frame_timings.ts'
import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'

interface Run {
  readonly startTime: number
  readonly pendingWork: Promise<unknown>
  readonly frameTimings: FrameTimings[]
  readonly unfollow: () => void
}

/** The page tells of frames once a second. */
const untilAllAreTold = 1500

/** Measures how smoothly the screen is drawn while something is done to a view. */
export abstract class UiBenchmarkable {
  #run: Run | undefined

  get isBenchmarking(): boolean {
    return this.#run !== undefined
  }

  /** Tells the views above that a run has ended. */
  protected abstract signalBenchmarkConclusion(): void
  protected abstract processBenchmarkResult(result: UiBenchmarkResult): void

  /** A run lasts as long as `work`. */
  async runBenchmark(tree: ScreenTree, work: () => Promise<unknown>): Promise<void> {
    await this.terminateBenchmark()
    const frameTimings: FrameTimings[] = []
    const unfollow = followFrameTimings(tree, timings => frameTimings.push(timings))
    this.#run = { startTime: clock.now(), frameTimings, unfollow, pendingWork: work() }
    await this.terminateBenchmark()
  }

  /** Ends the run that goes on, once its work is done. */
  async terminateBenchmark(): Promise<void> {
    const run = this.#run
    if (!run) return
    await Promise.allSettled([run.pendingWork])
    if (this.#run === run) this.#end(run)
  }

  #end({ startTime, frameTimings, unfollow }: Run): void {
    this.#run = undefined
    const endTime = clock.now()
    this.signalBenchmarkConclusion()
    clock.after(untilAllAreTold, () => {
      unfollow()
      const own = frameTimings.map(timings => ({
        ...timings,
        frames: timings.frames.filter(({ start }) => start >= startTime && start <= endTime),
      }))
      this.processBenchmarkResult(new UiBenchmarkResult(endTime - startTime, own))
    })
  }
}
