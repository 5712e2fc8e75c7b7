import { type ReactNode, useRef, useState } from 'react'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import type { AnimationTypeSpecifier } from '#src/design_system/themes/timing.ts'
import type { Alignment } from '#toolkit/anchor.ts'
import { easeInQuad, easeOutQuint } from '#toolkit/curves.ts'
import type { TransitionProps } from '#toolkit/transitions.ts'
import { View } from '#toolkit/views/basic.ts'
import { Tiles } from '#toolkit/views/drawing.ts'
import { Moving } from '#toolkit/views/moving.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import type { StyleProp } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'

// Views that come and go in the times of the theme. Where a child is swapped, another one has another type or key.

interface VisibilityProps {
  visible: boolean
  style?: StyleProp
  children?: ReactNode
}

const transparent = { opacity: 0 }

/** Fades in and out; what is around it makes room meanwhile. */
export function AnimatedVisibility({ visible, style, children }: VisibilityProps) {
  const { duration } = useThemeMotion('generalWidgetRemoval')
  return (
    <Resizing resizes="height" motion={{ duration }} style={style}>
      <Swapper alignment="fill" transition={{ away: transparent, duration, curve: 'linear' }}>
        {visible && children}
      </Swapper>
    </Resizing>
  )
}

/** Fades in its place, also when it first appears. */
export function AnimatedOpacityVisibility({
  visible,
  onEnd = () => {},
  style,
  children,
}: VisibilityProps & { onEnd?: () => void }) {
  const { duration } = useThemeMotion('fastGeneralCrossFade')
  return (
    <Moving
      motion={{ duration, curve: easeInQuad, from: transparent }}
      style={[style, { opacity: visible ? 1 : 0 }]}
      onMoved={onEnd}
    >
      {children}
    </Moving>
  )
}

/** Grows from nothing and shrinks to nothing. */
export function AnimatedScaleVisibility({ visible, style, children }: VisibilityProps) {
  const motion = useThemeMotion('mediumSlowGeneralWidgetSwap')
  const scaled = (scale: number) => ({ transform: [{ scale }] })
  return (
    <View motion={{ ...motion, from: scaled(0) }} style={[style, scaled(visible ? 1 : 0)]}>
      {children}
    </View>
  )
}

/** Unfolds, and becomes visible towards the end of that. */
export function AnimatedAxisScaleVisibility({
  visible,
  axis,
  alignment = 'center',
  style,
  children,
}: VisibilityProps & { axis: 'height' | 'width'; alignment?: Alignment }) {
  const motion = useThemeMotion('slowGeneralWidgetSwap')
  return (
    <View
      motion={motion}
      style={[style, { progress: visible ? 1 : 0, opacity: { from: 0, to: 1, power: 5 } }]}
    >
      <Resizing unfolds={axis} anchor={alignment}>
        {children}
      </Resizing>
    </View>
  )
}

interface SwapperProps {
  style?: StyleProp
  children?: ReactNode
}

/** The new child comes up from below while the old one goes back there. */
export function AnimatedSlideContentSwapper({ style, children }: SwapperProps) {
  const { duration, curve } = useThemeMotion('generalWidgetSwap')
  return (
    <Swapper
      alignment="fill"
      transition={{ away: { translateY: '100%' }, duration, curve }}
      style={[{ overflow: 'hidden' }, style]}
    >
      {children}
    </Swapper>
  )
}

const swapTimes = {
  fast: 'generalWidgetSwap',
  normal: 'mediumSlowGeneralWidgetSwap',
  slow: 'slowGeneralWidgetSwap',
} as const

/** The new child comes tile by tile over the old one, which fades. All are as large as the swapper. */
export function AnimatedTiledCascadeSwapper({
  rate = 'normal',
  style,
  children,
}: SwapperProps & { rate?: keyof typeof swapTimes }) {
  const { duration } = useThemeMotion(swapTimes[rate])
  const transition: TransitionProps['transition'] = {
    away: { progress: 0 },
    leaveAway: transparent,
    leaveCurve: easeOutQuint,
    duration,
    curve: 'linear',
  }
  const key = (children as { key?: string } | undefined)?.key
  return (
    <Swapper alignment="fill" transition={transition} style={[{ flex: 1 }, style]}>
      <Tiles key={key} count={15} style={{ flex: 1 }}>
        {children}
      </Tiles>
    </Swapper>
  )
}

const softEdge = [
  '#000 calc(100% * var(--progress))',
  'transparent calc(100% * var(--progress) + 10% * sin(3.1416 * var(--progress)))',
].join()
const cascades = {
  linear: `linear-gradient(${softEdge})`,
  radial: `radial-gradient(circle farthest-corner, ${softEdge})`,
}

/** Shows itself from the top down, or from its middle, once. */
export function AnimatedCascadeVisibility({
  cascade = 'linear',
  style,
  children,
}: SwapperProps & { cascade?: keyof typeof cascades }) {
  const motion = useThemeMotion('generalWidgetPresentation')
  const [isShown, setIsShown] = useState(false)
  return (
    <Moving
      motion={{ ...motion, from: { progress: 0 } }}
      onMoved={() => setIsShown(true)}
      style={[{ progress: 1 }, !isShown && { maskImage: cascades[cascade] }, style]}
    >
      {children}
    </Moving>
  )
}

const presentTimes = {
  fast: 'generalCrossFade',
  medium: 'generalWidgetPresentation',
  slow: 'slowGeneralWidgetPresentation',
} as const satisfies Record<string, AnimationTypeSpecifier>

/** Fades in when it appears. */
export function FadeInPresent({
  rate = 'fast',
  style,
  children,
}: SwapperProps & { rate?: keyof typeof presentTimes }) {
  const motion = useThemeMotion(presentTimes[rate])
  return (
    <View motion={{ ...motion, from: transparent }} style={[style, { opacity: 1 }]}>
      {children}
    </View>
  )
}

export interface PlaceholderSwitcherProps {
  usesPlaceholder: boolean
  placeholderBuilder: () => ReactNode
  contentBuilder: (startedWithPlaceholder: boolean) => ReactNode
}

/** The content fades in over its placeholder; what is there from the first is shown as it is. */
export function PlaceholderSwitcher({
  usesPlaceholder,
  placeholderBuilder,
  contentBuilder,
}: PlaceholderSwitcherProps) {
  const { duration } = useThemeMotion('generalWidgetSwap')
  const startedWithPlaceholder = useRef(usesPlaceholder).current
  const shown = usesPlaceholder ? placeholderBuilder() : contentBuilder(startedWithPlaceholder)
  if (!startedWithPlaceholder) return shown
  return (
    <Swapper alignment="fill" transition={{ away: transparent, duration, curve: 'linear' }}>
      <View key={usesPlaceholder ? 'placeholder' : 'content'}>{shown}</View>
    </Swapper>
  )
}
