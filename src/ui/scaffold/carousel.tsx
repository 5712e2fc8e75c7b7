import { isValidElement, type ReactNode } from 'react'
import { BaseDetailItemScrollView } from '#src/design_system/controls/detail_item_scroll_view.tsx'
import { NotificationListener } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollNotification } from '#toolkit/views/scroll_view.tsx'
import { usePageMargins } from './page_margin.tsx'

/** Rises from a carousel whenever it is laid out anew. */
export class CarouselOverflowedNotification {
  /** Whether it has more than can be seen at once. */
  readonly overflowed: boolean

  constructor(overflowed: boolean) {
    this.overflowed = overflowed
  }
}

/** The scroller cuts what is beyond it, and tiles grow a little under the pointer. */
const growth = 8

export interface CarouselProps {
  height: number
  items: readonly ReactNode[]
  /** How wide an item is, or about how wide. */
  itemWidth?: number
  itemSpacing?: number
  /** Before the first and after the last item; the page's margins unless told otherwise. */
  startPadding?: number
  endPadding?: number
  automationId?: string
}

/** A row of tiles that scrolls sideways. */
export function Carousel({
  height,
  items,
  itemWidth,
  itemSpacing,
  startPadding,
  endPadding,
  automationId,
}: CarouselProps) {
  const context = useViewContext()
  const margins = usePageMargins()
  const onScroll = ({ change, position: { maxExtent }, depth }: ScrollNotification) => {
    if (change === 'extents' && depth === 0 && maxExtent !== undefined)
      context.notify(new CarouselOverflowedNotification(maxExtent > 0))
  }
  return (
    <View testID={automationId} style={{ height }}>
      <NotificationListener of={ScrollNotification} onNotification={onScroll}>
        <View testID={automationId && `${automationId}_scroll`} style={{ flex: 1, marginVertical: -growth }}>
          <BaseDetailItemScrollView
            items={items.map(item => (
              <View key={isValidElement(item) ? item.key : undefined} style={{ paddingVertical: growth }}>
                {item}
              </View>
            ))}
            itemWidth={itemWidth}
            itemSpacing={itemSpacing}
            leadingPadding={startPadding ?? margins.start}
            trailingPadding={endPadding ?? margins.end}
          />
        </View>
      </NotificationListener>
    </View>
  )
}
