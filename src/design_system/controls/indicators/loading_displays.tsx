import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { easeInOut } from '#toolkit/curves.ts'
import type { Loop } from '#toolkit/motion.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Color, Style } from '#toolkit/views/style.ts'

export interface AnimatedLoadingBarProps {
  /** Something slides to and fro instead of the progress. */
  isLoading: boolean
  /** From 0 to 1. */
  progress: number
  /** In pixels; it is so long even at the start. */
  minWidth?: number
}

const slide: Loop = { duration: 500, curve: easeInOut, alternates: true }
const part = 100 / 7

/** How much of a track has been played. */
export function AnimatedLoadingBar({ isLoading, progress, minWidth = 0 }: AnimatedLoadingBarProps) {
  const { accent, accentFaint } = useColorTheme()
  const bar: Style = isLoading
    ? {
        width: `${part}%`,
        marginStart: { from: '0%', to: `${100 - part}%` },
        backgroundColor: accentFaint,
      }
    : {
        width: `${Math.min(1, Math.max(0, progress)) * 100}%`,
        minWidth,
        borderTopStartRadius: 1.5,
        borderBottomStartRadius: 1.5,
        backgroundColor: accent,
      }
  return (
    <View
      loop={isLoading ? slide : undefined}
      style={{ height: 3, width: '100%', forcedColorAdjust: 'none' }}
    >
      <View style={[{ height: '100%' }, bar]} />
    </View>
  )
}

const size = 3
const rest = 4
const hop = 4
const round: Loop = { duration: 800, curve: 'linear' }

/** The dots hop one after the other, each for a third of a round. */
const dots: Style = {
  forcedColorAdjust: 'none',
  width: 5 * size,
  height: size + rest,
  marginBottom: -rest,
  backgroundImage: Array(3)
    .fill('radial-gradient(closest-side, currentColor calc(100% - 0.5px), transparent)')
    .join(),
  backgroundRepeat: 'no-repeat',
  backgroundSize: `${size}px ${size}px`,
  backgroundPosition: [0, 1, 2]
    .map(dot => {
      const time = `mod(var(--progress) - ${dot / 3}, 1)`
      return `${2 * size * dot}px calc(${rest}px - ${hop}px * sin(min(${time} / 0.33, 1) * 180deg))`
    })
    .join(),
}

/** Stands in a text for what isn't known yet, in the colour of that text unless told otherwise. */
export const ThreeDotsLoader = ({ color }: { color?: Color }) => (
  <View accessibilityHidden loop={round} style={[dots, { color: color ?? 'var(--forced-text)' }]} />
)
