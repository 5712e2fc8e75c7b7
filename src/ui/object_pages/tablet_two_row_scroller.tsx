import type { ReactNode } from 'react'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'

const columnSpacing = 24
const rowsPerColumn = 2

/** Two columns can be seen at once, or three where there is room. */
function listColumnExtent(width: number, margin: number): number {
  const room = width - 2 * margin
  return room < 900 ? (room - columnSpacing) / 2 : (room - 2 * columnSpacing) / 3
}

export interface TabletTwoRowScrollerProps {
  itemCount: number
  itemBuilder: (index: number) => ReactNode
  rowHeight: number
  rowSpacing: number
  /** How wide a column is in a page of this width, with such margins. */
  columnExtent?: (width: number, margin: number) => number
  /** By it the rows stand where they stood when they are built anew on the same page. */
  storageId?: string
}

/** On a wide screen, rows of a list that scroll sideways: one column after another, each with two of them. */
export function TabletTwoRowScroller({
  itemCount,
  itemBuilder,
  rowHeight,
  rowSpacing,
  columnExtent = listColumnExtent,
  storageId,
}: TabletTwoRowScrollerProps) {
  const { pageMargin } = useAppUiConfiguration()
  if (itemCount === 0) return null
  const rows = Math.min(itemCount, rowsPerColumn)
  const columns = Array.from({ length: Math.ceil(itemCount / rowsPerColumn) }, (_, column) =>
    [2 * column, 2 * column + 1].filter(index => index < itemCount),
  )
  return (
    <Measured>
      {({ width }) => {
        const columnWidth = columnExtent(width, pageMargin)
        return (
          <Carousel
            height={rows * rowHeight + (rows - 1) * rowSpacing}
            itemWidth={columnWidth}
            itemSpacing={columnSpacing}
            storageId={storageId}
            items={columns.map(indices => (
              <View key={indices[0]} style={{ width: columnWidth, gap: rowSpacing }}>
                {indices.map(index => (
                  <View key={index} style={{ height: rowHeight }}>
                    {itemBuilder(index)}
                  </View>
                ))}
              </View>
            ))}
          />
        )
      }}
    </Measured>
  )
}
