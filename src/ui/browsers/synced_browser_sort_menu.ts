/*
 * Turns the sorts that a browser state offers into the entries of its sort menu, in the state's
 * own order, with titles in the current language.
 */
import { useS } from '#src/l10n/localizations.tsx'
import type { SyncedBrowserCore, SyncedBrowserState } from '#src/ui/lists/synced_browser_state.ts'
import { type BrowserSortMenu, sortMenuOf } from './browser_menu_section.tsx'

export function useSyncedSortMenu(state: SyncedBrowserState<SyncedBrowserCore, string>): BrowserSortMenu {
  const s = useS()
  return sortMenuOf(
    state,
    Object.entries(state.sorts).map(([identifier, { title }]) => ({ identifier, title: s[title] })),
  )
}
