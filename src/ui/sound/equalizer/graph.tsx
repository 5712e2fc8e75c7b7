import type { IirSos } from '#common/iir_filter.ts'
import { withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeColor, useThemeMotion, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { Along, Mark, PathStep } from '#toolkit/drawing.ts'
import type { ResponseRange } from '#toolkit/response_line.ts'
import { measureText, type TextStyle } from '#toolkit/text/measure_text.ts'
import { View } from '#toolkit/views/basic.ts'
import { Drawing } from '#toolkit/views/drawing.ts'
import { ResponseCurve } from '#toolkit/views/response_curve.ts'
import { placeOfFrequency, placeOfGain } from './graph_axes.ts'

const filling = { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 } as const

/** The curve only, or over an area, where it is faint. */
export type DspEqualizerGraphForegroundStyle = 'lineGraph' | 'filledGraph'

export interface DspEqualizerGraphProps {
  range: ResponseRange
  secondOrderSections: readonly IirSos[]
  /** Without one there is an area under a clear curve. */
  foregroundStyle?: DspEqualizerGraphForegroundStyle
  /** False while a finger draws it: the curve is then where the finger is. */
  blendsChanges?: boolean
}

/** How much louder or softer the equaliser makes each frequency. */
export function DspEqualizerGraph({
  range,
  secondOrderSections,
  foregroundStyle,
  blendsChanges = true,
}: DspEqualizerGraphProps) {
  const stroke = useThemeColor(colorIds.title) ?? '#ffffff'
  const fill = useThemeColor(colorIds.action) ?? '#0000ff'
  const blend = useThemeMotion('generalWidgetSwap')
  return (
    <ResponseCurve
      sections={secondOrderSections}
      range={range}
      blend={blendsChanges ? blend : undefined}
      fill={
        foregroundStyle === 'lineGraph'
          ? undefined
          : {
              from: [0, 0],
              to: [0, 1],
              stops: [
                { at: 0, color: withOpacity(fill, 0.5) },
                { at: 1, color: withOpacity(fill, 0) },
              ],
            }
      }
      motion={useThemeMotion('fastGeneralColorTransition')}
      style={[filling, { color: foregroundStyle === 'filledGraph' ? withOpacity(stroke, 0.3) : stroke }]}
    />
  )
}

export interface DspEqualizerGridProps {
  range: ResponseRange
  /** In Hz; both ends of the range have a line too. */
  frequencyLines: readonly number[]
  dbLines: readonly number[]
}

export function DspEqualizerGrid({ range, frequencyLines, dbLines }: DspEqualizerGridProps) {
  const color = useThemeColor(colorIds.title) ?? '#ffffff'
  const { minFrequency, maxFrequency, minDb, maxDb } = range
  const rows = maxDb > minDb ? dbLines.map(gain => placeOfGain(range, gain)) : []
  const frequencies = new Set([minFrequency, ...frequencyLines, maxFrequency])
  const columns =
    maxFrequency > minFrequency ? [...frequencies].map(frequency => placeOfFrequency(range, frequency)) : []
  const lines: PathStep[][] = [
    ...rows.map((y): PathStep[] => [['line', 0, [y, 0], [1, 0], [y, 0]]]),
    ...columns.map((x): PathStep[] => [['line', [x, 0], 0, [x, 0], [1, 0]]]),
  ]
  return (
    <Drawing
      accessibilityHidden
      marks={lines.map(steps => ({ steps, stroke: withOpacity(color, 0.1), isCrisp: true }))}
      style={filling}
    />
  )
}

export type DspEqualizerAxisLabelSize = 'standard' | 'large'

const labelLooks = {
  standard: { textId: styleIds.text.body3, colorId: colorIds.tertiaryText },
  large: { textId: styleIds.text.body1, colorId: colorIds.title },
}

interface AxisLabel {
  /** A part of the axis. */
  place: number
  text: string
}

/** Some languages write large numbers out, and then not all have room beside each other. */
function labelsApart(labels: readonly AxisLabel[], length: number, style: TextStyle = {}): AxisLabel[] {
  let end = Number.NEGATIVE_INFINITY
  return labels.filter(({ place, text }) => {
    const half = measureText(text, style).width / 2
    const isClear = place * length - half >= end + 2
    if (isClear) end = place * length + half
    return isClear
  })
}

export interface DspEqualizerAxisLabelViewProps {
  orientation: 'horizontal' | 'vertical'
  size: DspEqualizerAxisLabelSize
  labels: readonly AxisLabel[]
  /** Of a horizontal axis, in pixels: labels that would touch those before them are left out. */
  length?: number
}

/** Texts along an axis, each with its middle at its place; they may reach beyond the ends. */
export function DspEqualizerAxisLabelView({
  orientation,
  size,
  labels,
  length = Number.POSITIVE_INFINITY,
}: DspEqualizerAxisLabelViewProps) {
  const { textId, colorId } = labelLooks[size]
  const font = useThemeSpec('text', textId)?.style
  const color = useThemeColor(colorId)
  const look = {
    color,
    fontFamily: font?.fontFamily,
    fontSize: font?.fontSize,
    fontWeight: font?.fontWeight as number | undefined,
  }
  const shown = length < Number.POSITIVE_INFINITY ? labelsApart(labels, length, font) : labels
  const marks = shown.map(({ place, text }): Mark => {
    const along: Along = [place, 0]
    return orientation === 'horizontal'
      ? { ...look, text, x: along, y: 0, alignment: 'topCenter' }
      : { ...look, text, x: [1, 0], y: along, alignment: 'centerEnd' }
  })
  return (
    <View accessibilityHidden style={{ flex: 1 }}>
      <Drawing marks={marks} style={filling} />
    </View>
  )
}
