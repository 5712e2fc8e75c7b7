/*
 * Opens the queue of the phone player as a drawer of full height, and supplies the header that
 * titles and clears the queue. The drawer puts that header over the queue list and the radio bar;
 * other surfaces can use the header with their own way of closing. A clear goes to the transport
 * first, and the header then looks at what is left in the queue to decide whether to close.
 */
import { unawaited } from '#common/failures.ts'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { ClearButton, type ClearButtonStyle } from '#src/design_system/controls/tracks/queue_clear_button.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { PlayShuffleAllHelper } from '#src/library/play_requests/play_shuffle_all_helper.ts'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AccessoryDrawer } from '#src/ui/drawers/accessory_drawer.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { TarnRadioBar } from '#src/ui/now_playing/radio/radio_bar.tsx'
import { PlayingCoverGradient } from '#src/ui/play_state/now_playing_image_palette.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { NowPlayingQueuePlayQueueInterface } from './queue_view.tsx'

/** The play queue and the radio that continues it, over the player of phones. */
export const NowPlayingQueueDrawer = {
  // The header gets no onClose here, so emptying the queue pops all unnamed routes, the default of
  // the header. The mask keeps the upper 90 percent of the list opaque and fades it out towards
  // the radio bar.
  show(context: ViewContext): void {
    const drawer = new AccessoryDrawer({
      drawerName: 'Now Playing Queue Drawer',
      header: (
        <NowPlayingDrawerHeader clearButton={{ highlight: true, offsetX: -10, horizontalPadding: 0 }} />
      ),
      useHeaderSeparator: true,
      minHeightFraction: 1,
      look: 'nowPlaying',
      background: content => <PlayingCoverGradient>{content}</PlayingCoverGradient>,
      children: (
        <>
          <View style={{ flex: 1, maskImage: 'linear-gradient(#000 90%, transparent)' }}>
            <NowPlayingQueuePlayQueueInterface />
          </View>
          <TarnRadioBar size="phone" />
        </>
      ),
    })
    // The caller does not wait for the drawer: its promise is handed on with a description, and
    // show returns at once.
    unawaited(drawer.show(context), 'the play queue')
  },
}

export interface NowPlayingDrawerHeaderProps {
  /** Once nothing is left in the queue; all that lies over the pages closes unless told otherwise. */
  onClose?: () => void
  clearButton: ClearButtonStyle
}

/** Says that this is the queue, and clears it. */
export function NowPlayingDrawerHeader({ onClose, clearButton }: NowPlayingDrawerHeaderProps) {
  const context = useViewContext()
  const s = useS()
  const { transport } = useCore()
  // clear reads the length of this same queue object again after the transport has acted, so it
  // relies on the queue being emptied in place and not replaced by a new one.
  const { queue, currentTrackIndex } = transport.playQueue
  // Returning true for any change renders the header again, so the clear button appears and goes
  // with the entries and gets the current index and length.
  usePlayQueueListener({ onPlayQueueChange: () => true })
  // What is left decides about closing, not which kind of clear was chosen. If clearing the
  // upcoming entries leaves the playing one, the length is 1 and the queue stays open; at 0 it
  // closes in either case.
  const clear = (onlyUpcoming: boolean) => {
    clearQueue(transport, onlyUpcoming)
    if (queue.length > 0) return
    if (onClose) onClose()
    else Navigate.popAllUnnamedRoutes(context)
  }
  return (
    <View
      ref={context.ref}
      style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', width: '100%' }}
    >
      <SerifHeadingText
        headingType="heading3"
        automationId="queue_title"
        wrapText={false}
        overflowType="ellipsis"
        style={{ flex: 1 }}
      >
        {s.queue}
      </SerifHeadingText>
      {queue.length > 0 && (
        <ClearButton
          hasCurrentItem={queue.current !== undefined}
          currentTrackIndex={currentTrackIndex}
          queueLength={queue.length}
          onClear={clear}
          automationId="queue_clear"
          look={clearButton}
        />
      )}
    </View>
  )
}

/** Who clears everything has had enough of the radio, too. */
function clearQueue(transport: Transport, onlyUpcoming: boolean): void {
  // Stopping comes before the transport is touched and applies to both kinds of clear, while the
  // radio session outlives a clear of the upcoming entries.
  PlayShuffleAllHelper.stop()
  transport.clear(onlyUpcoming ? 'upcoming' : 'all')
  if (!onlyUpcoming) transport.tarnRadio.endSession({ byUser: true })
}
