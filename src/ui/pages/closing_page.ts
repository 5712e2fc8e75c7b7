import { useEffect } from 'react'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** What is deleted takes its page with it, wherever that stands by then. */
export function useClosingPage(context: ViewContext, isDeleted: boolean): void {
  useEffect(() => {
    const { navigator, route } = context
    if (!isDeleted || !navigator || !route) return
    if (route.isCurrent) navigator.pop()
    else navigator.remove(route)
  }, [context, isDeleted])
}
