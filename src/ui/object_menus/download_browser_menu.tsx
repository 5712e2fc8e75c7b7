/*
 * Offers playing, clearing and retrying for the downloads as a whole. `show` gathers the extra
 * rows and hands them to `showPlayOptions`, which can also be used alone for a menu that only
 * plays. Removing what is queued goes through a prompt first, while the rows for failed downloads
 * act at once.
 */
import { unawaited } from '#common/failures.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { actionRow, divider, leadingRow } from '#src/ui/menus/common_list_menu_items.tsx'
import type { ListMenuEntry, ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { massDeleteItem } from './download_items.tsx'
import { PlayAllMenu } from './play_all_menu.tsx'

/** What can be done with all that is on the phone or on its way there. */
export const DownloadBrowserMenu = {
  show(context: ViewContext, completedIds: readonly string[], onPlay: (shuffle: boolean) => void): void {
    const { downloadManager: manager } = context.read(coreKey)!
    // Asked once for each opening and shared by both rows about failures, so they appear together
    // or not at all.
    const anyFailed = manager.failedDownloads().then(({ length }) => length > 0)
    // The row is made straight away, but its entry resolves to undefined when nothing has failed.
    const whenAnyFailed = (row: ListMenuItem) => ({ future: anyFailed.then(any => (any ? row : undefined)) })
    const retry = () => unawaited(manager.retryFailedDownloads(), 'retrying of downloads')
    const remove = () => unawaited(manager.removeAllFailedDownloads(), 'removing of failed downloads')
    DownloadBrowserMenu.showPlayOptions(context, completedIds, onPlay, [
      divider,
      manager.progressNotifier.session
        ? leadingRow(context, 'removeQueuedDownloads', () => askAndRemoveQueued(context))
        : undefined,
      massDeleteItem(context, 'massDeleteItems', completedIds),
      whenAnyFailed(actionRow(context, 'retryFailedDownloads', retry)),
      whenAnyFailed(actionRow(context, 'removeFailedDownloads', remove)),
    ])
  },

  // The ids are used only for their number; what gets played is up to `onPlay`.
  showPlayOptions(
    context: ViewContext,
    completedIds: readonly string[],
    onPlay: (shuffle: boolean) => void,
    more?: readonly ListMenuEntry[],
  ): void {
    const { downloads: title } = S.of(context)
    const itemCount = completedIds.length
    PlayAllMenu.show(context, { title, itemCount, onPlay, headerId: 'viewAllDownloads', more })
  },
}

/**
 * The number in the question is read when the prompt is built and doesn't follow later changes.
 */
function askAndRemoveQueued(context: ViewContext): void {
  const s = S.of(context)
  const { downloadManager } = context.read(coreKey)!
  const remove = async () => {
    CommonToasts.queuedDownloadsRemovalInProgress(context)
    try {
      await downloadManager.removePendingDownloads()
    } finally {
      // Runs after a failure as well, or the progress toast would stay open. The error then goes
      // on to `unawaited`, and the toast below is skipped.
      CommonToasts.closeQueuedDownloadsRemovalInProgress(context)
    }
    CommonToasts.queuedDownloadsCleared(context)
  }
  const prompt = showWarningPrompt(context, {
    type: 'alert',
    title: s.removedQueuedDownloadsQuestion,
    body: (
      <BodyText bodyTextType="bodyText1">
        {s.thisWillRemoveQueuedDownloads(downloadManager.pendingDownloadableCountSync)}
      </BodyText>
    ),
    confirmText: s.remove,
    // Nothing is removed before this is called, so a dismissed prompt leaves the queue as it was.
    onConfirm: () => unawaited(remove(), 'removing of queued downloads'),
  })
  unawaited(prompt, 'a question before queued downloads are removed')
}
