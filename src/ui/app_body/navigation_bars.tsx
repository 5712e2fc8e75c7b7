/*
 * Draws the main navigation: a bar below on phones, a rail at the side on wide screens, and a
 * strip for the connectivity banner that goes with the rail. Both bars make their items from
 * navTabs and take the current tab from NavigationConfig, which also gets the taps, so they hold
 * no state of their own. On phones the banner is part of the bar.
 */
import {
  BottomNavbar,
  NavbarIcon,
  type NavbarItem,
  SideNavbar,
} from '#src/design_system/controls/navigation_bars.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { useAppBackgroundColor } from '#src/ui/backgrounds/app_background_color.tsx'
import { navTabs } from '#src/ui/navigation/nav_tabs.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { InsetBelow } from '#toolkit/views/boxes.ts'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import { ConnectivityMismatchBanner } from './banners/connectivity_mismatch_banner.tsx'
import { ConnectivityStatusBanner } from './banners/connectivity_status_banner.tsx'

/**
 * Both looks of an item are made ahead, and the bar picks one. Without an active icon the same
 * picture serves for both, as for the playlists.
 */
function itemOf(key: string, label: string, icon: IconName, activeIcon = icon): NavbarItem {
  const glyph = (name: IconName, selected: boolean) => (
    <View testID={key}>
      <NavbarIcon icon={name} selected={selected} />
    </View>
  )
  return { key, label, icon: glyph(icon, false), activeIcon: glyph(activeIcon, true) }
}

const tabItems = (s: S) =>
  navTabs.map(({ key, label, icon, activeIcon }) => itemOf(key, label(s), icon, activeIcon))

const AppBodyConnectivityBanner = () => (
  <ConnectivityMismatchBanner>
    <ConnectivityStatusBanner />
  </ConnectivityMismatchBanner>
)

/** On phones. */
export function AppBodyBottomNavBar() {
  const s = useS()
  const { color } = useAppBackgroundColor()
  // The notifier must hold one of the very objects in navTabs, since indexOf compares by identity;
  // any other gives -1.
  const currentIndex = navTabs.indexOf(useValue(NavigationConfig.navTabNotifier))
  return (
    <BottomNavbar
      items={tabItems(s)}
      backgroundColor={color}
      currentIndex={currentIndex}
      banner={<AppBodyConnectivityBanner />}
      onTap={index => NavigationConfig.onBottomNavBarTap({ index, currentIndex })}
    />
  )
}

/** On wide screens. It has a way of its own to the playlists. */
export function AppBodyNavRail() {
  const s = useS()
  const { color } = useAppBackgroundColor()
  const currentIndex = navTabs.indexOf(useValue(NavigationConfig.navTabNotifier))
  // Whether the playlists are shown is read below as a plain property, which doesn't follow
  // changes. This draws the rail again when the route names change.
  useListenable(NavigationConfig.routeNames)
  // One past the last tab: with four tabs, 0 to 3 are tabs and 4 is the playlists.
  const playlistsIndex = navTabs.length
  const select = (index: number) => {
    // The playlists' index stands for no entry in navTabs, so it must not reach the handler for
    // tabs.
    if (index === playlistsIndex) NavigationConfig.openPlaylists()
    else NavigationConfig.onBottomNavBarTap({ index, currentIndex })
  }
  return (
    <SideNavbar
      items={[...tabItems(s), itemOf('playlists', s.playlists, 'playlist')]}
      backgroundColor={color}
      selectedIndex={NavigationConfig.isPlaylistsShown ? playlistsIndex : currentIndex}
      onDestinationSelected={select}
    />
  )
}

/** On wide screens, where it is there only while it has something to say. */
export function AppBodyBottomBanner() {
  const { color, motion } = useAppBackgroundColor()
  return (
    <InsetBelow inset={useInsets().bottom} motion={motion} style={{ backgroundColor: color }}>
      <AppBodyConnectivityBanner />
    </InsetBelow>
  )
}
