/*
 * Puts an icon on the home page that opens the downloads, with a colour for their state and a
 * badge for news. The two come from different sources: the colour is worked out from the download
 * manager at each render, while the badge follows a cubit over the download preferences, which
 * this component makes and closes itself.
 */
import { useEffect, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { DownloadManager } from '#src/downloads/download_manager.ts'
import { RecentDownloadNotificationCubit } from '#src/downloads/status/download_hints.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { GenericNotificationBadge } from '#src/ui/prompts/notification_badge.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'

/**
 * Narrowed to what the colour depends on, so the function can be called with a plain object of
 * three members.
 */
type Downloads = Pick<DownloadManager, 'state' | 'smartDownloads' | 'hasPendingDownloads'>

function downloadHintColorIdOf({ state, smartDownloads, hasPendingDownloads }: Downloads): string {
  if (state === 'active') return smartDownloads.state === 'active' ? colorIds.downloaded : colorIds.action
  // Running out of storage alerts the user only while something is waiting for room; with nothing
  // pending the icon keeps the same quiet colour as in the other inactive states.
  return state === 'outOfStorage' && hasPendingDownloads ? colorIds.alert : colorIds.secondaryText
}

/** Leads to the downloads, and tells by its colour how they are getting on. */
export function GlobalDownloadStatusHint() {
  const context = useViewContext()
  const s = useS()
  const { downloadManager } = useCore()
  useListenable(downloadManager)
  // The initializer form makes the cubit on the first render and keeps it. Made directly in the
  // body, there would be a new one at each render.
  const [recent] = useState(
    () => new RecentDownloadNotificationCubit(di.get(PreferencesManager).downloadsPreferences),
  )
  // The effect does nothing on mounting; its cleanup closes the cubit when the icon goes.
  useEffect(() => () => recent.close(), [recent])
  const hasNews = useStateOf(recent)
  return (
    <UiLogPoint itemDescription="Go To Downloads">
      <InteractiveIcon
        hitAreaPadding={{ paddingHorizontal: 16 }}
        defaultColorId={downloadHintColorIdOf(downloadManager)}
        automationId="home_downloads"
        accessibilityLabel={s.downloads}
        iconWidget={
          <GenericNotificationBadge visible={hasNews} start={16.82} top={18.56}>
            <Icon name="downloads" size={29} />
          </GenericNotificationBadge>
        }
        onTap={() => Navigate.downloadBrowser(context)}
      />
    </UiLogPoint>
  )
}
