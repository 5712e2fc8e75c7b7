/*
 * Lays out an equaliser's graph with gain labels beside it and frequency labels below, and turns
 * the selected preset or given filter sections into the curve. The graph and the frequency labels
 * sit in two scroll views: the graph's own uses the position controller's scroller, and the
 * labels' can't be scrolled by hand but follows it. Both contents are sized by the same zoomed
 * box, so a label stays under its grid line. Labels and grid are memoised apart from the curve,
 * which may change with every move of a finger.
 */
import { memo, type ReactNode } from 'react'
import { isEqual } from '#common/equality.ts'
import type { IirSos } from '#common/iir_filter.ts'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import { secondOrderSections } from '#src/records/sound/parametric_eq.ts'
import type { ResponseRange } from '#toolkit/response_line.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { useSelectedPreset } from '../drawers/dsp_preset_change_builder.tsx'
import { type BandHandlers, DspEqualizerBandLocusStack } from './band_loci.tsx'
import { type EqualizerCore, locusEntriesFromParametricEqSettings } from './band_rules.ts'
import {
  type DspEqualizerAxisLabelSize,
  DspEqualizerAxisLabelView,
  DspEqualizerGraph,
  type DspEqualizerGraphForegroundStyle,
  DspEqualizerGrid,
} from './graph.tsx'
import { equalizerRange, placeOfFrequency, placeOfGain } from './graph_axes.ts'
import {
  type DspEqualizerGraphScrollViewPositionController,
  graphOverhang,
} from './graph_position_controller.ts'

export interface DspEqualizerGraphEditorViewProps extends BandHandlers {
  core: EqualizerCore
  positionController: DspEqualizerGraphScrollViewPositionController
  range?: ResponseRange
  /** Whether bands can be moved on the graph. */
  showBandLoci: boolean
  selectedBandId?: string
  curve?: number
  /** In place of what the selected preset's parametric equaliser does. */
  secondOrderSections?: readonly IirSos[]
  foregroundStyle?: DspEqualizerGraphForegroundStyle
  /** False while a finger draws the curve. */
  blendsChanges?: boolean
  /** Puts something around the graph, without its labels. */
  graphWrapper?: (graph: ReactNode) => ReactNode
  labelSize: DspEqualizerAxisLabelSize
}

/**
 * The height is that of the frequency labels' row, the width that of the gain labels' column.
 */
const labelSpaces = { standard: { height: 16, width: 22 }, large: { height: 24, width: 34 } }
const frequencies = [32, 64, 125, 250, 500, 1000, 2000, 4000, 8000, 16_000]

/**
 * There is a line every 6 dB, counted from the lowest gain: -24 to 24 gives trunc(48 / 6) + 1 = 9
 * lines. If the span isn't a multiple of 6, the top edge gets none: -10 to 10 gives -10, -4, 2 and
 * 8. The fixed frequencies aren't cut to the range, so it has to reach from 32 to 16,000 Hz.
 */
const linesOf = ({ minFrequency, minDb, maxDb }: ResponseRange) => ({
  frequencyLines: [minFrequency, ...frequencies],
  dbLines: Array.from({ length: Math.trunc((maxDb - minDb) / 6) + 1 }, (_, index) => minDb + 6 * index),
})

/**
 * The sign is written apart from the digits, which are padded to two: 6 becomes +06, -12 stays -12
 * and 0 becomes 00.
 */
const gainLabel = (gainDb: number) => {
  const digits = String(Math.abs(gainDb)).padStart(2, '0')
  return gainDb === 0 ? digits : `${gainDb > 0 ? '+' : '-'}${digits}`
}

/** An equaliser's curve with its axes, as high as there is room; with `showBandLoci` it can be edited. */
export function DspEqualizerGraphEditorView(props: DspEqualizerGraphEditorViewProps) {
  const { positionController, range = equalizerRange, labelSize, graphWrapper } = props
  const { height, width } = labelSpaces[labelSize]
  // The range is passed again after the props because theirs may be undefined, and everything
  // inside needs one.
  const graph = <DspEqualizerGraphScrollView {...props} range={range} />
  // The gain column ends `height + 8` above the bottom, which is the frequency row and the gap
  // over it, so its labels span exactly the height of the graph. The label row repeats the graph's
  // overhang as margin and padding; with other values the two would scroll out of step. Its labels
  // get the zoomed width, so 360 at a factor of 2 leaves them 720 to spread over.
  return (
    // Low tones are on the left wherever people write.
    <View style={{ flex: 1, flexDirection: 'row', gap: 18, direction: 'ltr' }}>
      <View style={{ width, marginBottom: height + 8 }}>
        <GainLabels range={range} size={labelSize} />
      </View>
      <View style={{ flex: 1, minWidth: 0, gap: 8 }}>
        <View style={{ flex: 1, minHeight: 0 }}>{graphWrapper ? graphWrapper(graph) : graph}</View>
        <Measured style={{ height }}>
          {({ width }) => (
            <ScrollView
              horizontal
              scrollEnabled={false}
              follows={{ handle: positionController.scroller }}
              style={{ flex: 1, marginHorizontal: -graphOverhang }}
              contentContainerStyle={{ paddingHorizontal: graphOverhang }}
            >
              <ZoomedBox positionController={positionController}>
                {zoomFactor => <FrequencyLabels range={range} size={labelSize} length={width * zoomFactor} />}
              </ZoomedBox>
            </ScrollView>
          )}
        </Measured>
      </View>
    </View>
  )
}

// What stands still while a finger draws isn't built again.

interface LabelsProps {
  range: ResponseRange
  size: DspEqualizerAxisLabelSize
}

/**
 * Compared with `isEqual`, not by identity, so that an equal range in a new object doesn't build
 * the labels again.
 */
const GainLabels = memo(({ range, size }: LabelsProps) => {
  const labels = linesOf(range).dbLines.map(gain => ({
    place: placeOfGain(range, gain),
    text: gainLabel(gain),
  }))
  return <DspEqualizerAxisLabelView orientation="vertical" size={size} labels={labels} />
}, isEqual)

const FrequencyLabels = memo(({ range, size, length }: LabelsProps & { length: number }) => {
  const format = new Intl.NumberFormat(SystemLocaleNumberFormat.numberFormatLocaleString, {
    notation: 'compact',
  })
  // The lowest frequency is written as 0, but its place is reckoned from the real value, as the
  // logarithm of 0 has no place on the axis.
  const labels = linesOf(range).frequencyLines.map(frequency => ({
    place: placeOfFrequency(range, frequency),
    text: format.format(frequency > range.minFrequency ? frequency : 0),
  }))
  return <DspEqualizerAxisLabelView orientation="horizontal" size={size} labels={labels} length={length} />
}, isEqual)

const Grid = memo(
  ({ range }: Pick<LabelsProps, 'range'>) => <DspEqualizerGrid range={range} {...linesOf(range)} />,
  isEqual,
)

function DspEqualizerGraphScrollView({
  range,
  ...props
}: DspEqualizerGraphEditorViewProps & { range: ResponseRange }) {
  const { core, positionController } = props
  const preset = useSelectedPreset(core)
  // Given sections win even when the list is empty; only without any does the preset count. With
  // no preset either, the curve has no filters.
  const sections =
    props.secondOrderSections ?? (preset ? secondOrderSections(preset.dspSettings.parametricEq) : [])
  // The order is the order of drawing: grid, curve, then the handles on top. The handles' entries
  // come from the core even when the curve is drawn from given sections.
  return (
    <ScrollView
      horizontal
      handle={positionController.scroller}
      // Handles at the edges are seen as a whole.
      style={{ flex: 1, margin: -graphOverhang }}
      contentContainerStyle={{ padding: graphOverhang }}
    >
      <ZoomedBox positionController={positionController}>
        <Grid range={range} />
        <DspEqualizerGraph
          range={range}
          secondOrderSections={sections}
          foregroundStyle={props.foregroundStyle}
          blendsChanges={props.blendsChanges}
        />
        {props.showBandLoci && (
          <DspEqualizerBandLocusStack
            {...props}
            range={range}
            lociEntries={locusEntriesFromParametricEqSettings(core)}
          />
        )}
      </ZoomedBox>
    </ScrollView>
  )
}

function ZoomedBox({
  positionController,
  children,
}: Pick<DspEqualizerGraphEditorViewProps, 'positionController'> & {
  children: ReactNode | ((zoomFactor: number) => ReactNode)
}) {
  // Only this box follows the controller. On a zoom React can keep the grid and curve elements it
  // was handed, while a function as child is called again with the new factor.
  useListenable(positionController)
  const { zoomFactor, motion } = positionController
  // The width is a share of the scroll view's content, so a factor of 2 makes the graph twice as
  // wide at an unchanged height.
  return (
    <View motion={motion} style={{ width: `${zoomFactor * 100}%`, height: '100%' }}>
      {typeof children === 'function' ? children(zoomFactor) : children}
      {/* A wide graph, too, ends before its window does. */}
      <View style={{ position: 'absolute', start: '100%', width: graphOverhang, height: 1 }} />
    </View>
  )
}
