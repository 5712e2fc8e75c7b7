/*
 * Connects the object that decides on the banner's text with the views that show it. The object
 * takes its facts from the inherited connectivity source, the login offer and the lifecycle from
 * the application, and notifies when the text may have changed. Each render then reads the current
 * text and time, makes a localized string of them and hands it to the common banner, which
 * collapses when there is none.
 */
import { useEffect, useMemo } from 'react'
import { phone } from '#platform/phone.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { logInAgainOver } from '#src/onboarding/sign_in.ts'
import { LogInAgainButton } from '#src/ui/connection/log_in_again_button.tsx'
import { WebAuthUi } from '#src/ui/connection/web_auth_ui.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { connectivityKey, useAppStart } from '../../connectivity_app_providers.tsx'
import { bannerStringOf } from './banner_text.ts'
import { BottomBanner } from './bottom_banner.tsx'
import { ConnectivityBanner } from './connectivity_banner.ts'

/** Tells of trouble with the connection, while there is some. */
export function ConnectivityStatusBanner() {
  const appStart = useAppStart()
  const source = useInherited(connectivityKey)!
  // Building one subscribes it to its sources, so it is kept until the source or the start object
  // changes, and the effect below disposes of the one it replaces.
  const banner = useMemo(
    () =>
      new ConnectivityBanner({
        source,
        offer: appStart.revocationBit,
        lifecycle: phone.lifecycle.state,
        // A function, not the value, since the application can come to the foreground again while
        // this banner lives.
        activatedAt: () => appStart.activatedAt,
      }),
    [source, appStart],
  )
  useEffect(() => () => banner.dispose(), [banner])
  useListenable(banner)
  const s = useS()
  const { text, lastSeen } = banner
  // Only this text brings the button. Its sibling connectToContinue asks for a connection first,
  // so it stands alone and centred.
  const offersLogIn = text === 'logInAgain'
  const string = text && bannerStringOf(s, text, lastSeen)
  return (
    <BottomBanner>
      {string && (
        <View accessibilityRole="alert" style={{ flexDirection: 'row', alignItems: 'center', gap: 12 }}>
          <CrossFadeSwitcher
            rate="slow"
            alignment={offersLogIn ? 'centerStart' : 'center'}
            style={{ flex: 1 }}
          >
            <BodyText key={string} bodyTextType="bodyText2" colorId={colorIds.surface}>
              {string}
            </BodyText>
          </CrossFadeSwitcher>
          {offersLogIn && (
            <LogInAgainButton
              appearance="inline"
              action={context => logInAgainOver(appStart, address => WebAuthUi.show(context, address))}
            />
          )}
        </View>
      )}
    </BottomBanner>
  )
}
