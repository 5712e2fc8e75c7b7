/*
 * Draws a slider on which the thumb moves over places from 0 to 1 while its owner deals in values,
 * with a logarithmic scale turning one into the other. A drag gives a place, which goes to the
 * owner as a value; the value that the owner passes back is then turned into the place that is
 * drawn. The toolkit's slider has a transparent track, so the line, the segments and the markers
 * beneath it show through. The bubble above needs pixels and therefore gets the measured width of
 * the track.
 */
import { useEffect, useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { AnimatedScaleVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { TooltipBubble } from '#src/ui/tooltips/tooltip_bubble.tsx'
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
  value: number
  /**
   * Place 0 is the smaller of the two even if it stands second. Equal bounds put everything at
   * place 0.
   */
  bounds: readonly [number, number]
  /** The larger, the more room have the smallest values; 1 unless told otherwise. */
  scaleFactor?: number
  /** Whether it takes touches. */
  isEnabled: boolean
  /** It has no value yet. */
  isLoading: boolean
  format: (value: number) => string
  onChange: (value: number) => void
  onChangeEnd: (value: number) => void
  colorId: string
  /** Values that stand out on the track. */
  markers?: readonly number[]
  /**
   * Drawn in this order, so a later one covers an earlier one where they overlap. The index is the
   * key, so a segment is known by its position in the list.
   */
  segments?: readonly MultiColorSliderTrackElementSpec[]
  accessibilityLabel: string
  automationId: string
}

const lineHeight = 4
const thumbSize = 16
/** So far the bubble may reach beyond the track. */
const overhang = 32 / 3
/**
 * In the box of 20 below, 8 above and 8 beneath the line of 4 put it in the middle.
 */
const line = { position: 'absolute', top: 8, height: lineHeight, borderRadius: lineHeight / 2 } as const

/**
 * Each stripe takes 5.4 px and the gap after it 6.2 px, so the pattern repeats every 11.6 px along
 * the slanted gradient.
 */
const dashesOf = (color: string) =>
  `repeating-linear-gradient(116.6deg, ${color} 0 5.4px, transparent 5.4px 11.6px)`

/** For amounts of which some matter for another reason. Its owner keeps the value, and may change what is asked for. */
export function MultiColorSlider({
  value,
  bounds,
  scaleFactor,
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
  // With bounds of 0 and 100 and a factor of 9, the value 50 stands at ln(5.5) / ln(10), about
  // 0.74, and that place gives 50 again. With the usual factor of 1 it stands at about 0.58.
  const scale = new LogarithmicScale(bounds, scaleFactor)
  // A value outside the bounds is drawn at the nearer end, though the bubble and the accessibility
  // text still format the value as it was given.
  const place = scale.placeOf(value)
  const [trackWidth, setTrackWidth] = useState(0)
  const color = useThemeColor(colorId) ?? '#ffffff'
  const track = useThemeColor(colorIds.accentDisabled)
  const [isHeld, setIsHeld] = useState(false)
  // A ref, because setting it needs no render. The effect below reads and clears it once the value
  // has changed.
  const isTouched = useRef(false)
  // The mark is set before the owner is told, so that it is already there when the new value is
  // rendered and the effect runs.
  const change = (at: number) => {
    isTouched.current = true
    onChange(scale.valueAt(at))
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: each value that the owner has taken is felt
  useEffect(() => {
    // The effect also runs on mounting, when the mark is still false, so a slider that just
    // appears gives no click. Moves that leave the owner's value as it was don't run it at all.
    if (isTouched.current) unawaited(phone.haptics.selectionClick(), 'a click of a slider')
    isTouched.current = false
  }, [value])
  // Loading counts as disabled, too: the slider takes no touches, and the bubble, the segments and
  // the markers are hidden, as they would all speak of a value that isn't there yet.
  const isActive = isEnabled && !isLoading
  return (
    <View testID={automationId} onLayout={({ width }) => setTrackWidth(width)}>
      <View style={{ height: 56, justifyContent: 'flex-end' }}>
        <ValueBubble isVisible={isActive} text={format(value)} place={place} trackWidth={trackWidth} />
      </View>
      <View style={{ height: 20, justifyContent: 'center' }}>
        <View style={[line, { start: 0, end: 0, backgroundColor: track }]} />
        {isActive &&
          segments.map((segment, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: each is what the owner says at its place
            <Segment key={index} {...segment} scale={scale} limit={place} isHeld={isHeld} />
          ))}
        {isActive &&
          markers.map(marker => (
            <View
              key={marker}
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
          onSlidingStart={() => setIsHeld(true)}
          onValueChange={change}
          onSlidingComplete={at => {
            setIsHeld(false)
            // Taken from the place of release and not from the value prop, which the owner may
            // have set to something else during the drag.
            onChangeEnd(scale.valueAt(at))
          }}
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
  /** The thumb is being moved, and what is below it follows at once. */
  isHeld: boolean
}

function Segment({ start, end, colorId, isDashed = false, scale, limit, isHeld }: SegmentProps) {
  const color = useThemeColor(colorId) ?? '#ffffff'
  // Used only for a segment that ends before the thumb while nobody holds it. One that is cut off
  // at the thumb goes without, or its end would lag behind.
  const motion = useThemeMotion('generalWidgetSwap')
  // Both ends are cut off at the thumb. With the thumb at 0.5, a segment from 0.3 to 0.8 is drawn
  // at 30% with a width of 20%, and one from 0.6 to 0.8 shrinks to nothing.
  const from = Math.min(scale.placeOf(start), limit)
  const to = Math.min(scale.placeOf(end), limit)
  const paint = isDashed ? { backgroundImage: dashesOf(color) } : { backgroundColor: color }
  return (
    <View
      pointerEvents="none"
      motion={to < limit && !isHeld ? motion : undefined}
      style={[line, { start: `${from * 100}%`, width: `${Math.max(0, to - from) * 100}%` }, paint]}
    />
  )
}

interface ValueBubbleProps {
  isVisible: boolean
  text: string
  place: number
  trackWidth: number
}

function ValueBubble({ isVisible, text, place, trackWidth }: ValueBubbleProps) {
  const [width, setWidth] = useState(0)
  // The middle of the thumb in pixels. It travels only the track less its own size, so on a track
  // of 300 it goes from 8 to 292 and not from 0 to 300.
  const thumb = place * (trackWidth - thumbSize) + thumbSize / 2
  // Centred on the thumb but held within the overhang on both sides. On a track of 300 with the
  // thumb at 292, a bubble of 60 would start at 262 and is held at about 250.7; the nip is then
  // moved by about 11.3 to stay above the thumb. A bubble too wide for both limits keeps the one
  // at the start.
  const start = Math.max(-overhang, Math.min(thumb - width / 2, trackWidth + overhang - width))
  // Until both widths are known the position is wrong, so the bubble is transparent at first. It
  // has to be laid out all the same, since that is how its width is learnt.
  const isMeasured = width > 0 && trackWidth > 0
  return (
    <View
      pointerEvents="none"
      accessibilityHidden={!isVisible}
      onLayout={size => setWidth(size.width)}
      // The margin lets the text have its whole width also at the end of the track.
      style={{ position: 'absolute', bottom: 0, start, marginEnd: -trackWidth, opacity: isMeasured ? 1 : 0 }}
    >
      <AnimatedScaleVisibility visible={isVisible}>
        <TooltipBubble
          colorId={colorIds.dialogSurface}
          nip={{ location: 'bottom', halfWidth: 8, offset: thumb - start - width / 2 }}
        >
          <BodyText bodyTextType="bodyText3" wrapText={false}>
            {text}
          </BodyText>
        </TooltipBubble>
      </AnimatedScaleVisibility>
    </View>
  )
}

const sweep = { duration: 1400, curve: 'linear' } as const

/**
 * The gradient is 60% as wide as the track, and a position in percent counts only the 40% left
 * over. Swinging from -25% to 125% thus moves it from -10% to 50% of the track, and its bright
 * middle from 20% to 80%.
 */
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
