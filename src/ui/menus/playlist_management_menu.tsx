/*
 * Opens a drawer menu for a playlist folder and runs the action whose key equals the chosen row's
 * identifier. `itemsOf` decides which rows the folder gets, and `show` waits for the choice before
 * it looks up the action.
 */
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawerMenu } from '#src/design_system/controls/drawer_menus.tsx'
import type { IdentifierMenuItemPair } from '#src/design_system/controls/menu_items.tsx'
import { S } from '#src/l10n/s.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { deleteFolderWithPrompt } from '#src/ui/prompts/delete_folder_prompt.tsx'
import { CommonPlaylistManagementBehaviors } from '#src/ui/prompts/playlist_management.tsx'
import type { IconCode } from '#toolkit/text/icon_names.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { headingRow, separatorRow, textRow } from './activity_rows.tsx'

const does = CommonPlaylistManagementBehaviors

/**
 * All of these are called with the same three arguments: the view context, the core and the
 * folder's object id. The keys double as row identifiers and, through `Action`, as the type that
 * `row` accepts.
 */
const actions = {
  Id_NewPlaylist: does.createNewPlaylistWithModal,
  Id_NewFolder: does.createNewFolderWithModal,
  Id_RenameFolder: does.renameFolderWithModal,
  Id_MoveFolder: does.moveFolderWithFolderBrowser,
  Id_DeleteFolder: deleteFolderWithPrompt,
}
type Action = keyof typeof actions

/** What can be done with a playlist folder, or, in its general form, in the list of all playlists. */
export const PlaylistManagementMenu = {
  show(context: ViewContext, folder: PlaylistFolder, { showGeneralItems = false } = {}): void {
    const core = context.read(coreKey)!
    const menu = new PrimaryDrawerMenu({
      itemsBuilder: inside => itemsOf(folder, S.of(inside), showGeneralItems),
      selectionHandler: () => true,
    })
    const act = async () => {
      const chosen = await menu.show(context)
      // An empty answer runs nothing. The cast rests on the rows made by `row`; a choice with an
      // identifier outside `actions` would find undefined here and the call would throw.
      if (chosen) await actions[chosen as Action](context, core, folder.objectId)
    }
    unawaited(act(), 'the menu of a playlist folder')
  },
}

function itemsOf(folder: PlaylistFolder, s: S, showGeneralItems: boolean): readonly IdentifierMenuItemPair[] {
  const { allowSubFolders, canDelete } = folder.data
  const row = (action: Action, text: string, icon: IconCode) => textRow(action, text, icon)
  const newPlaylist = row('Id_NewPlaylist', s.newPlaylistDots, 0xf105)
  const newFolder = row('Id_NewFolder', s.newFolderDots, 0xf101)
  // The general form stops here, so `canDelete` and `allowSubFolders` have no say in it, and
  // renaming, moving and deleting aren't offered.
  if (showGeneralItems) return [headingRow(s.playlists, 0xf166), separatorRow, newPlaylist, newFolder]
  // With both flags false, what remains is the heading, rename, move and, below the second
  // separator, the new playlist.
  return [
    headingRow(folder.getName(s), 0xf136),
    separatorRow,
    row('Id_RenameFolder', s.renameDots, 0xf12e),
    row('Id_MoveFolder', s.moveDots, 0xf136),
    ...(canDelete ? [row('Id_DeleteFolder', s.delete, 0xf121)] : []),
    separatorRow,
    newPlaylist,
    ...(allowSubFolders ? [newFolder] : []),
  ]
}
