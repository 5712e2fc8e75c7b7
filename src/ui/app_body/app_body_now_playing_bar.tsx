/*
 * Places the control for what is playing at the foot of the body, a footer on wide screens and a
 * bar on narrow ones. Both take the same two callbacks: one logs the tap and opens the player
 * drawer, the other may end the startup profile. The footer also takes a callback that opens the
 * drawer at the queue.
 */
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { reportInput, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { NowPlayingBar } from '#src/ui/now_playing/now_playing_bar.tsx'
import { NowPlayingDrawer } from '#src/ui/now_playing/now_playing_drawer.tsx'
import { TabletFooter } from '#src/ui/now_playing/tablet_footer.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { useCore } from '../core_scope.tsx'

function showNowPlaying(context: ViewContext, { openQueue = false } = {}): void {
  reportInput(context, 'Show NowPlaying drawer', 'tap')
  NowPlayingDrawer.show(context, { openQueue })
}

/** What plays now, above the foot of the screen, and the way to the player. */
export function AppBodyNowPlayingBar() {
  const { transport } = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  // A ready play queue counts as well as a visible bar, because with nothing to play the bar may
  // never show. Several calls can satisfy the condition, so the profiler's end can be reached more
  // than once.
  const onVisibilityChange = (isVisible: boolean) => {
    // The application has started once it knows what it played last.
    if (isVisible || transport.playQueue.readyState === 'ready') AppStartupProfiler.instance.end()
  }
  return (
    <UiLogPointBuilder
      sectionName="Now Playing Bar"
      builder={context => {
        const actions = { showNowPlaying: () => showNowPlaying(context), onVisibilityChange }
        const showQueue = () => showNowPlaying(context, { openQueue: true })
        return isWideScreen ? (
          <TabletFooter {...actions} showQueue={showQueue} automationId="tablet_footer" />
        ) : (
          <NowPlayingBar {...actions} />
        )
      }}
    />
  )
}
