import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import {
  PrimaryLargeSwitchButton,
  PrimarySwitchButton,
} from '#src/design_system/controls/inputs/switches.tsx'
import type { WidgetEnabledState, WidgetSizeCategory } from '#src/design_system/controls/interaction_state.ts'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { ModelessDialogStore } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import { View } from '#toolkit/views/basic.ts'

// What the settings of whole features are made of, such as sound processing and smart downloads.

/** Fills the page, with a soft light from above. */
export function FeatureSettingsPageBackgroundContainer({ children }: { children?: ReactNode }) {
  const backgroundColor = useThemeColor(colorIds.background)
  const light = useThemeColor(colorIds.action) ?? '#00000000'
  const backgroundImage = `linear-gradient(${withOpacity(light, 0.2)}, ${withOpacity(light, 0)})`
  return (
    <ModelessDialogStore>
      <View style={{ flex: 1, backgroundColor, backgroundImage }}>{children}</View>
    </ModelessDialogStore>
  )
}

/** In two lines at most, and smaller where these don't do. */
export const FeatureSettingsPageHeadingText = ({
  children,
  automationId,
}: {
  children: string
  automationId?: string
}) => (
  <SerifHeadingText
    headingType="heading2"
    wrapText
    maxTextLines={2}
    shrinkToFit
    wordsMustFit
    minimumFontSize={23}
    automationId={automationId}
  >
    {children}
  </SerifHeadingText>
)

/** The usual switch, or the square one. */
export type PageHeadingSwitchType = 'primarySwitchButton' | 'primaryLargeSwitchButton'

export interface FeaturesSettingsPageHeadingSwitchRowProps {
  /** A text is a `FeatureSettingsPageHeadingText`. */
  title: ReactNode
  leading?: ReactNode
  /** Between the title and the switch. */
  trailing?: ReactNode
  value?: boolean
  /** There is no switch without it. Its answer is what the switch shows, or the value that is asked for without one. */
  valueChangeHandler?: (value: boolean) => boolean | void
  switchType?: PageHeadingSwitchType
  enabledState?: WidgetEnabledState
  /** Of the usual switch. */
  sizeCategory?: WidgetSizeCategory
  /** All stands together at the start. */
  isCompact?: boolean
  automationId?: string
  /** Of the switch; a title that is a text unless told otherwise. */
  accessibilityLabel?: string
}

/** What the feature is called, and whether it is on. */
export function FeaturesSettingsPageHeadingSwitchRow({
  title,
  leading,
  trailing,
  value = false,
  valueChangeHandler,
  switchType = 'primarySwitchButton',
  enabledState,
  sizeCategory,
  isCompact = false,
  automationId,
  accessibilityLabel = typeof title === 'string' ? title : undefined,
}: FeaturesSettingsPageHeadingSwitchRowProps) {
  const shared = {
    value,
    valueChangeHandler,
    enabledState,
    accessibilityLabel,
    automationId: derivedAutomationId(automationId, 'toggle'),
    style: { marginStart: isCompact ? 16 : 8 },
  }
  return (
    <View testID={automationId} style={{ flexDirection: 'row', alignItems: 'center' }}>
      {leading}
      <View
        testID={derivedAutomationId(automationId, 'title')}
        style={isCompact ? { flexShrink: 1 } : { flex: 1 }}
      >
        {typeof title === 'string' ? (
          <FeatureSettingsPageHeadingText>{title}</FeatureSettingsPageHeadingText>
        ) : (
          title
        )}
      </View>
      {trailing}
      {valueChangeHandler &&
        (switchType === 'primarySwitchButton' ? (
          <PrimarySwitchButton {...shared} sizeCategory={sizeCategory} />
        ) : (
          <PrimaryLargeSwitchButton {...shared} sizeCategory="small" />
        ))}
    </View>
  )
}

const usualPadding: Partial<Insets> = { paddingStart: 16, paddingEnd: 16, paddingTop: 16, paddingBottom: 16 }

/** Settings that belong together, on a ground of their own. */
export const FeatureSettingsPageSectionContainer = ({
  padding = usualPadding,
  logName,
  children,
}: {
  padding?: Partial<Insets>
  /** Names the section where input is logged. */
  logName: string
  children?: ReactNode
}) => (
  <UiLogPoint sectionName={logName}>
    <View style={[{ borderRadius: 8, backgroundColor: useThemeColor(colorIds.settingsCard) }, padding]}>
      {children}
    </View>
  </UiLogPoint>
)
