/*
 * Shows a choice as a tappable row that opens a card of options, and also provides a card that
 * lays out a prompt. A tap awaits showMenu, which renders the options in the frame it is given;
 * the picked identifier comes back as the awaited result and is then passed to the caller. No
 * selection is stored here: both the selected id and the view of the value come in as props. The
 * only state is whether the card is open, which turns the arrow and sets the expanded state for
 * accessibility.
 */
import { type ReactNode, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { derivedMenuItemAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { DropDownIcon } from '#src/design_system/controls/menus/drop_down_icon.tsx'
import type { BaseMenuItemInfo } from '#src/design_system/controls/menus/menu_items.tsx'
import { DropShadowContainer } from '#src/design_system/controls/surfaces.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Menu, type MenuEntry, type MenuFrame, showMenu } from '#toolkit/views/menu.tsx'
import type { Color, StyleProp } from '#toolkit/views/style.ts'

export interface DspSettingsMenuCardProps {
  items: readonly BaseMenuItemInfo[]
  selectedId: string | undefined
  /** Told the picked entry once the menu is closed. */
  onSelect: (identifier: string) => void
  /** Shows the choice. */
  value: ReactNode
  arrowColor?: Color
  automationId?: string
  accessibilityLabel?: string
}

/** Shows a choice in the large type of wide screens, and opens a card with all there are. */
export function DspSettingsMenuCard({
  selectedId,
  onSelect,
  value,
  arrowColor,
  accessibilityLabel,
  ...menu
}: DspSettingsMenuCardProps) {
  const context = useViewContext()
  const [isOpen, setIsOpen] = useState(false)
  // The closed state is set before onSelect is called, so an error thrown by that callback cannot
  // leave the row marked as expanded.
  const open = async () => {
    setIsOpen(true)
    // The card is built from the props of the render in which the tap happened, so a selectedId
    // that changes meanwhile does not reach the open card by this closure.
    const chosen = await showMenu<string>(context, frame => (
      <OptionsCard {...menu} frame={frame} selectedId={selectedId} />
    ))
    setIsOpen(false)
    // Undefined stands for a menu closed without a pick, and nobody is told. Picking the entry
    // that is already selected does call onSelect again.
    if (chosen !== undefined) onSelect(chosen)
  }
  // The ref ties the context that showMenu receives to this view, which is only as wide as its
  // content.
  return (
    <View ref={context.ref} style={{ width: 'fit-content', maxWidth: '100%' }}>
      <InteractionScaler
        automationId={menu.automationId}
        accessibilityLabel={accessibilityLabel}
        accessibilityState={{ expanded: isOpen }}
        onTap={() => unawaited(open(), 'A menu')}
        style={{ flexDirection: 'row', alignItems: 'center' }}
      >
        {value}
        <DropDownIcon isOpen={isOpen} color={arrowColor} size={36} leadingGap={16} width={14} />
      </InteractionScaler>
    </View>
  )
}

interface OptionsCardProps extends Pick<DspSettingsMenuCardProps, 'items' | 'selectedId' | 'automationId'> {
  frame: MenuFrame<string>
}

function OptionsCard({ items, selectedId, automationId, frame }: OptionsCardProps) {
  const isLight = useColorTheme().brightness === 'light'
  const { dspSettingsMenuOptionTextStyle: text } = useTextTheme()
  // Both colours are read up front because useThemeColor is a hook. Called inside entryOf it would
  // run once per item, and the number of hooks would change with the list.
  const [chosen, other] = [useThemeColor(colorIds.title), useThemeColor(colorIds.tertiaryText)]
  const entryOf = (item: BaseMenuItemInfo): MenuEntry<string> => {
    if (item === 'separator') return 'divider'
    // A flag that is left out counts as true, and both must hold: { selectable: true,
    // tappingEnabled: false } still appears in the card, but as an inactive entry.
    const { identifier, title, selectable = true, tappingEnabled = true } = item
    return {
      value: identifier,
      isActive: selectable && tappingEnabled,
      style: { paddingHorizontal: 32, paddingVertical: 24 },
      testID: item.automationId ?? derivedMenuItemAutomationId(automationId, identifier),
      view: <Text style={[text, { color: identifier === selectedId ? chosen : other }]}>{title}</Text>,
    }
  }
  return (
    <Menu
      frame={frame}
      entries={items.map(entryOf)}
      pressedStyle={{ backgroundColor: useThemeColor(colorIds.primaryMenuPressed) }}
      style={{
        marginTop: 16,
        paddingVertical: 8,
        borderRadius: 12,
        overflow: 'hidden',
        backgroundColor: isLight ? '#f5f7fa' : '#23263a',
        boxShadow: `0 16px 34px ${isLight ? '#00000040' : '#00000080'}`,
      }}
    />
  )
}

export interface DspPromptCardProps {
  leading: ReactNode
  children: ReactNode
  trailing: ReactNode
  /** Beside the content. */
  spacing: number
  /**
   * Lies inside the shadowed surface, around the whole row; without it the content reaches the
   * edges.
   */
  padding?: StyleProp
}

/** Invites the user to do something. */
export const DspPromptCard = ({ leading, children, trailing, spacing, padding }: DspPromptCardProps) => (
  <DropShadowContainer radius={8} style={{ backgroundColor: useThemeColor(colorIds.dialogSurface) }}>
    <View style={[{ flexDirection: 'row', alignItems: 'center', gap: spacing }, padding]}>
      {leading}
      <View style={{ flex: 1 }}>{children}</View>
      {trailing}
    </View>
  </DropShadowContainer>
)
