/*
 * Shows what a playlist folder holds on a wide screen: tiles for its folders, then its playlists
 * as a grid or as rows. The layout is state of the view, and the toggle that changes it is built
 * beside that state and given to the heading as a finished node. Both layouts go by the same
 * itemCount and by index, so renderTile and renderRow must agree on which playlist an index means.
 */
import { type ReactNode, useState } from 'react'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { useBrowserFrame } from '#src/ui/browsers/browser_page.tsx'
import { PlaylistFolderTile } from '#src/ui/browsers/playlist_folder_views.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { type TabletBrowserLayout, TabletLayoutToggle } from '#src/ui/layout/tablet_layout_toggle.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { View } from '#toolkit/views/basic.ts'
import { TabletCompactTopRow, TabletFilterField, useTabletFilterToggle } from './tablet_browser_headings.tsx'
import { TabletBrowserScrollView, TabletRowsToEdge } from './tablet_browser_views.tsx'
import { TabletTileGrid } from './tablet_tile_grid.tsx'

export interface TabletPlaylistBrowserViewProps {
  title: string
  menuSection: ReactNode
  /**
   * The caller decides whether there is a menu: undefined goes on to the top row as it is,
   * whatever the item count.
   */
  onContextMenuPressed: (() => void) | undefined
  placeholder: ReactNode
  folders: readonly PlaylistFolder[]
  itemCount: number
  /**
   * The grid passes the width it worked out for a column; rows are given none.
   */
  renderTile: (index: number, tileWidth: number) => ReactNode
  renderRow: (index: number) => ReactNode
}

/** The folders of a playlist folder, and below them its playlists as tiles or as a list. */
export function TabletPlaylistBrowserView({
  folders,
  itemCount,
  renderTile,
  renderRow,
  placeholder,
  ...heading
}: TabletPlaylistBrowserViewProps) {
  const { automationIdPrefix } = useBrowserFrame()
  // Kept only as long as the view is mounted, so a newly mounted one starts with the grid again.
  const [layout, setLayout] = useState<TabletBrowserLayout>('grid')
  const toggle = (
    <TabletLayoutToggle layout={layout} onLayoutChosen={setLayout} automationIdPrefix={automationIdPrefix} />
  )
  // The list takes 12 off the space above it because each row brings 12 of its own. Below folders
  // that is 40 - 12 = 28, and with the row's padding its content starts at 40, just where the
  // grid's does.
  const isGrid = layout === 'grid'
  return (
    <TabletBrowserScrollView placeholder={placeholder} heading={<Heading {...heading} toggle={toggle} />}>
      {folders.length > 0 && (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 24, paddingTop: 24 }}>
          {folders.map(folder => (
            <PlaylistFolderTile key={folder.objectId} folder={folder} isLarge />
          ))}
        </View>
      )}
      <View style={{ paddingTop: (folders.length > 0 ? 40 : 24) - (isGrid ? 0 : 12) }}>
        {isGrid ? (
          <TabletTileGrid
            itemCount={itemCount}
            renderTile={renderTile}
            columns={WideScreenLayout.tabletAlbumColumnsFor}
          />
        ) : (
          <TabletRowsToEdge
            itemCount={itemCount}
            renderRow={index => <View style={{ paddingVertical: 12 }}>{renderRow(index)}</View>}
          />
        )}
      </View>
    </TabletBrowserScrollView>
  )
}

/**
 * The menu section takes the width that the toggle leaves, which keeps the toggle at the end of
 * the line. The filter field stands above that line while it is open, and clearing back out of it
 * closes it.
 */
function Heading({
  title,
  menuSection,
  onContextMenuPressed,
  toggle,
}: Pick<TabletPlaylistBrowserViewProps, 'title' | 'menuSection' | 'onContextMenuPressed'> & {
  toggle: ReactNode
}) {
  const { start, end } = usePageMargins()
  const { isOpen, closeFilter, toggleFilter } = useTabletFilterToggle()
  return (
    <>
      <View style={{ paddingStart: start - 16, paddingEnd: end - 16 }}>
        <TabletCompactTopRow
          title={title}
          isFilterOpen={isOpen}
          toggleFilter={toggleFilter}
          onContextMenuPressed={onContextMenuPressed}
          spaceAfterBack={24}
          spaceBeforeMore={0}
        />
      </View>
      <View style={{ paddingStart: start, paddingEnd: end, paddingTop: 4, gap: 16 }}>
        {isOpen && <TabletFilterField onBackCleared={closeFilter} />}
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16, minHeight: 48 }}>
          <View style={{ flex: 1 }}>{menuSection}</View>
          {toggle}
        </View>
      </View>
    </>
  )
}
