/*
 * Opens the player in the form that suits the screen: a drawer on narrow ones, a full page sliding
 * up from below on wide ones. Both forms are built here and give a promise, which show hands to
 * unawaited so that the caller can go on at once.
 */
import { unawaited } from '#common/failures.ts'
import { AccessoryDrawer } from '#src/ui/drawers/accessory_drawer.tsx'
import { appUiConfigurationOf } from '#src/ui/layout/app_ui_configuration.ts'
import { PageFrameTimingTargetChangeNotification } from '#src/ui/performance/page_frame_timing_target.ts'
import { PlayingCoverGradient } from '#src/ui/play_state/now_playing_image_palette.tsx'
import { DspPresetRowSimple } from '#src/ui/sound/presets/dsp_preset_row_simple.tsx'
import { SignalPathQualityIndicator } from '#src/ui/sound/signal_path/signal_path_quality_indicator.tsx'
import { flipped } from '#toolkit/curves.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { carryFrom } from '#toolkit/views/carried.tsx'
import { Route } from '#toolkit/views/route.ts'
import { NowPlayingPlaybackPane } from './playback_pane.tsx'
import { TabletQueueVisibility } from './queue/tablet_queue_visibility.tsx'
import { TabletNowPlayingPage, tabletGlide } from './tablet_now_playing_page.tsx'

/** The player, over everything else: a page on tablets, on phones a drawer that can be dragged down. */
export const NowPlayingDrawer = {
  show(context: ViewContext, { openQueue = false } = {}): void {
    const { isWideScreen } = appUiConfigurationOf(context)
    // openQueue reaches the page alone; the drawer is opened the same way whatever its value.
    unawaited(isWideScreen ? showPage(context, openQueue) : showDrawer(context), 'the player')
  },
}

const showDrawer = (context: ViewContext): Promise<void> =>
  new AccessoryDrawer({
    drawerName: 'Now Playing Drawer',
    header: (
      <View style={{ flexDirection: 'row', alignItems: 'center' }}>
        <View style={{ flex: 1, alignItems: 'center' }}>
          <SignalPathQualityIndicator displayType="full" automationId="nowplaying_signal_path" />
        </View>
        <DspPresetRowSimple automationId="nowplaying_dsp_preset" />
      </View>
    ),
    minHeightFraction: 1,
    look: 'player',
    closeAutomationId: 'nowplaying_close',
    // The drawer hands its content in, and this function has to put it inside the gradient for it
    // to be seen.
    background: content => <PlayingCoverGradient>{content}</PlayingCoverGradient>,
    children: <NowPlayingPlaybackPane />,
  }).show(context)

async function showPage(context: ViewContext, openQueue: boolean): Promise<void> {
  // Taken from the opening context and wrapped around what the route builds, because the route
  // goes onto the root navigator and not beneath this context.
  const carry = carryFrom(context)
  const { duration, curve } = tabletGlide
  const route = new Route({
    build: () =>
      carry(
        <TabletQueueVisibility initiallyOpen={openQueue}>
          <TabletNowPlayingPage />
        </TabletQueueVisibility>,
      ),
    swipesBack: false,
    transition: { away: { translateY: '100%' }, duration, curve, leaveCurve: flipped(curve) },
  })
  // The pause is sent before the push and the resume only once the awaited push has resolved.
  // Without a navigator nothing is pushed, and the two follow each other directly.
  context.notify(new PageFrameTimingTargetChangeNotification('pauseCurrent'))
  await context.navigator?.root.push(route)
  context.notify(new PageFrameTimingTargetChangeNotification('resumeCurrent'))
}
