import { ValueNotifier } from '#common/change_notifier.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { bus } from '#src/events/event_bus.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import {
  type Navigator,
  NavigatorKey,
  type NavigatorObserver,
  type Route,
  type RouteFactory,
} from '#toolkit/views/navigator.tsx'
import { KeepAliveWindowObserver } from './keep_alive_window_observer.ts'
import { MusicAppPageRoute } from './music_app_page_route.ts'
import { homeTab, myLibraryTab, type NavTab, navTabs, rootRouteOf } from './nav_tabs.ts'
import { NavTargetInfo } from './nav_target_info.ts'
import { routeNames } from './navigation_item_target_type.ts'
import { ScrollToTopEvent } from './scroll_to_top_event.ts'

export interface BottomNavBarTap {
  /** Places in the list of tabs. */
  readonly index: number
  /** Of the tab that was shown when it was tapped. */
  readonly currentIndex: number
}

/** Where the user is in the main application. All tabs share one stack of pages. */
class NavigationConfigImpl {
  readonly navTabNotifier = new ValueNotifier<NavTab>(homeTab)
  readonly navigatorKey = new NavigatorKey()
  /** Of the pages on the stack, the lowest first. */
  readonly routeNames = new ValueNotifier<readonly (string | undefined)[]>([])
  readonly #keepAliveWindow = new KeepAliveWindowObserver(
    2,
    () => LumoFeatureFlags.androidKeepAliveWindowEnabled,
  )
  readonly #stackObserver: NavigatorObserver = {
    didPush: () => this.#noteRoutes(),
    didReplace: () => this.#noteRoutes(),
    didRemove: () => this.#noteRoutes(),
    didPop: (_route, below) => {
      this.#noteRoutes()
      this.#highlightTabOf(below?.name)
    },
  }
  /** For the navigator with the pages. */
  readonly observers: readonly NavigatorObserver[] = [this.#stackObserver, this.#keepAliveWindow]

  /** None, with a line in the log, while the main application isn't there. */
  get currentNavigatorState(): Navigator | undefined {
    const { current } = this.navigatorKey
    if (!current)
      Loggers.navigation.severe(`No navigator found for current tab: ${this.navTabNotifier.value.key}`)
    return current
  }

  get currentRoute(): Route | undefined {
    const { current } = this.navigatorKey
    if (!current) Loggers.navigation.severe('No context found for current global key state.')
    return current?.current
  }

  get currentRouteName(): string | undefined {
    return this.currentRoute?.name
  }

  get currentRouteItemId(): string | undefined {
    const data = this.currentRoute?.data
    return data instanceof NavTargetInfo ? data.itemId : undefined
  }

  /** Makes the routes with `generateRoute`; the tab whose first page is made becomes the current one. */
  routeFactorySingleNavStack(generateRoute: RouteFactory): RouteFactory {
    return (request, context) => {
      const route = generateRoute(request, context)
      if (route) this.#highlightTabOf(request.name)
      return route
    }
  }

  /** A second time it leads back to the tab's first page, and there to whatever that page does then. */
  selectTab(tab: NavTab): void {
    const navigator = this.currentNavigatorState
    if (!navigator) return
    const root = rootRouteOf(tab)
    if (tab !== this.navTabNotifier.value) {
      this.navTabNotifier.value = tab
      void navigator.pushNamed(root)
    } else if (this.currentRouteName !== root && navigator.canPop) {
      void navigator.pushNamedAndRemoveUntil(root, () => false)
    } else if (navigator.current instanceof MusicAppPageRoute) {
      navigator.current.onReselected?.()
    }
  }

  onBottomNavBarTap({ index, currentIndex }: BottomNavBarTap): void {
    const tab = navTabs[index]
    if (!tab) return
    if (index === currentIndex && tab.key !== 'search') bus.emit(new ScrollToTopEvent('navBarTapped'))
    this.selectTab(tab)
  }

  /** Leaves nothing to go back to. For another profile, and for going back from the bottom of another tab. */
  readonly returnToHome = (): void => {
    void this.navigatorKey.current?.pushNamedAndRemoveUntil(rootRouteOf(homeTab), () => false)
  }

  /** Right above the first page of the library. */
  get isPlaylistsShown(): boolean {
    return this.#routeNamesAboveLibrary[0] === routeNames.playlistBrowser
  }

  openPlaylists(): void {
    const above = this.#routeNamesAboveLibrary
    if (above.length === 1 && this.isPlaylistsShown) return bus.emit(new ScrollToTopEvent('navBarTapped'))
    if (this.navTabNotifier.value !== myLibraryTab) this.selectTab(myLibraryTab)
    const stays = (route: Route) => route.isFirst || route.name === rootRouteOf(myLibraryTab)
    void this.navigatorKey.current?.pushNamedAndRemoveUntil(
      routeNames.playlistBrowser,
      stays,
      new NavTargetInfo(),
    )
  }

  get #routeNamesAboveLibrary(): readonly (string | undefined)[] {
    const names = this.routeNames.value
    const library = names.lastIndexOf(rootRouteOf(myLibraryTab))
    return this.navTabNotifier.value === myLibraryTab && library >= 0 ? names.slice(library + 1) : []
  }

  #noteRoutes(): void {
    this.routeNames.value = this.navigatorKey.current?.routes.map(({ name }) => name) ?? []
  }

  #highlightTabOf(routeName: string | undefined): void {
    const tab = navTabs.find(other => rootRouteOf(other) === routeName)
    if (tab) this.navTabNotifier.value = tab
  }
}

export const NavigationConfig = new NavigationConfigImpl()
