import type { ReactNode } from 'react'
import type { ValueListenable } from '#common/change_notifier.ts'
import { useValueHandler } from '#src/ui/layout/following.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import type { NavTab } from './nav_tabs.ts'

/** Rises from around the pages when another main tab has been chosen, for views above them that react to that. */
export class TabChangedNotification {
  readonly tab: NavTab

  constructor(tab: NavTab) {
    this.tab = tab
  }
}

/** Sends the notification after each change of the tab, once that is on the screen. */
export function TabChangedNotificationGenerator({
  activeTab,
  children,
}: {
  activeTab: ValueListenable<NavTab>
  children?: ReactNode
}) {
  const context = useViewContext()
  useValueHandler(activeTab, tab => context.afterFrame(() => context.notify(new TabChangedNotification(tab))))
  return children
}
