import { useState } from 'react'
import { phone } from '#platform/phone.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { themeKey } from '#src/design_system/themes/theme.tsx'
import { Logger } from '#src/logging/logger.ts'
import { easeInOut } from '#toolkit/curves.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Route } from '#toolkit/views/navigator.tsx'
import { SafeArea } from '#toolkit/views/safe_area.tsx'
import { fill } from '#toolkit/views/style.ts'
import { WebView } from '#toolkit/views/web_view.ts'

/** Of the address that a sign-in ends with. */
const scheme = 'tarnlumo'

const logger = Logger.named('WebAuthUi')

/** Signing in takes place on a page of the maker. */
export const WebAuthUi = {
  /**
   * Shows the page and gives the address that it ends with; an empty one when it can't be shown, or was left. The phone's
   * own browser fails with the code "CANCELED" for that.
   */
  async show(context: ViewContext, address: string): Promise<string> {
    const { brand } = await phone.device.information()
    const usesWebView = RemoteConfig.useWebViewLoginForBrands.has(brand.toLowerCase())
    logger.info(`brand: ${brand}, useWebView: ${usesWebView}`)
    return usesWebView
      ? showWebView(context, URL.parse(address))
      : phone.webAuthentication.authenticate(address, scheme)
  },
}

/** Shows that it waits until the page is there. */
export function SignInPage({ address, host }: { address: string; host: string }) {
  const [isLoaded, setIsLoaded] = useState(false)
  return (
    <View style={{ flex: 1 }}>
      <WebView source={address} accessibilityLabel={host} onLoad={() => setIsLoaded(true)} />
      {!isLoaded && (
        <View style={{ ...fill, alignItems: 'center', justifyContent: 'center' }}>
          <RoundProgressIndicator strokeWidth={2} style={{ width: 32, height: 32 }} />
        </View>
      )}
    </View>
  )
}

async function showWebView(context: ViewContext, address: URL | null): Promise<string> {
  const navigator = context.navigator?.root
  if (!address || !navigator) return ''
  const page = await phone.webViews.open(address, target => {
    if (target.protocol !== `${scheme}:`) return true
    route.close(target.href)
    return false
  })
  const theme = context.read(themeKey)
  const route = new Route<string>({
    build: () => (
      <SafeArea style={{ flex: 1 }}>
        <SignInPage address={page.address} host={address.host} />
      </SafeArea>
    ),
    isOpaque: false,
    barrier: { color: theme?.themeColorsMap.get(colorIds.webSignInBarrier), blur: 70 },
    transition: {
      away: { opacity: 0 },
      duration: theme?.durationForAnimationType('generalWidgetPresentation') ?? 0,
      curve: easeInOut,
    },
    dialogLabel: address.host,
  })
  try {
    return (await navigator.push(route)) ?? ''
  } finally {
    await page.close()
  }
}
