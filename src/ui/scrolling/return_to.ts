import { useLayoutEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { useSeen } from '#toolkit/views/seen.tsx'

/** So long what is built anew may take, while it is seen, until it reaches as far as it did. */
const returnWindow = 5000

/**
 * Takes a scroller that is built anew to where the one before it stood, as soon as there is so much in it. What is covered
 * isn't laid out, so the time for that runs only while it is seen, and begins again with each time. `onLate` hears when it
 * is over. Answers whether it may still go there.
 */
export function useReturnTo(
  offsetBefore: () => number | undefined,
  controller: ScrollHandle,
  onLate?: () => unknown,
): { readonly isOpen: boolean } {
  const [way] = useState(() => ({ isOpen: offsetBefore() !== undefined }))
  const isSeen = useSeen()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rest is asked for when it is seen
  useLayoutEffect(() => {
    const offset = isSeen && way.isOpen ? offsetBefore() : undefined
    if (offset === undefined) return
    controller.position?.restore(offset, returnWindow)
    const timer = clock.after(returnWindow, () => {
      way.isOpen = false
      onLate?.()
    })
    return () => timer.cancel()
  }, [isSeen])
  return way
}
