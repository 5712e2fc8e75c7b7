/*
 * Draws one track of the radio with its picture, its title and two buttons, and turns their taps
 * into messages to the radio. Without an item the same row shows a loading picture and a status
 * text, and the taps have no effect. A like may be followed by a toast and by the owner's
 * callback; a skip is followed by the question why. Both the toast and the question are opened
 * from the owner's view if one is given, otherwise from the row's own.
 */
import { TransparentToggleButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedSlideContentSwapper } from '#src/ui/layout/animated_visibility.tsx'
import { GenericAlbumImage } from '#src/ui/objects/generic_images.tsx'
import { TrackTileImage } from '#src/ui/objects/tracks/track_image.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { TarnRadioSkippedTrackFeedbackOverlay } from './radio_skip_feedback.tsx'

export interface TarnRadioTrackRowProps {
  /** None while the radio is still looking for one. */
  item: TransportItem | undefined
  /** Where the row stands in a dialog, which may close: the view that shows what comes after a tap. */
  ownerContext?: ViewContext
  /**
   * Runs last after a like, when the radio has been told and the toast has been shown. The dialog
   * of the upcoming track closes itself with it.
   */
  onLike?: () => void
  /** Says that a liked track was queued, and runs this by a tap on that. */
  onQueuedToastTap?: () => Promise<boolean>
}

/**
 * Used for the picture and for its placeholder, so that the row keeps its measure when the picture
 * arrives.
 */
const imageSize = 64

/** What the radio plays next, and whether that is welcome. */
export function TarnRadioTrackRow({ item, ownerContext, onLike, onQueuedToastTap }: TarnRadioTrackRowProps) {
  // Bound to the outermost view of the row through `ref` below.
  const own = useViewContext()
  const s = useS()
  const { tarnRadio } = useCore().transport
  const context = ownerContext ?? own
  // The order matters: `onLike` may close the dialog in which this row stands, so it comes after
  // all else.
  const like = () => {
    // The buttons are drawn while the radio is still looking, so a tap can come without an item.
    if (!item) return
    tarnRadio.notifyUserClickThumbsUpDown(item, true)
    if (onQueuedToastTap) showQueuedToast(context, item, onQueuedToastTap)
    onLike?.()
  }
  // The rejection is sent at once, and the reason follows if the user gives one. The question
  // keeps this `item`, so the answer still concerns the skipped track when the row already shows
  // another.
  const skip = () => {
    if (!item) return
    tarnRadio.notifyUserClickThumbsUpDown(item, false)
    new TarnRadioSkippedTrackFeedbackOverlay(tarnRadio, item, s).show(context)
  }
  return (
    <View ref={own.ref} style={{ flexDirection: 'row', alignItems: 'center' }}>
      <TrackImage item={item} />
      <AnimatedSlideContentSwapper style={{ flex: 1, marginHorizontal: 16 }}>
        <Description key={item ? 'Description' : 'Status'} item={item} />
      </AnimatedSlideContentSwapper>
      <View style={{ flexDirection: 'row', gap: 35 }}>
        <TransparentToggleButton
          marginless
          automationId="radio_like"
          accessibilityLabel="Like"
          initialActivationState="activated"
          stateChangeValidator={() => {
            // Gives back the state in which the button began, so it works as a plain button and
            // doesn't stay toggled after a tap.
            like()
            return 'activated'
          }}
        >
          <Icon name="like" />
        </TransparentToggleButton>
        <TransparentToggleButton
          marginless
          automationId="radio_skip"
          accessibilityLabel="Skip"
          initialActivationState="deactivated"
          stateChangeValidator={() => {
            // Again the initial state, here the deactivated one: the row may soon show another
            // track, which hasn't been judged yet.
            skip()
            return 'deactivated'
          }}
        >
          <Icon name="dislike" />
        </TransparentToggleButton>
      </View>
    </View>
  )
}

/**
 * The loading picture also stands in for a known track as long as the play queue is loading. That
 * is why the state of the queue is listened to here.
 */
function TrackImage({ item }: { item: TransportItem | undefined }) {
  const { playQueue } = useCore().transport
  usePlayQueueListener({ changeMask: ['state'], onPlayQueueChange: () => true })
  const track = item?.currentTrack?.track
  const size = { width: imageSize, height: imageSize }
  if (track && playQueue.state !== 'loading') return <TrackTileImage track={track} size={imageSize} />
  return (
    <View style={[size, { justifyContent: 'center' }]}>
      <GenericAlbumImage />
      <RoundLoadingIndicator size={32} />
    </View>
  )
}

function Description({ item }: { item: TransportItem | undefined }) {
  const s = useS()
  // Without an item, or with one that has no current track, this takes both from an empty object,
  // so they are undefined. The second case gives two empty texts, not the status text.
  const { title, album } = item?.currentTrack?.track.state ?? {}
  if (!item) return <BodyText bodyTextType="bodyText3">{s.startingTarnRadio}</BodyText>
  return (
    <View>
      <BodyText
        bodyTextType="bodyText3"
        colorId={colorIds.primaryText}
        maxTextLines={1}
        overflowType="ellipsis"
      >
        {title ?? ''}
      </BodyText>
      <BodyText
        bodyTextType="bodyText3"
        colorId={colorIds.secondaryText}
        maxTextLines={3}
        overflowType="ellipsis"
      >
        {album ? `${album.albumArtist} - ${album.title}` : ''}
      </BodyText>
    </View>
  )
}

/**
 * No component, so the texts come from the context instead of the `useS` hook. A tap on the toast
 * runs the callback of the row's owner.
 */
function showQueuedToast(
  context: ViewContext,
  item: TransportItem,
  onToastActionTap: () => Promise<boolean>,
) {
  // A missing title or artist becomes empty text. With both, the subtitle reads 'Title - Artist'.
  const { title = '', album } = item.currentTrack?.track.state ?? {}
  new ToastBar('info', {
    title: S.of(context).addedToQueue,
    subTitle: `${title} - ${album?.albumArtist ?? ''}`,
    leadingIcon: <Icon name="addToQueue" />,
    actionIcon: <Icon name="forward" />,
    onToastActionTap,
  }).show(context, '_toastId_QueuedTarnRadioTrack')
}
