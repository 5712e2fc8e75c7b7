import { type ReactNode, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { inputDiagnosticsKey, reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { MenuThemeSpec } from '#src/design_system/themes/theme_specs.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Menu, type MenuEntry, type MenuFrame, showMenu } from '#toolkit/views/menu.tsx'
import type { Color, Style, StyleProp } from '#toolkit/views/style.ts'
import { derivedMenuItemAutomationId } from '../automation_id.tsx'
import { PrimaryButton } from '../buttons/buttons.tsx'
import { useGivenValue } from '../interaction_state.ts'
import { BodyText } from '../texts/styled_text.tsx'
import { DropDownIcon } from './drop_down_icon.tsx'
import {
  type BaseMenuItemInfo,
  isChosenKey,
  PrimarySortableStringMenuItem,
  type PrimarySortableStringMenuItemProps,
  PrimaryStringMenuItem,
  type SortIndicatorOrientation,
} from './menu_items.tsx'

/** Makes a sort menu of a menu: its chosen entry has an arrow, which a person can turn around. */
export interface Sorting
  extends Pick<PrimarySortableStringMenuItemProps, 'sortOrientation' | 'upArrow' | 'downArrow'> {
  /** Told the direction that is asked for; the arrow takes its answer, or that direction without one. */
  sortChangeHandler?: (
    orientation: SortIndicatorOrientation,
    identifier: string,
  ) => SortIndicatorOrientation | undefined
}

interface PopupMenuProps {
  /** Stands above the entries. */
  title?: string
  selectedItemIdentifier?: string
  /** Wins over `selectedItemIdentifier`; it is asked whenever the menu opens. */
  customSelectedItemIdentifierLogic?: () => string | undefined
  sorting?: Sorting
  overrideBackgroundColor?: Color
  menuConstraints?: Pick<Style, 'width' | 'minWidth' | 'maxWidth' | 'maxHeight'>
  /** Of the place of the button. */
  style?: StyleProp
}

export interface PrimaryStringPopupMenuProps extends PopupMenuProps {
  /** The button, which has to call `open` when it is pressed. By itself it logs nothing. */
  anchorButton: (open: () => void, isOpen: boolean) => ReactNode
  items: readonly BaseMenuItemInfo[]
  /** Told what a person has chosen. What it answers is marked the next time. */
  selectionValidator: (identifier: string, auxInfo: unknown) => string | undefined
  onOpen?: () => void
  onClosed?: () => void
}

const silent = {}

/** A menu that opens below the button that it belongs to. */
export function PrimaryStringPopupMenu(props: PrimaryStringPopupMenuProps) {
  const context = useViewContext()
  const [isOpen, setIsOpen] = useState(false)
  const [kept, keep] = useGivenValue(props.selectedItemIdentifier, props)
  const open = async () => {
    const { items, title, customSelectedItemIdentifierLogic: logic } = props
    props.onOpen?.()
    setIsOpen(true)
    const selected = logic ? logic() : kept
    const chosen = await showMenu<string>(
      context,
      frame => <StringMenu frame={frame} menu={props} selected={selected} />,
      { label: title },
    )
    setIsOpen(false)
    if (chosen !== undefined) {
      const item = items.find(item => item !== 'separator' && item.identifier === chosen)
      keep(props.selectionValidator(chosen, (item as Exclude<typeof item, 'separator'>)?.auxInfo))
    }
    props.onClosed?.()
  }
  return (
    <View ref={context.ref} style={[{ width: 'fit-content', maxWidth: '100%' }, props.style]}>
      <Inherited of={inputDiagnosticsKey} value={silent}>
        {props.anchorButton(() => unawaited(open(), 'A menu'), isOpen)}
      </Inherited>
    </View>
  )
}

interface StringMenuProps {
  frame: MenuFrame<string>
  menu: PrimaryStringPopupMenuProps
  selected: string | undefined
}

function StringMenu({ frame, menu, selected }: StringMenuProps) {
  const { items, title, sorting } = menu
  const spec = useThemeSpec('menu', styleIds.menu.general)
  const entries = items.map(item => entryOf(item, selected, spec, sorting))
  return (
    <Menu
      frame={frame}
      entries={title ? [titleEntry(title), ...entries] : entries}
      style={[
        {
          backgroundColor: menu.overrideBackgroundColor ?? spec?.backgroundColor,
          boxShadow: spec?.shadowColor && `0 4px 16px ${spec.shadowColor}`,
        },
        spec?.shape,
        menu.menuConstraints,
      ]}
      hoveredStyle={{ backgroundColor: spec?.hoverColor }}
      pressedStyle={{ backgroundColor: spec?.hoverColor }}
    />
  )
}

const titleEntry = (title: string): MenuEntry<string> => ({
  value: '',
  isActive: false,
  view: (
    <BodyText bodyTextType="bodyText3" colorId={colorIds.tertiaryText}>
      {title}
    </BodyText>
  ),
})

function entryOf(
  item: BaseMenuItemInfo,
  selected: string | undefined,
  spec: MenuThemeSpec | undefined,
  sorting: Sorting | undefined,
): MenuEntry<string> {
  if (item === 'separator') return 'divider'
  const { identifier, title = '', selectable = true, tappingEnabled = true, automationId } = item
  const text = sorting ? (
    <PrimarySortableStringMenuItem
      {...sorting}
      label={title}
      sortTapHandler={orientation => sorting.sortChangeHandler?.(orientation, identifier)}
    />
  ) : (
    <PrimaryStringMenuItem label={title} />
  )
  return {
    value: identifier,
    isActive: selectable && tappingEnabled,
    height: spec?.entryMinimumHeight,
    style: [spec?.entryTextStyle.style, !selectable && { opacity: 0.4 }],
    testID: automationId,
    view: (
      <Inherited of={isChosenKey} value={identifier === selected}>
        {item.item ?? text}
      </Inherited>
    ),
  }
}

export interface PrimaryPopUpMenuButtonProps extends PopupMenuProps {
  menuItems?: readonly BaseMenuItemInfo[]
  /**
   * What there is to choose from, in place of `menuItems`: each stands for itself. There are no entries without
   * `stringItemBuilder` and `customSelectedItemIdentifierLogic`.
   */
  strings?: readonly string[]
  stringItemBuilder?: (context: ViewContext, text: string, isSelected: boolean) => ReactNode
  /** All are, unless told otherwise. */
  stringItemEnabled?: (context: ViewContext, text: string) => boolean
  /** Told what a person has chosen. What it answers is marked the next time. */
  choiceHandler: (identifier: string) => string | undefined
  /** What the button reads, in place of the chosen entry. */
  selectedTitle?: string
  /** Shown in place of that text. */
  face?: ReactNode
  showsDropDownIcon?: boolean
  dropDownIconColor?: Color
  /** Entries without an id of their own get one that begins with it. */
  automationId?: string
  /** What is chosen here, and how: the text beside the button is none of it. By itself it begins with the menu's title. */
  accessibilityLabel?: string | undefined
}

/** A button that shows a choice and opens a menu of all there are. */
export function PrimaryPopUpMenuButton({
  menuItems = [],
  strings = [],
  stringItemBuilder,
  stringItemEnabled,
  choiceHandler,
  selectedTitle,
  face,
  showsDropDownIcon = true,
  dropDownIconColor,
  automationId,
  accessibilityLabel: ownLabel,
  ...menu
}: PrimaryPopUpMenuButtonProps) {
  const context = useViewContext()
  const find = (identifier: string | undefined) =>
    menuItems.filter(item => item !== 'separator').find(item => item.identifier === identifier)
  const shown = find(menu.selectedItemIdentifier)
  const value = selectedTitle ?? shown?.title
  const logic = menu.customSelectedItemIdentifierLogic
  const stringItems =
    stringItemBuilder && logic
      ? strings.map(text => ({
          identifier: text,
          item: <Built build={() => stringItemBuilder(context, text, logic() === text)} />,
          selectable: stringItemEnabled?.(context, text) ?? true,
        }))
      : []
  const accessibilityLabel = ownLabel ?? (menu.title && value && `${menu.title}: ${value}`)
  return (
    <PrimaryStringPopupMenu
      {...menu}
      items={withAutomationIds([...menuItems, ...stringItems], automationId)}
      onOpen={() => reportInput(context, 'PrimaryPopupMenuButton', 'opened')}
      selectionValidator={identifier => {
        const answer = choiceHandler(identifier)
        const title = find(identifier)?.title ?? 'null'
        reportInput(context, 'PrimaryPopupMenuButton', `selected ${identifier}: ${title}`)
        return answer
      }}
      anchorButton={(open, isOpen) => (
        <DropDownButton automationId={automationId} accessibilityLabel={accessibilityLabel} onPress={open}>
          {face ??
            (selectedTitle === undefined ? (
              (shown?.item ?? <Text>{shown?.title}</Text>)
            ) : (
              <Text>{selectedTitle}</Text>
            ))}
          {showsDropDownIcon && <DropDownIcon isOpen={isOpen} color={dropDownIconColor} leadingGap={6} />}
        </DropDownButton>
      )}
    />
  )
}

/** Asks for the view whenever the menu is shown. */
const Built = ({ build }: { build: () => ReactNode }) => build()

interface DropDownButtonProps {
  children: ReactNode
  onPress: () => void
  automationId?: string
  accessibilityLabel?: string | undefined
}

function DropDownButton({ children, onPress, ...names }: DropDownButtonProps) {
  const spec = useThemeSpec('popUpMenuButton', styleIds.popUpMenuButton.primary)
  return (
    <PrimaryButton {...names} buttonStyle={spec?.buttonStyle} onTap={onPress}>
      <View style={{ flexDirection: 'row', alignItems: 'center' }}>{children}</View>
    </PrimaryButton>
  )
}

export interface PrimaryPopUpActionButtonProps {
  title: string
  onTap: () => void
}

/** Looks like a `PrimaryPopUpMenuButton`, and does whatever it is told to. */
export const PrimaryPopUpActionButton = ({ title, onTap }: PrimaryPopUpActionButtonProps) => (
  <DropDownButton onPress={onTap}>
    <Text>{title}</Text>
    <DropDownIcon leadingGap={6} />
  </DropDownButton>
)

/** Each id is given once, to the first entry that it fits; the ids that entries bring along come first. */
function withAutomationIds(
  items: readonly BaseMenuItemInfo[],
  parentId: string | undefined,
): readonly BaseMenuItemInfo[] {
  const taken = new Set(items.map(item => (item === 'separator' ? undefined : item.automationId)))
  return items.map(item => {
    if (item === 'separator' || item.automationId) return item
    const automationId = derivedMenuItemAutomationId(parentId, item.identifier)
    if (!automationId || taken.has(automationId)) return item
    taken.add(automationId)
    return { ...item, automationId }
  })
}
