import type { Size } from '#platform/window/window.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import type { Navigator, NavigatorObserver, Route } from '#toolkit/views/navigator.tsx'
import type { SettingsItem } from './settings_item.ts'

export const leftColumnWidth = 376
export const columnGap = 48
const leastRightColumnWidth = 400

/** The settings on a wide screen: who listens to which server on the left, all else on the right. */
export const SettingsColumns = {
  /** Whether there is room for both in a page that may be so wide. */
  fit(screen: Size, pageWidth: number): boolean {
    const room = pageWidth - 2 * WideScreenLayout.pageMarginFor(screen)
    return screen.width > screen.height && room >= leftColumnWidth + columnGap + leastRightColumnWidth
  },

  split(items: readonly SettingsItem[]): { left: readonly SettingsItem[]; right: readonly SettingsItem[] } {
    const first = items.findIndex(item => item.type === 'header' && item.section !== 'profile')
    const end = first < 0 ? items.length : first
    return { left: items.slice(0, end), right: items.slice(end) }
  },
}

/** The pages that are open in the right column, the lowest first. */
export class SettingsColumnPages implements NavigatorObserver {
  #open: readonly Route[] = []

  didPush(route: Route, below: Route | undefined): void {
    // The column itself lies below all pages.
    if (below) this.#open = [...this.#open, route]
  }

  didPop(route: Route): void {
    this.didRemove(route)
  }

  didRemove(route: Route): void {
    this.#open = this.#open.filter(other => other !== route)
  }

  /** Opens them elsewhere, now that the column has gone: as pages of their own, or in the column that has come instead. */
  moveTo(navigator: Navigator): void {
    const open = this.#open
    this.#open = []
    for (const { name, data } of open) if (name !== undefined) void navigator.pushNamed(name, data)
  }
}
