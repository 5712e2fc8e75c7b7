import type { ReactNode } from 'react'
import { useTextScale } from '#src/design_system/controls/texts/styled_text.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid } from '#toolkit/views/lazy_list.tsx'

export interface FolderGridProps {
  count: number
  render: (index: number) => ReactNode
  /** Width by height of a tile, with texts in their usual size. */
  ratio: number
}

/** Tiles of folders on a phone, four side by side. Larger texts leave room for fewer, and tiles are as high as they need. */
export function FolderGrid({ ratio, ...tiles }: FolderGridProps) {
  const growth = useTextScale()
  const padding = usePagePadding()
  if (growth <= 1)
    return (
      <View style={padding}>
        <LazyGrid {...tiles} columns={4} columnGap={16} ratio={ratio} />
      </View>
    )
  return (
    <View style={{ ...padding, paddingBottom: 24 }}>
      <LazyGrid {...tiles} columns={Math.max(2, Math.round(4 / growth))} columnGap={16} gap={16} />
    </View>
  )
}
