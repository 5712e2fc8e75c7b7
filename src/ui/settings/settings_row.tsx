/*
 * Turns descriptions of settings into the rows of a settings page. SettingsRow gives a row its
 * padding and test name and settles whether it shows; Content then picks the view by the type of
 * the item. Kinds with a title and a control share SettingsLine, so that their titles and controls
 * line up. No setting is stored here: dropdowns and switches ask the item for the value in force
 * while they render, and changes go back through the item's callbacks.
 */
import { type ReactNode, useReducer } from 'react'
import { AutomationIdAnchor } from '#src/design_system/controls/automation_id.tsx'
import { PrimaryTextLink, SecondaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { Logger } from '#src/logging/logger.ts'
import { CoreStatus } from '#src/ui/connection/core_status.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'
import { ProfileSelect } from './profile_select.tsx'
import { type SettingsItem, type SettingsItemOf, settingsSections } from './settings_item.ts'

export const settingsLogger = Logger.named('SettingsPage')

/** Above the settings that belong together. */
export const SettingsSectionTitle = ({ children }: { children: string }) => (
  <BodyText
    bodyTextType="bodyText2"
    highlightValue
    colorId={colorIds.primaryText}
    accessibilityRole="header"
    automationId="settings_section_title"
  >
    {children}
  </BodyText>
)

export interface SettingsLineProps {
  title: string
  /** Right after the title. */
  titleAccessory?: ReactNode
  /**
   * Text rows pass 1 and dropdowns 2; the other rows leave it out.
   */
  maxTitleLines?: number
  /**
   * Comes after the line's own row styles in the array. The rows below use it for height and
   * vertical spacing.
   */
  style?: StyleProp
  /** What the setting is changed with, at the end of the line. */
  children?: ReactNode
}

/** What a setting is called, and its control. */
export const SettingsLine = ({
  title,
  titleAccessory,
  maxTitleLines,
  style,
  children,
}: SettingsLineProps) => (
  <View style={[{ flexDirection: 'row', alignItems: 'center', gap: 12 }, style]}>
    <View style={{ flex: 1, flexDirection: 'row', alignItems: 'center' }}>
      <BodyText
        bodyTextType="bodyText2"
        maxTextLines={maxTitleLines}
        overflowType="ellipsis"
        automationId="settings_row_title"
        style={{ flexShrink: 1 }}
      >
        {title}
      </BodyText>
      {titleAccessory}
    </View>
    {children}
  </View>
)

/** Says that a setting is new. */
export const BetaLabel = () => (
  <BodyText
    bodyTextType="bodyText2"
    colorId={colorIds.action}
    style={{ marginHorizontal: 12, flexShrink: 0 }}
  >
    {useS().betaLabel}
  </BodyText>
)

export interface SettingsRowProps {
  item: SettingsItem
  /** Nothing is above it, so that a header needs no room there. */
  startsColumn?: boolean
}

/** One row of the settings page. */
export function SettingsRow({ item, startsColumn = false }: SettingsRowProps) {
  const { id, isVisible, paddingBottom } = item
  // An item without an id gets no testID, as undefined is passed on. An id of "cache" would give
  // "settings_row_cache".
  const row = (
    <View testID={id && `settings_row_${id}`} style={{ paddingBottom }}>
      <Content item={item} startsColumn={startsColumn} />
    </View>
  )
  // Undefined differs from false here: such a row never comes or goes, so it is spared the
  // swapper. With false the swapper stays mounted around nothing, and can animate the row when it
  // appears.
  if (isVisible === undefined) return row
  return <AnimatedContentSwapper alignment="fill">{isVisible && row}</AnimatedContentSwapper>
}

/**
 * For dropdowns and titled custom rows, whose height follows their content.
 */
const usual = { paddingBottom: 8 }
/**
 * For text and link rows: 40 high with 8 below, so that each takes 48 of the column.
 */
const lineOfFixedHeight = { height: 40, marginBottom: 8 }

/**
 * Expects startsColumn to be settled already, as SettingsRow fills in its default. There is no
 * default branch: a new type of item needs a case of its own, or nothing is drawn for it.
 */
function Content({ item, startsColumn }: Required<SettingsRowProps>) {
  const s = useS()
  switch (item.type) {
    // A header keeps 30 above it to part it from the previous section, and 0 when it starts the
    // column. The section's entry is a function of the localized texts, so capitals are made after
    // translation.
    case 'header':
      return (
        <View style={{ paddingTop: startsColumn ? 0 : 30, paddingBottom: 8 }}>
          <SettingsSectionTitle>{inCapitals(settingsSections[item.section](s))}</SettingsSectionTitle>
        </View>
      )
    case 'divider':
      return <StandardSeparator />
    case 'coreStatus':
      return (
        <UiLogPoint sectionName="Core status">
          <CoreStatus />
        </UiLogPoint>
      )
    case 'profileSelect':
      return (
        <UiLogPoint sectionName="Profile select">
          <ProfileSelect />
        </UiLogPoint>
      )
    case 'text':
      return (
        <SettingsLine title={item.title} maxTitleLines={1} style={lineOfFixedHeight}>
          <BodyText
            bodyTextType="bodyText1"
            alignment="right"
            wrapText={false}
            scaleFactor={0.8}
            automationId="settings_row_value"
          >
            {item.value}
          </BodyText>
        </SettingsLine>
      )
    case 'dropdown':
      return <Dropdown item={item} />
    case 'switch':
      return <Switch item={item} />
    case 'primaryLink':
    case 'secondaryLink':
      return <Link item={item} />
    // Without a title the view gets the whole row and must bring its own spacing. The test is for
    // undefined, so an empty title still makes a line.
    case 'custom':
      return item.title === undefined ? (
        item.view
      ) : (
        <SettingsLine title={item.title} style={usual}>
          {item.view}
        </SettingsLine>
      )
  }
}

/**
 * Shows the option in force and lets the user pick another. It renders again both when the item's
 * listenable reports a change and after each choice made here.
 */
function Dropdown({ item }: { item: SettingsItemOf<'dropdown'> }) {
  const { title, titleAccessory, options, currentKey, onSelected, listenable } = item
  useListenable(listenable)
  // The count itself is never read; raising it only forces a render. Without it, a choice whose
  // effect the listenable doesn't report would leave the old value on the face of the button.
  const [, showWhatIsInForce] = useReducer((count: number) => count + 1, 0)
  const key = currentKey()
  // A key that matches none of the options leaves the face without text instead of failing.
  const value = options.find(option => option.key === key)?.title ?? ''
  // The order matters: the item handles the choice first, and only then is the key read again. If
  // "a" is in force and onSelected doesn't accept "b", the button gets "a" back, not what was
  // tapped.
  const choose = (chosen: string) => {
    onSelected(chosen)
    showWhatIsInForce()
    return currentKey()
  }
  return (
    <UiLogPoint itemDescription={`${title} : ${value}`}>
      <SettingsLine title={title} titleAccessory={titleAccessory} maxTitleLines={2} style={usual}>
        {/* A card can have any name; that of the setting keeps its room. */}
        <View style={{ maxWidth: '50%' }}>
          <PrimaryPopUpMenuButton
            menuItems={options.map(option => ({ identifier: option.key, title: option.title }))}
            selectedItemIdentifier={key}
            face={
              <Text numberOfLines={2} style={{ textAlign: 'end' }}>
                {value}
              </Text>
            }
            choiceHandler={choose}
            automationId="settings_row_value"
            accessibilityLabel={`${title}: ${value}`}
          />
        </View>
      </SettingsLine>
    </UiLogPoint>
  )
}

/**
 * Follows no listenable, unlike Dropdown: isOn() is asked only when this renders, so a change made
 * elsewhere shows once something above renders the row again. The id, if there is one, names the
 * switch for automation.
 */
const Switch = ({
  item: { id, title, titleAccessory, isOn, onChanged },
}: {
  item: SettingsItemOf<'switch'>
}) => (
  <UiLogPoint itemDescription={title}>
    <SettingsLine title={title} titleAccessory={titleAccessory} style={{ paddingVertical: 5 }}>
      <PrimarySwitchButton
        value={isOn()}
        valueChangeHandler={onChanged}
        accessibilityLabel={title}
        automationId={id && `settings_switch_${id}`}
      />
    </SettingsLine>
  </UiLogPoint>
)

function Link({ item }: { item: SettingsItemOf<'primaryLink' | 'secondaryLink'> }) {
  const { type, title, value, onTap, linkAutomationId } = item
  // Both kinds of link differ only in this component. The capitalized name is needed for JSX to
  // take it as a component and not as a tag.
  const Control = type === 'primaryLink' ? PrimaryTextLink : SecondaryTextLink
  // Logs before it calls the item, so the press is on record even if onTap throws.
  const open = () => {
    settingsLogger.fine(`link ${title} pressed`)
    onTap()
  }
  return (
    <UiLogPoint itemDescription={title}>
      <SettingsLine title={title} style={lineOfFixedHeight}>
        <AutomationIdAnchor automationId={linkAutomationId}>
          <Control
            text={value}
            onTap={open}
            automationId="settings_row_value"
            accessibilityLabel={`${title}: ${value}`}
          />
        </AutomationIdAnchor>
      </SettingsLine>
    </UiLogPoint>
  )
}
