import type { ReactNode } from 'react'
import { over, withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { Color, StyleProp } from '#toolkit/views/style.ts'

const fill = { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 } as const

/** Darkens the lower part of a mix's header picture, and lets its lower edge fade into the page's background. */
export function MixTabletHeaderShade({ background }: { background: Color }) {
  const intoPage = [
    `${withOpacity(background, 0)} calc(100% - 36px)`,
    `${background} calc(100% - 6px)`,
    `${background} 100%`,
  ]
  const shade = ['#00000000 0%', '#00000000 35%', '#00000099 70%', '#000000d9 100%']
  return (
    <View
      pointerEvents="none"
      style={[fill, { backgroundImage: [intoPage, shade].map(stops => `linear-gradient(${stops})`).join() }]}
    />
  )
}

/** The artwork's colour shows through a nearly opaque wash in the tone of the page. */
export function tabletQueuePlayerPanelColor(
  artwork: Color | undefined,
  wash: Color | undefined,
  fallback: Color,
): Color {
  if (!artwork) return fallback
  return wash ? over(wash, artwork) : artwork
}

/** Lies behind the player at the foot of the tablet's queue. */
export function TabletQueuePlayerPanel({
  artworkColor,
  style,
  children,
}: {
  /** The preferred colour of what is playing, once that is known. */
  artworkColor: Color | undefined
  style?: StyleProp
  children?: ReactNode
}) {
  const isLight = useColorTheme().brightness === 'light'
  const wash = useThemeColor(colorIds.denseWash)
  const hairline = isLight ? '#00000014' : '#ffffff12'
  return (
    <View
      style={[
        {
          backgroundColor: tabletQueuePlayerPanelColor(artworkColor, wash, isLight ? '#e5eaf3' : '#21262e'),
          borderTopStartRadius: 16,
          borderTopEndRadius: 16,
          boxShadow: `0 -6px 24px ${isLight ? '#00000026' : '#00000059'}, 0 -1px 0 ${hairline}`,
        },
        style,
      ]}
    >
      {children}
    </View>
  )
}
