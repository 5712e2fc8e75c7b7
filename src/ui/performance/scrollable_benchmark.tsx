import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { unawaited } from '#common/failures.ts'
import { UiBenchmarkResult } from '#src/analytics/ui_benchmark_result.ts'
import { useAnswerOf } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { UiBenchmarkable } from './ui_benchmarkable.ts'

/** The `benchmarkIdentifier` of the scroller that is to be measured now. */
export interface BenchmarkableWidgetControl {
  readonly benchmarkIdentifier: string
}
const controlKey = inheritedKey<BenchmarkableWidgetControl | undefined>('benchmark control')

/** Stands above views that can be measured. With every other value, the run that goes on there ends. */
export const InheritedBenchmarkableWidgetControl = ({
  control,
  children,
}: {
  control: BenchmarkableWidgetControl | undefined
  children?: ReactNode
}) => (
  <Inherited of={controlKey} value={control}>
    {children}
  </Inherited>
)

export type BenchmarkableWidgetBenchmarkState = 'inactive'

/** Rises from a view that has been measured. */
export class BenchmarkableWidgetStatusNotification {
  readonly state: BenchmarkableWidgetBenchmarkState

  constructor(state: BenchmarkableWidgetBenchmarkState) {
    this.state = state
  }
}

const resultKey = 'Scrollable_Benchmark_Result'

class ScrollBenchmark extends UiBenchmarkable {
  readonly #context: ViewContext

  constructor(context: ViewContext) {
    super()
    this.#context = context
  }

  protected signalBenchmarkConclusion(): void {
    this.#context.notify(new BenchmarkableWidgetStatusNotification('inactive'))
  }

  protected processBenchmarkResult(result: UiBenchmarkResult): void {
    CommonEphemeralStore.instance?.put(result, resultKey)
  }
}

/** Pixels, and pixels a second. */
const farthest = 10_000
const pace = 2000

/** There and back. */
async function scrollThrough({ position }: ScrollHandle): Promise<void> {
  if (!position) return
  const { offset, maxExtent = 0 } = position
  const way = Math.min(maxExtent - offset, farthest)
  const motion = { duration: (way / pace) * 1000, curve: 'linear' } as const
  await position.animateTo(offset + way, motion)
  await position.animateTo(offset, motion)
}

/** Shows its children. When what stands above asks for it, it measures how smoothly they scroll. */
export function ScrollableBenchmark({
  controller,
  benchmarkIdentifier,
  children,
}: {
  controller: ScrollHandle
  benchmarkIdentifier: string | undefined
  children?: ReactNode
}) {
  const context = useViewContext()
  const control = useInherited(controlKey)
  const [benchmark] = useState(() => new ScrollBenchmark(context))
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what stands above begins or ends a run
  useEffect(() => {
    unawaited(benchmark.terminateBenchmark(), 'ending a benchmark')
    if (!control || control.benchmarkIdentifier !== benchmarkIdentifier) return
    // How far it reaches is known then.
    context.afterFrame(() => {
      const screen = context.read(screenKey)
      if (screen && context.read(controlKey) === control)
        unawaited(
          benchmark.runBenchmark(screen, () => scrollThrough(controller)),
          'a benchmark',
        )
    })
  }, [control])
  return children
}

/** Measures the scrollers of these names below it, one after the other, and leaves the sum to the developer panel. */
export function ScrollBenchmarkRuns({
  benchmarkIdentifiers,
  children,
}: {
  benchmarkIdentifiers: readonly string[]
  children?: ReactNode
}) {
  const store = CommonEphemeralStore.instance
  const latest = useAnswerOf(store, () => store?.value(resultKey))
  const [former] = useState(latest)
  const [results, setResults] = useState<readonly UiBenchmarkResult[]>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each result comes once
  useEffect(() => {
    if (latest === former || !(latest instanceof UiBenchmarkResult)) return
    const all = [...results, latest]
    setResults(all)
    if (all.length === benchmarkIdentifiers.length) store?.put(sumOf(all), 'Aggregated_Benchmark_Result')
  }, [latest])
  const benchmarkIdentifier = benchmarkIdentifiers[results.length]
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same one may be measured again
  const control = useMemo(
    () => (benchmarkIdentifier === undefined ? undefined : { benchmarkIdentifier }),
    [benchmarkIdentifier, results.length],
  )
  return (
    <InheritedBenchmarkableWidgetControl control={control}>{children}</InheritedBenchmarkableWidgetControl>
  )
}

function sumOf(results: readonly UiBenchmarkResult[]): UiBenchmarkResult {
  const duration = results.reduce((sum, { duration = 0 }) => sum + duration, 0)
  const timings = results.map(({ analyzer }) => ({
    frames: [...analyzer.frames],
    refreshRate: 0,
    pictureCache: 0,
  }))
  return new UiBenchmarkResult(duration, timings)
}
