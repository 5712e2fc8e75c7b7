import type { S } from '#src/l10n/s.ts'
import type { IconCode } from '#toolkit/text/icon_names.ts'

/** A part of the application that has a button of its own in the bar. */
export interface NavTab {
  readonly key: 'home' | 'search' | 'my_music' | 'dsp_dashboard'
  readonly label: (s: S) => string
  /** Code points of the icon font. */
  readonly icon: IconCode
  readonly activeIcon: number
}

export const homeTab: NavTab = { key: 'home', label: s => s.home, icon: 61779, activeIcon: 61778 }
export const searchTab: NavTab = { key: 'search', label: s => s.search, icon: 61818, activeIcon: 61817 }
export const myLibraryTab: NavTab = {
  key: 'my_music',
  label: s => s.myLibrary,
  icon: 61783,
  activeIcon: 61782,
}
export const dspTab: NavTab = { key: 'dsp_dashboard', label: s => s.dsp, icon: 61781, activeIcon: 61780 }

/** In the order of the bar. */
export const navTabs: readonly NavTab[] = [homeTab, searchTab, myLibraryTab, dspTab]

/** The name of the route with the tab's first page. */
export const rootRouteOf = ({ key }: NavTab): string => `/${key}`
