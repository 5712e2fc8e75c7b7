import { isValidElement, type ReactNode, useState } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BaseDetailItemScrollView } from '#src/design_system/controls/tiles/detail_item_scroll_view.tsx'
import { MultiRowScrollView } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { ScrollableBenchmark } from '#src/ui/performance/scrollable_benchmark.tsx'
import { NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { keptValuesKey } from '#toolkit/views/kept_values.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollNotification } from '#toolkit/views/scroll_view.tsx'
import { ChildKeepAliveWrapper } from './child_keep_alive_wrapper.ts'
import { useReturnTo } from './return_to.ts'

/** Rises from a carousel whenever it is laid out anew. */
class CarouselOverflowedNotification {
  /** Whether it has more than can be seen at once. */
  readonly overflowed: boolean

  constructor(overflowed: boolean) {
    this.overflowed = overflowed
  }
}

/** Builds again when the carousel in it gets, or no longer has, more than can be seen at once. */
export function CarouselOverflowBuilder({
  builder,
}: {
  /** None before that is known. */
  builder: (overflowed: boolean | undefined) => ReactNode
}) {
  const [overflowed, setOverflowed] = useState<boolean>()
  const follow = (notification: CarouselOverflowedNotification) => {
    setOverflowed(notification.overflowed)
    return true
  }
  return (
    <NotificationListener of={CarouselOverflowedNotification} onNotification={follow}>
      {builder(overflowed)}
    </NotificationListener>
  )
}

/** Takes a row to where the one stood that had this id on the same page, and is to be told where it stands. */
function useKeptOffset(storageId: string | undefined) {
  const [controller] = useState(() => new ScrollHandle())
  const kept = useInherited(keptValuesKey)
  const key = ['carousel offset', storageId]
  const before = () => (storageId ? (kept?.read(key) as number | undefined) : undefined)
  useReturnTo(before, controller)
  const keep = (offset: number) => {
    if (storageId) kept?.write(key, offset)
  }
  return { controller, initialOffset: before(), keep }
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
  /** By it a carousel that is built anew on the same page stands where it stood. */
  storageId?: string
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
  storageId,
  automationId,
}: CarouselProps) {
  const context = useViewContext()
  const { controller, initialOffset, keep } = useKeptOffset(storageId)
  const margins = usePageMargins()
  const start = startPadding ?? margins.start
  const end = endPadding ?? margins.end
  const onScroll = ({ change, position: { maxExtent, offset }, depth }: ScrollNotification) => {
    if (depth > 0) return
    if (change === 'end') keep(offset)
    if (change === 'extents' && maxExtent !== undefined)
      context.notify(new CarouselOverflowedNotification(maxExtent > 0))
  }
  return (
    <View testID={automationId} style={{ height }}>
      <NotificationListener of={ScrollNotification} onNotification={onScroll}>
        <ScrollableBenchmark controller={controller} benchmarkIdentifier={automationId}>
          <View
            testID={derivedAutomationId(automationId, 'scroll')}
            style={{
              flex: 1,
              marginVertical: -growth,
              marginStart: Math.min(0, start - growth),
              marginEnd: Math.min(0, end - growth),
            }}
          >
            <BaseDetailItemScrollView
              items={items.map(item => (
                <ChildKeepAliveWrapper key={isValidElement(item) ? item.key : undefined}>
                  <View style={{ paddingVertical: growth }}>{item}</View>
                </ChildKeepAliveWrapper>
              ))}
              itemWidth={itemWidth}
              itemSpacing={itemSpacing}
              scrollController={controller}
              leadingPadding={Math.max(growth, start)}
              trailingPadding={Math.max(growth, end)}
              initialOffset={initialOffset}
            />
          </View>
        </ScrollableBenchmark>
      </NotificationListener>
    </View>
  )
}

export interface TwoRowAttributionCardScrollViewProps {
  children: readonly ReactNode[]
  /** Of both rows. */
  height?: number
  /** Height by width of a card. */
  childAspectRatio?: number
  /** Between cards beside each other. */
  mainAxisSpacing?: number
  /** By it rows that are built anew on the same page stand where they stood. */
  storageId?: string
  automationId?: string
}

/** Two rows of cards that scroll sideways together. */
export function TwoRowAttributionCardScrollView({
  children,
  height = 224,
  childAspectRatio = 0.35,
  mainAxisSpacing,
  storageId,
  automationId,
}: TwoRowAttributionCardScrollViewProps) {
  const { start } = usePageMargins()
  const { controller, keep } = useKeptOffset(storageId)
  const onScroll = ({ change, position, depth }: ScrollNotification) => {
    if (change === 'end' && depth === 0) keep(position.offset)
  }
  return (
    <View testID={automationId} style={{ height }}>
      <View testID={derivedAutomationId(automationId, 'scroll')} style={{ flex: 1 }}>
        <NotificationListener of={ScrollNotification} onNotification={onScroll}>
          <MultiRowScrollView
            startPadding={start}
            childAspectRatio={childAspectRatio}
            mainAxisSpacing={mainAxisSpacing}
            scrollController={controller}
          >
            {children}
          </MultiRowScrollView>
        </NotificationListener>
      </View>
    </View>
  )
}
