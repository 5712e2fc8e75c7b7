import type { ReactNode } from 'react'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { RevivedList } from '#src/ui/scrolling/revived_list.tsx'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import type { ScrollLabel } from '#src/ui/scrolling/scroll_label.ts'
import { compactTileCaptionsKey } from '#src/ui/sections/compact_tile_captions.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Measured, roomKey, useRoom } from '#toolkit/views/measured.tsx'

export interface TabletTileGridProps {
  itemCount: number
  renderTile: (index: number, tileWidth: number) => ReactNode
  /** As many columns as fit with tiles of this width, or by a rule of their own. */
  columns: { minTileWidth: number; atLeast?: number } | ((width: number) => number)
  spacing?: number
  /** Below each row. */
  rowPadding?: number
  topPadding?: number
  /** Titles of one line, so that the rows are of one height. */
  compactCaptions?: boolean
  scrollLabelOf?: (index: number) => ScrollLabel | undefined
}

/** Tiles of one width in rows, of which only those near the window exist. */
export function TabletTileGrid({
  itemCount,
  renderTile,
  columns,
  spacing = 24,
  rowPadding = 40,
  topPadding = 0,
  compactCaptions = false,
  scrollLabelOf,
}: TabletTileGridProps) {
  const { contentStartInset } = useAppUiConfiguration()
  const margins = usePageMargins()
  const { width = 0, ...room } = useRoom()
  const pageWidth = width - contentStartInset - margins.start - margins.end
  const countFor = (width: number) =>
    typeof columns === 'function'
      ? columns(width)
      : WideScreenLayout.fittingColumnCount(columns.atLeast ?? 2, width, columns.minTileWidth, spacing)
  const grid = (
    // Made for the whole window, tiles would shrink before one's eyes.
    <Inherited of={roomKey} value={{ ...room, width: pageWidth }}>
      <Measured>
        {({ width }) => {
          const count = countFor(width)
          const tileWidth = (width - (count - 1) * spacing) / count
          return (
            <RevivedList
              name="tiles"
              count={Math.ceil(itemCount / count)}
              estimatedRowExtent={tileWidth + rowPadding + 48}
              render={row => (
                <ScrollLabelCubitReportWidget label={scrollLabelOf?.(row * count)}>
                  <View
                    style={{
                      flexDirection: 'row',
                      alignItems: 'flex-start',
                      gap: spacing,
                      paddingBottom: rowPadding,
                    }}
                  >
                    {Array.from({ length: Math.min(count, itemCount - row * count) }, (_, column) => (
                      // biome-ignore lint/suspicious/noArrayIndexKey: a tile has nothing but its place
                      <View key={column} style={{ width: tileWidth }}>
                        {renderTile(row * count + column, tileWidth)}
                      </View>
                    ))}
                  </View>
                </ScrollLabelCubitReportWidget>
              )}
            />
          )
        }}
      </Measured>
    </Inherited>
  )
  return (
    <View style={{ paddingTop: topPadding }}>
      {compactCaptions ? (
        <Inherited of={compactTileCaptionsKey} value={1}>
          {grid}
        </Inherited>
      ) : (
        grid
      )}
    </View>
  )
}
