/*
 * A slider works in places from 0 to 1, while its owner deals in values; a LogarithmicScale built
 * from the bounds translates both ways. The Slider itself draws only the thumb, because its track
 * is transparent and the line, segments and markers are laid beneath it. A drag goes out through
 * onChange as a value, and the thumb follows when the owner hands a value back. The bubble above
 * the thumb needs the measured width of the track and of itself before it can be shown.
 */
import { useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { TooltipBubble } from '#src/ui/prompts/tooltip_bubble.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Slider } from '#toolkit/views/slider.ts'
import { LinearGraphMarker } from './indicators.tsx'
import { LogarithmicScale } from './multi_color_slider_scale.ts'

/** A coloured stretch of the track, as far as the thumb has come. Both ends are values. */
export interface MultiColorSliderTrackElementSpec {
  start: number
  end: number
  colorId: string
  isDashed?: boolean
}

export interface MultiColorSliderProps {
  /**
   * In the units of bounds, not a place on the track.
   */
  value: number
  bounds: readonly [number, number]
  /** Whether it takes touches. */
  isEnabled: boolean
  /** It has no value yet. */
  isLoading: boolean
  /**
   * Gives the text of the bubble and also what accessibility services are told, so it should make
   * sense on its own.
   */
  format: (value: number) => string
  onChange: (value: number) => void
  /**
   * Gets the value where the sliding ended; onChange has been given the ones on the way.
   */
  onChangeEnd: (value: number) => void
  colorId: string
  /** Values that stand out on the track. */
  markers?: readonly number[]
  segments?: readonly MultiColorSliderTrackElementSpec[]
  accessibilityLabel: string
  automationId: string
}

const lineHeight = 4
const thumbSize = 16
/** So far the bubble may reach beyond the track. */
const overhang = 32 / 3
/**
 * The top of 8 centres a line of 4 in the row of 20: (20 - 4) / 2.
 */
const line = { position: 'absolute', top: 8, height: lineHeight, borderRadius: lineHeight / 2 } as const

/**
 * Stripes of 5.4px with gaps of 6.2px, repeated every 11.6px.
 */
const dashesOf = (color: string) =>
  `repeating-linear-gradient(116.6deg, ${color} 0 5.4px, transparent 5.4px 11.6px)`

/** For amounts of which some matter for another reason. Its owner keeps the value, and may change what is asked for. */
export function MultiColorSlider({
  value,
  bounds,
  isEnabled,
  isLoading,
  format,
  onChange,
  onChangeEnd,
  colorId,
  markers = [],
  segments = [],
  accessibilityLabel,
  automationId,
}: MultiColorSliderProps) {
  const scale = new LogarithmicScale(bounds)
  const place = scale.placeOf(value)
  const [trackWidth, setTrackWidth] = useState(0)
  const color = useThemeColor(colorId) ?? '#ffffff'
  const track = useThemeColor(colorIds.accentDisabled)
  // The value at the last haptic click. It is a ref because changing it need not draw anything.
  const clicked = useRef(value)
  const change = (at: number) => {
    onChange(scale.valueAt(at))
    // This looks at the value the owner has handed back, not at the one just asked for. If the
    // owner holds on to the same value while the finger moves on, there is no further click.
    if (clicked.current === value) return
    clicked.current = value
    unawaited(phone.haptics.selectionClick(), 'a click of a slider')
  }
  // While loading, the bubble, segments and markers are left out and the slider is disabled, even
  // if isEnabled is true.
  const isActive = isEnabled && !isLoading
  return (
    <View testID={automationId} onLayout={({ width }) => setTrackWidth(width)}>
      <View style={{ height: 56, justifyContent: 'flex-end' }}>
        {isActive && <ValueBubble text={format(value)} place={place} trackWidth={trackWidth} />}
      </View>
      <View style={{ height: 20, justifyContent: 'center' }}>
        <View style={[line, { start: 0, end: 0, backgroundColor: track }]} />
        {isActive &&
          segments.map(segment => (
            <Segment key={`${segment.isDashed}`} {...segment} scale={scale} limit={place} />
          ))}
        {isActive &&
          markers.map(marker => (
            <View
              key="marker"
              style={{ position: 'absolute', start: `${scale.placeOf(marker) * 100}%`, marginStart: -2 }}
            >
              <LinearGraphMarker />
            </View>
          ))}
        <AnimatedContentSwapper alignment="fill">
          {isLoading && <LoadingBar color={color} />}
        </AnimatedContentSwapper>
        <Slider
          testID={`${automationId}_slider`}
          accessibilityLabel={accessibilityLabel}
          accessibilityValue={{ text: format(value) }}
          value={place}
          minimumValue={0}
          maximumValue={1}
          disabled={!isActive}
          onValueChange={change}
          onSlidingComplete={at => onChangeEnd(scale.valueAt(at))}
          trackStyle={{ height: lineHeight, backgroundColor: 'transparent' }}
          filledStyle={{ height: lineHeight, backgroundColor: 'transparent' }}
          thumbStyle={{ width: thumbSize, height: thumbSize, backgroundColor: color }}
          heldThumbStyle={{ boxShadow: `0 0 0 2px ${color}` }}
          style={{ position: 'absolute', start: 0, end: 0, height: 44 }}
        />
      </View>
    </View>
  )
}

interface SegmentProps extends MultiColorSliderTrackElementSpec {
  scale: LogarithmicScale
  /** Where the thumb is. */
  limit: number
}

function Segment({ start, end, colorId, isDashed = false, scale, limit }: SegmentProps) {
  const color = useThemeColor(colorId) ?? '#ffffff'
  // Both ends are cut off at the thumb. A segment from 0.2 to 0.7 with the thumb at 0.5 starts at
  // 20% and is 30% wide; with the thumb at 0.1 both ends become 0.1 and nothing shows.
  const from = Math.min(scale.placeOf(start), limit)
  const to = Math.min(scale.placeOf(end), limit)
  const paint = isDashed ? { backgroundImage: dashesOf(color) } : { backgroundColor: color }
  return (
    <View
      pointerEvents="none"
      style={[line, { start: `${from * 100}%`, width: `${Math.max(0, to - from) * 100}%` }, paint]}
    />
  )
}

function ValueBubble({ text, place, trackWidth }: { text: string; place: number; trackWidth: number }) {
  const [width, setWidth] = useState(0)
  // The thumb's centre stays half a thumb inside the track: on a track of 300 it runs from 8 to
  // 292.
  const thumb = place * (trackWidth - thumbSize) + thumbSize / 2
  // Centres the bubble on the thumb, but keeps it within the overhang. With a track of 300, a
  // bubble of 60 and the thumb at 292, centring would give 262; the limit makes it about 250.7,
  // and the nip moves about 11.3 to the right of the bubble's middle to keep pointing at the
  // thumb.
  const start = Math.max(-overhang, Math.min(thumb - width / 2, trackWidth + overhang - width))
  // The first layout has to happen before the place is known, so until then the bubble is there
  // but transparent.
  const isMeasured = width > 0 && trackWidth > 0
  return (
    <View
      pointerEvents="none"
      onLayout={size => setWidth(size.width)}
      // The margin lets the text have its whole width also at the end of the track.
      style={{ position: 'absolute', bottom: 0, start, marginEnd: -trackWidth, opacity: isMeasured ? 1 : 0 }}
    >
      <TooltipBubble
        colorId={colorIds.dialogSurface}
        nip={{ location: 'bottom', halfWidth: 8, offset: thumb - start - width / 2 }}
      >
        <BodyText bodyTextType="bodyText3" wrapText={false}>
          {text}
        </BodyText>
      </TooltipBubble>
    </View>
  )
}

/**
 * Linear, since the cosine in LoadingBar already slows the band at both ends. A full turn of it
 * also ends where it began, so the loop repeats without a jump.
 */
const sweep = { duration: 1400, curve: 'linear' } as const

const LoadingBar = ({ color }: { color: string }) => (
  <View
    accessibilityRole="progressbar"
    motion={useThemeMotion('generalWidgetSwap')}
    loop={sweep}
    style={{
      height: lineHeight,
      borderRadius: 2,
      opacity: 0.8,
      backgroundImage: `linear-gradient(90deg, transparent 30%, ${color} 50%, transparent 70%)`,
      backgroundSize: '60% 100%',
      backgroundRepeat: 'no-repeat',
      backgroundPosition: 'calc(50% + 75% * cos(360deg * var(--progress))) 0',
    }}
  />
)
