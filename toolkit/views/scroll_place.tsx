import type { ReactNode } from 'react'
import type { Rect } from '../protocol.ts'
import { type ElementProps, element } from './basic.ts'
import type { ScrollHandle } from './scroll_handle.ts'

export interface ScrollPlaceProps extends ElementProps {
  children?: ReactNode
  /** The scroller that counts; the nearest one unless told otherwise. */
  within?: ScrollHandle
  /**
   * How far the scroller reaches before this view and across its way, how much room pinned headers take once the view has
   * come up to them, and how much of it they cover.
   */
  onPlace?: (place: { before: number; across: number; pinned: number; covered: number }) => void
  /** The places in the window, at first and whenever scrolling changes them. */
  onMove?: (places: { own: Rect; scroller: Rect }) => void
  /** A point of the scroller's window, in parts of it: (0.5, 0.5) is its middle. */
  probe?: { x: number; y: number }
  /** The view has come to lie under the probe. */
  onProbe?: () => void
}

const PlaceElement = element<Omit<ScrollPlaceProps, 'within'> & { within?: number }>('scroll_place')

/** A view that learns where it stands in its scroller, once it is laid out and whenever that changes by scrolling. */
export function ScrollPlace({ within, ...props }: ScrollPlaceProps) {
  return <PlaceElement {...props} within={within?.id} />
}
