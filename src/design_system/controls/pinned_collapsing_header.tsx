import type { ReactNode } from 'react'
import { PinnedHeader } from '#toolkit/views/pinned_header.ts'

export interface PinnedCollapsingHeaderSliverProps {
  children: ReactNode
  onPinnedChanged: (isPinned: boolean) => void
}

/** A header above a list, of which one row stays when the list is scrolled. */
export const PinnedCollapsingHeaderSliver = ({
  children,
  onPinnedChanged,
}: PinnedCollapsingHeaderSliverProps) => (
  <PinnedHeader collapsedHeight={77} onCollapse={onPinnedChanged}>
    {children}
  </PinnedHeader>
)
