/*
 * Draws small round shapes in theme colours, with motions that also come from the theme. The
 * selection disc stays mounted and only changes its opacity, whereas the status dot is left out of
 * its content swapper while it is hidden. The graph marker takes no props and runs from nothing to
 * full size. All of them get their shape from one shared helper.
 */
import type { ReactNode } from 'react'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'

/**
 * The radius is half the side, which makes the square a disc: 45 gives a radius of 22.5.
 */
const circle = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

/** Lays a disc behind what is chosen. */
export function CircularSelectionIndicator({
  isSelected,
  children,
}: {
  isSelected: boolean
  children?: ReactNode
}) {
  const backgroundColor = useThemeColor(colorIds.action)
  const motion = useThemeMotion('veryFastGeneralColorTransition')
  // The outer box and the disc share this size, so the place stays 45 by 45 whether or not it is
  // selected, and choosing moves no neighbour.
  const size = circle(45)
  return (
    <View style={[size, { alignItems: 'center', justifyContent: 'center' }]}>
      <View motion={motion} style={[fill, size, { backgroundColor, opacity: isSelected ? 1 : 0 }]} />
      {children}
    </View>
  )
}

export interface IndicatorCircleProps {
  diameter?: number
  colorId: string
  visible?: boolean
  /**
   * Lies on a view inside the swapper's content, so this space goes away together with the dot.
   */
  padding?: Partial<Insets>
  /** On the dot, in its middle. */
  children?: ReactNode
}

/** A dot whose colour says how something stands. */
export function IndicatorCircle({
  diameter = 8,
  colorId,
  visible = true,
  padding,
  children,
}: IndicatorCircleProps) {
  const backgroundColor = useThemeColor(colorId)
  const motion = useThemeMotion('veryFastGeneralColorTransition')
  return (
    <AnimatedContentSwapper rate="fast">
      {visible && (
        <View style={padding}>
          <View
            motion={motion}
            style={[circle(diameter), { backgroundColor, alignItems: 'center', justifyContent: 'center' }]}
          >
            {children}
          </View>
        </View>
      )}
    </AnimatedContentSwapper>
  )
}

/** Marks a place on a line, where it grows when it appears. */
export function LinearGraphMarker() {
  const backgroundColor = useThemeColor(colorIds.white)
  // Only a starting scale of 0 is added to the theme's motion below. It ends at the scale of 1 in
  // the style, so the two must describe the same kind of transform.
  const motion = useThemeMotion('generalWidgetSwap')
  return (
    <View
      motion={{ ...motion, from: { transform: [{ scale: 0 }] } }}
      style={[circle(4), { backgroundColor, transform: [{ scale: 1 }] }]}
    />
  )
}
