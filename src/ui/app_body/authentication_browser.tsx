/*
 * Shows the browser for signing in as a route over the application whenever the platform's web
 * authentication has one to show. The hook listens to that value and turns each change into
 * closing the old route and, if there is a new value, pushing another. Control flows back through
 * the route: once it is gone, the attempt it belonged to is cancelled, whether the user tapped the
 * close icon or the value changed.
 */
import { useEffect } from 'react'
import { phoneControl } from '#platform/phone.ts'
import type { AuthenticationBrowser } from '#platform/web_authentication/web_authentication.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { SignInPage } from '#src/ui/connection/web_auth_ui.tsx'
import { riseFromBelow } from '#toolkit/transitions.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { type NavigatorKey, Route } from '#toolkit/views/navigator.tsx'
import { SafeArea } from '#toolkit/views/safe_area.tsx'

/** The phone's browser, which comes up over the application while somebody signs in. */
export function useAuthenticationBrowser(navigatorKey: NavigatorKey): void {
  useEffect(() => {
    const { browser } = phoneControl.webAuthentication
    let shown: Route | undefined
    // The old route is closed first, so at most one opened here is current, even when one attempt
    // directly follows another. A missing value only closes.
    const listener = () => {
      const { value } = browser
      shown?.close()
      shown = undefined
      if (!value) return
      shown = new Route({
        build: () => <Browser browser={value} />,
        transition: riseFromBelow,
        dialogLabel: value.host,
      })
      // The value is the one captured by this call, so an old route that finishes late cancels its
      // own attempt and not the one that replaced it.
      void navigatorKey.current?.push(shown).then(value.cancel)
    }
    browser.addListener(listener)
    return () => browser.removeListener(listener)
  }, [navigatorKey])
}

function Browser({ browser: { host, address } }: { browser: AuthenticationBrowser }) {
  const context = useViewContext()
  const s = useS()
  return (
    <SafeArea ref={context.ref} style={{ flex: 1, backgroundColor: useThemeColor(colorIds.dialogSurface) }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8, height: 48, paddingEnd: 16 }}>
        <InteractiveIcon
          icon="close"
          hitAreaPadding={{ padding: 12 }}
          automationId="browser_close"
          accessibilityLabel={s.close}
          onTap={() => context.route?.close()}
        />
        <BodyText bodyTextType="bodyText2" wrapText={false} overflowType="ellipsis" style={{ flex: 1 }}>
          {host}
        </BodyText>
      </View>
      <SignInPage address={address} host={host} />
    </SafeArea>
  )
}
