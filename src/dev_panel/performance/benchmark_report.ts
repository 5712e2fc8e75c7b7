/*
 * Turns the result of a UI benchmark into plain text: a few totals, then a table with a row for
 * each standard percentile and a column for each measure. The measures, percentile names and
 * totals are exported because the results view shows the same figures, so a change here shows up
 * in both places.
 */
import { PlainTextTable } from '#common/plain_text_table.ts'
import { standardPercentiles, type UiBenchmarkResult } from '#src/analytics/ui_benchmark_result.ts'

/** What is measured of each frame, and how a result is asked for it. */
export const frameMeasures = {
  'Frame Building': (result: UiBenchmarkResult, percentile: number) =>
    result.buildDurationForPercentile(percentile),
  'Frame Rasterization': (result: UiBenchmarkResult, percentile: number) =>
    result.rasterizationDurationForPercentile(percentile),
  'Total Frame Time': (result: UiBenchmarkResult, percentile: number) =>
    result.frameTimeForPercentile(percentile),
} as const

/**
 * Takes a fraction, not a percentage: 0.9 becomes "90th".
 */
export const percentileText = (percentile: number) => `${(percentile * 100).toFixed(0)}th`

/**
 * A result without a duration counts as 0 ms; fractions are cut off, not rounded, so 1234.9 gives
 * 1234.
 */
export const totalLines = ({ frameCount, duration = 0 }: UiBenchmarkResult) => [
  `Total frames: ${frameCount}`,
  `Total duration: ${Math.trunc(duration)} ms`,
]

/** For the maker. */
export function benchmarkReport(result: UiBenchmarkResult): string {
  const { analyzer, averageFrameRate, frameCount } = result
  // Without frames there is no longest or shortest build, so both lines say 0.00 ms.
  const longest = frameCount > 0 ? analyzer.maxBuildDurationMs : 0
  const shortest = frameCount > 0 ? analyzer.minBuildDurationMs : 0
  const table = new PlainTextTable(standardPercentiles, [
    { title: 'Percentile', alignment: 'right', formatter: percentileText },
    ...Object.entries(frameMeasures).map(([title, timeOf]) => ({
      title,
      alignment: 'right' as const,
      // A time of 8.26 is written as "8.3 ms", a missing one as "null ms".
      formatter: (percentile: number) => `${timeOf(result, percentile)?.toFixed(1) ?? null} ms`,
    })),
  ])
  const lines = [
    `Average frame rate: ${averageFrameRate.toFixed(2)} frames / second`,
    ...totalLines(result),
    `Max build time: ${longest.toFixed(2)} ms`,
    `Min build time: ${shortest.toFixed(2)} ms`,
    '```',
    table.render(),
    '```',
  ]
  // The last line gets its line break too, behind the closing fence.
  return lines.map(line => `${line}\n`).join('')
}
