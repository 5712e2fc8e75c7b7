import type { ReactNode } from 'react'
import { type ElementProps, element } from './basic.ts'

export interface PinnedHeaderProps extends ElementProps {
  children?: ReactNode
  /** False: it scrolls away like everything else. */
  isPinned?: boolean
  /**
   * It scrolls away until only this height is left, and stays with the upper part of its content. One that is no higher
   * scrolls away like everything else.
   */
  collapsedHeight?: number
  /** Told after the frame in which it began or ceased to be collapsed. */
  onCollapse?: (isCollapsed: boolean) => void
  /** Its height among the other pieces, while its content becomes lower or higher by itself, as by a scroll offset. */
  keptHeight?: number
}

/**
 * Stays at the top of the `ScrollView` around it, below those that came to stay before. In a wrapper together with what
 * follows it, it leaves with the end of that wrapper.
 */
export const PinnedHeader = element<PinnedHeaderProps>('pinned')
