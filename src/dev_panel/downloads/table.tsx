import { Text, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { monospaced, ReadOut } from '../read_out.tsx'
import type { TableRows } from './packed_rows.ts'

interface TableProps {
  /** With the part of the width that each has. */
  columns: readonly (readonly [title: string, share: number])[]
  rows: TableRows
}

const gap = 4
const line = { flexDirection: 'row', gap } as const

/** Of any length. */
export const Table = ({ columns, rows }: TableProps) => (
  <View style={{ gap }}>
    <View style={line}>
      {columns.map(([title, share]) => (
        <Text key={title} style={[monospaced, { flex: share, fontWeight: 700 }]}>
          {title}
        </Text>
      ))}
    </View>
    <LazyList
      count={rows.count}
      estimatedRowExtent={28}
      gap={gap}
      render={index => (
        <View key={index} style={line}>
          {rows.at(index).map((text, column) => {
            const [title, share] = columns[column]!
            return <ReadOut key={title} lines={[text]} style={{ flex: share }} />
          })}
        </View>
      )}
    />
  </View>
)
