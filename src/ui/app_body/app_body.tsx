/*
 * Builds the providers that the main application's screens share, and decides what the back button
 * does. `AppBody` mounts the providers from the outside in; `AppBodyContent` sits inside them and
 * starts the hooks that react to playback, messages, downloads and a change of profile. Only the
 * shell layout lies within the lockout, so a lockout can replace the pages while those hooks stay
 * mounted.
 */
import { useRef, useState } from 'react'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { phone } from '#platform/phone.ts'
import { Logger } from '#src/logging/logger.ts'
import {
  AppBackgroundColorChangeManager,
  AppBackgroundColorHolder,
} from '#src/ui/backgrounds/app_background_color.tsx'
import { useFailedDownloadsNotice } from '#src/ui/downloads/failed_downloads_notice.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { AppUiSessionPreferencesContainer } from '#src/ui/layout/app_ui_session_preferences.tsx'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { homeTab } from '#src/ui/navigation/nav_tabs.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { TabChangedNotificationGenerator } from '#src/ui/navigation/tab_changed_notification.ts'
import { useTarnRadioUpcomingTrack } from '#src/ui/now_playing/radio/radio_upcoming_track.tsx'
import { ModelessDialogStore } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import { FrameBuildTimeDisplay } from '#src/ui/performance/frame_build_time_display.tsx'
import { SystemMonitor } from '#src/ui/performance/system_monitor.tsx'
import { NowPlayingImagePaletteContainer } from '#src/ui/play_state/now_playing_image_palette.tsx'
import { useHeroMessages } from '#src/ui/prompts/hero_message.tsx'
import { standardScrollBarMarginKey } from '#src/ui/scrolling/scroll_bar.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { FloatingHost } from '#toolkit/views/floating.tsx'
import { useBackGuard } from '#toolkit/views/navigator.tsx'
import { AppBodyShellLayout } from './app_body_shell_layout.tsx'
import { useDownloadNotifications } from './download_notifications.ts'
import { AppBodyLockout } from './lockout/app_body_lockout.tsx'
import { useMessageNotifications } from './message_notifications.ts'
import { usePlayQueueMonitor } from './play_queue_monitor.tsx'

/** Goes back by a page, then to the first tab, and there out of the application. */
async function goBack(): Promise<boolean> {
  // Looked up at each press, since the navigator is mounted and unmounted with the pages.
  const navigator = NavigationConfig.navigatorKey.current
  // There is no way back out of a lockout.
  if (!navigator || (await navigator.maybePop())) return false
  // Reached only when the navigator had nothing to close: on the first tab the application goes to
  // the background, from any other tab the first one is shown.
  if (NavigationConfig.navTabNotifier.value === homeTab) phone.lifecycle.moveToBackground()
  else NavigationConfig.returnToHome()
  // The answer is false on every path, so it doesn't tell the caller whether a page was closed.
  return false
}

/** The frame around all screens of the main application. */
export function AppBody() {
  // The ref keeps the first manager for as long as the frame is mounted, so the holder and the
  // layout work with the same one; those made by later renders are dropped.
  const backgrounds = useRef(new AppBackgroundColorChangeManager()).current
  useBackGuard(goBack)
  // Used for its initializer, which runs while the frame first renders and not on later renders.
  // An effect would come too late for children that need the store in their own first render.
  useState(() => {
    Logger.named('AppBody').info('build appbody')
    CommonEphemeralStore.initialize()
  })
  return (
    <SystemMonitor>
      <TabChangedNotificationGenerator activeTab={NavigationConfig.navTabNotifier}>
        <AppUiSessionPreferencesContainer>
          <AppBackgroundColorHolder manager={backgrounds}>
            <FloatingHost>
              <ModelessDialogStore>
                <ModelessDialogToastManagerProvider>
                  <NowPlayingImagePaletteContainer>
                    <AppBodyContent backgrounds={backgrounds} />
                  </NowPlayingImagePaletteContainer>
                  <FrameBuildTimeDisplay />
                </ModelessDialogToastManagerProvider>
              </ModelessDialogStore>
            </FloatingHost>
          </AppBackgroundColorHolder>
        </AppUiSessionPreferencesContainer>
      </TabChangedNotificationGenerator>
    </SystemMonitor>
  )
}

/**
 * A component of its own because its context has to come from beneath the providers; taken in
 * `AppBody`, it would lie above them and find none of their values.
 */
function AppBodyContent({ backgrounds }: { backgrounds: AppBackgroundColorChangeManager }) {
  const context = useViewContext()
  const { nowPlayingBarTotalHeight } = useAppUiConfiguration()
  // These hooks are called outside `AppBodyLockout`. Moved inside it, they would be unmounted
  // along with the pages and lose what they are waiting to show, such as a message that has to
  // return after a lockout.
  usePlayQueueMonitor(context)
  useTarnRadioUpcomingTrack(context)
  useHeroMessages(context)
  useMessageNotifications(context)
  useDownloadNotifications(context)
  useFailedDownloadsNotice(context)
  useBusEventHandler('core.profile.changed', NavigationConfig.returnToHome)
  return (
    <Inherited of={standardScrollBarMarginKey} value={nowPlayingBarTotalHeight}>
      <AppBodyLockout>
        <AppBodyShellLayout backgrounds={backgrounds} />
      </AppBodyLockout>
    </Inherited>
  )
}
