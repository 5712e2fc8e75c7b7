/*
 * Opens menus for playing a whole list, in order or shuffled. The general menu shows a caption, a
 * count and the two ways to play, followed by whatever entries the caller adds. The menu for
 * albums is built on it: it sorts the albums by their download status and adds entries to download
 * some and to remove others.
 */
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { divider } from '#src/ui/menus/common_list_menu_items.tsx'
import { type ListId, ListIdHelper } from '#src/ui/menus/list_id.tsx'
import { ListMenu, type ListMenuEntry } from '#src/ui/menus/list_menu.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { downloadAlbumsItem, massDeleteItem } from './download_items.tsx'
import { listMenuItemsPlayAndShuffleWithFunction } from './play_buttons.tsx'

export interface PlayAllMenuOptions {
  /**
   * Stands in the small caption; the count takes the larger title.
   */
  title: string
  /**
   * Read only where no count text is given.
   */
  itemCount: number
  /** "12 Items" unless told otherwise. */
  countText?: string
  /**
   * Called with true for shuffling and with false for playing in order.
   */
  onPlay: (shuffle: boolean) => void
  /** Whose icon stands for the list. */
  headerId?: ListId
  /** Below the ways to play. */
  more?: readonly ListMenuEntry[] | undefined
}

export interface AlbumBrowserMenuOptions extends Pick<PlayAllMenuOptions, 'onPlay'> {
  /**
   * These are only counted here. The download entries go by the other list.
   */
  albumIds: readonly string[]
  /** Those among them that the phone may keep. */
  downloadableIds: readonly string[]
}

/** The ways to play all of a list. */
export const PlayAllMenu = {
  show(
    context: ViewContext,
    { title, itemCount, countText, onPlay, headerId = 'albumMenuHeader', more = [] }: PlayAllMenuOptions,
  ): void {
    // The further entries come last, and their dividers are up to the caller.
    const menu = ListMenu.show(context, [
      {
        type: 'row',
        caption: title,
        title: countText ?? S.of(context).xItemsCapitalized(itemCount),
        icon: ListIdHelper.itemIcon(headerId),
      },
      divider,
      listMenuItemsPlayAndShuffleWithFunction(context, onPlay),
      ...more,
    ])
    unawaited(menu, 'the ways to play a list')
  },
}

/** The same for albums, which can also be downloaded together, or taken off the phone. */
export const AlbumBrowserMenu = {
  show(context: ViewContext, { albumIds, downloadableIds, onPlay }: AlbumBrowserMenuOptions): void {
    // The statuses are read from the cache as the menu opens, so the entries show how things stood
    // at that moment.
    const { downloadDataCache } = context.read(coreKey)!.downloadManager
    // An id that the cache doesn't know gives undefined, which below counts as not downloaded.
    const statusOf = (id: string) => downloadDataCache.getKeyCachedData(id)?.downloadStatus
    // Say a is completed, b has no status and c has some other one: a can be removed, b can be
    // downloaded, and c is in neither list.
    const completed = downloadableIds.filter(id => statusOf(id) === 'completed')
    const s = S.of(context)
    const itemCount = albumIds.length
    PlayAllMenu.show(context, {
      title: s.albums,
      itemCount,
      countText: s.xAlbums(itemCount),
      onPlay,
      more: [
        divider,
        downloadAlbumsItem(
          context,
          downloadableIds.filter(id => !statusOf(id)),
        ),
        massDeleteItem(context, 'massDeleteAlbums', completed),
      ],
    })
  },
}
