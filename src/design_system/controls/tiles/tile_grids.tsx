import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid, LazyList } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/** So many columns that no tile is wider than it may be; where the room is narrower than `adaptiveMinExtent`, the least. */
export function crossAxisCountFor(
  minCrossAxisCount: number,
  extent: number,
  spacing: number,
  maxTileExtent: number,
  adaptiveMinExtent: number,
): number {
  if (!Number.isFinite(extent) || extent < adaptiveMinExtent) return minCrossAxisCount
  return Math.max(minCrossAxisCount, Math.ceil((extent + spacing) / (maxTileExtent + spacing)))
}

export interface AdaptiveTileGridProps {
  count: number
  render: (index: number) => ReactNode
  minCrossAxisCount: number
  maxTileExtent?: number
  /** Between rows. */
  mainAxisSpacing: number
  /** Between columns. */
  crossAxisSpacing: number
  /** Width by height of a tile. */
  childAspectRatio?: number
  /** How high tiles are, whatever their width. */
  mainAxisExtent?: number
  /** From this width on there are as many columns as fit; never unless told otherwise. */
  adaptiveMinExtent?: number
}

/** Tiles of one size, of which only those near the window exist. It stands somewhere in a `ScrollView`. */
export const AdaptiveTileGrid = ({
  count,
  render,
  minCrossAxisCount,
  maxTileExtent = 200,
  mainAxisSpacing,
  crossAxisSpacing,
  childAspectRatio = 1,
  mainAxisExtent,
  adaptiveMinExtent = Number.POSITIVE_INFINITY,
}: AdaptiveTileGridProps) => (
  <Measured>
    {({ width }) => (
      <LazyGrid
        count={count}
        render={render}
        columns={crossAxisCountFor(
          minCrossAxisCount,
          width,
          crossAxisSpacing,
          maxTileExtent,
          adaptiveMinExtent,
        )}
        gap={mainAxisSpacing}
        columnGap={crossAxisSpacing}
        rowExtent={mainAxisExtent}
        ratio={mainAxisExtent === undefined ? childAspectRatio : undefined}
      />
    )}
  </Measured>
)

export interface TileGridViewProps {
  tiles: readonly ReactNode[]
  columns: number
  horizontalSpacing?: number
  verticalSpacing?: number
  /** The rows share the height that there is. */
  fillHeight?: boolean
}

/** A few tiles, all of one width. */
export function TileGridView({
  tiles,
  columns,
  horizontalSpacing,
  verticalSpacing,
  fillHeight = false,
}: TileGridViewProps) {
  const count = Math.max(1, columns)
  const rows = Array.from({ length: Math.ceil(tiles.length / count) }, (_, row) => row * count)
  const share = fillHeight && { flex: 1 }
  return (
    <View style={[{ gap: verticalSpacing }, share]}>
      {rows.map(first => (
        <View
          key={first}
          style={[
            {
              flexDirection: 'row',
              gap: horizontalSpacing,
              alignItems: fillHeight ? 'stretch' : 'flex-start',
            },
            share,
          ]}
        >
          {Array.from({ length: count }, (_, column) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a tile is its place
            <View key={column} style={{ flex: 1 }}>
              {tiles[first + column]}
            </View>
          ))}
        </View>
      ))}
    </View>
  )
}

export interface AlbumGroupsGridRowProps {
  /** The albums of this row. */
  tiles: readonly ReactNode[]
  columns: number
  bottomPadding?: number
}

/** One row of a list of albums in groups. */
export const AlbumGroupsGridRow = ({ tiles, columns, bottomPadding = 24 }: AlbumGroupsGridRowProps) => (
  <View style={{ paddingHorizontal: 16, paddingBottom: bottomPadding }}>
    <TileGridView tiles={tiles} columns={columns} horizontalSpacing={16} verticalSpacing={24} />
  </View>
)

export interface MultiRowScrollViewProps {
  children: readonly ReactNode[]
  /** Height by width of a tile. */
  childAspectRatio: number
  startPadding?: number
  /** Between columns. */
  mainAxisSpacing?: number
  /** Between the two rows. */
  crossAxisSpacing?: number
  scrollController?: ScrollHandle
}

/** The scroller cuts what is beyond it, and tiles grow a little under the pointer. */
const growth = 8

/** Two rows that scroll sideways together, filled column by column. Give it a height. */
export const MultiRowScrollView = ({
  children,
  childAspectRatio,
  startPadding,
  mainAxisSpacing = 0,
  crossAxisSpacing = 0,
  scrollController,
}: MultiRowScrollViewProps) => (
  <Measured style={{ height: '100%' }}>
    {({ height }) => {
      const width = (height - crossAxisSpacing) / 2 / childAspectRatio
      return (
        <ScrollView
          horizontal
          handle={scrollController}
          style={{ height: height + 2 * growth, marginVertical: -growth }}
          contentContainerStyle={{ paddingStart: startPadding, paddingVertical: growth }}
        >
          <LazyList
            count={Math.ceil(children.length / 2)}
            rowExtent={width}
            gap={mainAxisSpacing}
            render={column => (
              <View style={{ width, gap: crossAxisSpacing }}>
                {[2 * column, 2 * column + 1].map(index => (
                  <View key={index} style={{ flex: 1, justifyContent: 'center' }}>
                    {children[index]}
                  </View>
                ))}
              </View>
            )}
          />
        </ScrollView>
      )
    }}
  </Measured>
)
