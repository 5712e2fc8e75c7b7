/*
 * Shows a summary of the paired server, the application's build and the account, with the
 * connection panel beneath. Name and email are picked from the connectivity facts by small
 * selectors, whereas the selected profile from the core decides whether the account is shown at
 * all. The build is asked of the phone and appears once the answer is there.
 */
import { phone } from '#platform/phone.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { EnvConfig } from '#src/environment/env_config.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ConnectivityStatusPanel } from './connectivity_status_panel.tsx'

/**
 * Selectors return plain strings, which compare by value: the view is rendered again when the text
 * differs, not whenever the facts are replaced. An absent binding or account gives an empty text.
 */
const serverNameOf = ({ connection }: Facts): string => connection.binding?.name ?? ''
const emailOf = ({ session }: Facts): string => session.account?.email ?? ''

/** The server, who is signed in, and how they get on. */
export function CoreStatus() {
  const s = useS()
  // The profile only opens the part about the account; the address shown there comes from the
  // session, so it can be blank while a profile is selected.
  const { profileManager } = useCore()
  // The outline is drawn on wide screens only; on others its width is 0, though the surface style
  // stays the same.
  const { isWideScreen } = useAppUiConfiguration()
  const name = useConnectivity(serverNameOf)
  const email = useConnectivity(emailOf)
  const color = useThemeColor(colorIds.primaryText)
  return (
    <SurfaceContainer
      surfaceStyle="outlined"
      borderWidth={isWideScreen ? 1 : 0}
      style={{ paddingHorizontal: 24, paddingVertical: 12 }}
    >
      <BodyText bodyTextType="bodyText2" colorId={colorIds.primaryText}>
        {inCapitals(s.tarnServer)}
      </BodyText>
      <View style={{ flexDirection: 'row', alignItems: 'center', marginVertical: 16, marginStart: -11 }}>
        <Icon name="core" size={40} style={{ color }} />
        <View style={{ flex: 1 }}>
          <BodyText bodyTextType="bodyText1" highlightValue automationId="core_status_server_name">
            {name}
          </BodyText>
          <VersionInfoShort />
        </View>
      </View>
      {profileManager.selectedProfile && (
        <>
          <BodyText bodyTextType="bodyText2">{s.signedInAs}</BodyText>
          <BodyText bodyTextType="bodyText1" highlightValue>
            {email}
          </BodyText>
        </>
      )}
      <View style={{ marginTop: 22 }}>
        <ConnectivityStatusPanel />
      </View>
    </SurfaceContainer>
  )
}

/** Which build of the application this is. */
function VersionInfoShort() {
  const s = useS()
  const build = usePromised(() => phone.device.packageInformation(), undefined)
  // Until the promise has resolved there is no build, and both lines are left out together rather
  // than shown half filled.
  if (!build) return null
  // Brings its own leading space and brackets, so it can be appended as it is: a branch called
  // `main` adds ` (main)` to the build number, and nothing is added when the name isn't to be
  // shown.
  const branch = EnvConfig.showBranchName ? ` (${EnvConfig.branch})` : ''
  const line = (text: string) => (
    <BodyText bodyTextType="bodyText2" colorId={colorIds.secondaryText}>
      {text}
    </BodyText>
  )
  return (
    <>
      {line(`${EnvConfig.appName} ${build.version}`)}
      {line(s.buildBuildNumber(build.buildNumber) + branch)}
    </>
  )
}
