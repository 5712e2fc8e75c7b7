/*
 * Draws frame times as a row of bars scaled to the highest of them, with a line at the time one
 * frame has at 60 Hz. Timings are cut to whole milliseconds, grouped into a limited number of
 * columns, and turned into fractions of the drawing's width and height.
 */
import type { PathStep } from '#toolkit/drawing.ts'
import type { FrameTiming } from '#toolkit/frame_timing.ts'
import { Drawing } from '#toolkit/views/drawing.ts'

const mostColumns = 400
/** What a frame may take where there are sixty a second. */
const reference = 1000 / 60

export interface FrameTimingHistoryChartProps {
  timings: readonly FrameTiming[]
  displayType: 'buildDuration' | 'rasterDuration'
}

/** For developers: how long each frame took. Where many share a column, the longest of them stands there. */
export function FrameTimingHistoryChart({ timings, displayType }: FrameTimingHistoryChartProps) {
  const times = timings.map(({ build, raster }) =>
    Math.trunc(displayType === 'buildDuration' ? build : raster),
  )
  // 1000 timings make groups of 3 and thus 334 columns; up to 400, each frame has its own.
  const group = Math.max(1, Math.ceil(times.length / mostColumns))
  const columns = Array.from({ length: Math.ceil(times.length / group) }, (_, index) =>
    Math.max(...times.slice(index * group, (index + 1) * group)),
  )
  // At least 1, so that bars of zero milliseconds don't divide by zero.
  const highest = Math.max(1, ...columns)
  const width = 1 / columns.length
  const bars = columns.map(
    (time, index): PathStep => [
      'rectangle',
      [index * width, 0],
      [1 - time / highest, 0],
      [width, 0],
      [time / highest, 0],
    ],
  )
  // With a highest bar of 20 the line lies about 0.17 from the top. With 10 it would lie above the
  // drawing, so it is left out below.
  const line = {
    steps: [['line', 0, [1 - reference / highest, 0], [1, 0], [1 - reference / highest, 0]]],
  } as const
  return (
    <Drawing
      accessibilityHidden
      marks={[
        { steps: bars, fill: 'rgba(50, 50, 128, 0.95)' },
        ...(reference <= highest ? [{ ...line, stroke: 'rgba(200, 40, 40, 0.55)', isCrisp: true }] : []),
      ]}
      style={{ height: 45, width: '100%' }}
    />
  )
}
