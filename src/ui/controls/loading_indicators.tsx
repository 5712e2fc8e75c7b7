/*
 * Shows that something is being waited for, in several shapes. The dashes and the ring wrap
 * controls of the design system and choose only whether they run, their colour and their stroke.
 * The swinging points are a single view with one background gradient for each point, and their
 * positions are computed in CSS from a progress variable, so moving them needs no render.
 */
import {
  type MarchingDashIndicatorType,
  MarchingDashLoadingIndicator,
} from '#src/design_system/controls/indicators/marching_dash_loading_indicator.tsx'
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { View } from '#toolkit/views/basic.ts'
import { VectorAnimation } from '#toolkit/views/picture.tsx'
import type { Color } from '#toolkit/views/style.ts'

/** The application's own sign of waiting. Who works offline doesn't wait for anything. */
export function LoadingIndicator({
  indicatorType = 'longHeading',
  isVisible,
}: {
  indicatorType?: MarchingDashIndicatorType
  isVisible: boolean
}) {
  const { connectivity } = useCore()
  const indicator = (
    <MarchingDashLoadingIndicator
      indicatorType={indicatorType}
      active={isVisible && !connectivity.forcedOffline}
    />
  )
  // The long heading is laid out by the parent itself. Other types are put into a row, where an
  // only child with space around it stands in the middle.
  return indicatorType === 'longHeading' ? (
    indicator
  ) : (
    <View style={{ flexDirection: 'row', justifyContent: 'space-around' }}>{indicator}</View>
  )
}

/** A small ring in the middle of its place. */
export function RoundLoadingIndicator({ size, color }: { size?: number; color?: Color }) {
  // Without a theme this is false, and the ring gets the paler grey. Its stroke is a tenth of the
  // size but at least 3: a size of 20 gives 3, one of 50 gives 5.
  const isLight = useTheme()?.brightnessBias === 'light'
  return (
    <View style={{ width: size ?? 32, height: size ?? 32, padding: 2, alignSelf: 'center' }}>
      <RoundProgressIndicator
        color={color ?? (isLight ? '#727273' : '#c0c0c0')}
        strokeWidth={size && Math.max(3, size / 10)}
      />
    </View>
  )
}

const pointSize = 4
/**
 * Must be at least 2, as the fading divides by one less than this. The parts run from 1 down to 0
 * in steps of 1/24, so the last point is fully transparent.
 */
const pointCount = 25
const round = { duration: 1400, curve: 'linear' } as const

/** A point that swings from side to side, with a trail of fainter ones. */
export function OscillatingPointsLoadingIndicator({
  colorId,
  baseOpacity,
  width,
}: {
  colorId: string
  baseOpacity: number
  width: number
}) {
  const color = useThemeColor(colorId) ?? '#ffffff'
  // Kept from 0 to 1 because it becomes a percentage of the colour. At 0.5 the first point has 50%
  // of it, and the thirteenth, whose part is 0.5, has 25%.
  const brightest = Math.min(1, Math.max(0, baseOpacity))
  // The first of them lies on top.
  const parts = Array.from({ length: pointCount }, (_, index) => 1 - index / (pointCount - 1))
  // The colour is solid up to half a pixel before the rim and then fades out, which keeps the edge
  // of so small a disc smooth.
  const pointOf = (part: number) =>
    `radial-gradient(closest-side, color-mix(in srgb, ${color} ${100 * part * brightest}%, transparent) calc(100% - 0.5px), transparent)`
  // The cosine swings the place between 0% and 100%, and each point trails by up to 1.3 radians.
  // At a progress of 0.25 the last point is at 50%, while the first is already near 2%.
  const placeOf = (part: number) => `calc(50% + 50% * cos(360deg * var(--progress) + ${1.3 * part}rad)) 50%`
  return (
    <View
      accessibilityRole="progressbar"
      accessibilityLabel={useS().loadingDots}
      loop={round}
      style={{
        width,
        height: pointSize,
        alignSelf: 'center',
        backgroundImage: parts.map(pointOf).join(),
        backgroundPosition: parts.map(placeOf).join(),
        backgroundSize: `${pointSize}px ${pointSize}px`,
        backgroundRepeat: 'no-repeat',
      }}
    />
  )
}

/** While another catalogue is searched for the same music. */
export const MusicServiceMatchingAnimatedIcon = () => (
  <VectorAnimation
    source="assets/animations/lottie/music_service_matching_animated_icon.json"
    isTinted
    style={{ width: 80, height: 80, color: useThemeColor(colorIds.objectIcon) }}
  />
)
