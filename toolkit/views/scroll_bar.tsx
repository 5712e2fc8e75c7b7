import { type ReactNode, useState } from 'react'
import { type ElementProps, element } from './basic.ts'
import type { ScrollHandle } from './scroll_handle.ts'

export interface ScrollBarProps extends ElementProps {
  /** The scroller that it shows and moves, which is somewhere in `children`. */
  handle: ScrollHandle
  children: ReactNode
  /** The thumb, and what appears beside it: told whether a person drags it. */
  renderThumb: (isDragged: boolean) => ReactNode
  /** It doesn't fade while the scroller rests. */
  isAlwaysVisible?: boolean
  /** The thumb ends so far above the lower edge. */
  bottomMargin?: number
}

interface BarElementProps extends Omit<ScrollBarProps, 'handle' | 'renderThumb'> {
  handle: number
  onDragStart: () => void
  onDragEnd: () => void
  onDragCancel: () => void
}
const BarElement = element<BarElementProps>('scroll_bar')
const ThumbElement = element<{ children?: ReactNode }>('scroll_thumb')

/** Lays a thumb over the end edge of a scroller. It comes up while that scrolls, and can be dragged through long lists. */
export function ScrollBar({ handle, renderThumb, children, ...props }: ScrollBarProps) {
  const [isDragged, setDragged] = useState(false)
  const release = () => setDragged(false)
  return (
    <BarElement
      {...props}
      handle={handle.id}
      onDragStart={() => setDragged(true)}
      onDragEnd={release}
      onDragCancel={release}
    >
      {children}
      <ThumbElement>{renderThumb(isDragged)}</ThumbElement>
    </BarElement>
  )
}
