import type { ReactNode } from 'react'
import { over } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { Color, StyleProp } from '#toolkit/views/style.ts'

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
