import {
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useState,
} from 'react'
import { Contained } from '../tree/contained.tsx'
import { useInherited } from '../tree/inherited.tsx'
import { type ElementProps, element } from './basic.ts'
import { type ScrollScope, scrollScopeKey } from './scroll_view.tsx'

export interface LazyListProps extends ElementProps {
  /** Without it, the list ends at the first index that `render` has nothing for. */
  count?: number
  /** The item at this index. Its React key keeps its state with it when the order changes. */
  render: (index: number) => ReactNode
  /** How far every row reaches along the list. Give it where it is known: long lists then need no measuring. */
  rowExtent?: number
  /** About how far a row reaches, for those that have not been seen yet. */
  estimatedRowExtent?: number
  /** Between two rows, in pixels. */
  gap?: number
  /** What stands between this row and the next one. */
  renderSeparator?: (index: number) => ReactNode
  /** The rows to begin with: those of a list in whose place it is built, so that they stand where they stood. */
  initialRows?: LazyRange | undefined
  /** Told which rows are there, whenever it is others. */
  onRows?: (rows: LazyRange) => void
}

export interface LazyGridProps extends Omit<LazyListProps, 'rowExtent' | 'renderSeparator'> {
  columns: number
  columnGap?: number
  rowExtent?: number
  /** Width by height of a cell, instead of `rowExtent`. */
  ratio?: number
}

interface LazyElementProps extends ElementProps {
  count: number
  first: number
  last: number
  columns?: number
  gap?: number
  crossGap?: number
  lineExtent?: number
  lineFraction?: number
  ratio?: number
  estimate?: number
  horizontal?: boolean
  start?: number
  onRange: (range: LazyRange) => void
  children?: ReactNode
}
const LazyElement = element<LazyElementProps>('lazy')
const RowElement = element<{ index: number; hidden?: boolean; children?: ReactNode }>('lazy_row')

/** `start`, as the page tells it, is where the first line begins: the next page shows the same rows at an offset. */
export type LazyRange = { first: number; last: number; start?: number }

/** A row as the views in it know it. */
interface Row {
  /** It keeps its place in the tree, though unseen, until the answered function is called. */
  stay(): () => void
}
const RowContext = createContext<Row | undefined>(undefined)

/** Asks the list around not to drop the row that this view is in when it is scrolled away. */
export function useStaysBuilt(stays = true): void {
  const row = useContext(RowContext)
  useLayoutEffect(() => (stays ? row?.stay() : undefined), [row, stays])
}

/** A list of any length, of which only the rows near the window exist. It stands somewhere in a `ScrollView`. */
export function LazyList({ rowExtent, ...props }: LazyListProps) {
  return <LazyLines {...props} lineExtent={rowExtent} />
}

/** As `LazyList`, with several cells side by side; those of one line are as high as the highest of them. */
export function LazyGrid({ rowExtent, columnGap, ...props }: LazyGridProps) {
  return <LazyLines {...props} lineExtent={rowExtent} crossGap={columnGap} />
}

export interface LazyLinesProps extends Omit<LazyListProps, 'rowExtent'> {
  columns?: number
  crossGap?: number
  ratio?: number
  lineExtent?: number
  /** As a part of the window; for pagers. */
  lineFraction?: number
  /** Where to begin with building. */
  firstIndex?: number
}

const guessedExtent = 56
/** A list that never ends ends here. */
const mostFound = 100_000

export function LazyLines(props: LazyLinesProps) {
  const { count, render, renderSeparator, estimatedRowExtent, firstIndex, initialRows, onRows, ...rest } =
    props
  const scope = useInherited(scrollScopeKey)
  const [, drop] = useState({})
  const [rows] = useState(() => new Rows(() => drop({})))
  rows.use(props)
  const [range, setRange] = useState(() => initialRows ?? firstRange(props, rows.count, scope))
  const children = rows.build(range)
  return (
    <LazyElement
      {...rest}
      count={rows.count}
      first={Math.min(range.first, rows.count)}
      last={Math.min(range.last, rows.count)}
      start={range.start}
      estimate={estimatedRowExtent}
      horizontal={scope?.isHorizontal}
      onRange={wanted => {
        setRange(wanted)
        onRows?.(wanted)
      }}
    >
      {children}
    </LazyElement>
  )
}

/** Before the page says what is near the window: as many as would fill what is left of it. */
function firstRange(props: LazyLinesProps, count: number, scope: ScrollScope | undefined): LazyRange {
  const { columns = 1, gap = 0, lineFraction, firstIndex = 0 } = props
  const lineExtent = props.lineExtent ?? props.estimatedRowExtent ?? guessedExtent
  if (lineFraction) return { first: firstIndex, last: firstIndex + Math.ceil(1 / lineFraction) }
  if (!scope) return { first: 0, last: count }
  const extent = lineExtent + gap
  const { from, to } = scope.firstPart(Math.ceil(count / columns) * extent)
  return { first: Math.floor(from / extent) * columns, last: Math.ceil(to / extent) * columns }
}

/** Builds each row once, however often the range changes; new properties make them all anew. */
class Rows {
  count = 0
  readonly #onDrop: () => void
  #props: LazyLinesProps | undefined
  #range: LazyRange = { first: 0, last: 0 }
  readonly #items = new Map<number, ReactNode>()
  readonly #elements = new Map<number, ReactElement>()
  /** By its key, the first of the rows that have it. */
  readonly #keys = new Map<string, number>()
  readonly #rows = new Map<number, Row>()
  /** How many views ask each of these rows to stay. */
  readonly #staying = new Map<number, number>()

  constructor(onDrop: () => void) {
    this.#onDrop = onDrop
  }

  use(props: LazyLinesProps): void {
    if (props === this.#props) return
    this.#props = props
    this.#items.clear()
    this.#elements.clear()
    this.#keys.clear()
    this.count = props.count ?? this.#findEnd()
  }

  /** A few tries find it, from where it was the last time. */
  #findEnd(): number {
    let there = this.count > 0 && this.#item(this.count - 1) !== undefined ? this.count : 0
    let end = there
    for (let step = 1; end < mostFound && this.#item(end) !== undefined; step *= 2) {
      there = end + 1
      end = there + step
    }
    while (there < end) {
      const middle = (there + end) >> 1
      if (this.#item(middle) === undefined) end = middle
      else there = middle + 1
    }
    return end
  }

  #item(index: number): ReactNode {
    if (!this.#items.has(index)) {
      let item: ReactNode
      try {
        item = this.#props!.render(index) || undefined
      } catch (error) {
        item = <Failed error={error} />
      }
      this.#items.set(index, item)
    }
    return this.#items.get(index)
  }

  build(range: LazyRange): ReactNode[] {
    this.#range = range
    for (const index of this.#items.keys()) if (!this.#isNear(index)) this.#items.delete(index)
    for (const index of this.#elements.keys()) if (!this.#isNear(index)) this.#elements.delete(index)
    const indices = [...this.#staying.keys()].filter(index => !this.#isNear(index) && index < this.count)
    for (let index = range.first; index < Math.min(range.last, this.count); index++) indices.push(index)
    return indices.sort((a, b) => a - b).map(index => this.#element(index))
  }

  #isNear(index: number): boolean {
    return index >= this.#range.first && index < this.#range.last
  }

  #element(index: number): ReactElement {
    const known = this.#elements.get(index)
    if (known) return known
    const item = this.#item(index)
    const element = (
      <RowContext.Provider key={this.#keyOf(item, index)} value={this.#row(index)}>
        <RowElement index={index} hidden={!this.#isNear(index)}>
          <Contained what="A row of a list">{item}</Contained>
          {index < this.count - 1 && this.#props!.renderSeparator?.(index)}
        </RowElement>
      </RowContext.Provider>
    )
    if (this.#isNear(index)) this.#elements.set(index, element)
    return element
  }

  /** Lists from outside may have an entry twice: the second one is known by its place. */
  #keyOf(item: ReactNode, index: number): string | number {
    if (!isValidElement(item) || item.key === null) return index
    const key = `key ${item.key}`
    const first = this.#keys.get(key) ?? index
    this.#keys.set(key, first)
    return first === index ? key : index
  }

  /** Always the same for an index, so that a row which stays doesn't ask anew each time. */
  #row(index: number): Row {
    const row = this.#rows.get(index) ?? { stay: () => this.#stay(index) }
    this.#rows.set(index, row)
    return row
  }

  #stay(index: number): () => void {
    this.#staying.set(index, (this.#staying.get(index) ?? 0) + 1)
    return () => {
      const others = this.#staying.get(index)! - 1
      if (others > 0) this.#staying.set(index, others)
      else this.#staying.delete(index)
      if (others === 0 && !this.#isNear(index)) this.#onDrop()
    }
  }
}

function Failed({ error }: { error: unknown }): ReactNode {
  throw error
}
