/*
 * Gives banners a common look and animates their coming and going. The outer view animates the
 * height while the swapper slides the content, so the layout above moves along with it. The
 * content's key is constant, so a change of text inside a banner that is already up doesn't count
 * as new content.
 */
import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { AnimatedSlideContentSwapper } from '#src/ui/layout/animated_visibility.tsx'
import { TabletContentColumn } from '#src/ui/sections/tablet_pieces.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Resizing } from '#toolkit/views/resizing.ts'

/** How banners at the foot of the application look. Without children there is none, and what is above comes down. */
export function BottomBanner({ children }: { children?: ReactNode }) {
  const resize = useThemeMotion('generalWidgetSwap')
  const backgroundColor = useThemeColor(colorIds.primaryText)
  const motion = useThemeMotion('generalColorTransition')
  return (
    <Resizing resizes="height" motion={resize}>
      <AnimatedSlideContentSwapper>
        {children && (
          <View key="content" testID="bottom_banner" motion={motion} style={{ backgroundColor }}>
            <TabletContentColumn style={{ paddingHorizontal: 16, paddingVertical: 6 }}>
              {children}
            </TabletContentColumn>
          </View>
        )}
      </AnimatedSlideContentSwapper>
    </Resizing>
  )
}
