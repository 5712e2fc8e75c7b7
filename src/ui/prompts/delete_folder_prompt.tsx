/*
 * Asks before a playlist folder is deleted, and puts the number of its children and their kinds
 * into the question. The folder is looked up by id, its contents are turned into a phrase, and
 * that phrase goes into a longer text whose last part is styled as a warning. The deletion itself
 * happens in the confirm callback.
 */
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { TokenizedStringStyler } from '#src/design_system/controls/texts/tokenized_string_styler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/**
 * Put before and after the warning sentence, so that the styler can find the part to show in the
 * alert colour; `styleLookup` has to use this same string as its key.
 */
const warningToken = '<!warningToken!>'
const textThemeId = textThemeIds.body('bodyText1')
const warning = { textThemeId: textThemeIds.body('bodyText1', true), colorId: colorIds.alert }

/** Says what is in the folder, and deletes it if that is still wanted. */
export async function deleteFolderWithPrompt(
  context: ViewContext,
  core: ObjectCore,
  folderId: string,
): Promise<void> {
  const folder = core.playlistManager.getPlaylistFolder(folderId)
  // An unknown id ends here too, since `undefined` is falsy, and no prompt opens.
  if (!folder?.data.canDelete) return
  const s = S.of(context)
  const contents = contentsText(folder, s)
  const question = s.areYouSureYouWantToDeleteTheFolderWithSummary(
    folder.children.length,
    contents,
    folder.getName(s),
    warningToken + s.playlistsAndSubFoldersWillBePermanentlyDeleted + warningToken,
  )
  await showWarningPrompt(context, {
    type: 'alert',
    title: s.deleteFolder,
    confirmText: s.delete,
    height: [0.45, 0.32],
    onConfirm: () => folder.delete(),
    body: (
      <TokenizedStringStyler
        text={question}
        styleLookup={new Map([[warningToken, warning]])}
        defaultTokenStyle={{ textThemeId }}
      />
    ),
  })
}

function contentsText({ children }: PlaylistFolder, s: S): string {
  const playlists = children.filter(child => child instanceof Playlist).length
  // Whatever isn't a `Playlist` counts as a subfolder: 5 children with 3 playlists among them give
  // 2.
  const folders = children.length - playlists
  if (playlists > 0 && folders > 0) return s.thisFolderContainsXPlaylistsAndYSubfolders(playlists, folders)
  if (playlists > 0) return s.thisFolderContainsXPlaylists(playlists)
  return folders > 0 ? s.thisFolderContainsXSubfolders(folders) : ''
}
