import type { ReactNode } from 'react'
import { ContinueListeningOfflineTracksEvent } from '#src/continue_listening/continue_listening_offline_tracks_event.ts'
import type { Event } from '#src/events/event_bus.ts'
import { S } from '#src/l10n/s.ts'
import { ListenLaterStatusChangeEvent } from '#src/library/listen_later/listen_later_object.ts'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { CommonToasts } from './common_toasts.tsx'
import { ToastBar } from './toasts.tsx'

/** For a page: says what happens elsewhere, but is of interest to whoever looks at it. */
export function ToastInitiatorBusEventListener({ children }: { children?: ReactNode }): ReactNode {
  const context = useViewContext()
  useBusEventHandler('listenLater.status.change', (event: Event) => {
    if (event instanceof ListenLaterStatusChangeEvent)
      CommonToasts.listenLaterItemAdded(context, event.payload.object)
  })
  useBusEventHandler('continueListening.offlineTracks', (event: Event) => {
    if (!(event instanceof ContinueListeningOfflineTracksEvent)) return
    const { missing, total } = event.payload
    const title = S.of(context).continueListeningOfflineTracks(missing, total)
    // Pages beneath the one that is seen hear of it too.
    new ToastBar('info', { title }).show(context, 'ContinueListeningOfflineTracksToastBar')
  })
  return children
}
