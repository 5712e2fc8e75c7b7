import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { Color, StyleProp } from '#toolkit/views/style.ts'

export interface RoundProgressIndicatorProps {
  /** From 0 to 1; without it the indicator turns. */
  value?: number
  /** That of the icons around it unless told otherwise. */
  color?: Color
  /** Of the part that is still to come. */
  backgroundColor?: Color
  strokeWidth?: number
  accessibilityLabel?: string
  style?: StyleProp
}

const turn = { duration: 1000, curve: 'linear' } as const
const rotation = { transform: [{ rotate: { from: 0, to: 360 } }] }

/** A ring as large as there is room. */
export function RoundProgressIndicator({
  value,
  color = 'currentColor',
  backgroundColor = 'transparent',
  strokeWidth = 3,
  accessibilityLabel,
  style,
}: RoundProgressIndicatorProps) {
  const s = useS()
  const isTurning = value === undefined
  const motion = useThemeMotion('slowGeneralWidgetPresentation')
  return (
    <View
      motion={isTurning ? undefined : motion}
      accessibilityRole="progressbar"
      accessibilityLabel={accessibilityLabel ?? (isTurning ? s.loadingDots : undefined)}
      accessibilityValue={isTurning ? undefined : { now: value, min: 0, max: 1 }}
      loop={isTurning ? turn : undefined}
      style={[
        {
          width: '100%',
          aspectRatio: 1,
          borderRadius: '50%',
          backgroundImage: isTurning
            ? `conic-gradient(transparent 10%, ${color})`
            : `conic-gradient(${color} calc(var(--progress) * 360deg), ${backgroundColor} 0)`,
          // Half a pixel of haze makes the edge smooth.
          maskImage: `radial-gradient(farthest-side, transparent calc(100% - ${strokeWidth + 0.5}px), #000 calc(100% - ${strokeWidth}px))`,
        },
        isTurning ? rotation : { progress: Math.min(1, Math.max(0, value)) },
        style,
      ]}
    />
  )
}
