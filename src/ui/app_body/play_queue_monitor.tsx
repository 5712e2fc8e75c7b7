/*
 * Turns playback trouble into toasts. The hook at the end listens to two bus events and to the
 * play queue, and the queue's errors go to one of two handlers: one words a general failure by its
 * retry state, the other words a detailed transport error. Most error toasts share an id.
 */
import { S } from '#src/l10n/s.ts'
import type { PlayQueueError, PlayQueueRetryValue } from '#src/transport/queue/play_queue_state.ts'
import type { Transport } from '#src/transport/transport.ts'
import {
  type TransportError,
  transportErrorSubtitle,
  transportErrorTitle,
} from '#src/transport/transport_errors.ts'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'

/** One of these at a time. */
const errorToastId = '__PlayQueue_Error_Toast__'
/**
 * Apart from the general one, so that the offer to play here is not tied to other errors.
 */
const takeoverToastId = '__PlayQueue_Device_Takeover_Toast__'

/**
 * Matches four whole names: the two that end in LimitedToLibraryNetwork and
 * LimitedToLibrarySeedNotFound, and those that end in NoContent and NoSimilarContent.
 */
const isLimitedRadio = ({ name }: TransportError) =>
  /^tarnRadioStartSession(LimitedToLibrary(Network|SeedNotFound)|NoContent|NoSimilarContent)$/.test(name)

/**
 * A text of undefined means that no toast is shown. The satisfies clause asks for an entry for
 * each retry value.
 */
const startTexts = {
  retrying: s => s.trackLoadingSlowerThanExpected,
  noRetriesLeft: s => s.couldntStartPlaybackTryAgain,
  nonRetryableError: s => s.thereWasAnErrorStartingPlayback,
  notApplicable: () => undefined,
} satisfies Record<PlayQueueRetryValue, (s: S) => string | undefined>

function handleErrorStateChange(
  context: ViewContext,
  error: PlayQueueError,
  retryValue: PlayQueueRetryValue,
): void {
  const s = S.of(context)
  if (error === 'playbackFailure')
    return ToastBar.showErrorToast(context, s.thereWasAnErrorDuringPlayback, { toastBarId: errorToastId })
  // Only a startup failure depends on the retry value. Any other error that gets this far has no
  // title and is passed over.
  const title = error === 'startupFailure' ? startTexts[retryValue](s) : undefined
  if (title === undefined) return
  // A retry is still under way, so this is information and doesn't carry the id of the error
  // toasts.
  if (retryValue === 'retrying') ToastBar.showInfoToast(context, title, 'alert')
  else ToastBar.showErrorToast(context, title, { toastBarId: errorToastId })
}

/**
 * The order of the cases counts: a takeover and a limited radio return early, and what is left
 * gets the general error toast.
 */
function handleDevErrorStateChange(context: ViewContext, error: TransportError, transport: Transport): void {
  const s = S.of(context)
  const title = transportErrorTitle(s, error)
  const subTitle = transportErrorSubtitle(s, error)
  if (error.name === 'playbackUriKKBoxPlayingOnAnotherDevice') {
    // Acts on the transport that reported the error, as the listener handed it over.
    const playHere = () => {
      transport.playHeldTrack()
      return true
    }
    return ToastBar.showErrorToast(context, title, {
      isWrappingTitle: true,
      toastBarId: takeoverToastId,
      displayDurationMs: 15_000,
      actionTitle: s.playHere,
      onToastActionTap: playHere,
    })
  }
  // Music may be limited here without playback being broken, hence an info toast with a radio
  // icon.
  if (isLimitedRadio(error)) {
    const leadingIcon = <Icon name="radio" />
    return new ToastBar('info', { title, subTitle, isWrappingSubtitle: true, leadingIcon }).show(context)
  }
  ToastBar.showErrorToast(context, title, {
    subTitle,
    isWrappingTitle: true,
    isWrappingSubtitle: true,
    toastBarId: errorToastId,
    displayDurationMs: 3000,
  })
}

/** Tells of what goes wrong while music plays, and when it can't be had at all. */
export function usePlayQueueMonitor(context: ViewContext): void {
  useBusEventHandler('playback.trackRequest.failure', () =>
    CommonToasts.trackRequestForPlaybackFailure(context),
  )
  useBusEventHandler('liveRadio.noStreams', () => {
    const title = S.of(context).noStreamsAvailableForThisStation
    new ToastBar('info', { title }).show(context, 'station without streams')
  })
  // The two callbacks get their arguments in different orders, and only the second needs the
  // transport, for playing the held track.
  usePlayQueueListener({
    onErrorStateChange: (_, error, retryValue) => handleErrorStateChange(context, error, retryValue),
    onDevErrorStateChange: (transport, error) => handleDevErrorStateChange(context, error, transport),
  })
}
