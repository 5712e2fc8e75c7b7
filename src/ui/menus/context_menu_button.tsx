/*
 * Draws the button that opens a menu beside a list entry, and a wrapper that puts a drop-down
 * arrow behind its children. ContextMenuButton takes its look from its own props first, then from
 * the attributes inherited under contextMenuButtonAttributesKey, then from defaults.
 * MenuButtonsAtEdge and NarrowMenuButtons supply those attributes to the tree below them, so that
 * the rows between needn't pass them on.
 */
import { type ReactNode, useMemo } from 'react'
import {
  InteractiveIcon,
  type InteractiveIconProps,
} from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { DropDownIcon } from '#src/design_system/controls/menus/drop_down_icon.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'

export interface ContextMenuButtonAttributes {
  /** Around the icon. */
  padding?: InteractiveIconProps['hitAreaPadding']
  /**
   * Counts only where there is no padding, neither own nor inherited; 64 when neither place gives
   * one.
   */
  width?: number
  icon?: IconName
}

/** For all menu buttons of a list. */
export const contextMenuButtonAttributesKey = inheritedKey<ContextMenuButtonAttributes>(
  'context menu button attributes',
)

export interface ContextMenuButtonProps extends ContextMenuButtonAttributes {
  onTap: () => void
  iconSize?: number
  colorId?: string
  disabled?: boolean
  automationId?: string | undefined
}

/** Opens the menu of what it stands beside. */
export function ContextMenuButton({
  onTap,
  iconSize,
  colorId,
  disabled = false,
  automationId,
  ...own
}: ContextMenuButtonProps) {
  const s = useS()
  const above = useInherited(contextMenuButtonAttributesKey)
  // Each attribute falls back by itself, so a button with its own icon still takes the inherited
  // padding. Padding decides the rest: with it the icon is 20 unless iconSize says otherwise, and
  // no width is set; without it the size is left to InteractiveIcon and the button gets a fixed
  // width.
  const padding = own.padding ?? above?.padding
  return (
    <UiLogPoint subItemDescription="ContextMenuButton">
      <InteractiveIcon
        icon={own.icon ?? above?.icon ?? 'more'}
        size={iconSize ?? (padding ? 20 : undefined)}
        hitAreaPadding={padding}
        defaultColorId={colorId}
        enabledState={disabled ? 'disabled' : 'enabled'}
        automationId={automationId}
        accessibilityLabel={s.more}
        onTap={onTap}
        style={[{ minHeight: 44 }, !padding && { width: own.width ?? above?.width ?? 64 }]}
      />
    </UiLogPoint>
  )
}

/** The menu buttons of rows reach to the edge of the page. */
export function MenuButtonsAtEdge({ children }: { children: ReactNode }) {
  const { end } = usePageMargins()
  // Stays the same object until the end margin changes, so a mere re-render hands no new value to
  // the buttons below.
  const menuButtons = useMemo(() => ({ padding: { paddingStart: 16, paddingEnd: end } }), [end])
  return (
    <Inherited of={contextMenuButtonAttributesKey} value={menuButtons}>
      {children}
    </Inherited>
  )
}

/**
 * Kept outside the component so that every render hands down the same object.
 */
const narrow = { width: 48 }

/** The menu buttons of rows on wide screens are narrower. */
export const NarrowMenuButtons = ({ children }: { children: ReactNode }) => (
  <Inherited of={contextMenuButtonAttributesKey} value={narrow}>
    {children}
  </Inherited>
)

export interface ActionInvocationPopupButtonProps {
  children: ReactNode
  onTap: () => void
  automationId?: string
}

/** Something that leads to a choice elsewhere, with an arrow behind it that says so. */
export function ActionInvocationPopupButton({
  children,
  onTap,
  automationId,
}: ActionInvocationPopupButtonProps) {
  // The last two hex digits of the arrow's colours are the alpha: 99 is 153 of 255, so 60 percent
  // in both themes.
  const isLight = useColorTheme().brightness === 'light'
  return (
    <InteractionScaler
      onTap={onTap}
      automationId={automationId}
      style={{ minHeight: 32, maxWidth: '100%', alignSelf: 'flex-start', justifyContent: 'center' }}
    >
      <View style={{ flexDirection: 'row', alignItems: 'center' }}>
        <View style={{ flexShrink: 1 }}>{children}</View>
        <DropDownIcon size={22} width={22} color={isLight ? '#2c2c2c99' : '#ffffff99'} />
      </View>
    </InteractionScaler>
  )
}
