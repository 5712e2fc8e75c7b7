/*
 * Draws a dot over its children and cuts a round hole for it out of them with a mask. Both parts
 * use the same motion, so the hole and the dot grow and shrink together when `visible` changes.
 */
import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'

const dotSize = 8.97
/** The dot has a clear ring around it. */
const holeSize = 11.94

export interface GenericNotificationBadgeProps {
  visible: boolean
  /** Of the ring around the dot. */
  top: number
  start: number
  children: ReactNode
}

/** Marks an icon with a dot when there is something new behind it. */
export function GenericNotificationBadge({ visible, top, start, children }: GenericNotificationBadgeProps) {
  const motion = useThemeMotion('slowGeneralWidgetSwap')
  const backgroundColor = useThemeColor(colorIds.action)
  const radius = holeSize / 2
  // At progress 1 this is 5.97px, with the mask clear up to 5.47 and solid from 5.97; at 0 the
  // clear stop lies at -0.5px, so nothing is cut.
  const hole = `calc(${radius}px * var(--progress))`
  // The centre of the hole, which the dot shares: its offset of 1.485 plus its own radius of 4.485
  // is 5.97 too.
  const place = `${start + radius}px ${top + radius}px`
  return (
    <View>
      <View
        motion={motion}
        style={{
          progress: visible ? 1 : 0,
          maskImage: `radial-gradient(circle at ${place}, transparent calc(${hole} - 0.5px), #000 ${hole})`,
        }}
      >
        {children}
      </View>
      <View
        testID={visible ? 'notification_badge' : undefined}
        motion={motion}
        style={{
          position: 'absolute',
          top: top + (holeSize - dotSize) / 2,
          start: start + (holeSize - dotSize) / 2,
          width: dotSize,
          height: dotSize,
          borderRadius: dotSize / 2,
          backgroundColor,
          transform: [{ scale: visible ? 1 : 0 }],
        }}
      />
    </View>
  )
}
