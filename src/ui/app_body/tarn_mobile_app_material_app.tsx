/*
 * Sets up the surroundings that all pages share and places the navigator innermost, so whatever it
 * shows lies inside the localizations, the text direction, the ink colour and the tablet layouts.
 * The one navigator key made here links that navigator with the authentication browser.
 */
import { type ReactNode, useRef } from 'react'
import { useMainTheme } from '#src/design_system/themes/main_theme.tsx'
import type { Locale } from '#src/l10n/locale.ts'
import { Localizations, nearestSupportedLocale } from '#src/l10n/localizations.tsx'
import { AppThemeStatusBarBrightnessSync, DeviceOrientationPolicy } from '#src/ui/layout/system_chrome.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { Directionality } from '#src/ui/layout/text_direction.tsx'
import { NavigatorKey, NavigatorView } from '#toolkit/views/navigator.tsx'
import { useAuthenticationBrowser } from './authentication_browser.tsx'
import { PhoneHomeScreen } from './phone_home_screen.tsx'

/** What every screen, dialog and menu of the application stands in. */
export function TarnMobileAppMaterialApp({ locale, home }: { locale: Locale; home: ReactNode }) {
  // `useRef` keeps the key of the first render; the keys built by later renders are dropped, so
  // the navigator's key stays the same when locale or theme changes.
  const navigatorKey = useRef(new NavigatorKey()).current
  useAuthenticationBrowser(navigatorKey)
  const { ink } = useMainTheme().toolkitThemeData
  return (
    <Localizations locale={locale}>
      <Directionality locale={nearestSupportedLocale(locale)} style={{ color: ink }}>
        <TabletLayoutsScope>
          <AppThemeStatusBarBrightnessSync />
          <DeviceOrientationPolicy />
          <PhoneHomeScreen>
            <NavigatorView navigatorKey={navigatorKey} home={home} />
          </PhoneHomeScreen>
        </TabletLayoutsScope>
      </Directionality>
    </Localizations>
  )
}
