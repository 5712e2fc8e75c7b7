/*
 * A gallery page that measures how a list of a thousand rows scrolls and shows the outcome. A tap
 * raises the run count, which mounts the benchmark runs anew around the list; the result comes
 * back through the shared ephemeral store, not from the runs themselves.
 */
import { useState } from 'react'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { UiBenchmarkResult } from '#src/analytics/ui_benchmark_result.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { ScrollBenchmarkRuns } from '#src/ui/performance/scrollable_benchmark.tsx'
import { useAnswerOf } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { StandardScrollView } from './standard_scroll_view.tsx'

/**
 * The runs and the scroll view must carry the same identifier, so both take it from here.
 */
const list = 'list'

/** Says how smoothly a list scrolls here; any page with a `benchmarkIdentifier` may take its place. */
function ScrollBenchmark() {
  // Must come before `instance` is read, which the next line takes to be there.
  CommonEphemeralStore.initialize()
  const store = CommonEphemeralStore.instance!
  const result = useAnswerOf(store, () => store.value('Aggregated_Benchmark_Result'))
  // Zero means nobody has asked yet, so no identifiers are handed over. The first tap makes it 1:
  // the key changes and the list is named twice.
  const [runs, setRuns] = useState(0)
  return (
    <View style={{ height: 600 }}>
      <View style={{ padding: 16, gap: 8 }}>
        <PrimaryButton automationId="measure" onTap={() => setRuns(runs + 1)}>
          Measure
        </PrimaryButton>
        <BodyText bodyTextType="bodyText2" automationId="measured">
          {result instanceof UiBenchmarkResult
            ? `${result.frameCount} frames, ${result.averageFrameRate.toFixed(1)} a second`
            : 'Not measured yet'}
        </BodyText>
      </View>
      <ScrollBenchmarkRuns key={runs} benchmarkIdentifiers={runs > 0 ? [list, list] : []}>
        <StandardScrollView benchmarkIdentifier={list}>
          <LazyList
            count={1000}
            rowExtent={56}
            render={index => <BodyText bodyTextType="bodyText2">{`Row ${index + 1}`}</BodyText>}
          />
        </StandardScrollView>
      </ScrollBenchmarkRuns>
    </View>
  )
}

export const benchmarkPages = routedPages('scroll benchmark', () => <ScrollBenchmark />)
