/*
 * Builds the rows of drawer menus: headings, separators, plain entries, checkboxes, toggles and
 * reset entries. The functions return plain descriptions, an identifier with the element to draw,
 * and hold no state. The caller therefore passes the current value in, hears of a switch through
 * `onSwitched` and builds the rows again to show the result. Rows whose content isn't to be chosen
 * as a menu entry have `tappingEnabled` off, so that a checkbox, toggle or link inside handles its
 * own taps.
 */
import type { ReactNode } from 'react'
import { PrimaryCheckboxButton } from '#src/design_system/controls/checkbox.tsx'
import { DrawerMenuIcon } from '#src/design_system/controls/drawer_menus.tsx'
import type { WidgetActivationState } from '#src/design_system/controls/interaction_state.ts'
import type { IdentifierMenuItemPair } from '#src/design_system/controls/menu_items.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { CompositeLink } from '#src/design_system/controls/text_links.tsx'
import { TransparentToggleButton } from '#src/design_system/controls/toggle_buttons.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { IconCode } from '#toolkit/text/icon_names.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

// The rows of menus that stay open while things are switched on and off in them.

const sides = { paddingStart: 16, paddingTop: 0, paddingEnd: 16, paddingBottom: 0 }

/**
 * Has no padding at the sides, so the line runs the full width. Other menus reuse this padding for
 * their spacers and rely on its being set.
 */
export const separatorRow: IdentifierMenuItemPair = {
  identifier: '',
  tappingEnabled: false,
  padding: { ...sides, paddingStart: 0, paddingEnd: 0 },
  item: <StandardSeparator />,
}

interface LineProps {
  text: string
  icon?: IconCode | undefined
  /**
   * Draws the text highlighted, as headings and entries that make something do.
   */
  isStrong?: boolean
  /** Of the text and the icon. */
  colorId?: string | undefined
  trailingItem?: ReactNode
}

/**
 * The text takes its colour from `colorId` directly, but the icon has to inherit one. It therefore
 * sits in a view with that colour or, without one, in the drawer's usual icon wrapper.
 */
function Line({ text, icon, isStrong = false, colorId, trailingItem }: LineProps) {
  const color = useThemeColor(colorId)
  const glyph = icon && <Icon code={icon} size={24} />
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}>
      {glyph && (color ? <View style={{ color }}>{glyph}</View> : <DrawerMenuIcon>{glyph}</DrawerMenuIcon>)}
      <BodyText bodyTextType="bodyText1" highlightValue={isStrong} colorId={colorId} style={{ flex: 1 }}>
        {text}
      </BodyText>
      {/* The drawer's close button lies in the corner. */}
      {trailingItem && <View style={{ marginEnd: 40 }}>{trailingItem}</View>}
    </View>
  )
}

/**
 * The row itself can't be tapped, yet a link given as `trailingItem` still works, as `ResetLink`
 * is meant to.
 */
export const headingRow = (
  text: string,
  icon?: IconCode,
  trailingItem?: ReactNode,
): IdentifierMenuItemPair => ({
  identifier: '',
  tappingEnabled: false,
  item: <Line text={text} icon={icon} trailingItem={trailingItem} isStrong />,
})

/** `isNew` for what makes something. */
export const textRow = (
  identifier: string,
  text: string,
  icon: IconCode,
  { isNew = false } = {},
): IdentifierMenuItemPair => ({
  identifier,
  title: text,
  automationId: identifier,
  item: <Line text={text} icon={icon} colorId={isNew ? colorIds.action : undefined} isStrong={isNew} />,
})

/**
 * `isOn` is the value when the row is built, and `onSwitched` is told the new one. `automationId`
 * also serves as the identifier of the row, so it has to be unique within the menu.
 */
interface SwitchedRow {
  automationId: string
  text: string
  isOn: boolean
  onSwitched: (isOn: boolean) => void
}

/**
 * The rows translate back by comparing with 'activated', so any other state reaches `onSwitched`
 * as false.
 */
const stateOf = (isOn: boolean): WidgetActivationState => (isOn ? 'activated' : 'deactivated')

/**
 * The vertical space of 18 lies inside the button and not in the row's padding, so the button
 * takes up the full height and width of the row. The tick is drawn from `isOn`, so the caller
 * should rebuild the menu after a switch.
 */
export const checkboxRow = ({
  automationId,
  text,
  isOn,
  onSwitched,
}: SwitchedRow): IdentifierMenuItemPair => ({
  identifier: automationId,
  tappingEnabled: false,
  padding: sides,
  item: (
    <PrimaryCheckboxButton
      automationId={automationId}
      activationState={stateOf(isOn)}
      accessibilityLabel={text}
      trailingWidget={
        <BodyText bodyTextType="bodyText1" style={{ flex: 1, marginStart: 16 }}>
          {text}
        </BodyText>
      }
      stateChangeValidator={state => onSwitched(state === 'activated')}
      style={{ width: '100%', paddingVertical: 18 }}
    />
  ),
})

/**
 * Gives the control its state only to begin with, unlike the checkbox row; from then on the toggle
 * goes by the state that its validator returns.
 */
export const toggleRow = ({ automationId, text, isOn, onSwitched }: SwitchedRow): IdentifierMenuItemPair => ({
  identifier: automationId,
  tappingEnabled: false,
  padding: sides,
  item: (
    <TransparentToggleButton
      marginless
      automationId={automationId}
      initialActivationState={stateOf(isOn)}
      stateChangeValidator={state => {
        // The caller is told first, and the new state is then handed back unchanged, so
        // `onSwitched` has no way to refuse it.
        onSwitched(state === 'activated')
        return state
      }}
      padding={{ paddingTop: 18, paddingBottom: 18 }}
      style={{ width: '100%', alignItems: 'flex-start' }}
    >
      {text}
    </TransparentToggleButton>
  ),
})

/** Stands at the end of a heading. */
export function ResetLink({ onTap }: { onTap: () => void }) {
  const s = useS()
  return (
    <CompositeLink automationId="reset" onTap={onTap}>
      <ResetSign text={s.reset} />
    </CompositeLink>
  )
}

/**
 * Without a `colorId`, as in a heading, the text is plain; with one, as at the foot of a menu, it
 * is highlighted too. The colour is also set on the view, because the icon is given none of its
 * own.
 */
const ResetSign = ({ text, colorId }: { text: string; colorId?: string }) => (
  <View
    style={{
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      color: useThemeColor(colorId),
    }}
  >
    <Icon code={0xf175} size={20} />
    <BodyText bodyTextType="bodyText2" colorId={colorId} highlightValue={colorId !== undefined}>
      {text}
    </BodyText>
  </View>
)

/** Stays at the foot of the menu. */
export const pinnedResetRow = (text: string): IdentifierMenuItemPair => ({
  identifier: 'Id_Reset',
  automationId: 'Id_Reset',
  title: text,
  padding: { ...sides, paddingTop: 16 },
  item: <ResetSign text={text} colorId={colorIds.action} />,
})
