import { type ReactNode, useLayoutEffect, useState } from 'react'
import type { ScrollReport, ScrollStart } from '../scroll_report.ts'
import { Inherited, inheritedKey, NotificationListener } from '../tree/inherited.tsx'
import type { TreeElement } from '../tree/tree_element.ts'
import { useViewContext, type ViewContext } from '../tree/view_context.ts'
import { type ElementProps, element } from './basic.ts'
import { roomKey, useRoom } from './measured.tsx'
import { type ScrollChange, ScrollHandle, ScrollPosition } from './scroll_handle.ts'
import type { StyleProp } from './style.ts'

/** Rises from a scroller with everything that happens to it. */
export class ScrollNotification {
  readonly change: ScrollChange
  /** Where the scroller stands now, and who moves it. */
  readonly position: ScrollPosition
  /** The scroller's own. */
  readonly context: ViewContext
  /** How many other scrollers are between it and the listener. */
  depth = 0

  constructor(change: ScrollChange, position: ScrollPosition, context: ViewContext) {
    this.change = change
    this.position = position
    this.context = context
  }
}

/** What the pieces in a scroller know of it before the page has laid them out. */
export class ScrollScope {
  readonly isHorizontal: boolean
  readonly #position: ScrollPosition
  readonly #windowLength: number
  #taken = 0

  constructor(position: ScrollPosition, windowLength: number) {
    this.isHorizontal = position.isHorizontal
    this.#position = position
    this.#windowLength = windowLength
  }

  /**
   * The part of a piece that will be seen at first, if it reaches so far. Pieces that are built together share the
   * window in their order, so that not each of them builds as much as would fill it.
   */
  firstPart(extent: number): { from: number; to: number } {
    if (this.#taken === 0) {
      queueMicrotask(() => {
        this.#taken = 0
      })
    }
    const { window, offset } = this.#position
    const start = (window === undefined ? offset : 0) - this.#taken
    this.#taken += extent
    // Beyond its end too, for what may be added there.
    return { from: Math.max(0, start), to: Math.max(0, start + this.#windowLength) }
  }
}

export const scrollScopeKey = inheritedKey<ScrollScope>('scroller')

export interface ScrollViewProps extends ElementProps {
  children?: ReactNode
  horizontal?: boolean
  /** Reads and moves it. Others may follow it by the same handle. */
  handle?: ScrollHandle
  /** Where it stands at first. */
  initialOffset?: number
  /** False: only the phone moves it. */
  scrollEnabled?: boolean
  /** It can be pulled even when all its content is seen. */
  alwaysScrolls?: boolean
  /**
   * What scrolls inside it the same way moves on only when this one is at its end, and this one comes back once that is
   * at its start: a header above several lists collapses so.
   */
  goesFirst?: boolean
  /** What is seen stays where it is when something above it grows or shrinks. At the start, what comes there is seen. */
  keepsPlace?: boolean
  keyboardDismissMode?: 'none' | 'on-drag'
  contentContainerStyle?: StyleProp
  /** Stays at the other one's offset times `factor`, as far as its own content reaches. */
  follows?: { handle: ScrollHandle; factor?: number }
}

interface ScrollElementProps extends Omit<ScrollViewProps, 'handle' | 'initialOffset' | 'follows'> {
  handle: number
  startsAt?: ScrollStart
  follows?: { handle: number; factor?: number }
  pageFraction?: number
  onScrollStart: (report: ScrollReport) => void
  onScroll: (report: ScrollReport) => void
  onScrollEnd: (report: ScrollReport) => void
  /** The page has gone while it moved. */
  onScrollLost: () => void
  onArrive: (end: { command: number; arrived: boolean }) => void
}
const ScrollElement = element<ScrollElementProps>('scroll')

/**
 * Scrolls what is in it: a page has one that scrolls vertically, with everything else inside. `LazyList`, `LazyGrid` and
 * `PinnedHeader` may stand anywhere in it. Content that is shorter than the window is as high as the window, so that a
 * child with `flexGrow: 1` fills the rest. Where there is nothing but text in it, an `accessibilityLabel` lets the keyboard in.
 */
export function ScrollView({ handle, initialOffset = 0, ...props }: ScrollViewProps) {
  return <Scroller {...props} handle={handle} startsAt={{ offset: initialOffset }} />
}

/** What scroll views and pagers have in common. */
export function Scroller({
  handle,
  follows,
  startsAt,
  horizontal = false,
  guessedWindow = 0,
  children,
  ...props
}: Omit<ScrollElementProps, 'handle' | 'follows' | `on${string}`> &
  Pick<ScrollViewProps, 'handle' | 'follows'> & { guessedWindow?: number }) {
  const context = useViewContext()
  const room = useRoom()
  const [own] = useState(() => {
    const position = new ScrollPosition(horizontal, startsAt?.offset)
    if (props.pageFraction) {
      Object.assign(position, { pageFraction: props.pageFraction, guessedWindow })
      position.offset = (startsAt?.page ?? 0) * position.pageLength!
    }
    const windowLength = (horizontal ? room.width : room.height) ?? 1000
    const remember = () => ({ startsAt: position.start })
    const ref = (element: TreeElement | null) => {
      context.ref(element)
      position.element = element ?? undefined
      if (element) element.remember = remember
    }
    return { position, ref, handle: new ScrollHandle(), scope: new ScrollScope(position, windowLength) }
  })
  const { position } = own
  const used = handle ?? own.handle
  position.pageFraction = props.pageFraction
  position.onChange = change => {
    if (change === 'update' || change === 'extents') used.notifyListeners()
    context.notify(new ScrollNotification(change, position, context))
  }
  useLayoutEffect(() => {
    used.attach(position)
    return () => used.detach(position)
  }, [used, position])
  return (
    <NotificationListener of={ScrollNotification} onNotification={deepen}>
      <Inherited of={scrollScopeKey} value={own.scope}>
        <Inherited of={roomKey} value={horizontal ? { height: room.height } : { width: room.width }}>
          <ScrollElement
            {...props}
            ref={own.ref}
            horizontal={horizontal}
            handle={used.id}
            startsAt={startsAt}
            follows={follows && { handle: follows.handle.id, factor: follows.factor }}
            onScrollStart={report => position.receive(report, 'start')}
            onScroll={report => position.receive(report)}
            onScrollEnd={report => position.receive(report, 'end')}
            onScrollLost={() => position.lost()}
            onArrive={end => position.arrive(end)}
          >
            {children}
          </ScrollElement>
        </Inherited>
      </Inherited>
    </NotificationListener>
  )
}

const deepen = (notification: ScrollNotification) => {
  notification.depth++
}
