import type { ReactNode } from 'react'
import type { AnchorPoint, Arrow } from '../anchor.ts'
import type { Rect } from '../protocol.ts'
import type { TransitionProps } from '../transitions.ts'
import { type ElementProps, element } from './basic.ts'

interface AnchoredProps extends ElementProps, Partial<TransitionProps> {
  /** A rectangle in the window, or the id of an element. */
  anchor: Rect | number | undefined
  /**
   * Where on an element's box it hangs. It covers a rectangle of the element's size that begins there, and grows away
   * from the nearer side of the window. With an arrow it stands centred below the anchor instead, or
   * above it where there is no room.
   */
  point?: AnchorPoint
  arrow?: Arrow
  /** Of what covers the foot of the window: a box with an arrow keeps clear of it. */
  footHeight?: number
  /** The least distance from the edges of the window. */
  margin: number
  /** The key "Escape" comes here first, and not to the page beneath. */
  onEscape?: () => void
  children?: ReactNode
}

/** A box that the page places by another one, and keeps in the window. */
export const Anchored = element<AnchoredProps>('anchored')
