import { type ReactNode, useState } from 'react'
import { View } from '#toolkit/views/basic.ts'

const row = { flexDirection: 'row', alignItems: 'center' } as const

export interface HeightLimitedRowProps {
  leading?: ReactNode
  /** As high as this is, so is the row, and at least 56. */
  reference: ReactNode
  trailing?: ReactNode
}

/** What stands beside the reference may reach beyond the row, unless the reference is empty. */
export function HeightLimitedRow({ leading, reference, trailing }: HeightLimitedRowProps) {
  const [isEmpty, setEmpty] = useState(false)
  const beside = [row, { height: isEmpty ? undefined : 0 }] as const
  return (
    <View style={[row, { minHeight: 56 }]}>
      <View style={beside}>{leading}</View>
      <View style={{ flex: 1 }} onLayout={({ height }) => setEmpty(height === 0)}>
        {reference}
      </View>
      <View style={beside}>{trailing}</View>
    </View>
  )
}

/** All are as high as the highest of them is, or has been. */
export function HeightMatchedRow({ children }: { children: ReactNode }) {
  const [minHeight, setMinHeight] = useState(0)
  return (
    <View
      style={{ flexDirection: 'row', alignItems: 'stretch', minHeight }}
      onLayout={({ height }) => setMinHeight(height)}
    >
      {children}
    </View>
  )
}
