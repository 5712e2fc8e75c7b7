/*
 * Builds the menu rows for the download state of one album or playlist, read from the download
 * cache at the moment of the call. The outcome is a pair of rows for a smart download, one row to
 * download or to remove, or an empty list where downloads aren't supported. Later changes of the
 * state don't reach rows already built.
 */
import { unawaited } from '#common/failures.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { CommonToasts } from '#src/ui/prompts/common_toasts.tsx'
import { CommonPrompts } from '#src/ui/prompts/download_prompts.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { actionRow } from './common_list_menu_items.tsx'
import type { ListMenuItem } from './list_menu.tsx'

/** What can be done about the download of an album or a playlist, wherever it stands. */
export function downloadItems(
  context: ViewContext,
  item: Album | Playlist,
  tracks: readonly Track[] = [],
): ListMenuItem[] {
  const { downloadManager } = context.read(coreKey)!
  const { objectId } = item
  // An object without a cache entry leaves both values undefined, and so counts as not downloaded.
  const { downloadStatus, requestContextType } =
    downloadManager.downloadDataCache.getKeyCachedData(objectId) ?? {}
  const remove = () => item.removeDownload()
  // Comes before the check for support, so a smart download can be kept or removed whatever
  // isDownloadSupported says.
  if (requestContextType === 'smart') {
    const keep = () => unawaited(downloadManager.setRequestContextType(objectId), 'keeping a download')
    return [actionRow(context, 'keepInDownloads', keep), actionRow(context, 'removeSmartDownload', remove)]
  }
  if (!item.isDownloadSupported) return []
  if (!downloadStatus)
    return [
      actionRow(context, 'download', () => CommonPrompts.downloadItems(context, [{ objectId, tracks }])),
    ]
  return [
    actionRow(context, 'removeFromDownloads', () => {
      remove()
      CommonToasts.downloadRemoved(context)
    }),
  ]
}
