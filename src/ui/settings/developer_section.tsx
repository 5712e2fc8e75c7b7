import { useEffect } from 'react'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useBit } from '#src/ui/layout/use_bit.ts'
import { devButtonKey } from '#src/ui/settings/developer/dev_button.tsx'
import type { DevButtonCubit } from '#src/ui/settings/developer/dev_button_cubit.ts'
import { showDeveloperPanel } from '#src/ui/settings/developer/developer_panel.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { DrellLumoServerSection } from './automation/drell_lumo_server_section.tsx'
import { SettingsLine, SettingsSectionTitle, settingsLogger } from './settings_row.tsx'

/** For those whom the maker lets look inside. */
export const DevButtonVisibilitySection = () =>
  useBit('tarnmobile.dev_modal.enabled').value === true && <DeveloperSection />

function DeveloperSection() {
  const context = useViewContext()
  const cubit = useInherited(devButtonKey)
  return (
    <View ref={context.ref}>
      <StandardSeparator />
      <View style={{ paddingTop: 30, paddingBottom: 8 }}>
        <SettingsSectionTitle>DEVELOPER</SettingsSectionTitle>
      </View>
      {cubit ? <DevButtonSwitch cubit={cubit} /> : <MissingButton />}
      <InteractionScaler
        automationId="settings_open_dev_panel"
        onTap={() => showDeveloperPanel(context)}
        style={{ paddingVertical: 10 }}
      >
        <BodyText bodyTextType="bodyText2">Open dev panel</BodyText>
      </InteractionScaler>
      <DrellLumoServerSection />
    </View>
  )
}

function DevButtonSwitch({ cubit }: { cubit: DevButtonCubit }) {
  const title = 'Show dev overlay button'
  return (
    <SettingsLine title={title} style={{ paddingVertical: 5 }}>
      <PrimarySwitchButton
        value={useStateOf(cubit).isVisible}
        valueChangeHandler={isVisible => cubit.setVisible(isVisible)}
        accessibilityLabel={title}
        automationId="settings_switch_dev_button_visibility"
      />
    </SettingsLine>
  )
}

function MissingButton() {
  useEffect(() => {
    settingsLogger.warning(
      'No DevButtonCubit above the Settings developer section; leaving out the "Show dev overlay button" toggle',
    )
  }, [])
  return null
}
