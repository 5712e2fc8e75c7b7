/*
 * Opens a list menu for a playlist folder. Every action row runs a function of one shape, given
 * the same context, core and folder id, and hands its promise to unawaited. The flag
 * showGeneralItems picks between two forms: a heading for all playlists with just the two creating
 * rows, or the folder's own name with rows for renaming, moving and, where its data permits,
 * deleting.
 */
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { divider, leadingRow, restingHeading } from '#src/ui/menus/common_list_menu_items.tsx'
import type { ListId } from '#src/ui/menus/list_id.tsx'
import { ListMenu } from '#src/ui/menus/list_menu.tsx'
import { deleteFolderWithPrompt } from '#src/ui/prompts/delete_folder_prompt.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { CommonPlaylistManagementBehaviors as behaviors } from './playlist_management.tsx'

type FolderAction = (context: ViewContext, core: ObjectCore, folderId: string) => Promise<unknown>

/** What can be done with a playlist folder, or, in its general form, in the list of all playlists. */
export const PlaylistManagementMenu = {
  show(context: ViewContext, folder: PlaylistFolder, { showGeneralItems = false } = {}): void {
    const s = S.of(context)
    // The context has to lie where coreKey is provided, since the `!` lets no missing core be
    // handled here.
    const core = context.read(coreKey)!
    const { allowSubFolders, canDelete } = folder.data
    const row = (id: ListId, act: FolderAction) =>
      leadingRow(context, id, () => unawaited(act(context, core, folder.objectId), id), { isRoomy: true })
    // Both forms share these two rows, so even the general form passes folder.objectId to them.
    // Only the folder's own form asks allowSubFolders before it offers newFolder.
    const newPlaylist = row('newPlaylist', behaviors.createNewPlaylistWithModal)
    const newFolder = row('newFolder', behaviors.createNewFolderWithModal)
    const menu = ListMenu.show(
      context,
      showGeneralItems
        ? [restingHeading(s.playlists, 'playlist'), divider, newPlaylist, newFolder]
        : [
            restingHeading(folder.getName(s), 'folder'),
            divider,
            row('renameFolder', behaviors.renameFolderWithModal),
            row('moveFolder', behaviors.moveFolderWithFolderBrowser),
            canDelete ? row('deleteFolder', deleteFolderWithPrompt) : undefined,
            divider,
            newPlaylist,
            allowSubFolders ? newFolder : undefined,
          ],
    )
    unawaited(menu, 'the menu of a playlist folder')
  },
}
