import { type ReactNode, useEffect, useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { NotificationListener } from '../tree/inherited.tsx'
import type { ElementProps } from './basic.ts'
import { LazyLines } from './lazy_list.tsx'
import { useRoom } from './measured.tsx'
import { ScrollHandle } from './scroll_handle.ts'
import { Scroller, ScrollNotification } from './scroll_view.tsx'

export interface PagerProps extends ElementProps {
  /** Without it, the pages end at the first index that `render` has nothing for. */
  count?: number
  render: (index: number) => ReactNode
  /** Which page it shows at first. */
  initialPage?: number
  /** Whenever this changes, it goes to that page. */
  page?: number
  /** How wide a page is, as a part of the pager: below 1, the next one is seen beside it. */
  pageFraction?: number
  /** Moves it by `jumpTo({ page })` and tells `page`, a fraction between two. It can be exchanged. */
  handle?: ScrollHandle
  /** It has come to rest on another page than the last time, or than `page`. */
  onSettled?: (page: number) => void
  /** False: only the phone moves it. */
  scrollEnabled?: boolean
}

/** Pages side by side, of which one is at the front. They are as high as the pager, so its style says how high that is. */
export function Pager({
  count,
  render,
  page,
  initialPage = page ?? 0,
  pageFraction = 1,
  onSettled,
  ...props
}: PagerProps) {
  const { width = 0 } = useRoom()
  const [own] = useState(() => new ScrollHandle())
  const handle = props.handle ?? own
  const settled = useRef(initialPage)
  useEffect(() => {
    if (page === undefined || page === settled.current) return
    unawaited(handle.animateTo({ page }, { duration: 300 }), 'Going to a page')
  }, [page, handle])
  const onScroll = ({ change, depth, position }: ScrollNotification) => {
    if (change !== 'end' || depth > 0) return
    const front = Math.round(position.page ?? 0)
    // Held or sent elsewhere on its way, it has settled nowhere yet.
    const isBetween = Math.abs(position.offset - front * (position.pageLength ?? 0)) > 1
    if (isBetween && position.offset < (position.maxExtent ?? 0) - 1) return
    // Who has sent it to another page has to hear that a person took it back on its way.
    if (front === settled.current && front === (page ?? front)) return
    settled.current = front
    onSettled?.(front)
  }
  return (
    <NotificationListener of={ScrollNotification} onNotification={onScroll}>
      <Scroller
        {...props}
        handle={handle}
        horizontal
        startsAt={{ page: initialPage }}
        pageFraction={pageFraction}
        guessedWindow={width}
      >
        <LazyLines count={count} render={render} lineFraction={pageFraction} firstIndex={initialPage} />
      </Scroller>
    </NotificationListener>
  )
}
