import { LineExtents } from '../../line_extents.ts'
import { afterCommit, defineElement, nodeAt, type ScreenNode, setAttribute } from '../nodes.ts'
import { type Scroller, scrollerAround } from '../scroller.ts'
import { pinnedHeightBefore } from './pinned.ts'
import { isResizing } from './resizing.ts'

/** How much is built before and beyond the window, as a part of it. */
const margin = 0.5
/** What it will reach within so many seconds, if it goes on like this, is built too. */
const foresight = 0.08
/** Of windows. What goes farther than this in that time is gone before anything could be built for it. */
const farthest = 4
const firstEstimate = 56

interface LazyProps {
  /** How many items there are. */
  count: number
  /** The items that are there: from the first up to, but not including, the last. */
  first: number
  last: number
  columns?: number
  gap?: number
  crossGap?: number
  /** How far every line reaches: in pixels, as a part of the window, or by the width and height of a cell. */
  lineExtent?: number
  lineFraction?: number
  ratio?: number
  estimate?: number
  horizontal?: boolean
  /** Where the first item's line began when the page asked for it. */
  start?: number
}

type Range = { first: number; last: number }

const pieceOf = new WeakMap<ScreenNode, LazyPiece>()
const pieceAround = (dom: Node) => pieceOf.get(nodeAt(dom.parentNode)!)

defineElement('lazy', {
  tag: 'div',
  host({ dom }) {
    const lines = document.createElement('div')
    lines.className = 'lazy-lines'
    dom.appendChild(lines)
    return lines
  },
  create: node => pieceOf.set(node, new LazyPiece(node)),
  update(node) {
    const piece = pieceOf.get(node)!
    // Other rows are there already. Without room for those that went, the browser would scroll back from the end.
    piece.makeRoom()
    layOutSoon(piece)
  },
  attached: node => pieceOf.get(node)!.attach(),
  removed: node => pieceOf.get(node)!.detach(),
})

defineElement('lazy_row', {
  tag: 'div',
  attached({ dom }) {
    if (!pieceAround(dom)?.isFixed) sizes.observe(dom)
  },
  removed: ({ dom }) => sizes.unobserve(dom),
})

// All pieces read the layout before any of them changes it: it is computed a few times a commit, not for each of them.
const waiting = new Set<LazyPiece>()

function layOutSoon(piece: LazyPiece): void {
  waiting.add(piece)
  afterCommit(layOutWaiting)
}

function layOutWaiting(): void {
  const pieces = [...waiting].filter(piece => piece.isAttached)
  waiting.clear()
  for (const piece of pieces) piece.measure()
  for (const piece of pieces) piece.makeRoom()
  for (const piece of pieces) piece.keepPlace()
  for (const piece of pieces) piece.update()
}

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) {
    const piece = pieceAround(target) ?? pieceOf.get(nodeAt(target)!)
    if (piece) waiting.add(piece)
  }
  layOutWaiting()
})

/** A long list of which only the part near the window exists. Room for the rest is kept before and after it. */
class LazyPiece {
  readonly #node: ScreenNode
  readonly #lines = new LineExtents(firstEstimate)
  #scroller: Scroller | undefined
  /** The items that were there when it was measured last. */
  #shown: Range = { first: 0, last: 0 }
  /** What the phone builds just now. */
  #asked: Range | undefined
  #asking: Promise<void> | undefined
  #isPrepared = false
  #isEstimated = false
  /** Lines that have changed while they were there, since the last estimate: at first they may be nearly empty. */
  readonly #late = new Set<number>()
  /** Rows are there, or are still to come, that were asked for while all were taken for lower than they are. */
  #hasTooMany = false
  #width = 0
  /** By how much what is seen has been moved by the lines before it. */
  #growth = 0

  constructor(node: ScreenNode) {
    this.#node = node
  }

  get #props(): LazyProps {
    return this.#node.props as unknown as LazyProps
  }

  get isAttached(): boolean {
    return this.#node.dom.isConnected
  }

  get isFixed(): boolean {
    const { lineExtent, lineFraction, ratio } = this.#props
    return (lineExtent ?? lineFraction ?? ratio) !== undefined
  }

  attach(): void {
    this.#scroller = scrollerAround(this.#node.dom)
    this.#scroller?.pieces.add(this)
    sizes.observe(this.#node.host)
  }

  detach(): void {
    this.#scroller?.pieces.delete(this)
    sizes.unobserve(this.#node.host)
  }

  /** Where the window begins, counted from the start of the list. */
  #windowStart(): number {
    if (!this.#scroller) return 0
    const window = this.#scroller.dom.getBoundingClientRect()
    const list = this.#node.host.getBoundingClientRect()
    const { stretch } = this.#scroller
    if (!this.#props.horizontal) return (window.top - list.top) / stretch
    const isRtl = getComputedStyle(this.#node.dom).direction === 'rtl'
    return (isRtl ? list.right - window.right : window.left - list.left) / stretch
  }

  measure(): void {
    const { count, columns = 1, gap = 0, lineFraction } = this.#props
    const lines = this.#lines
    const pinned = this.#scroller ? pinnedHeightBefore(this.#scroller, this.#node.dom) : 0
    // What is seen begins below the pinned headers. Behind the last line, it is what follows the list.
    const start = this.#windowStart() + pinned
    const end = lines.startOf(lines.count) - gap
    const seen = end > 0 && start > end - 1 ? Number.POSITIVE_INFINITY : this.#firstSeen(start)
    const placeOfSeen = () => (start > 0 ? lines.startOf(seen) : 0)
    const before = placeOfSeen()
    lines.count = Math.ceil(count / columns)
    if (this.isFixed) lines.estimate = this.#fixedExtent() + gap
    else this.#measureRows()
    // A pager stays on its page by itself.
    this.#growth = lineFraction === undefined ? placeOfSeen() - before : 0
    this.#shown = { first: this.#props.first, last: this.#props.last }
  }

  /** The line at the start of the window, or the first one after it where the rows there come only now. */
  #firstSeen(start: number): number {
    const { columns = 1 } = this.#props
    const [first, last] = [Math.floor(this.#shown.first / columns), Math.ceil(this.#shown.last / columns)]
    const atStart = this.#lines.lineAt(start)
    if (first >= last || first <= atStart) return atStart
    const atEnd = this.#lines.lineAt(start + (this.#scroller?.state.window ?? 0))
    return first <= atEnd ? first : atStart
  }

  #fixedExtent(): number {
    const { lineExtent = 0, lineFraction, ratio, columns = 1, crossGap = 0 } = this.#props
    if (lineFraction !== undefined) return (this.#scroller?.state.window ?? 0) * lineFraction
    if (ratio === undefined) return lineExtent
    return (this.#node.host.clientWidth - crossGap * (columns - 1)) / columns / ratio
  }

  #measureRows(): void {
    const { first, last, columns = 1, gap = 0, horizontal, estimate, start } = this.#props
    if (!this.#isEstimated && estimate !== undefined) this.#lines.estimate = estimate + gap
    const width = this.#node.host.clientWidth
    if (width !== this.#width && !horizontal) this.#lines.forget()
    this.#width = width
    const extents: number[] = []
    // Of those that are there: what has gone says nothing of the middle one among them.
    let late = 0
    for (const dom of this.#node.host.children as HTMLCollectionOf<HTMLElement>) {
      const index = dom.screenNode?.props.index as number
      if (dom.hidden || index % columns !== 0) continue
      // Unlike its rectangle, this stays the same while the page comes up with a motion.
      const extent = Number.parseFloat(getComputedStyle(dom)[horizontal ? 'width' : 'height']) + gap
      if (Number.isNaN(extent)) continue
      // By rows that are folded, or just unfold, all of a long list would seem to be near the window.
      if (extent > gap && !isResizing(dom)) extents.push(extent)
      const wasThere = index >= this.#shown.first && index < this.#shown.last
      const line = index / columns
      if (this.#lines.measure(line, extent) && wasThere) this.#late.add(line)
      if (this.#late.has(line)) late++
    }
    if (this.#hasTooMany && last < this.#shown.last) this.#forgetBehind()
    // A single one that somebody opens says nothing of the others, nor does a list that is out of sight.
    const comesLate = extents.length > 0 && late > extents.length / 2
    const isFirst = !this.#isEstimated
    const isUntouched = start === undefined && this.#scroller?.node.revision === 0
    // Later the list would move under the hands of whoever scrolls it, and stand elsewhere on the page that comes next.
    if (!isFirst && !isUntouched && !(comesLate && this.#mayGrowBehind(Math.floor(first / columns)))) return
    this.#lines.estimateBy(extents)
    this.#isEstimated ||= extents.length > 0
    if (isFirst) this.#takeStart()
    if (!comesLate) return
    this.#forgetBehind()
    this.#late.clear()
    this.#hasTooMany = true
  }

  /** Rows that were built behind these may have gone before their content came. */
  #forgetBehind(): void {
    const { last, columns = 1 } = this.#props
    this.#lines.forget(Math.ceil(last / columns))
    this.#hasTooMany = false
  }

  /** Whether another estimate moves nothing that is seen, nor the thumb that somebody holds. */
  #mayGrowBehind(firstLine: number): boolean {
    return this.#scroller?.place.isMoving === false && this.#lines.areMeasuredBefore(firstLine)
  }

  /** The lines before those that are there reach as far, together, as on the page before this one. */
  #takeStart(): void {
    const { first, columns = 1, start } = this.#props
    const before = Math.floor(first / columns)
    if (start === undefined) return
    for (let line = 0; line < before; line++) this.#lines.measure(line, start / before)
  }

  makeRoom(): void {
    const { first, last, columns = 1, gap = 0, crossGap = 0, horizontal } = this.#props
    const { host } = this.#node
    const lines = this.#lines
    const length = lines.startOf(lines.count)
    const isEmpty = first >= last
    const before = isEmpty ? Math.max(0, length - gap) : lines.startOf(Math.floor(first / columns))
    const after = isEmpty ? 0 : length - lines.startOf(Math.ceil(last / columns))
    host.style[horizontal ? 'paddingInlineStart' : 'paddingTop'] = `${before}px`
    host.style[horizontal ? 'paddingInlineEnd' : 'paddingBottom'] = `${after}px`
    host.style.gap = horizontal ? `${gap}px` : `${gap}px ${crossGap}px`
    host.style.setProperty('--columns', String(columns))
    host.style.setProperty('--line', this.isFixed ? `${lines.estimate - gap}px` : 'auto')
    setAttribute(host, 'data-fixed', this.isFixed)
    setAttribute(host, 'data-sideways', horizontal)
  }

  /** What is seen stays where it is, although the lines before it are higher or lower than they seemed. */
  keepPlace(): void {
    if (this.#growth !== 0) this.#scroller?.moveContent(this.#growth)
    else this.#scroller?.update()
  }

  reach(way: 1 | -1): number {
    const { columns = 1 } = this.#props
    // Rows that the phone is going to drop may go at any time.
    const first = Math.max(this.#props.first, this.#asked?.first ?? 0)
    const last = Math.min(this.#props.last, this.#asked?.last ?? Number.POSITIVE_INFINITY)
    const lines = this.#lines
    const length = lines.startOf(lines.count)
    const start = this.#windowStart()
    const end = start + (this.#scroller?.state.window ?? 0)
    const [from, to] = [lines.startOf(Math.floor(first / columns)), lines.startOf(Math.ceil(last / columns))]
    if (way > 0) {
      if (start >= length) return Number.POSITIVE_INFINITY
      return first < last && from <= end ? (to < length ? to - end : Number.POSITIVE_INFINITY) : -end
    }
    if (end <= 0) return Number.POSITIVE_INFINITY
    return first < last && to >= start ? (from > 0 ? start - from : Number.POSITIVE_INFINITY) : start - length
  }

  /** Asks for other items when those that are there reach less far beyond the window than they should, or much farther. */
  update(): void {
    const { lineFraction, gap = 0 } = this.#props
    // Without any room for it, the phone may have found no fraction.
    if (lineFraction && this.#fixedExtent() + gap !== this.#lines.estimate) layOutSoon(this)
    const start = this.#windowStart()
    const window = this.#scroller ? this.#scroller.state.window : Number.POSITIVE_INFINITY
    if (window === 0 || this.#scroller?.hasStarted === false) return
    if (lineFraction === 1) this.#keepFocusAt(start / window)
    if (this.#asked || this.#isPrepared) return
    const there = this.#props
    const way = (this.#scroller?.pace ?? 0) * foresight
    const isRushing = Math.abs(way) > farthest * window
    const ahead = isRushing ? 0 : Math.max(-2 * window, Math.min(way, 2 * window))
    const room = isRushing ? 0 : margin
    const least = this.#rangeAt(start, window, room / 2, ahead)
    const most = this.#rangeAt(start, window, margin * 3, ahead)
    const last = Math.min(least.last, this.#props.count)
    const isMissing = least.first < last && (least.first < there.first || last > there.last)
    const isExcessive = there.first < there.last && (there.first < most.first || there.last > most.last)
    if (!isMissing && !isExcessive) {
      this.#hasTooMany = false
      return
    }
    const wanted = this.#rangeAt(start, window, room, ahead)
    if (wanted.first === there.first && wanted.last === there.last) return
    this.#asking = this.#ask(wanted)
  }

  async prepare(way: number): Promise<void> {
    this.#isPrepared = true
    const window = this.#scroller?.state.window ?? 0
    const { first, last } = this.#rangeAt(this.#windowStart() + way, window, 0, 0)
    const wanted = { first, last: Math.min(last, this.#props.count) }
    const isIn = (part: Range) => first >= wanted.last || (first >= part.first && wanted.last <= part.last)
    // Rows that the phone is going to drop may go at any time.
    if (isIn(this.#props) && isIn(this.#asked ?? this.#props)) return
    await this.#asking
    if (!isIn(this.#props)) await this.#ask(wanted)
  }

  moved(): void {
    this.#isPrepared = false
    if (this.isAttached) this.update()
  }

  /** Pages beside the one at the front take no focus, which would scroll the pager to them. */
  #keepFocusAt(page: number): void {
    if (Math.abs(page - Math.round(page)) > 0.01) return
    for (const dom of this.#node.host.children as HTMLCollectionOf<HTMLElement>)
      dom.inert = dom.screenNode?.props.index !== Math.round(page)
  }

  /** One at a time; the newest place counts by the time that the answer is there. */
  async #ask(range: Range): Promise<void> {
    this.#asked = range
    const start = this.#lines.startOf(Math.floor(range.first / (this.#props.columns ?? 1)))
    await this.#node.tell('onRange', { ...range, start })
    this.#asked = undefined
    if (this.isAttached) this.update()
  }

  /** What reaches into the window, with a part of it around, and as far `ahead` as it will soon have gone. */
  #rangeAt(start: number, window: number, part: number, ahead: number): Range {
    const { columns = 1 } = this.#props
    const lines = this.#lines
    const length = lines.startOf(lines.count)
    const room = window === Number.POSITIVE_INFINITY ? 0 : window * part
    const from = start - room + Math.min(0, ahead)
    const to = start + window + room + Math.max(0, ahead)
    if (to <= 0 || from >= length) return { first: 0, last: 0 }
    // Beyond the end too, so that what is added there is built at once.
    const beyond =
      to > length && to < Number.POSITIVE_INFINITY
        ? Math.ceil((to - length) / Math.max(1, lines.estimate))
        : 0
    return {
      first: lines.lineAt(Math.max(0, from)) * columns,
      last: (lines.lineAt(to) + 1 + beyond) * columns,
    }
  }
}
