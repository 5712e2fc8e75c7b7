/*
 * Lays out the body of browsers on wide screens: a scroll view under a heading, holding rows or a
 * grid of tiles. `TabletBrowserScrollView` is the outer shell and takes its scroll controller from
 * the browser frame. `TabletColumnList` builds rows by index and reports a scroll label for each,
 * and `TabletGridListBrowserView` puts both together with a toggle between tiles and rows. Callers
 * pass counts and render functions, not items, so an index has to mean the same item in each
 * function they pass.
 */
import { type ReactNode, useState } from 'react'
import { useBrowserFrame } from '#src/ui/browsers/browser_page.tsx'
import { UpToStatusBar, usePagePadding, useRoomAboveTitle } from '#src/ui/layout/page_margin.tsx'
import { type TabletBrowserLayout, TabletLayoutToggle } from '#src/ui/layout/tablet_layout_toggle.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { NarrowMenuButtons } from '#src/ui/menus/context_menu_button.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import type { ScrollLabel } from '#src/ui/scrolling/scroll_label.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import {
  TabletBrowserHeading,
  type TabletBrowserHeadingProps,
  TabletCompactBrowserHeading,
} from './tablet_browser_headings.tsx'
import { TabletTileGrid } from './tablet_tile_grid.tsx'

export interface TabletBrowserScrollViewProps {
  /**
   * Gets room above but none at the sides, so a heading has to bring its own side margins.
   */
  heading: ReactNode
  /** From `useBrowserPlaceholder`; it takes the place of the rest. */
  placeholder?: ReactNode
  isScrollbarAlwaysVisible?: boolean
  children?: ReactNode
}

/** The scroll view of a browser on a wide screen. */
export function TabletBrowserScrollView({
  heading,
  placeholder,
  isScrollbarAlwaysVisible,
  children,
}: TabletBrowserScrollViewProps) {
  // Meant for the children alone: a placeholder is put in without padding and spans the full
  // width.
  const padding = usePagePadding()
  const paddingTop = useRoomAboveTitle()
  const { scroller } = useBrowserFrame()
  return (
    <UpToStatusBar>
      <StandardScrollViewPageBody
        controller={scroller}
        header={<View style={{ paddingTop }}>{heading}</View>}
        isScrollbarAlwaysVisible={isScrollbarAlwaysVisible}
      >
        {placeholder || <View style={padding}>{children}</View>}
      </StandardScrollViewPageBody>
    </UpToStatusBar>
  )
}

export interface TabletColumnListProps {
  itemCount: number
  renderRow: (index: number) => ReactNode
  /**
   * Without it, or where it returns undefined, a row reports no label.
   */
  scrollLabelOf?: ((index: number) => ScrollLabel | undefined) | undefined
  /** Between rows. */
  spacing?: number
  /**
   * Handed to the list as the extent of each row, so rows have to be really this tall, separators
   * included. Leave it out if heights differ.
   */
  rowHeight?: number
}

/** Rows as wide as the page. */
export const TabletColumnList = ({
  itemCount,
  renderRow,
  scrollLabelOf,
  spacing = 0,
  rowHeight,
}: TabletColumnListProps) => (
  <LazyList
    count={itemCount}
    gap={spacing}
    rowExtent={rowHeight}
    render={index => (
      <ScrollLabelCubitReportWidget label={scrollLabelOf?.(index)}>
        {renderRow(index)}
      </ScrollLabelCubitReportWidget>
    )}
  />
)

/** Rows whose menu buttons stand at the edge of the page, below those of its heading. */
export const TabletRowsToEdge = (list: TabletColumnListProps) => (
  <NarrowMenuButtons>
    <View style={{ marginEnd: -16 }}>
      <TabletColumnList {...list} />
    </View>
  </NarrowMenuButtons>
)

export interface TabletGridListBrowserViewProps
  extends Pick<
    TabletBrowserHeadingProps,
    'title' | 'subtitle' | 'menuSection' | 'accessories' | 'onContextMenuPressed'
  > {
  /** `albums`: a small heading, and large tiles in fixed numbers. */
  browserStyle?: 'standard' | 'albums'
  itemCount: number
  /**
   * The grid works out the width of a tile and passes it on; rows get no width.
   */
  renderTile: (index: number, tileWidth: number) => ReactNode
  renderRow: (index: number) => ReactNode
  scrollLabelOf?: (index: number) => ScrollLabel | undefined
  placeholder?: ReactNode
}

/** A browser that a person can have as tiles or as a list. */
export function TabletGridListBrowserView({
  browserStyle = 'standard',
  itemCount,
  renderTile,
  renderRow,
  scrollLabelOf,
  placeholder,
  ...heading
}: TabletGridListBrowserViewProps) {
  const { automationIdPrefix } = useBrowserFrame()
  // Held by this component alone: each newly mounted browser begins with tiles, whatever was
  // chosen before.
  const [layout, setLayout] = useState<TabletBrowserLayout>('grid')
  // Decides on the heading, the scrollbar and the kind of grid. The list looks the same in both
  // styles. The compact heading does not show `subtitle` or `accessories`, although they are
  // passed along with the rest.
  const isOfAlbums = browserStyle === 'albums'
  const toolbar = (
    <TabletLayoutToggle layout={layout} onLayoutChosen={setLayout} automationIdPrefix={automationIdPrefix} />
  )
  // Shared by both grids, which differ in their columns: albums get their number from a function,
  // the others as many as fit at a width of at least 180.
  const tiles = { itemCount, renderTile, scrollLabelOf }
  return (
    <TabletBrowserScrollView
      isScrollbarAlwaysVisible={isOfAlbums}
      placeholder={placeholder}
      heading={
        isOfAlbums ? (
          <TabletCompactBrowserHeading {...heading} toolbar={toolbar} />
        ) : (
          <TabletBrowserHeading {...heading} toolbar={toolbar} showsSeparator />
        )
      }
    >
      {layout === 'list' ? (
        <TabletColumnList {...{ itemCount, renderRow, scrollLabelOf }} spacing={24} />
      ) : isOfAlbums ? (
        <TabletTileGrid {...tiles} columns={WideScreenLayout.tabletAlbumColumnsFor} compactCaptions />
      ) : (
        <TabletTileGrid {...tiles} columns={{ minTileWidth: 180 }} rowPadding={28} topPadding={28} />
      )}
    </TabletBrowserScrollView>
  )
}
