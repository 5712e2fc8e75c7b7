/*
 * Wraps content in rounded boxes that take their colours from the colour theme: one with a fading
 * ground or an outline, one with a shadow. In both, the caller's `style` comes last and so wins.
 */
import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import type { Color, Style, StyleProp } from '#toolkit/views/style.ts'
import { useColorTheme } from '../themes/main_theme.tsx'
import type { Outline } from '../themes/theme_specs.ts'

export type SurfaceContainerStyle = 'standard' | 'neutral' | 'outlined'

export interface SurfaceContainerProps {
  surfaceStyle: SurfaceContainerStyle
  /** Of the outlined one. */
  borderWidth?: number
  children?: ReactNode
  style?: StyleProp
}

/**
 * `--way` sets the direction: at 1 the angle is 90deg and the colour fades out towards the right,
 * at -1 it is -90deg and fades towards the left.
 */
const fading = (color: Color) => `linear-gradient(calc(90deg * var(--way)), ${color}, transparent)`

/** What belongs together, on a ground of its own. */
export function SurfaceContainer({ surfaceStyle, borderWidth = 0, children, style }: SurfaceContainerProps) {
  const { outline, brightness } = useColorTheme()
  // Only the outlined look reads `borderWidth`, which is 0 by default, so its outline shows only
  // when a width is passed.
  const looks: Record<SurfaceContainerStyle, Style> = {
    standard: { backgroundImage: fading(brightness === 'light' ? '#8585851e' : '#ffffff1e') },
    neutral: { backgroundImage: fading('#ffffff1f') },
    outlined: { borderWidth, borderColor: outline },
  }
  return (
    <View
      style={[{ justifyContent: 'center', borderRadius: 8, overflow: 'hidden' }, looks[surfaceStyle], style]}
    >
      {children}
    </View>
  )
}

export interface DropShadowContainerProps {
  children?: ReactNode
  /** Of the corners. */
  radius?: number
  /** Wins over `radius`. */
  shape?: Outline
  shadowColor?: Color
  style?: StyleProp
}

/** Cuts its content to its corners, and stands out from the page. */
export function DropShadowContainer({
  children,
  radius,
  shape = { borderRadius: radius },
  shadowColor,
  style,
}: DropShadowContainerProps) {
  const { shadow } = useColorTheme()
  // `overflow` clips the children, not the box's own shadow, which lies outside it. A given
  // `shape` replaces the default one whole, so `radius` then counts for nothing.
  return (
    <View style={[{ overflow: 'hidden', boxShadow: `0 2px 8px 1px ${shadowColor ?? shadow}` }, shape, style]}>
      {children}
    </View>
  )
}
