/*
 * Puts a grid of albums into a titled section whose header holds the sort menu. It keeps no sort
 * state of its own: a choice leaves through `onSortChosen`, and the current sort comes in again
 * through the props. Wide and narrow screens get different grids, fed with the same shared props.
 */
import type { ReactNode } from 'react'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import type { ExpansionLabel } from '#src/design_system/controls/tiles/expansion.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { menuItemsFromSortItemInfo, type SortMenuItemInfo } from '#src/ui/menus/sort_menu_items.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { TabletCollapsibleAlbumGrid } from '#src/ui/sections/tablet_rows.tsx'
import { AlbumGroupsGrid } from './album_groups_grid.tsx'
import { AlbumTile } from './album_tile.tsx'

export interface SortableAlbumGridSectionProps {
  title: string
  albumIds: readonly string[]
  /**
   * Marks the current item of the menu, so it should equal the identifier of one of `sortItems`.
   */
  sort: string
  /** What the button of the sort menu reads. */
  sortSchemeTitle: string
  sortItems: readonly SortMenuItemInfo[]
  onSortChosen: (sort: string) => void
  /** What is seen along with all of the albums, or alone if there are none. */
  following?: readonly ReactNode[]
}

/** Albums in the library on the page of an artist, with a menu of how to sort them. */
export function SortableAlbumGridSection({
  title,
  albumIds,
  sort,
  sortSchemeTitle,
  sortItems,
  onSortChosen,
  following = [],
}: SortableAlbumGridSectionProps) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const labelForState: ExpansionLabel = state => (state === 'collapsed' ? s.showMore : s.showLess)
  // Without albums the title and the sort menu go too, and only `following` is left, by default an
  // empty array that renders nothing. The hooks stand above this return so that their order holds
  // when the list fills or empties.
  if (albumIds.length === 0) return following
  // `following` goes into the grid and not after it, because the grid knows whether it is
  // collapsed.
  const shared = { albumIds, following, labelForState }
  return (
    <Section
      title={title}
      padding={{}}
      headerItem={
        <PrimaryPopUpMenuButton
          automationId="library_albums_sort"
          menuItems={menuItemsFromSortItemInfo(sortItems)}
          selectedItemIdentifier={sort}
          selectedTitle={sortSchemeTitle}
          choiceHandler={chosen => {
            // The caller hears of the choice first; the button then gets the same identifier back,
            // so no choice is refused here.
            onSortChosen(chosen)
            return chosen
          }}
        />
      }
    >
      {isWideScreen ? (
        <TabletCollapsibleAlbumGrid
          {...shared}
          tileBuilder={(albumId, size) => (
            <AlbumTile albumId={albumId} size={size} tileFormat="albumDateNameAndAttribution" />
          )}
        />
      ) : (
        <AlbumGroupsGrid {...shared} />
      )}
    </Section>
  )
}
