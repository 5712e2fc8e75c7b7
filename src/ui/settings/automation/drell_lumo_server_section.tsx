import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { DrellLumoServerController } from '#src/automation/drell_lumo_server_controller.ts'
import { type DrellLumoBind, portRange } from '#src/automation/drell_lumo_settings.ts'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { StandardTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { inputDiagnosticsKey } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { drellLumoAutomationActive } from '#src/environment/automation_active.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { SettingsLine, SettingsSectionTitle } from '../settings_row.tsx'
import { DrellLumoServerSectionState } from './drell_lumo_server_section_state.ts'

/** The settings of the automation server, where there is one. */
export function DrellLumoServerSection() {
  const server = useValue(DrellLumoServerController.current)
  return server && <Attached server={server} />
}

const bindLabel = (s: S, bind: DrellLumoBind) =>
  bind === 'lan' ? s.drellServerBindLanValue : s.drellServerBindLoopbackValue
const masked = (s: S, token: string) => (token ? '•'.repeat(8) : s.drellServerNoTokenValue)
const onOrOff = (s: S, isOn: boolean) => (isOn ? s.on : s.off)

function Attached({ server }: { server: DrellLumoServerController }) {
  const s = useS()
  const [state] = useState(() => new DrellLumoServerSectionState(server))
  useEffect(() => () => state.dispose(), [state])
  useListenable(state)
  const { store } = server
  const settings = store.read()
  const copyToken = () => unawaited(phone.clipboard.setText(settings.token), 'copying a token')
  return (
    <View style={{ paddingTop: 30 }}>
      <View style={{ paddingBottom: 8 }}>
        <SettingsSectionTitle>{inCapitals(s.drellAutomationServer)}</SettingsSectionTitle>
      </View>
      <Row
        title={s.enableDrellServer}
        automationId="settings_switch_drell_server_enabled"
        fixed={
          settings.isDefineOverridden('enabled') && [
            onOrOff(s, settings.enabled),
            onOrOff(s, store.storedEnabled),
          ]
        }
      >
        <PrimarySwitchButton
          value={settings.enabled}
          valueChangeHandler={isOn => unawaited(state.setEnabled(isOn), 'switching the automation server')}
          accessibilityLabel={s.enableDrellServer}
          automationId="settings_switch_drell_server_enabled"
        />
      </Row>
      <Row
        title={s.drellServerPort}
        automationId="settings_field_drell_server_port"
        fixed={settings.isDefineOverridden('port') && [String(settings.port), String(store.storedPort)]}
        error={state.hasPortError && s.drellServerPortRangeError(...portRange)}
      >
        <StandardTextField
          editingController={state.portField}
          hintText="9401"
          accessibilityLabel={s.drellServerPort}
          autoCorrect={false}
          textInputType="numeric"
          onFocusChange={hasFocus => {
            if (!hasFocus) unawaited(state.submitPort(), 'another port of the automation server')
          }}
          automationId="settings_field_drell_server_port"
          style={{ width: 96 }}
        />
      </Row>
      <Row
        title={s.drellServerToken}
        automationId="settings_field_drell_server_token"
        fixed={
          settings.isDefineOverridden('token') && [masked(s, settings.token), masked(s, store.storedToken)]
        }
        error={state.hasTokenError && s.drellTokenRequired}
      >
        <Inherited of={inputDiagnosticsKey} value={{}}>
          <StandardTextField
            editingController={state.tokenField}
            hintText={s.drellTokenHint}
            accessibilityLabel={s.drellServerToken}
            autoCorrect={false}
            textCapitalization="none"
            obscureText
            onSubmitted={() => state.submitToken()}
            automationId="settings_field_drell_server_token"
            style={{ flex: 5 }}
          />
        </Inherited>
      </Row>
      {settings.token && (
        <PrimaryTextLink
          text={s.copyDrellServerToken}
          onTap={copyToken}
          automationId="settings_button_drell_server_token_copy"
          style={{ alignSelf: 'flex-end' }}
        />
      )}
      <Row
        title={s.drellServerBindToLan}
        automationId="settings_switch_drell_server_bind_lan"
        fixed={
          settings.isDefineOverridden('bind') && [bindLabel(s, settings.bind), bindLabel(s, store.storedBind)]
        }
      >
        <PrimarySwitchButton
          value={settings.bind === 'lan'}
          valueChangeHandler={isOn => state.setBind(isOn ? 'lan' : 'loopback')}
          accessibilityLabel={s.drellServerBindToLan}
          automationId="settings_switch_drell_server_bind_lan"
        />
      </Row>
      <Status server={server} />
    </View>
  )
}

interface RowProps {
  title: string
  automationId: string
  /** Set at launch: what is in force, and what would be without that. */
  fixed: false | readonly [inForce: string, stored: string]
  error?: string | false
  children: ReactNode
}

function Row({ title, automationId, fixed, error, children }: RowProps) {
  const s = useS()
  return (
    <View style={{ paddingVertical: 5 }}>
      <SettingsLine title={title}>
        {fixed ? (
          <BodyText bodyTextType="bodyText2" automationId={automationId}>
            {fixed[0]}
          </BodyText>
        ) : (
          children
        )}
      </SettingsLine>
      {fixed ? (
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorIds.secondaryText}
          automationId="settings_row_subtitle"
        >
          {s.drellSetAtLaunchStoredValue(fixed[1])}
        </BodyText>
      ) : (
        error && (
          <BodyText bodyTextType="bodyText3" colorId={colorIds.alert} automationId={`${automationId}_error`}>
            {error}
          </BodyText>
        )
      )}
    </View>
  )
}

function Status({ server }: { server: DrellLumoServerController }) {
  const s = useS()
  const isListening = useValue(drellLumoAutomationActive)
  const running = useValue(server.publishedSettings)
  return (
    <BodyText
      bodyTextType="bodyText2"
      colorId={colorIds.primaryText}
      automationId="settings_row_drell_server_status"
      style={{ paddingVertical: 5 }}
    >
      {isListening && running
        ? s.drellServerListeningStatus(bindLabel(s, running.bind), server.port ?? running.port)
        : s.drellServerNotListeningStatus}
    </BodyText>
  )
}
