import type { ReactNode, Ref } from 'react'
import type { TreeElement } from '../tree/tree_element.ts'
import { type ElementProps, element } from './basic.ts'
import type { StyleProp } from './style.ts'

export interface ReorderAreaProps extends ElementProps {
  /** Its command "cancel" puts a lifted row back. */
  ref?: Ref<TreeElement>
  children: ReactNode
  /** `to` is a place between rows, counted while the row is still at `from`: the first of five moved to the end is (0, 5). */
  onReorder: (from: number, to: number) => void
  /** Comes up over a row while it is lifted. */
  liftedStyle?: StyleProp
}

interface AreaElementProps extends Omit<ReorderAreaProps, 'onReorder'> {
  onReorder: (move: { from: number; to: number }) => void
}
const AreaElement = element<AreaElementProps>('reorder_area')

/**
 * Around a list of any kind whose rows can be dragged to another place. Near the edges of the scroller it scrolls on.
 * Rows without a handle stay, but others can be dropped before and after them. Alt and the arrow keys move the row that
 * has the focus.
 */
export function ReorderArea({ onReorder, ...props }: ReorderAreaProps) {
  return <AreaElement {...props} onReorder={({ from, to }) => onReorder(from, to)} />
}

/** One row of a `ReorderArea`. */
export const ReorderItem = element<ElementProps & { index: number; children: ReactNode }>('reorder_item')

/** Lifts the row around it with the first movement of a finger on it. */
export const ReorderHandle = element<ElementProps & { disabled?: boolean; children: ReactNode }>(
  'reorder_handle',
)
