import type { ReactNode } from 'react'
import { AdaptiveTileGrid } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { useTabletLayoutsEnabled } from '#src/ui/layout/use_bit.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'

const unboundedExtent = 175

export interface TileGridProps {
  itemCount: number
  /** Width by height of a tile. */
  childAspectRatio: number
  /** Between tiles, both ways: 16 unless told otherwise. */
  spacing?: number
  itemBuilder: (index: number, size: AvailableSize) => ReactNode
}

/** Two tiles beside each other, and more where there is room. It stands in the page's scroll view. */
export function TileGrid({ itemCount, childAspectRatio, spacing = 16, itemBuilder }: TileGridProps) {
  useTabletLayoutsEnabled()
  const extentOf = (length: number) => (Number.isFinite(length) ? length : unboundedExtent)
  return (
    <AdaptiveTileGrid
      count={itemCount}
      minCrossAxisCount={2}
      maxTileExtent={200}
      mainAxisSpacing={spacing}
      crossAxisSpacing={spacing}
      childAspectRatio={childAspectRatio}
      adaptiveMinExtent={WideScreenLayout.minWideExtent}
      render={index => (
        <Measured style={{ flex: 1 }}>
          {({ width, height }) => itemBuilder(index, { width: extentOf(width), height: extentOf(height) })}
        </Measured>
      )}
    />
  )
}
