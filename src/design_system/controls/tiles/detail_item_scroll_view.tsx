import type { ReactNode } from 'react'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

export interface BaseDetailItemScrollViewProps {
  items: readonly ReactNode[]
  /** How wide an item is, or about how wide. */
  itemWidth?: number
  itemSpacing?: number
  leadingPadding?: number
  trailingPadding?: number
  scrollController?: ScrollHandle
  /** Where it stands at first. */
  initialOffset?: number
}

/** Tiles or cards side by side. Its `ScrollNotification`s tell those above it how far it reaches. */
export function BaseDetailItemScrollView({
  items,
  itemWidth,
  itemSpacing = 16,
  leadingPadding = 0,
  trailingPadding = 0,
  scrollController,
  initialOffset,
}: BaseDetailItemScrollViewProps) {
  return (
    <ScrollView
      horizontal
      handle={scrollController}
      initialOffset={initialOffset}
      contentContainerStyle={{ paddingStart: leadingPadding, paddingEnd: trailingPadding }}
    >
      <LazyList
        count={items.length}
        estimatedRowExtent={itemWidth}
        gap={itemSpacing}
        render={index => items[index]}
      />
    </ScrollView>
  )
}
