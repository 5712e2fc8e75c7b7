/*
 * Listens for the summary that ends a download session and, if something in it failed, shows an
 * error toast with a retry. The hook has no state: the event brings the count, and the download
 * manager does the retrying.
 */
import { unawaited } from '#common/failures.ts'
import type { DownloadSessionCompletionSummaryEventDetails } from '#src/events/events.ts'
import { S } from '#src/l10n/s.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'

/** Tells when downloads have ended of which some have failed, wherever the user is then. */
export function useFailedDownloadsNotice(context: ViewContext): void {
  useBusEventHandler<DownloadSessionCompletionSummaryEventDetails>(
    'download.session.summary',
    ({ payload }) => {
      if (payload.failedCount <= 0) return
      const s = S.of(context)
      ToastBar.showErrorToast(context, s.someItemsCouldNotBeDownloaded, {
        isWrappingTitle: true,
        actionTitle: s.retry,
        leadingIcon: <Icon name="info" />,
        displayDurationMs: 10_000,
        onToastActionTap: () => {
          // The core is looked up at the tap, not when the toast appears, since up to ten seconds
          // may lie between. If there is none by then, nothing is retried.
          const retry = context.read(coreKey)?.downloadManager.retryFailedDownloads()
          if (retry) unawaited(retry, 'retrying failed downloads')
          return false
        },
      })
    },
  )
}
