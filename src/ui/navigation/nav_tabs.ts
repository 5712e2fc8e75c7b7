import type { S } from '#src/l10n/s.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'

/** A part of the application that has a button of its own in the bar. */
export interface NavTab {
  readonly key: 'home' | 'search' | 'my_music' | 'dsp_dashboard'
  readonly label: (s: S) => string
  readonly icon: IconName
  readonly activeIcon: IconName
}

export const homeTab: NavTab = {
  key: 'home',
  label: s => s.home,
  icon: 'homeTab',
  activeIcon: 'homeTabSelected',
}
export const searchTab: NavTab = {
  key: 'search',
  label: s => s.search,
  icon: 'search',
  activeIcon: 'searchSelected',
}
export const myLibraryTab: NavTab = {
  key: 'my_music',
  label: s => s.myLibrary,
  icon: 'libraryTab',
  activeIcon: 'libraryTabSelected',
}
export const dspTab: NavTab = {
  key: 'dsp_dashboard',
  label: s => s.dsp,
  icon: 'dspTab',
  activeIcon: 'dspTabSelected',
}

/** In the order of the bar. */
export const navTabs: readonly NavTab[] = [homeTab, searchTab, myLibraryTab, dspTab]

/** The name of the route with the tab's first page. */
export const rootRouteOf = ({ key }: NavTab): string => `/${key}`
