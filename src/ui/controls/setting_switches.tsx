import { type ReactNode, useMemo } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import {
  PrimaryLargeSwitchButton,
  PrimarySwitchButton,
} from '#src/design_system/controls/inputs/switches.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { TargetedTheme, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { CustomSwitchButtonThemeSpec } from '#src/design_system/themes/theme_specs.ts'
import { View } from '#toolkit/views/basic.ts'

interface SwitchProps {
  value: boolean
  /** Told the value that is asked for; the switch shows its answer, or that value without one. */
  valueChangeHandler: (value: boolean) => boolean | void
  automationId?: string
}

const edge = 3
const edgeInsets = { paddingTop: edge, paddingBottom: edge, paddingStart: edge, paddingEnd: edge }
const [height, toggle] = [30, 24]

/** A larger switch, rounded at its ends, in the colours of those of everyday settings. */
export function LargePillSwitch({
  accessibilityLabel,
  ...props
}: SwitchProps & { accessibilityLabel: string }) {
  const colors = useThemeSpec('switchButton', styleIds.switchButton.primary)
  const spec: CustomSwitchButtonThemeSpec = useMemo(
    () => ({
      switchSpec: colors && {
        ...colors,
        ...{ width: 52, height, edgeInsets, toggleWidth: toggle, toggleHeight: toggle },
      },
      trackShape: { borderRadius: height / 2 },
      toggleShape: { borderRadius: toggle / 2 },
    }),
    [colors],
  )
  return (
    <TargetedTheme type="customSwitchButton" spec={spec}>
      <PrimaryLargeSwitchButton {...props} accessibilityLabel={accessibilityLabel} />
    </TargetedTheme>
  )
}

export interface TitledSwitchProps extends SwitchProps {
  title: string
  /** Before the title, with the room around it. */
  leading?: ReactNode
}

/** A setting that is on or off, in a line of its own. */
export const TitledSwitch = ({ title, leading, automationId, ...props }: TitledSwitchProps) => (
  <View testID={automationId} style={{ flexDirection: 'row', alignItems: 'center' }}>
    {leading}
    <BodyText
      bodyTextType="bodyText2"
      automationId={derivedAutomationId(automationId, 'label')}
      style={{ flex: 1, marginEnd: 8 }}
    >
      {title}
    </BodyText>
    <PrimarySwitchButton
      {...props}
      accessibilityLabel={title}
      automationId={derivedAutomationId(automationId, 'toggle')}
    />
  </View>
)
