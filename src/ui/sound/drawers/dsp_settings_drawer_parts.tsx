/*
 * Supplies the building blocks for the drawers of the sound processing: sized texts, a header with
 * an optional switch, padded sections, and labelled rows for a dropdown, a switch and a value
 * chosen elsewhere. The text size comes in as a prop and is handed down, so each piece picks
 * between a large theme style and the ordinary body text by itself. Values arrive as props or as
 * functions read while rendering, and input goes back through callbacks. The dropdown alone keeps
 * something of its own, the id it currently shows, because its owner may answer a pick with
 * another id.
 */
import type { ReactNode } from 'react'
import { phone } from '#platform/phone.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { useGivenValue } from '#src/design_system/controls/interaction_state.ts'
import type { BaseMenuItemInfo } from '#src/design_system/controls/menus/menu_items.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { BodyText, HeadingText, StyledText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import {
  FeatureSettingsPageHeadingText,
  FeaturesSettingsPageHeadingSwitchRow,
} from '#src/ui/drawers/feature_settings.tsx'
import { ActionInvocationPopupButton } from '#src/ui/menus/context_menu_button.tsx'
import {
  SignalPathQualityIndicator,
  type SignalPathQualityIndicatorSize,
} from '#src/ui/sound/signal_path/signal_path_quality_indicator.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { DspSettingsMenuCard } from './dsp_settings_menu_card.tsx'

// What the drawers of the sound processing are made of. Each of these shows what it is given, and tells what is chosen.

/** Large where the drawer fills a wide screen. */
export type DspSettingsTextSize = 'standard' | 'large'

// — Texts —

interface SizedTextProps {
  text: string
  textSize: DspSettingsTextSize
  /**
   * Goes on the rendered text in either size, by way of the remaining props of SizedText.
   */
  automationId?: string
}

/**
 * Label and value texts differ only in the colour id passed in here, so a change to wrapping or
 * type style reaches both of them at once.
 */
function SizedText({ text, textSize, colorId, ...props }: SizedTextProps & { colorId: string }) {
  const { dspSettingsLargeTextStyle } = useTextTheme()
  return textSize === 'large' ? (
    <StyledText {...props} textStyle={dspSettingsLargeTextStyle} colorId={colorId} wrapText>
      {text}
    </StyledText>
  ) : (
    <BodyText {...props} bodyTextType="bodyText2" colorId={colorId} wrapText>
      {text}
    </BodyText>
  )
}

const DspSettingsLabel = (props: SizedTextProps) => <SizedText {...props} colorId={colorIds.title} />

export const DspSettingsValue = (props: SizedTextProps) => (
  <SizedText {...props} colorId={colorIds.tertiaryText} />
)

/** In a radio push button, whose colour it takes. */
export function DspChoiceButtonLabel({ text, textSize }: SizedTextProps) {
  // Unlike SizedText this sets no colour, which leaves it to the surrounding button. In the
  // standard size it sets no style at all.
  const { dspSettingsChoiceButtonTextStyle } = useTextTheme()
  return (
    <Text style={textSize === 'large' ? dspSettingsChoiceButtonTextStyle : undefined}>
      {inCapitals(text)}
    </Text>
  )
}

/** Says what the function does. Another text fades in. */
export function DspSettingsPageDescription({ text, textSize }: Omit<SizedTextProps, 'automationId'>) {
  // Shared by both sizes, so that switching between them changes the type style alone and leaves
  // colour, line height and id as they are.
  const looks = {
    colorId: colorIds.tertiaryText,
    lineHeightScaleFactor: 1.22,
    wrapText: true,
    automationId: 'dsp_page_description',
  }
  // The text is also the key. Another text therefore makes another child for the swapper to change
  // to; without the key React would update the same element in place and there would be nothing to
  // fade.
  return (
    <AnimatedContentSwapper alignment="fill">
      {textSize === 'large' ? (
        <HeadingText key={text} {...looks} headingType="heading5">
          {text}
        </HeadingText>
      ) : (
        <BodyText key={text} {...looks} bodyTextType="bodyText2">
          {text}
        </BodyText>
      )}
    </AnimatedContentSwapper>
  )
}

// — Header and sections —

export interface DspSettingsDrawerHeaderProps {
  /**
   * Also the accessibility label of the row, even when titleBuilder draws something else, so it
   * has to make sense when read alone.
   */
  title: string
  /** Shown in place of that text. */
  titleBuilder?: () => ReactNode
  /** There is no switch without it. */
  onEnabledChanged?: (isEnabled: boolean) => void
  /**
   * A function rather than a value: it is called in each render of the header, and counts as off
   * when it is left out.
   */
  isEnabled?: () => boolean
  /** The switch is read again at each of its notifications. */
  changeSource?: DSPPresetsManager
  /**
   * Decides more than the indicator: 'fullScreenHeader' also lets the title grow to a height of 96
   * instead of 56 and can remove the margin at the end of the row.
   */
  indicatorSize: SignalPathQualityIndicatorSize
  switchSize?: 'standard' | 'large'
}

export function DspSettingsDrawerHeader({
  title,
  titleBuilder,
  onEnabledChanged,
  isEnabled = () => false,
  changeSource,
  indicatorSize,
  switchSize = 'standard',
}: DspSettingsDrawerHeaderProps) {
  // The result of isEnabled() is not observed by itself. Without this subscription the switch
  // would keep its old position until something else rendered the header again.
  useListenable(changeSource)
  const isWide = indicatorSize === 'fullScreenHeader'
  // Without a handler there is no switch, which leaves the indicator at the end of the row. On a
  // wide header its end margin then drops from 8 to 0; with a handler, or in any other size, it
  // stays 8.
  const isLast = isWide && !onEnabledChanged
  // A titleBuilder that returns null or undefined falls back to the plain title, because the
  // choice is made with ?? on its result.
  return (
    <FeaturesSettingsPageHeadingSwitchRow
      automationId="dsp_drawer_toggle"
      title={
        // A long title becomes smaller rather than higher than the bar.
        <View testID="dsp_drawer_title" style={{ maxHeight: isWide ? 96 : 56 }}>
          {titleBuilder?.() ?? <FeatureSettingsPageHeadingText>{title}</FeatureSettingsPageHeadingText>}
        </View>
      }
      accessibilityLabel={title}
      trailing={
        <View testID="dsp_drawer_signal_path" style={{ marginStart: 16, marginEnd: isLast ? 0 : 8 }}>
          <SignalPathQualityIndicator displayType="lightOnlyWithBackground" size={indicatorSize} />
        </View>
      }
      value={isEnabled()}
      valueChangeHandler={onEnabledChanged}
      sizeCategory={switchSize}
    />
  )
}

export interface DspSettingsDrawerSectionProps {
  /**
   * Undefined leaves the heading out together with its gap. An empty string still renders a
   * heading, since the check is against undefined alone.
   */
  title?: string
  titleColorId?: string
  titleBottomGap?: number
  titleHighlighted?: boolean
  /** Names the section where input is logged. */
  logSectionName?: string
  /**
   * Takes the place of the usual padding as a whole and is not merged with it: { paddingBottom: 0
   * } also gives up the 16 at both sides. It affects the children only, as the title has side
   * margins of its own.
   */
  padding?: Partial<Insets>
  children?: ReactNode
}

/**
 * A constant outside the component, so sections without a padding of their own share one object
 * across renders.
 */
const usualPadding = { paddingStart: 16, paddingEnd: 16, paddingBottom: 32 }

export const DspSettingsDrawerSection = ({
  title,
  titleColorId = colorIds.title,
  titleBottomGap = 8,
  titleHighlighted,
  logSectionName,
  padding = usualPadding,
  children,
}: DspSettingsDrawerSectionProps) => (
  <UiLogPoint sectionName={logSectionName}>
    <View>
      {title !== undefined && (
        <BodyText
          bodyTextType="bodyText2"
          colorId={titleColorId}
          highlightValue={titleHighlighted}
          automationId="dsp_section_title"
          accessibilityRole="header"
          style={{ marginHorizontal: 16, marginBottom: titleBottomGap }}
        >
          {title}
        </BodyText>
      )}
      <View style={padding}>{children}</View>
    </View>
  </UiLogPoint>
)

// — Controls —

interface ControlProps {
  label: string
  /** Label, value and switch have ids that begin with it. */
  automationId: string
  textSize: DspSettingsTextSize
}

const Label = ({ label, automationId, textSize }: ControlProps) => (
  <DspSettingsLabel
    text={label}
    textSize={textSize}
    automationId={derivedAutomationId(automationId, 'label')}
  />
)

export interface DspSettingsDropdownProps extends ControlProps {
  /**
   * With undefined, or an id that no entry has, the value is shown as an empty text.
   */
  selectedId: string | undefined
  /** Told the chosen entry; its answer is what is shown. */
  onChanged: (identifier: string) => string
  items: readonly BaseMenuItemInfo[]
}

export function DspSettingsDropdown({ selectedId, onChanged, items, ...control }: DspSettingsDropdownProps) {
  const { label, automationId, textSize } = control
  // Kept here so that a pick can be shown at once, before the owner passes a new selectedId.
  const [shownId, show] = useGivenValue(selectedId, selectedId)
  const isLight = useColorTheme().brightness === 'light'
  const arrowColor = isLight ? '#2c2c2c99' : '#ffffff99'
  // Separators are plain strings without an identifier, so they are ruled out before it is read.
  // The result is never a separator, but its type still allows one, hence the second check in the
  // next line.
  const shown = items.find(item => item !== 'separator' && item.identifier === shownId)
  const title = (shown !== 'separator' && shown?.title) || ''
  const value = (
    <DspSettingsValue
      text={title}
      textSize={textSize}
      automationId={derivedAutomationId(automationId, 'value')}
    />
  )
  // The owner has the last word. If 'b' is picked and onChanged returns 'a', then 'a' is shown and
  // also returned to the pop-up button. The menu card of the large size ignores the returned id.
  const choose = (identifier: string) => {
    const answer = onChanged(identifier)
    show(answer)
    return answer
  }
  return (
    <View style={{ alignItems: 'flex-start' }}>
      <Label {...control} />
      {textSize === 'large' ? (
        <View style={{ marginTop: 16 }}>
          <DspSettingsMenuCard
            items={items}
            selectedId={shownId}
            onSelect={choose}
            value={value}
            arrowColor={arrowColor}
            automationId={automationId}
            accessibilityLabel={`${label}: ${title}`}
          />
        </View>
      ) : (
        <PrimaryPopUpMenuButton
          menuItems={items}
          selectedItemIdentifier={shownId}
          choiceHandler={choose}
          face={value}
          dropDownIconColor={arrowColor}
          automationId={automationId}
          accessibilityLabel={`${label}: ${title}`}
        />
      )}
    </View>
  )
}

export interface DspSettingsSwitchProps extends ControlProps {
  value: boolean
  onChanged: (value: boolean) => void
}

export function DspSettingsSwitch({ value, onChanged, ...control }: DspSettingsSwitchProps) {
  const { label, automationId, textSize } = control
  const isLarge = textSize === 'large'
  // No insets at all, or a missing side, count as 0.
  const { left = 0, right = 0 } = useValue(phone.window.gestureInsets) ?? {}
  // The 7 is added only in the standard size and only when neither side has a gesture inset. With
  // left 0 and right 20, for example, the margin is 0.
  const marginEnd = isLarge || left || right ? 0 : 7
  return (
    <View testID={automationId} style={{ flexDirection: 'row', alignItems: 'center', gap: 16, marginEnd }}>
      <View style={{ flex: 1 }}>
        <Label {...control} />
      </View>
      <PrimarySwitchButton
        value={value}
        valueChangeHandler={onChanged}
        sizeCategory={isLarge ? 'large' : 'standard'}
        automationId={derivedAutomationId(automationId, 'toggle')}
        accessibilityLabel={label}
      />
    </View>
  )
}

export interface DspSettingsDrawerMenuButtonProps extends ControlProps {
  /** Builds the view of the value. */
  valueBuilder: () => ReactNode
  /**
   * The only way to change the value from here: this control keeps none, and valueBuilder is
   * called again in each render.
   */
  onTap: () => void
}

/** Shows a value that is chosen elsewhere, and leads there. */
export const DspSettingsDrawerMenuButton = ({
  valueBuilder,
  onTap,
  ...control
}: DspSettingsDrawerMenuButtonProps) => (
  <View style={{ alignItems: 'flex-start', gap: control.textSize === 'large' ? 16 : 0 }}>
    <Label {...control} />
    <ActionInvocationPopupButton automationId="dsp_menu_button_fixed_sample_rate" onTap={onTap}>
      {valueBuilder()}
    </ActionInvocationPopupButton>
  </View>
)
