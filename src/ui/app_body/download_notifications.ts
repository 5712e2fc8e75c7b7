import { useEffect } from 'react'
import { LocalNotificationService } from '#src/downloads/local_notification_service.ts'
import { homeTab } from '#src/ui/navigation/nav_tabs.ts'
import { NavTargetInfo } from '#src/ui/navigation/nav_target_info.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { routeNames } from '#src/ui/navigation/navigation_item_target_type.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** Notices about downloads that have stopped. */
const payloads = ['yourDownloadsHavePausedReopenLumoToResume', 'downloadsHavePausedDueToOverheating']

/** A tap on one of them leads to the downloads, whatever lies over the pages. */
export function useDownloadNotifications(context: ViewContext): void {
  useEffect(() => {
    const service = LocalNotificationService.instance
    const onTap = (payload: string | undefined) => {
      if (!payload || !payloads.includes(payload)) return
      Navigate.popAllUnnamedRoutes(context)
      if (NavigationConfig.currentRouteName === routeNames.downloadBrowser) return
      if (NavigationConfig.navTabNotifier.value !== homeTab) NavigationConfig.selectTab(homeTab)
      void NavigationConfig.currentNavigatorState?.pushNamed(routeNames.downloadBrowser, new NavTargetInfo())
    }
    service.onTap = onTap
    return () => {
      // By now the notices may be another one's.
      if (service.onTap === onTap) service.onTap = undefined
    }
  }, [context])
}
