import { useAnswerOf } from '#toolkit/tree/follow.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'

/** The scroller of the page around, for headers and whatever else goes by how far it is scrolled. */
export const pageScrollerKey = inheritedKey<ScrollHandle>('page scroller')

export const usePageScroller = (): ScrollHandle | undefined => useInherited(pageScrollerKey)

/** How far the scroller goes; none before it has been laid out. */
export const useMaxScrollExtent = (scroller: ScrollHandle | undefined): number | undefined =>
  useAnswerOf(scroller, () => scroller?.position?.maxExtent)
