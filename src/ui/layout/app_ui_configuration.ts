import { isEqual } from '#common/equality.ts'
import type { Size } from '#platform/window/window.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { WideScreenLayout } from './wide_screen_layout.ts'

/** How views lay themselves out on the screen as it is now. */
export interface AppUiConfiguration {
  /** That of a tablet, whichever way it is held. */
  readonly isWideScreen: boolean
  /** That of the smallest phones. */
  readonly isSmallScreen: boolean
  /** That of a phone that is held sideways. */
  readonly isLowScreen: boolean
  readonly pageMargin: number
  readonly pagePadding: number
  /** Of what stands at the foot of the screen while music plays. */
  readonly nowPlayingBarTotalHeight: number
  /** What the navigation takes from the start of the screen. */
  readonly contentStartInset: number
  /** None: sheets take the full width. */
  readonly sheetMaxWidth: number | undefined
  /** Settings that fill the screen have two columns. */
  readonly showsColumnsSideBySide: boolean
}

export const isWideScreenSize = ({ width, height }: Size): boolean =>
  Math.min(width, height) >= WideScreenLayout.minWideExtent

export function uiConfigurationFor(size: Size, bottomInset = 0): AppUiConfiguration {
  const isWideScreen = isWideScreenSize(size)
  return {
    isWideScreen,
    isSmallScreen: size.width <= 375 && size.height <= 667,
    isLowScreen: size.height < 480,
    pageMargin: WideScreenLayout.pageMarginFor(size),
    pagePadding: WideScreenLayout.pagePaddingFor(size),
    nowPlayingBarTotalHeight: isWideScreen ? WideScreenLayout.footerTotalHeight(bottomInset) : 86,
    contentStartInset: isWideScreen ? 80 : 0,
    sheetMaxWidth: WideScreenLayout.sheetMaxWidthFor(size),
    showsColumnsSideBySide: WideScreenLayout.showsColumnsSideBySide(size),
  }
}

/** Given above all screens by `TabletLayoutsScope`. */
export const appUiConfigurationKey = inheritedKey<AppUiConfiguration>('ui configuration', isEqual)

/** For views that stand alone, as in tests. */
const ofPhone = uiConfigurationFor({ width: 390, height: 844 })

/** As it is, and its changes. */
export const useAppUiConfiguration = (): AppUiConfiguration => useInherited(appUiConfigurationKey) ?? ofPhone

/** As it is now, for presenters and handlers. */
export const appUiConfigurationOf = (context: ViewContext): AppUiConfiguration =>
  context.read(appUiConfigurationKey) ?? ofPhone
