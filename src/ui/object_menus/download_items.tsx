/*
 * Makes the menu rows about downloads, each decided by the state of the album or playlist it is
 * given. Most of them read status and request type through `factsOf` and give undefined, or an
 * empty list, when they don't apply, so a menu can name them all and show only those that fit. The
 * request type keeps smart and manual downloads apart, which have different rows for removal.
 * `transcodeItem` alone has to wait for its answer and so returns a promise.
 */
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { keyValueStoreKey } from '#src/ui/layout/key_value_store.ts'
import { actionRow, leadingRow, rowForId } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListId } from '#src/ui/menus/list_id.tsx'
import type { ListMenuItem, ListMenuItemWithListenable } from '#src/ui/menus/list_menu.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { CommonPrompts } from '#src/ui/objects/downloading/download_prompts.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

// What can be done about the downloads of albums and playlists.

type Item = ListMenuItem | undefined
/** An album or a playlist. */
export type DownloadedObject = Album | Playlist

const managerOf = (context: ViewContext) => context.read(coreKey)!.downloadManager
/**
 * Reads the cache without waiting. An object that isn't in it gets undefined for both facts, which
 * the rows treat as not downloaded.
 */
const factsOf = (context: ViewContext, { objectId }: DownloadedObject) =>
  managerOf(context).downloadDataCache.getKeyCachedData(objectId) ?? {
    downloadStatus: undefined,
    requestContextType: undefined,
  }

export function downloadItem(
  context: ViewContext,
  object: DownloadedObject,
  tracks: readonly Track[] = [],
): Item {
  const { downloadStatus, requestContextType } = factsOf(context, object)
  // Any status hides the row, also that of a download still under way.
  if (!object.isDownloadSupported || requestContextType === 'smart' || downloadStatus) return undefined
  return actionRow(context, 'download', () => CommonPrompts.downloadItem(context, object, tracks))
}

/**
 * An empty list gives no row, so the title never speaks of zero albums.
 */
export const downloadAlbumsItem = (context: ViewContext, albumIds: readonly string[]): Item =>
  albumIds.length === 0
    ? undefined
    : actionRow(context, 'download', () => CommonPrompts.downloadItems(context, albumIds), {
        title: S.of(context).downloadXAlbums(albumIds.length),
      })

/** Of what smart downloads have chosen. */
export function smartDownloadItems(context: ViewContext, object: DownloadedObject): ListMenuItem[] {
  // `removeDownloadItem` asks for 'manual' instead, so the two kinds of removal don't appear
  // together.
  if (factsOf(context, object).requestContextType !== 'smart') return []
  // Changes only the request type through the manager; no download is started here.
  const keep = () =>
    unawaited(managerOf(context).setRequestContextType(object.objectId), 'keeping a smart download')
  return [
    actionRow(context, 'keepInDownloads', keep),
    actionRow(context, 'removeSmartDownload', () => object.removeDownload()),
  ]
}

export function removeDownloadItem(context: ViewContext, object: DownloadedObject): Item {
  const { downloadStatus, requestContextType } = factsOf(context, object)
  // All three must hold: downloads are supported, this one was asked for by hand, and it has a
  // status. It needn't be completed.
  if (!object.isDownloadSupported || requestContextType !== 'manual' || !downloadStatus) return undefined
  return actionRow(context, 'removeFromDownloads', () => {
    object.removeDownload()
    CommonToasts.downloadRemoved(context)
  })
}

/** As long as downloads are paused. */
export function resumeDownloadItem(
  context: ViewContext,
  object: DownloadedObject,
): ListMenuItemWithListenable {
  const manager = managerOf(context)
  const row = actionRow(context, 'resumeDownload', () =>
    unawaited(manager.resumeDownloads(), 'resuming of downloads'),
  )
  // Worked out whenever `build` is called, not when the menu is put together. The manager is the
  // listenable, so the row can come or go while the menu is open, as when downloads are paused.
  // The row itself is made once.
  const isOffered = () => manager.isPaused && factsOf(context, object).downloadStatus !== 'completed'
  return { listenable: manager, build: () => (isOffered() ? row : undefined) }
}

export function cancelDownloadItem(context: ViewContext, object: DownloadedObject): Item {
  const { downloadStatus } = factsOf(context, object)
  // No status means nothing to cancel, and a completed download is left to the rows that remove
  // it.
  if (!downloadStatus || downloadStatus === 'completed') return undefined
  return actionRow(context, 'cancelDownload', () =>
    unawaited(object.cancelDownload(), 'cancelling of a download'),
  )
}

/** Not where they are seen already. */
export const viewAllDownloadsItem = (context: ViewContext): Item =>
  context.read(keyValueStoreKey)?.['contextMenuEnableViewAll'] === false
    ? undefined
    : leadingRow(context, 'viewAllDownloads', () => Navigate.downloadBrowser(context))

/** Fewer bytes are no reason to download it again. */
const leastDifference = 1024

/** Where what is on the phone has another quality than downloads have now, and another size. */
export async function transcodeItem(context: ViewContext, object: DownloadedObject): Promise<Item> {
  // The checks that need no request come first, so sizes are asked for only when the stored
  // quality really differs.
  if (!object.isDownloaded) return undefined
  const { objectId, objectType } = object
  const { downloadQuality } = di.get(PreferencesManager).downloadsPreferences
  // A download without a recorded level counts as 'original'.
  const stored = (await object.downloadQualityLevel) ?? 'original'
  if (stored === downloadQuality) return undefined
  const answer = await context.read(coreKey)!.api.getEstimatedDownloadSizesForAlbums([objectId])
  const sizes: Record<string, number> = 'data' in answer ? answer.data : {}
  // Either size may be missing, as both are when the answer has no `data`; the result is then NaN.
  const difference = Math.abs(sizes[downloadQuality]! - sizes[stored]!)
  // Negated on purpose of NaN, for which every comparison is false: this form refuses it, where
  // `difference < leastDifference` would let it through. Sizes of 5000 and 4500 differ by 500 and
  // give no row, while 5000 and 3000 differ by 2000 and do.
  if (!(difference >= leastDifference)) return undefined
  const s = S.of(context)
  const quality = GeneralDisplayFormatters.downloadQualityString(context, downloadQuality)
  // A second request, for this object's size in the new quality, which only the title needs. The
  // row doesn't wait for it.
  const titleWithSize = async () => {
    const size = await object.getEstimatedDownloadSize(downloadQuality)
    return s.replaceAtTranscodingSetting(quality, FileSize.getReadableSize(size, 0))
  }
  const replace = () => {
    // Passes on the present request type, so a smart download stays smart; 'manual' is only for
    // when none is known. It is read at the tap, not when the row was made.
    const requested = managerOf(context).downloadWithObjectId(
      { objectId, objectType },
      factsOf(context, object).requestContextType ?? 'manual',
      { resumePausedDownloads: true },
    )
    unawaited(requested, 'downloading in another quality')
  }
  // The title without a size is there from the start. If the size can't be had, the catch turns
  // the failure into undefined.
  return actionRow(context, 'transcodeDownloadedItem', replace, {
    title: s.replaceAtTranscodingSettingNoSize(quality),
    laterTitle: titleWithSize().catch(() => undefined),
  })
}

/**
 * Leads from the id of a row to the text for its title, which takes the number of objects. The
 * keys are also the ids that `massDeleteItem` accepts.
 */
const massRemovals = {
  massDeleteAlbums: 'removeXDownloadedAlbumsFromDevice',
  massDeleteItems: 'removeXDownloadedItemsFromDevice',
} as const

/** Asks over the menu, which closes once that is confirmed. */
export const massDeleteItem = (
  context: ViewContext,
  id: keyof typeof massRemovals,
  objectIds: readonly string[],
): Item =>
  objectIds.length === 0
    ? undefined
    : rowForId(
        context,
        id,
        drawer => {
          // Handed to the prompt, so the menu closes with this row's id as its result only after a
          // confirmation.
          const onConfirmed = () => drawer.route?.close(ListId.wireText(id))
          CommonPrompts.massDeleteAlbumsOrItems(context, objectIds, onConfirmed, {
            items: id === 'massDeleteItems',
          })
          // Keeps the menu open beneath the prompt, so that backing out leads back to it.
          return false
        },
        { title: S.of(context)[massRemovals[id]](objectIds.length) },
      )
