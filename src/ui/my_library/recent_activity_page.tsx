/*
 * Shows what was recently played and added, in up to two searchable tabs. The lists come from a
 * cubit handed over by the opener, or from one the page makes and closes itself. `useEntries`
 * settles on a list and has `inflateRecents` look its objects up in the library. `tab` then
 * filters the entries by the search text and offers rows, plus a grid on wide screens while that
 * layout is chosen.
 */
import { useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { RecentActivityCubit } from '#src/library/recents/recent_activity_cubit.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { TabletTileGrid } from '#src/ui/browsers/tablet/tablet_tile_grid.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { type TabletBrowserLayout, TabletLayoutToggle } from '#src/ui/layout/tablet_layout_toggle.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import type { ViewAllRecentActivityPageData } from '#src/ui/navigation/page_data.ts'
import { BaseViewAllPage, InPageMargins, ViewAllRow } from '#src/ui/object_pages/view_all_page.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { RecentTile } from '#src/ui/objects/recent_tile.tsx'
import type { ViewAllSectionInfo } from '#src/ui/pages/fixed_tabbed_section.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { filteredRecents, inflateRecents, type RecentEntry } from './recent_entries.tsx'

/** What was played and what was added of late, as it was when the page opened. */
export function ViewAllRecentActivityPage({ data }: { data: ViewAllRecentActivityPageData | undefined }) {
  const s = useS()
  const core = useCore()
  // A change in either manager renders the page again, which runs `filteredRecents` once more and
  // drops what has been deleted since. The entries themselves are not looked up again.
  useListenable(core.playlistManager)
  useListenable(core.tagManager)
  const { isWideScreen } = useAppUiConfiguration()
  const window = useInherited(screenKey)?.window.value
  const [layout, setLayout] = useState<TabletBrowserLayout>('grid')
  // Decided on the first render and kept. The `!` below relies on this: a page opened with data
  // has no cubit of its own and must go on getting data.
  const [own] = useState(() => (data ? undefined : new RecentActivityCubit(core)))
  // Closes just the page's own cubit. One that came with the data belongs to whoever opened the
  // page.
  useEffect(() => () => own?.close(), [own])
  const { recentlyPlayed, recentlyAdded } = useStateOf(data?.recentActivity ?? own!)
  const played = useEntries(recentlyPlayed, !data)
  const added = useEntries(recentlyAdded, !data)

  const tab = (
    name: 'played' | 'added',
    title: string,
    entries: readonly RecentEntry[],
    searchText: string,
  ): ViewAllSectionInfo => {
    // Filtered before anything is counted, so `itemCount` and the indexes into `shown` always
    // speak of the same list.
    const shown = filteredRecents(entries, searchText)
    const badges = name === 'added' ? 'library' : 'anything'
    return {
      id: `recent_activity_tab_${name}`,
      title,
      itemCount: shown.length,
      itemBuilder: index => (
        <BadgeScope of={badges}>
          <ViewAllRow>{shown[index]!.row(name === 'added')}</ViewAllRow>
        </BadgeScope>
      ),
      grid:
        isWideScreen && layout === 'grid' ? (
          <BadgeScope of={badges}>
            <InPageMargins>
              <TabletTileGrid
                itemCount={shown.length}
                columns={() => WideScreenLayout.tabletGridColumnsFor(window ?? { width: 0, height: 0 })}
                topPadding={24}
                renderTile={(index, size) => (
                  <RecentTile recent={shown[index]!.recent} size={size} tileContext={name} prefersAlbum />
                )}
              />
            </InPageMargins>
          </BadgeScope>
        ) : undefined,
    }
  }
  return (
    <BaseViewAllPage
      pageLabel="View All - Recent Activity"
      title={s.recentActivity}
      initialTabIndex={data?.initialTab === 'added' ? 1 : 0}
      centerTabBar
      tabBarTrailing={isWideScreen && <LayoutToggle layout={layout} onLayoutChosen={setLayout} />}
      viewAllTabs={searchText => {
        // Tests whether the list itself has begun, not what the search has left, so a search
        // without matches empties a tab but doesn't remove it.
        const tabs = [
          played && tab('played', s.played, played, searchText),
          added && tab('added', s.added, added, searchText),
        ].filter(one => one !== undefined)
        // With neither list there, one empty tab still gives the page something to show.
        return tabs.length > 0 ? tabs : [tab('played', s.played, [], searchText)]
      }}
    />
  )
}

function LayoutToggle(props: {
  layout: TabletBrowserLayout
  onLayoutChosen: (layout: TabletBrowserLayout) => void
}) {
  const { end } = usePageMargins()
  return (
    <View style={{ paddingEnd: end }}>
      <TabletLayoutToggle {...props} automationIdPrefix="recent_activity_layout" />
    </View>
  )
}

/**
 * None as long as the list has nothing. Where it goes on changing with what the user plays, what was there first stays;
 * it is followed where it has only begun to load.
 */
function useEntries(recents: readonly Recent[], isLoading: boolean): readonly RecentEntry[] | undefined {
  const core = useCore()
  const [taken, setTaken] = useState<readonly Recent[]>()
  // Setting state while rendering makes React render again at once. The comparison with `taken`
  // ends that, provided an unchanged list stays the same array. With `isLoading` false, list A
  // stays when B follows; with true, B replaces it. Empty lists are never taken.
  if (recents.length > 0 && taken !== recents && (!taken || isLoading)) setTaken(recents)
  const [entries, setEntries] = useState<readonly RecentEntry[]>([])
  useEffect(() => {
    if (!taken) return
    // Lookups may finish out of order. The cleanup marks the older one as gone, so it can't
    // overwrite the entries of a newer list or set state after the page has closed.
    let isThere = true
    const show = inflateRecents(core, taken).then(found => {
      if (isThere) setEntries(found)
    })
    unawaited(show, 'the recent activity of a page')
    return () => {
      isThere = false
    }
  }, [core, taken])
  // Undefined until a list is taken, then an array that is empty while the first lookup runs. The
  // tab is therefore there before its rows are.
  return taken && entries
}
