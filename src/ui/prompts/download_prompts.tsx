/*
 * Holds the questions and messages around downloads. Both download methods just show a failure
 * toast, while the mass removal asks first and then works in the background: a progress toast, the
 * removal, and a closing toast. The caller gets no promise to wait for and learns of the
 * confirmation through `onConfirmed`.
 */
import { unawaited } from '#common/failures.ts'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { CommonToasts } from './common_toasts.tsx'
import { showWarningPrompt } from './warning_prompt_drawer.tsx'

/** Questions before something is downloaded, or removed from the phone. */
export const CommonPrompts = {
  /** Nothing can be downloaded yet, which it says. */
  downloadItem(context: ViewContext, _object: Album | Playlist, _tracks: readonly Track[] = []): void {
    CommonToasts.downloadInitGenericFailure(context)
  },

  /** The same for albums of which only the ids are known. */
  downloadItems(context: ViewContext, _albumIds: readonly string[]): void {
    CommonToasts.downloadInitGenericFailure(context)
  },

  /** `items`: not only albums. The removal goes on after `onConfirmed`. */
  massDeleteAlbumsOrItems(
    context: ViewContext,
    objectIds: readonly string[],
    onConfirmed: () => void,
    { items }: { items: boolean },
  ): void {
    const s = S.of(context)
    const { downloadManager } = context.read(coreKey)!
    const count = objectIds.length
    const remove = async () => {
      CommonToasts.downloadsRemovalInProgress(context)
      // Started before `onConfirmed`, so the removal has been asked for by the time the caller
      // reacts, and awaited only afterwards.
      const removal = downloadManager.massDeleteAlbums(objectIds)
      onConfirmed()
      try {
        // On failure the progress toast still closes, but the error goes on past `finally`, so the
        // toast that says the downloads are removed is skipped.
        await removal
      } finally {
        CommonToasts.closeDownloadsRemovalInProgress(context)
      }
      CommonToasts.downloadsRemoved(context)
    }
    const prompt = showWarningPrompt(context, {
      type: 'alert',
      title: items ? s.removeDownloadedItems : s.removeDownloadedAlbums,
      body: (
        <BodyText bodyTextType="bodyText2">
          {items
            ? s.xItemsWillBeRemovedFromYourDownloads(count)
            : s.xAlbumsWillBeRemovedFromYourDownloads(count)}
        </BodyText>
      ),
      confirmText: s.delete,
      // The promise of `remove` isn't returned to the prompt, which therefore doesn't wait for the
      // removal to end.
      onConfirm: () => unawaited(remove(), 'removing of downloads'),
    })
    unawaited(prompt, 'a question before downloads are removed')
  },
}
