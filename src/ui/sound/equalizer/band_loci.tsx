/*
 * Lays the handles of the equaliser's bands over the graph, with a tooltip that tells the values
 * of the selected one. Each band's place is kept as a fraction of the graph, so handles stand by
 * percentages, while tooltips need the measured size to be kept within it. Touches go the other
 * way: a handle calls one lasting set of handlers, which turns the place of the finger into a
 * frequency and a gain and passes them to the callbacks of the latest props. A drag has to begin
 * with `beginDrag`, because that notes the curve against which its later steps are checked.
 */
import { memo, useRef, useState } from 'react'
import { isEqual } from '#common/equality.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { reportInput, UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { MotionStreak } from '#src/ui/controls/motion_streak.tsx'
import { AnimatedScaleVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { TooltipBubble } from '#src/ui/tooltips/tooltip_bubble.tsx'
import type { ResponseRange } from '#toolkit/response_line.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { TouchArea, type TouchPlace } from '#toolkit/views/touch_area.ts'
import { type BandLocusEntry, bandColorIdOf, isValidParameterForBandType } from './band_rules.ts'
import { frequencyAt, gainAt, placeOfFrequency, placeOfGain } from './graph_axes.ts'

export interface BandHandlers {
  onBandSelection?: (id: string) => void
  /** Where the finger is, which may be beyond the graph. */
  onBandDrag?: (id: string, frequency: number, gainDb: number) => void
  /**
   * Follows a drag that has moved, also when the touch is cancelled; the values are then those of
   * the finger's last known place.
   */
  onBandDragEnd?: (id: string, frequency: number, gainDb: number) => void
  onBandDoubleTap?: (id: string) => void
  onBandLongPress?: (id: string) => void
}

export interface DspEqualizerBandLocusStackProps extends BandHandlers {
  lociEntries: readonly BandLocusEntry[]
  range: ResponseRange
  selectedBandId?: string | undefined
  /** Names the equaliser that is shown. Where it becomes another one under a finger, that moves nothing any more. */
  curve?: number
}

/** The handles of all bands over the graph, and what the selected one is set to. */
export function DspEqualizerBandLocusStack(props: DspEqualizerBandLocusStackProps) {
  const { lociEntries, range, selectedBandId } = props
  const [size, setSize] = useState({ width: 0, height: 0 })
  // The handlers below are made once, so they read the props through this ref. With the props of
  // their own render they would go on calling the first callbacks and using the first range.
  const latest = useRef(props)
  latest.current = props
  const drawnCurve = useRef<number>(undefined)
  // Made in the initialiser of a state so that the object stays the same between renders. A new
  // one each time would make every memoised handle render again while one band is dragged.
  const [handlers] = useState((): LocusHandlers => {
    const tell =
      (name: 'onBandDrag' | 'onBandDragEnd') =>
      (id: string, { x, y, width, height }: TouchPlace) => {
        const { range, curve } = latest.current
        // The drag began on another curve, so its values must not reach the band with the same id
        // on this one. If it began on curve 3 and curve 4 is shown now, both the moves and the end
        // are dropped. Where no `curve` is given, both sides are undefined and nothing is dropped.
        if (curve !== drawnCurve.current) return
        // The fractions are not limited here, so a finger outside the graph gives values outside
        // the range. With gains from 24 to -24, a y of 250 on a height of 200 is 1.25, which is
        // -36 dB; whoever receives it has to clamp it.
        latest.current[name]?.(id, frequencyAt(range, x / width), gainAt(range, y / height))
      }
    return {
      select: id => latest.current.onBandSelection?.(id),
      beginDrag: () => {
        drawnCurve.current = latest.current.curve
      },
      drag: tell('onBandDrag'),
      endDrag: tell('onBandDragEnd'),
      doubleTap: id => latest.current.onBandDoubleTap?.(id),
      longPress: id => latest.current.onBandLongPress?.(id),
    }
  })
  const places = lociEntries.map(entry => ({
    entry,
    x: placeOfFrequency(range, entry.frequency),
    y: placeOfGain(range, entry.gainDb),
    isSelected: entry.id === selectedBandId,
  }))
  // The tooltips come in a second pass, after all handles, so that a bubble is painted over
  // neighbouring handles instead of under them.
  return (
    <View
      isTouchFrame
      pointerEvents="box-none"
      onLayout={({ width, height }) => setSize({ width, height })}
      style={fill}
    >
      {places.map(place => (
        <DspEqualizerBandLocus key={place.entry.id} {...place} handlers={handlers} />
      ))}
      {places.map(place => (
        <LocusTooltip key={place.entry.id} {...place} size={size} />
      ))}
    </View>
  )
}

/**
 * What a handle may call. The places are still raw touches here; the stack turns them into values.
 */
interface LocusHandlers {
  select: (id: string) => void
  beginDrag: () => void
  drag: (id: string, place: TouchPlace) => void
  endDrag: (id: string, place: TouchPlace) => void
  doubleTap: (id: string) => void
  longPress: (id: string) => void
}

interface LocusProps {
  entry: BandLocusEntry
  /** Parts of the graph. */
  x: number
  /**
   * Counted downwards: 0 is the highest gain of the range and 1 the lowest.
   */
  y: number
  isSelected: boolean
}

const handleSize = 20
/**
 * The padding of (40 - 20) / 2 = 10 on each side of the handle makes up this size. The margins of
 * minus half of it put the middle of the handle, not its corner, on the band's place, so padding
 * and margins have to change together.
 */
const touchSize = 40

/** Where a finger moves one band, the other handles stay as they are. */
const DspEqualizerBandLocus = memo(
  ({ entry, x, y, isSelected, handlers }: LocusProps & { handlers: LocusHandlers }) => (
    <View
      pointerEvents={entry.isEnabled ? 'box-none' : 'none'}
      accessibilityHidden={!entry.isEnabled}
      style={{
        position: 'absolute',
        start: `${x * 100}%`,
        top: `${y * 100}%`,
        marginStart: -touchSize / 2,
        marginTop: -touchSize / 2,
      }}
    >
      <MotionStreak place={`${x} ${y}`}>
        <AnimatedScaleVisibility visible={entry.isEnabled}>
          <UiLogPoint itemDescription={controlOf(entry)}>
            <Handle entry={entry} isSelected={isSelected} handlers={handlers} />
          </UiLogPoint>
        </AnimatedScaleVisibility>
      </MotionStreak>
    </View>
  ),
  isEqual,
)

/**
 * Shared by the log point and the reported drags, so that both name the same control.
 */
const controlOf = ({ id }: BandLocusEntry) => `Band locus - band identifier: ${id}`

/**
 * The part of a band that is touched. Pressing or dragging selects the band; dragging also sends
 * places, the last of which is kept for a drag that ends without one.
 */
function Handle({
  entry,
  isSelected,
  handlers,
}: Pick<LocusProps, 'entry' | 'isSelected'> & { handlers: LocusHandlers }) {
  const { id } = entry
  const context = useViewContext()
  const color = useThemeColor(bandColorIdOf(Number(id))) ?? '#ff0000'
  const backgroundColor = useThemeColor(colorIds.background) ?? '#ffffff'
  // The inner square fills the handle of the selected band and is half as wide, 10, in the others.
  const side = isSelected ? handleSize : handleSize / 2
  /** Where the finger was last; none unless it has moved the band. */
  const moved = useRef<TouchPlace>(undefined)
  const select = () => {
    if (!isSelected) handlers.select(id)
  }
  // A cancelled drag gives no place, so the last one the finger reached stands in for it. A drag
  // that never moved the band leaves `moved` empty and ends silently. It is emptied before
  // anything is told, so a second call for the same drag does nothing.
  const end = (place = moved.current) => {
    if (!moved.current || !place) return
    moved.current = undefined
    reportInput(context, controlOf(entry), 'drag completed')
    handlers.endDrag(id, place)
  }
  return (
    <TouchArea
      ref={context.ref}
      dragAxis="both"
      onDragStart={() => {
        reportInput(context, controlOf(entry), 'drag initiated')
        // Needed before the first `drag`, which would otherwise be compared with the curve of an
        // earlier drag and could be dropped.
        handlers.beginDrag()
        select()
      }}
      onDrag={place => {
        moved.current = place
        handlers.drag(id, place)
      }}
      onDragEnd={end}
      onDragCancel={() => end()}
    >
      <InteractionScaler>
        <Pressable
          testID="dsp_eq_band"
          accessibilityLabel={`${S.of(context).bandX(String(Number(id) + 1))}, ${bandDescription(context, entry)}`}
          accessibilityState={{ selected: isSelected }}
          onPress={select}
          onDoublePress={() => handlers.doubleTap(id)}
          onLongPress={() => handlers.longPress(id)}
          style={{ padding: (touchSize - handleSize) / 2 }}
        >
          <View
            style={{
              width: handleSize,
              height: handleSize,
              borderRadius: 6,
              borderWidth: 1,
              borderColor: color,
              backgroundColor,
              overflow: 'hidden',
              alignItems: 'center',
              justifyContent: 'center',
            }}
          >
            <View
              motion={useThemeMotion('generalWidgetStateTransition')}
              style={{ width: side, height: side, borderRadius: 2, backgroundColor: color }}
            />
          </View>
        </Pressable>
      </InteractionScaler>
    </TouchArea>
  )
}

/** The values of those parameters that the band has. */
function bandDescription(context: Pick<ViewContext, 'read'>, entry: BandLocusEntry): string {
  const { gainString, frequencyString, qualityString, orderString, delimitedAttributes } =
    GeneralDisplayFormatters
  const { type, gainDb, frequency, q, order } = entry
  // The order of these keys is the order in which the values are told. Gain and frequency are
  // formatted for every type of band and sorted out below if the type lacks them.
  const texts = {
    gain: gainString(context, gainDb),
    frequency: frequencyString(context, frequency),
    quality: q === undefined ? undefined : S.of(context).filterParamQWithValue(qualityString(q)),
    order: order === undefined ? undefined : orderString(order),
  }
  // An empty list drops a parameter that the type does not have, and also one without a value. A
  // low pass thus tells its frequency and order, but neither its gain nor a q that it may still
  // carry.
  return delimitedAttributes(
    (Object.keys(texts) as (keyof typeof texts)[]).flatMap(parameter =>
      isValidParameterForBandType(type, parameter) ? (texts[parameter] ?? []) : [],
    ),
  )
}

/** Between the middle of a handle and its tooltip. */
const tooltipGap = 15

interface Size {
  width: number
  height: number
}

/** A bubble above the handle or, without room there, below it; it never leaves the graph at the sides. */
export function tooltipPlaceOf(x: number, y: number, bubble: Size, graph: Size) {
  // Room is measured from the handle's middle. A bubble 40 high needs more than 40 + 15 = 55 above
  // it; at exactly 55 it already goes below, with its top at 70.
  const isAbove = y - (bubble.height + tooltipGap) > 0
  const half = bubble.width / 2
  // Moves the middle of the bubble inwards at the sides. For a bubble 100 wide on a graph of 300,
  // x = 290 gives 250 and x = 10 gives 50.
  const middle = x + half > graph.width ? graph.width - half : Math.max(half, x)
  // The nip is shifted by as much as the bubble was moved, so it still points at the handle: 290 -
  // 250 = 40 to the right of the bubble's middle.
  return {
    start: middle - half,
    top: isAbove ? y - tooltipGap - bubble.height : y + tooltipGap,
    nip: { location: isAbove ? 'bottom' : 'top', offset: x - middle } as const,
  }
}

const LocusTooltip = memo(({ entry, x, y, isSelected, size }: LocusProps & { size: Size }) => {
  const context = useViewContext()
  const { duration, curve } = useThemeMotion('mediumSlowGeneralWidgetSwap')
  // Known after the first layout of the bubble. Until then, or while the graph itself is
  // unmeasured, the bubble is laid out with opacity 0, since a place reckoned from zero sizes
  // would be wrong.
  const [bubble, setBubble] = useState<Size>({ width: 0, height: 0 })
  const { start, top, nip } = tooltipPlaceOf(x * size.width, y * size.height, bubble, size)
  // The bubble is keyed by its side, so passing from above the handle to below it mounts another
  // view. The text is keyed by the type alone: a drag changes the numbers in place, and a new type
  // swaps the whole text.
  return (
    <View
      pointerEvents="none"
      accessibilityHidden
      // Near the end, too, there is room for a text that becomes longer.
      style={{ position: 'absolute', start, top, marginEnd: '-100%', opacity: 0.9 }}
    >
      <Swapper transition={{ away: { scale: 0 }, duration, curve }} appears>
        {isSelected && entry.isEnabled && (
          <View
            key={nip.location}
            onLayout={({ width, height }) => setBubble({ width, height })}
            style={{ opacity: bubble.width && size.width ? 1 : 0 }}
          >
            <TooltipBubble colorId={bandColorIdOf(Number(entry.id))} nip={nip}>
              <AnimatedContentSwapper>
                <BodyText
                  key={entry.type}
                  bodyTextType="bodyText2"
                  colorId={colorIds.textOnBand}
                  wrapText={false}
                >
                  {bandDescription(context, entry)}
                </BodyText>
              </AnimatedContentSwapper>
            </TooltipBubble>
          </View>
        )}
      </Swapper>
    </View>
  )
}, isEqual)
