import type { ReactNode, Ref } from 'react'
import type { TreeElement } from '../tree/tree_element.ts'
import { type ElementProps, element } from './basic.ts'
import type { StyleProp } from './style.ts'

export interface ReorderAreaProps extends ElementProps {
  /** Its command "cancel" puts a lifted row back. */
  ref?: Ref<TreeElement>
  children: ReactNode
  /** The names of all rows, as these are now. */
  order: readonly string[]
  /** `to` is a place between rows, counted while the row is still at `from`: the first of five moved to the end is (0, 5). */
  onReorder: (from: number, to: number) => void
  /** Comes up over a row while it is lifted. */
  liftedStyle?: StyleProp
}

/** By names, since the order may have changed while the row was on its way. */
export type RowMove = { moved: string } & ({ before: string } | { behind: string })

interface AreaElementProps extends Omit<ReorderAreaProps, 'order' | 'onReorder'> {
  onReorder: (move: RowMove) => void
}
const AreaElement = element<AreaElementProps>('reorder_area')

/**
 * Around a list of any kind whose rows can be dragged to another place. Near the edges of the scroller it scrolls on.
 * Rows without a handle stay, but others can be dropped before and after them. Alt and the arrow keys move the row that
 * has the focus.
 */
export function ReorderArea({ order, onReorder, ...props }: ReorderAreaProps) {
  const land = (move: RowMove) => {
    const from = order.indexOf(move.moved)
    const neighbour = order.indexOf('before' in move ? move.before : move.behind)
    const to = 'before' in move ? neighbour : neighbour + 1
    const isThere = from >= 0 && neighbour >= 0
    if (isThere && to !== from && to !== from + 1) onReorder(from, to)
  }
  return <AreaElement {...props} onReorder={land} />
}

export interface ReorderItemProps extends ElementProps {
  /** Its place in the area's `order`, and its name there. */
  index: number
  name: string
  children: ReactNode
}

/** One row of a `ReorderArea`. */
export const ReorderItem = element<ReorderItemProps>('reorder_item')

/** Lifts the row around it with the first movement of a finger on it. */
export const ReorderHandle = element<ElementProps & { disabled?: boolean; children: ReactNode }>(
  'reorder_handle',
)
