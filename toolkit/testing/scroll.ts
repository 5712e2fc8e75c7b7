/*
 * Turns one jump of a scroller into the messages a page would send for it: a start, the new
 * position, the rows each lazy list now has to show, and an end. Lists are taken in tree order,
 * each beginning where the ones before it end, and their summed lengths give the scroller's
 * largest offset. Nothing is sent here; the caller delivers the result in order.
 */
import type { Json } from '../protocol.ts'
import type { ScrollTarget } from '../scroll_report.ts'
import type { TreeElement } from '../tree/tree_element.ts'

interface Told {
  element: TreeElement
  name: string
  payload: Json
}

interface ListProps {
  count: number
  columns?: number
  gap?: number
  lineExtent?: number
  lineFraction?: number
  ratio?: number
  estimate?: number
}

function scrollerOf(element: TreeElement): TreeElement | undefined {
  let place = element.parent
  while (place && place.type !== 'scroll') place = place.parent
  return place
}

/** What a page would tell when a person scrolls there, if every row were as high as its list guesses. */
export function scrollReports(scroller: TreeElement, target: number | ScrollTarget): Told[] {
  const { horizontal, pageFraction = 1 } = scroller.wireProps as {
    horizontal?: boolean
    pageFraction?: number
  }
  const { width = 0, height = 0 } = scroller.tree.window.value ?? {}
  const window = horizontal ? width : height
  const { offset, page = 0 } = typeof target === 'number' ? { offset: target } : target
  const from = offset ?? page * pageFraction * window
  let length = 0
  const ranges: Told[] = []
  for (const element of scroller.descendants()) {
    // A list within a nested scroller moves with that one, so it gets no range here and adds no
    // length.
    if (element.type !== 'lazy' || scrollerOf(element) !== scroller) continue
    const { count, columns = 1, gap = 0, ...list } = element.wireProps as unknown as ListProps
    const own = list.lineFraction ? list.lineFraction * window : list.ratio && width / columns / list.ratio
    const extent = (own ?? list.lineExtent ?? list.estimate ?? 56) + gap
    // Rows that are partly in view count: with one column, rows of 56 and a window of 844, offset
    // 1000 gives first 17 and last 33.
    const first = Math.max(0, Math.floor((from - length) / extent)) * columns
    const last = Math.max(0, Math.ceil((from + window - length) / extent)) * columns
    ranges.push({ element, name: 'onRange', payload: { first, last } })
    length += Math.ceil(count / columns) * extent
  }
  const before = scroller.remember?.().startsAt as ScrollTarget
  // The extent is never less than the target, so the offset told can't lie beyond it.
  const report = (name: string, offset: number): Told => ({
    element: scroller,
    name,
    payload: {
      offset,
      window,
      extent: Math.max(from, length - window),
      velocity: 0,
      isByUser: true,
      isDrag: true,
      command: Number.MAX_SAFE_INTEGER,
    },
  })
  return [
    report('onScrollStart', before.offset ?? from),
    report('onScroll', from),
    ...ranges,
    report('onScrollEnd', from),
  ]
}
