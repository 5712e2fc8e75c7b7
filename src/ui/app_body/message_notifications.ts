import { useEffect } from 'react'
import { useCore } from '#src/ui/core_scope.tsx'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** A tap on a notification of the maker leads to the messages. It may have started the application. */
export function useMessageNotifications(context: ViewContext): void {
  const { messagingManager } = useCore()
  const follow = () => {
    if (!messagingManager.isAskedFor) return
    messagingManager.isAskedFor = false
    if (NavigationConfig.currentNavigatorState) Navigate.messages(context)
  }
  useBusEventHandler('messaging.push_notification_clicked', follow)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, for what came before there were pages
  useEffect(follow, [])
}
