import { isValidElement, type ReactNode } from 'react'
import {
  type ExpansionLabel,
  SliverExpansionContainer,
} from '#src/design_system/controls/tiles/expansion.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import { compactTileCaptionsKey } from './compact_tile_captions.ts'

/** A tile that isn't made as wide as the others of its row, so that it can become narrower while it goes. */
export const TabletTileOwnWidth = ({ children }: { children?: ReactNode }): ReactNode => children

export interface TabletTileRowProps {
  itemCount: number
  itemBuilder: (index: number, tileWidth: number) => ReactNode
  /** What the captions take below the square tiles. */
  captionHeight: number
  /** The most lines of a caption's title. */
  captionTitleLines?: number
  /** By it the row stands where it stood when it is built anew on the same page. */
  storageId?: string
  automationId?: string
}

/** On a wide screen, tiles in a row that scrolls sideways. */
export function TabletTileRow({
  itemCount,
  itemBuilder,
  captionHeight,
  captionTitleLines = 2,
  storageId,
  automationId,
}: TabletTileRowProps) {
  const { pageMargin } = useAppUiConfiguration()
  return (
    <Inherited of={compactTileCaptionsKey} value={captionTitleLines}>
      <Measured>
        {({ width }) => {
          const tileWidth = WideScreenLayout.tabletTileExtentFor(width, pageMargin)
          return (
            <Carousel
              key={storageId}
              height={tileWidth + captionHeight}
              itemWidth={tileWidth}
              itemSpacing={24}
              startPadding={pageMargin}
              endPadding={pageMargin}
              storageId={storageId}
              automationId={automationId}
              items={Array.from({ length: itemCount }, (_, index) => {
                const tile = itemBuilder(index, tileWidth)
                const [type, key] = isValidElement(tile) ? [tile.type, tile.key] : []
                return (
                  <View key={key ?? index} style={type !== TabletTileOwnWidth && { width: tileWidth }}>
                    {tile}
                  </View>
                )
              })}
            />
          )
        }}
      </Measured>
    </Inherited>
  )
}

export interface TabletRowColumnsProps {
  itemCount: number
  itemBuilder: (index: number) => ReactNode
  /** Between the columns. */
  spacing: number
}

/** Rows of a list, two beside each other where there is room. It stands in the page's scroll view. */
export const TabletRowColumns = ({ itemCount, itemBuilder, spacing }: TabletRowColumnsProps) => (
  <Measured>
    {({ width }) => (
      <LazyGrid
        count={itemCount}
        columns={width < 900 ? 1 : 2}
        columnGap={spacing}
        render={index => itemBuilder(index)}
      />
    )}
  </Measured>
)

export interface TabletCollapsibleAlbumGridProps {
  albumIds: readonly string[]
  tileBuilder: (albumId: string, tileExtent: number) => ReactNode
  labelForState: ExpansionLabel
  /** What follows the albums, and is only seen along with all of them. */
  following?: readonly ReactNode[]
}

/** The first row of some albums, and the others once a person asks for them. */
export function TabletCollapsibleAlbumGrid({
  albumIds,
  tileBuilder,
  labelForState,
  following = [],
}: TabletCollapsibleAlbumGridProps) {
  const { start, end } = usePageMargins()
  return (
    <Measured testID="tablet_collapsible_album_grid">
      {({ width }) => {
        const extent = width - start - end
        const columns = WideScreenLayout.tabletAlbumColumnsFor(extent)
        const tileExtent = WideScreenLayout.tabletAlbumTileExtentFor(extent)
        const rowCount = Math.ceil(albumIds.length / columns)
        const albumRow = (row: number) => (
          <View
            style={{
              flexDirection: 'row',
              alignItems: 'flex-start',
              gap: 24,
              paddingStart: start,
              paddingEnd: end,
              paddingBottom: row < rowCount - 1 ? 24 : 0,
            }}
          >
            {albumIds.slice(row * columns, (row + 1) * columns).map(id => (
              <View key={id} style={{ width: tileExtent }}>
                {tileBuilder(id, tileExtent)}
              </View>
            ))}
          </View>
        )
        return (
          <SliverExpansionContainer
            itemCount={rowCount + following.length}
            itemBuilder={index =>
              index < rowCount ? (
                albumRow(index)
              ) : (
                <View style={{ paddingTop: 40 }}>{following[index - rowCount]}</View>
              )
            }
            collapsedItemCount={1}
            labelForState={labelForState}
            buttonStyle={{ paddingTop: 16 }}
          />
        )
      }}
    </Measured>
  )
}
