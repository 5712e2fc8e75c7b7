import { unawaited } from '#common/failures.ts'
import { AccessoryDrawer } from '#src/ui/prompts/accessory_drawer.tsx'
import { DspPresetRowSimple } from '#src/ui/sound/dsp_preset_row_simple.tsx'
import { SignalPathQualityIndicator } from '#src/ui/sound/signal_path_quality_indicator.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { PlayingCoverGradient } from './now_playing_image_palette.tsx'
import { NowPlayingPlaybackPane } from './playback_pane.tsx'

/** The player, over everything else. */
export const NowPlayingDrawer = {
  show(context: ViewContext, { openQueue = false } = {}): void {
    unawaited(showDrawer(context), 'the player')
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
    look: 'nowPlaying',
    closeAutomationId: 'nowplaying_close',
    background: content => <PlayingCoverGradient>{content}</PlayingCoverGradient>,
    children: <NowPlayingPlaybackPane />,
  }).show(context)
