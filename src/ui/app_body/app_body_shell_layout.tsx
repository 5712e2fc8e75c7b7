/*
 * Lays out the frame around the pages and the one navigator inside it. The screen width decides
 * whether navigation sits in the bottom bar or in a rail beside the pages, while the playing bar
 * goes in the bottom sheet either way. Insets are handed down through inherited values: the edge
 * that the rail or the bottom bar already covers is set to zero, so that pages don't pad for it
 * again. The navigator's route, observers and route factory are kept across renders, so a change
 * of width or colour doesn't hand it new ones.
 */
import { type ReactNode, useMemo, useRef } from 'react'
import { UiLogPointObserver } from '#src/design_system/log_points/ui_log_point_observer.ts'
import {
  type AppBackgroundColorChangeManager,
  useAppBackgroundColor,
} from '#src/ui/backgrounds/app_background_color.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { statusBarHeightKey, useSideInsets } from '#src/ui/layout/page_margin.tsx'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import { rootRouteOf } from '#src/ui/navigation/nav_tabs.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { FootBar } from '#src/ui/overlays/overlays.tsx'
import { ScrollChangeNotifier } from '#src/ui/scrolling/scroll_change_notifier.tsx'
import { DevButtonProviderStack } from '#src/ui/settings/developer/dev_button.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { PageFrame } from '#toolkit/views/page_frame.tsx'
import { insetsKey, useInsets } from '#toolkit/views/safe_area.tsx'
import { AppBodyNowPlayingBar } from './app_body_now_playing_bar.tsx'
import { NavRouter } from './nav_router.tsx'
import { AppBodyBottomBanner, AppBodyBottomNavBar, AppBodyNavRail } from './navigation_bars.tsx'
import { StatusBarScrollToTop } from './status_bar_scroll_to_top.tsx'

/** Pages don't grow any wider. */
const widestPage = 1408

interface AppBodyShellLayoutProps {
  /** Hears which page is shown. */
  backgrounds: AppBackgroundColorChangeManager
}

/** The pages with what leads to them: a bar below them or, on wide screens, a rail beside them. */
export function AppBodyShellLayout({ backgrounds }: AppBodyShellLayoutProps) {
  const { isWideScreen } = useAppUiConfiguration()
  const { color, motion } = useAppBackgroundColor()
  return (
    <StatusBarScrollToTop>
      <PageFrame
        style={{ backgroundColor: color }}
        bottomBar={<FootBar>{isWideScreen ? <AppBodyBottomBanner /> : <AppBodyBottomNavBar />}</FootBar>}
        bottomSheet={
          <FootBar>
            <AppBodyNowPlayingBar />
          </FootBar>
        }
      >
        <View motion={motion} style={{ flex: 1, flexDirection: 'row', backgroundColor: color }}>
          {isWideScreen && <Rail />}
          {/* Always in this place, so that the pages stay when the screen becomes wide. */}
          <PageInsets>
            <View style={{ flex: 1, alignItems: 'center' }}>
              <View style={{ flex: 1, width: '100%', maxWidth: isWideScreen ? widestPage : '100%' }}>
                <DevButtonProviderStack>
                  <AppBodySingleNavStackView backgrounds={backgrounds} />
                </DevButtonProviderStack>
              </View>
            </View>
          </PageInsets>
        </View>
      </PageFrame>
    </StatusBarScrollToTop>
  )
}

/** Above the large titles, where there is no status bar either. */
const leastRoomAbove = { wide: 16, narrow: 10 }

/** What is left for the pages, beside the rail or above the bar. */
function PageInsets({ children }: { children: ReactNode }) {
  const { isWideScreen } = useAppUiConfiguration()
  // The rail stands at the start of the row, which is the left edge in left-to-right text and the
  // right edge otherwise.
  const startSide = useTextDirection() === 'ltr' ? 'left' : 'right'
  const insets = useInsets()
  // The larger of the two wins: with an inset of 0 a wide screen gets 16, while a narrow one with
  // an inset of 47 keeps 47 rather than 57.
  const top = Math.max(insets.top, leastRoomAbove[isWideScreen ? 'wide' : 'narrow'])
  // Pages on a wide screen keep their bottom inset and lose the one at the rail's side; on a
  // narrow screen it is the other way round. The real status bar height goes down separately under
  // its own key, since top may have been raised here.
  const left = { ...insets, [isWideScreen ? startSide : 'bottom']: 0, top }
  return (
    <Inherited of={statusBarHeightKey} value={insets.top}>
      <Inherited of={insetsKey} value={left}>
        {children}
      </Inherited>
    </Inherited>
  )
}

/**
 * Pads itself by the start inset, which is why PageInsets can give the pages zero on that side.
 */
const Rail = () => (
  <View style={{ paddingStart: useSideInsets().start }}>
    <AppBodyNavRail />
  </View>
)

/** The one stack of pages that all tabs share. */
function AppBodySingleNavStackView({ backgrounds }: Pick<AppBodyShellLayoutProps, 'backgrounds'>) {
  // The ref holds the root route of the tab that was selected at the first render. Later tab
  // changes don't alter it.
  const initialRoute = useRef(rootRouteOf(NavigationConfig.navTabNotifier.value)).current
  // A new array is built only when backgrounds changes, so ordinary renders keep the same log
  // observer and whatever it has noted.
  const observers = useMemo(
    () => [...NavigationConfig.observers, backgrounds, new UiLogPointObserver()],
    [backgrounds],
  )
  const generateRoute = useMemo(
    () => NavigationConfig.routeFactorySingleNavStack(NavRouter.generateRoute),
    [],
  )
  return (
    <ScrollChangeNotifier>
      <NavigatorView
        navigatorKey={NavigationConfig.navigatorKey}
        initialRoute={initialRoute}
        generateRoute={generateRoute}
        observers={observers}
      />
    </ScrollChangeNotifier>
  )
}
