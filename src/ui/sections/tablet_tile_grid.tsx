import type { ReactNode } from 'react'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { ChildKeepAliveWrapper } from '#src/ui/scrolling/child_keep_alive_wrapper.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import { compactTileCaptionsKey } from './compact_tile_captions.ts'

/** From this width on there are more columns. */
const wideExtent = 900
const columns = { narrow: 3, wide: 6 }

interface TilesProps {
  itemCount: number
  /** The tile at this index, as wide as told. */
  itemBuilder: (index: number, tileWidth: number) => ReactNode
}

export interface TabletFixedTileRowProps extends TilesProps {
  startIndex: number
  narrowColumns: number
  wideColumns: number
}

/** As many tiles from an index on as have their place beside each other. */
export function TabletTilesInLine({
  startIndex,
  itemCount,
  itemBuilder,
  narrowColumns,
  wideColumns,
}: TabletFixedTileRowProps) {
  const { pagePadding } = useAppUiConfiguration()
  return (
    <Measured>
      {({ width }) => {
        const count = width < wideExtent ? narrowColumns : wideColumns
        const tileWidth = (width - (count - 1) * pagePadding) / count
        const indices = Array.from({ length: count }, (_, column) => startIndex + column)
        return (
          <View style={{ flexDirection: 'row', alignItems: 'flex-start', gap: pagePadding }}>
            {indices
              .filter(index => index < itemCount)
              .map(index => (
                <View key={index} style={{ width: tileWidth }}>
                  {itemBuilder(index, tileWidth)}
                </View>
              ))}
          </View>
        )
      }}
    </Measured>
  )
}

/** The same where the tiles below each other should be of one height: their titles have a single line. */
export const TabletFixedTileRow = (props: TabletFixedTileRowProps) => (
  <Inherited of={compactTileCaptionsKey} value={1}>
    <TabletTilesInLine {...props} />
  </Inherited>
)

/** All of something on a wide screen: rows of tiles that are made as they come near. It stands in the page's scroll view. */
export function SliverTabletTileGrid({ itemCount, itemBuilder }: TilesProps) {
  const { pageMargin, pagePadding } = useAppUiConfiguration()
  return (
    <View style={{ paddingHorizontal: pageMargin }}>
      <Measured>
        {({ width }) => {
          const count = width < wideExtent ? columns.narrow : columns.wide
          return (
            <LazyList
              count={Math.ceil(itemCount / count)}
              gap={pagePadding}
              estimatedRowExtent={width / count + 48}
              render={row => (
                <ChildKeepAliveWrapper>
                  <TabletFixedTileRow
                    startIndex={row * count}
                    itemCount={itemCount}
                    itemBuilder={itemBuilder}
                    narrowColumns={columns.narrow}
                    wideColumns={columns.wide}
                  />
                </ChildKeepAliveWrapper>
              )}
            />
          )
        }}
      </Measured>
    </View>
  )
}
