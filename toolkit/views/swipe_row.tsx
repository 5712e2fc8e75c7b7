import { type ReactNode, useRef } from 'react'
import { unawaited } from '#common/failures.ts'
import type { TreeElement } from '../tree/tree_element.ts'
import { type ElementProps, element, View } from './basic.ts'
import { untilMoved } from './until_moved.ts'

const closeTime = 300

export type Side = 'start' | 'end'

export interface SwipeRowProps extends ElementProps {
  children: ReactNode
  /** Which way it can be swiped. */
  towards: Side | 'both'
  /** Seen behind it while it is swiped towards the end, and towards the start. */
  behindStart?: ReactNode
  behindEnd?: ReactNode
  /** The finger has gone far enough for the row to go when it is lifted. */
  onReach?: () => void
  /** The row has slid off. Only false brings it back; until the answer it stays away. */
  onSwiped?: (towards: Side) => Promise<boolean | undefined> | boolean | undefined
  /** Its place has closed; now its owner takes it out. */
  onDismissed?: (towards: Side) => void
}

interface RowElementProps extends ElementProps {
  children: ReactNode
  towards: Side | 'both'
  onReach?: () => void
  onSlidAway: (towards: Side) => void
  onClosed: () => void
}
const RowElement = element<RowElementProps>('swipe_row')

/** A row that goes when it is swiped away: it slides off in 200 ms, and its place closes in 300 ms. So it does by the key
 * "Delete" while it has the focus. */
export function SwipeRow({
  children,
  behindStart,
  behindEnd,
  onSwiped,
  onDismissed,
  ...props
}: SwipeRowProps) {
  const row = useRef<TreeElement>(null)
  const closed = useRef(() => {})
  const decide = async (towards: Side) => {
    let mayGo = false
    try {
      mayGo = (await onSwiped?.(towards)) !== false
    } finally {
      row.current?.command(mayGo ? 'close' : 'return')
    }
    if (mayGo) closed.current = untilMoved(row.current?.tree, closeTime, () => onDismissed?.(towards))
  }
  return (
    <RowElement
      {...props}
      ref={row}
      onSlidAway={towards => unawaited(decide(towards), 'What happens to a swiped row')}
      onClosed={() => closed.current()}
    >
      <View>{behindStart}</View>
      <View>{behindEnd}</View>
      <View>{children}</View>
    </RowElement>
  )
}
