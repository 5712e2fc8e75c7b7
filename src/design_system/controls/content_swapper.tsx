import type { ReactNode } from 'react'
import type { Alignment } from '#toolkit/anchor.ts'
import { easeOutCubic, flipped } from '#toolkit/curves.ts'
import { Resizing } from '#toolkit/views/resizing.ts'
import type { StyleProp } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { useThemeMotion } from '../themes/theme.tsx'

const swapRates = {
  fast: 'generalWidgetSwap',
  normal: 'mediumSlowGeneralWidgetSwap',
  slow: 'slowGeneralWidgetSwap',
} as const
export type AnimatedContentSwapperRate = keyof typeof swapRates

const fadeRates = {
  verySlow: 'slowGeneralCrossFade',
  slow: 'generalCrossFade',
  fast: 'veryFastGeneralCrossFade',
} as const
export type CrossFadeRate = keyof typeof fadeRates

const gone = { opacity: 0 }

export interface AnimatedContentSwapperProps {
  /** One view. Another one, which is one of another type or with another key, takes its place. */
  children?: ReactNode
  rate?: AnimatedContentSwapperRate
  /**
   * Where old and new content lie, and what stays in its place while the size changes. With 'fill' both are as wide as
   * there is room.
   */
  alignment?: Alignment | 'fill'
  style?: StyleProp
}

/** Fades from one content to the next, and goes over to its size. */
export function AnimatedContentSwapper({
  children,
  rate = 'normal',
  alignment = 'center',
  style,
}: AnimatedContentSwapperProps) {
  const { duration } = useThemeMotion(swapRates[rate])
  const isFilled = alignment === 'fill'
  return (
    <Resizing
      resizes={isFilled ? 'height' : 'both'}
      anchor={isFilled ? 'topStart' : alignment}
      motion={{ duration, curve: 'linear' }}
      style={[!isFilled && { width: 'fit-content' }, style]}
    >
      <Swapper alignment={alignment} transition={{ away: gone, duration, curve: 'linear' }}>
        {children}
      </Swapper>
    </Resizing>
  )
}

export interface CrossFadeSwitcherProps {
  /** One view, as that of an `AnimatedContentSwapper`. */
  children?: ReactNode
  rate: CrossFadeRate
  alignment?: Alignment
  /** The contents are as large as the switcher. */
  passesConstraintsThrough?: boolean
  style?: StyleProp
}

/** Fades from one content to the next in its place. */
export function CrossFadeSwitcher({
  children,
  rate,
  alignment = 'center',
  passesConstraintsThrough = false,
  style,
}: CrossFadeSwitcherProps) {
  const { duration } = useThemeMotion(fadeRates[rate])
  return (
    <Swapper
      alignment={passesConstraintsThrough ? 'fill' : alignment}
      transition={{ away: gone, duration, curve: easeOutCubic, leaveCurve: flipped(easeOutCubic) }}
      style={style}
    >
      {children}
    </Swapper>
  )
}
