/*
 * Shows the benchmark result found in the shared store, as figures, percentiles and charts, and
 * offers it for sending as a text report. The view follows the store, so a result that arrives
 * later appears by itself. The figures come through the same helpers as the report, but the two
 * format times differently.
 */
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { DecimalFormat } from '#common/decimal_format.ts'
import { standardPercentiles, UiBenchmarkResult } from '#src/analytics/ui_benchmark_result.ts'
import { FrameTimingHistoryChart } from '#src/ui/performance/frame_timing_history_chart.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { ReadOut } from '../read_out.tsx'
import { ReportButton, type ReportingCore } from '../report_button.tsx'
import { benchmarkReport, frameMeasures, percentileText, totalLines } from './benchmark_report.ts'

/**
 * The first of each pair picks what the chart draws and serves as its key; the second is the
 * caption.
 */
const charts = [
  ['buildDuration', 'Build Time History'],
  ['rasterDuration', 'Rasterization Time History'],
] as const
/**
 * Shared by all renders, as it doesn't depend on the result.
 */
const inMilliseconds = new DecimalFormat('en-US')

/** What a benchmark of the screen has left in the store for developers. */
export function BenchmarkResults({ core }: { core: ReportingCore }) {
  // There may be no store. The hook is called all the same and before the early return, since
  // hooks must run in the same order on each render.
  const store = CommonEphemeralStore.instance
  useListenable(store)
  const result = store?.value('Aggregated_Benchmark_Result')
  // The store can hold anything under this name, or nothing; without a real result the section is
  // left out.
  if (!(result instanceof UiBenchmarkResult)) return null
  const { frames } = result.analyzer
  return (
    <View style={{ gap: 8 }}>
      <ReadOut lines={[`${result.averageFrameRate} frames / second`, ...totalLines(result)]} />
      {(['Total Frame Time', 'Frame Building', 'Frame Rasterization'] as const).map(title => (
        <View key={title}>
          <Text style={{ fontWeight: 700 }}>{title}</Text>
          <View style={{ flexDirection: 'row', justifyContent: 'space-between' }}>
            {standardPercentiles.map(percentile => {
              // A percentile without a time is shown as "?", where the report writes "null ms".
              const time = frameMeasures[title](result, percentile)
              return (
                <ReadOut
                  key={percentile}
                  lines={[
                    percentileText(percentile),
                    time === undefined ? '?' : `${inMilliseconds.format(time)}ms`,
                  ]}
                />
              )
            })}
          </View>
        </View>
      ))}
      {frames.length > 0 &&
        charts.map(([displayType, caption]) => (
          <View key={displayType}>
            <FrameTimingHistoryChart timings={frames} displayType={displayType} />
            <Text>{caption}</Text>
          </View>
        ))}
      <ReportButton
        core={core}
        title="UI Benchmark Results"
        data={() => benchmarkReport(result)}
        automationId="dev_panel_benchmark_submit"
      >
        Submit UI Benchmark Results
      </ReportButton>
    </View>
  )
}
