/*
 * Draws a heading row above a list that asks for its rows by index. The cells of a row are fetched
 * from `rows` inside the list's render callback, so a row is unpacked when it is drawn. Heading
 * and body cells take their style from the same function, which keeps the columns aligned.
 */
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { Text, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { monospaced, ReadOut } from '../read_out.tsx'
import type { TableRows } from './packed_rows.ts'

interface TableProps {
  /** With the part of the width that each has. */
  columns: readonly (readonly [title: string, share: number])[]
  rows: TableRows
  /** With lines between its cells. */
  isRuled?: boolean
}

const gap = 4

/** Of any length. */
export function Table({ columns, rows, isRuled = false }: TableProps) {
  const lineColor = useThemeColor(colorIds.separator)
  const line = { flexDirection: 'row', gap } as const
  const ruled = isRuled && { paddingTop: gap, borderTopWidth: 1, borderTopColor: lineColor }
  // The share is a flex weight: shares of 2 and 1 give the first column about two thirds of the
  // width. Column 0 gets no line, so that lines stand between cells and not at the table's edge.
  const cell = (column: number) => [
    { flex: columns[column]![1] },
    isRuled && column > 0 && { paddingStart: gap, borderStartWidth: 1, borderStartColor: lineColor },
  ]
  return (
    <View style={{ gap }}>
      <View style={line}>
        {columns.map(([title], column) => (
          <Text key={title} style={[monospaced, { fontWeight: 700 }, cell(column)]}>
            {title}
          </Text>
        ))}
      </View>
      <LazyList
        count={rows.count}
        estimatedRowExtent={28}
        gap={gap}
        render={index => (
          <View key={index} style={[line, ruled]}>
            {rows.at(index).map((text, column) => (
              <ReadOut key={columns[column]![0]} lines={[text]} style={cell(column)} />
            ))}
          </View>
        )}
      />
    </View>
  )
}
