/*
 * Arranges genre tiles in grids that take their sizes from the measured width. GenreTileGrid
 * settles the columns and the tile width and hands the width to the caller's builder;
 * TabletGenreTileSection uses it for darkened square tiles under a heading. TabletGenreMosaic does
 * its own arithmetic and builds its rows through a LazyList.
 */
import type { ReactNode } from 'react'
import { TileGridView } from '#src/design_system/controls/tiles/tile_grids.tsx'
import type { Genre } from '#src/records/genre_records.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { TabletSection } from '#src/ui/sections/tablet_sections.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import { GenreTile } from './genre_tile.tsx'

/**
 * Part of the arithmetic as well as of the layout: the tiles fill the width exactly only while
 * both use the same value.
 */
const gap = 16

export interface GenreTileGridProps {
  itemCount: number
  /**
   * Has to build a tile of the width it is given, since the columns are worked out from that.
   */
  itemBuilder: (index: number, tileWidth: number) => ReactNode
}

/** Rows of genres, as wide as there is room. */
export function GenreTileGrid({ itemCount, itemBuilder }: GenreTileGridProps) {
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <Measured>
      {({ width }) => {
        // On a wide screen the number is fixed, however narrow the measured room is; elsewhere it
        // follows from the width.
        const columns = isWideScreen ? 5 : WideScreenLayout.columnCountFor(2, width, 280, gap)
        // Between n columns lie n - 1 gaps: a width of 1064 with 5 columns gives (1064 - 64) / 5 =
        // 200.
        const tileWidth = (width - (columns - 1) * gap) / columns
        // Builds all tiles at once, not just those in view.
        const tiles = Array.from({ length: itemCount }, (_, index) => itemBuilder(index, tileWidth))
        return <TileGridView tiles={tiles} columns={columns} horizontalSpacing={gap} verticalSpacing={gap} />
      }}
    </Measured>
  )
}

/**
 * Spread into GenreTile as it is, so its fields must bear the names of that tile's props.
 */
interface GenreItem {
  genre: Genre
  /** In place of opening the genre's page. */
  onTap?: (context: ViewContext) => void
}

/** A genre on a wide screen: its picture gets darker towards the name. */
export const TabletGenreTile = ({
  tileExtent,
  ...item
}: GenreItem & { tileExtent: number; automationId?: string }) => (
  <View style={{ borderRadius: 8, overflow: 'hidden' }}>
    <GenreTile
      {...item}
      width={tileExtent}
      height={tileExtent}
      imageAlignment="top"
      overlayGradient="linear-gradient(#10131c00 45%, #10131cd9)"
    />
  </View>
)

export interface TabletGenreTileSectionProps {
  title: string
  sectionKey?: string
  gridAutomationId: string
  /**
   * Given to each tile alike, whereas gridAutomationId occurs once in the section.
   */
  tileAutomationId: string
  items: readonly GenreItem[]
}

/** Genres under a heading; nothing when there are none. */
export function TabletGenreTileSection({
  title,
  sectionKey,
  gridAutomationId,
  tileAutomationId,
  items,
}: TabletGenreTileSectionProps) {
  if (items.length === 0) return null
  return (
    <TabletSection title={title} sectionKey={sectionKey}>
      <View testID={gridAutomationId}>
        <GenreTileGrid
          itemCount={items.length}
          itemBuilder={(index, tileExtent) => (
            <TabletGenreTile {...items[index]!} tileExtent={tileExtent} automationId={tileAutomationId} />
          )}
        />
      </View>
    </TabletSection>
  )
}

/** Three in a row, of which one is as wide as two others: the first, then the second, then the third. */
export const TabletGenreMosaic = ({ genres }: { genres: readonly Genre[] }) => (
  <Measured>
    {({ width }) => {
      // The wide tile takes two sides and the gap between them, so a row is 4 sides and 3 gaps. At
      // a width of 1000 the side is 1016 / 4 - 16 = 238 and the wide tile 492, and 492 + 238 + 238
      // + 2 * 16 = 1000. Rounding down keeps a row from growing wider than its room.
      const side = Math.floor((width + gap) / 4 - gap)
      return (
        <LazyList
          count={Math.ceil(genres.length / 3)}
          rowExtent={side}
          gap={gap}
          render={row => (
            <View style={{ flexDirection: 'row', gap }}>
              {genres.slice(row * 3, row * 3 + 3).map((genre, column) => {
                // The wide place moves on by one with each row and starts again after three. A
                // short last row may lack it: 7 genres make 3 rows, and the seventh stands in
                // column 0 of row 2, where column 2 would be wide, so it stays square.
                const isWide = column === row % 3
                return (
                  <GenreTile
                    key={genre.name}
                    genre={genre}
                    caption="tabletSerif"
                    imageAspectRatio={isWide ? '16by7' : '1by1'}
                    width={isWide ? 2 * side + gap : side}
                    height={side}
                  />
                )
              })}
            </View>
          )}
        />
      )
    }}
  </Measured>
)
