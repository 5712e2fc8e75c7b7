/*
 * Draws one playlist folder as a tile with its icon, its name and the number of its playlists, in
 * a small or a large form. The tile listens to the folder, so a new name or count shows without
 * help from the page around it. A tap opens the folder in the playlist browser, and both the tap
 * and the menu work with the context that the log point's builder passes in.
 */
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { PlaylistManagementMenu } from '#src/ui/object_menus/playlist_management_menu.tsx'
import { PlaylistFolderIcon } from '#src/ui/objects/folders/playlist_folder_icon.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'

export interface PlaylistFolderTileProps {
  folder: PlaylistFolder
  /** On tablets the names have one line and larger letters. */
  isLarge?: boolean
}

/** A folder with playlists. A long press opens its menu, if it can be changed. */
export function PlaylistFolderTile({ folder, isLarge = false }: PlaylistFolderTileProps) {
  const s = useS()
  useListenable(folder)
  // Folders among the descendants are left out: two playlists and one folder give 2. `instanceof`
  // needs the class when the code runs, so Playlist can't become a type-only import as
  // PlaylistFolder is.
  const playlistCount = folder.descendants.filter(child => child instanceof Playlist).length
  // Holds for the name and for the count below it. It has to agree with `wrapText`, which is off
  // for the large form and its single line.
  const lines = isLarge ? 1 : 2
  return (
    <UiLogPointBuilder
      itemDescription={`Playlist folder tile (id: ${folder.objectId})`}
      builder={context => (
        <InteractionScaler
          automationId="playlist_folder_tile"
          onTap={() => Navigate.playlistBrowser(context, folder.objectId)}
          onLongPress={folder.data.canEdit ? () => PlaylistManagementMenu.show(context, folder) : undefined}
          style={[{ alignItems: 'center' }, isLarge && { width: 120, paddingVertical: 8, gap: 4 }]}
        >
          <View style={isLarge && { height: 56, justifyContent: 'center' }}>
            <PlaylistFolderIcon folder={folder} size={48} colorId={colorIds.dimmedIcon} />
          </View>
          <HighlightedBrowserBodyText
            bodyTextType={isLarge ? 'bodyText1' : 'bodyText2'}
            text={folder.getName(s)}
            alignment="center"
            wrapText={!isLarge}
            maxTextLines={lines}
            overflowType="ellipsis"
            automationId="playlist_folder_tile_title"
            style={{ marginTop: isLarge ? 8 : 6, maxWidth: '100%' }}
          />
          <BodyText
            bodyTextType={isLarge ? 'bodyText2' : 'bodyText3'}
            colorId={colorIds.tertiaryText}
            alignment="center"
            maxTextLines={lines}
            automationId="playlist_folder_tile_subtitle"
          >
            {s.xPlaylists(playlistCount)}
          </BodyText>
        </InteractionScaler>
      )}
    />
  )
}
