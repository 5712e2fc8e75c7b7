import type { ReactNode } from 'react'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { DropShadowContainer } from '#src/design_system/controls/surfaces.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { View } from '#toolkit/views/basic.ts'

/** So much of the screen's width a card takes in a row that scrolls sideways: the next one peeps in. */
const widthFraction = 302 / 414

export interface BaseRowCardProps {
  /** As wide as it is made, instead of going by the screen. Where there is no room for two, they wrap. */
  fixedWidth?: boolean
  automationId: string
}

/** A card in a row of them. Without `onTap` it only says something. */
export function BaseRowCard({
  fixedWidth = false,
  automationId,
  onTap,
  children,
}: BaseRowCardProps & { onTap?: () => void; children?: ReactNode }) {
  const screenWidth = useWindow()?.width ?? 414
  const widthMotion = useThemeMotion('generalWidgetStateTransition')
  const colorMotion = useThemeMotion('fastGeneralColorTransition')
  const backgroundColor = useThemeColor(colorIds.dialogSurface)
  return (
    <View
      testID={automationId}
      motion={fixedWidth ? undefined : widthMotion}
      style={fixedWidth ? { flex: 1, minWidth: 150 } : { width: screenWidth * widthFraction }}
    >
      <InteractionScaler onTap={onTap} scalesWithoutHandlers={false} style={{ flexGrow: 1 }}>
        <DropShadowContainer radius={8} style={{ flexGrow: 1 }}>
          <View motion={colorMotion} style={{ flexGrow: 1, justifyContent: 'center', backgroundColor }}>
            {children}
          </View>
        </DropShadowContainer>
      </InteractionScaler>
    </View>
  )
}
