/*
 * Shows a drawer with one flat list, action items first and then playlists or folders, and settles
 * with the id and type of the one picked. The choices are worked out from the options before the
 * menu opens. Each entry carries a string identifier, and the string that the menu gives back is
 * turned into either an action, by its place, or a choice, by its object id. Actions run on their
 * own after that and never become the result.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawerMenu } from '#src/design_system/controls/drawer_menus.tsx'
import type { IdentifierMenuItemPair } from '#src/design_system/controls/menu_items.tsx'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistFolder, type PlaylistFolderChild } from '#src/library/playlists/playlist_folder.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

export type EmbeddableFolderBrowserOperationMode =
  'browseAllWithFolderSelection' | 'browseAllWithPlaylistSelection' | 'browseFolders' | 'browsePlaylists'
export type EmbeddableFolderBrowserFolderAttribute =
  | 'contentAdditionPermitted'
  | 'subFolderAdditionPermitted'
  | 'deletable'
  | 'editable'
  | 'smartPlaylistAdditionForbiddenIfStreamingType'
export type EmbeddableFolderBrowserPlaylistAttribute = 'deletable' | 'editable'

/** What can be chosen: all that the masks ask for. */
interface Choice {
  /**
   * The two playlist modes list playlists; the other modes, and none at all, list folders.
   */
  operationMode?: EmbeddableFolderBrowserOperationMode
  /** Listed first; the root unless told otherwise. */
  initialFolderId?: string | undefined
  folderAttributeMask?: readonly EmbeddableFolderBrowserFolderAttribute[]
  playlistAttributeMask?: readonly EmbeddableFolderBrowserPlaylistAttribute[]
}

export interface EmbeddableFolderBrowserTabInfo extends Choice {
  title: string
}

export interface FolderBrowserDrawerActionItemSpec {
  title: string
  icon: ReactNode
  /** Told the chosen folder, after the drawer has closed. */
  onActivated: (folderId: string | undefined) => Promise<unknown>
}

export interface FolderBrowserDrawerOptions extends Choice {
  core: ObjectCore
  title: string
  titleIcon?: ReactNode
  confirmationLabel: string
  /** Whether this folder may be chosen. */
  isConfirmationEnabled?: (folderId: string) => boolean
  /**
   * The last one's mode and masks are used in place of the drawer's own.
   */
  tabs?: readonly EmbeddableFolderBrowserTabInfo[]
  actionItems?: readonly FolderBrowserDrawerActionItemSpec[]
}

/**
 * Starts the identifiers of action items; the item's place in the array follows it.
 */
const action = 'action'

/** Has the user choose a playlist or a folder for playlists. For now it is one list of all that there is. */
export class FolderBrowserDrawer {
  readonly #options: FolderBrowserDrawerOptions

  constructor(options: FolderBrowserDrawerOptions) {
    this.#options = options
  }

  /** Settles with the choice, or none when the drawer was left or an action was chosen. */
  async show(context: ViewContext): Promise<ObjectId | undefined> {
    const { title, titleIcon, actionItems = [] } = this.#options
    // Taken once, so that the entries of the menu and the lookup after it work on the same array.
    const choices = this.#choices()
    const menu = new PrimaryDrawerMenu({
      itemsBuilder: context => [
        ...actionItems.map(({ title, icon }, place) => ({
          identifier: `${action}${place}`,
          automationId: 'drawer_action',
          item: row(icon, title),
        })),
        ...choices.map(choice => entryOf(choice, S.of(context))),
      ],
      selectionHandler: () => true,
      compositeContentWrapper: list => (
        <View style={{ flexShrink: 1 }}>
          <View style={{ paddingHorizontal: 16, paddingVertical: 15 }}>{row(titleIcon, title, true)}</View>
          {list}
        </View>
      ),
    })
    const identifier = await menu.show(context)
    // 'action2' loses its first 6 characters and gives place 2, the third action item. The
    // identifiers were made from the places in this same array, hence the item is there.
    if (identifier?.startsWith(action)) {
      const chosen = actionItems[Number(identifier.slice(action.length))]!
      // Not waited for, so this method settles while the action may still be running. A flat list
      // has no folder that one is in, hence undefined.
      unawaited(chosen.onActivated(undefined), 'an action of the folder browser')
      return undefined
    }
    // Without an identifier nothing matches, and the result is undefined.
    const choice = choices.find(({ objectId }) => objectId === identifier)
    return choice && { objectId: choice.objectId, objectType: choice.modelObjectType }
  }

  #choices(): PlaylistFolderChild[] {
    const { core, tabs = [], isConfirmationEnabled } = this.#options
    const {
      operationMode,
      folderAttributeMask = [],
      playlistAttributeMask = [],
    } = tabs.at(-1) ?? this.#options
    if (operationMode === 'browseAllWithPlaylistSelection' || operationMode === 'browsePlaylists') {
      // Without 'editable' in the mask the first half of the test is true and each playlist
      // passes; with it, those that can't be edited drop out.
      return core.playlistManager
        .browsePlaylists()
        .filter(({ data }) => !playlistAttributeMask.includes('editable') || data.canEdit)
    }
    if (!PlaylistFolder.hasRootFolder(core)) return []
    // The root may be missing even here, and then there are no choices. Descendants can be
    // playlists as well, which the instanceof test leaves out.
    const root = core.playlistManager.getPlaylistFolder(PlaylistFolder.getRootFolderId(core))
    const folders = root ? [root, ...root.descendants.filter(child => child instanceof PlaylistFolder)] : []
    // A condition counts when its attribute is in the mask. With 'contentAdditionPermitted' alone,
    // a folder whose canAddContent is false drops out, whatever its allowSubFolders says. An empty
    // mask leaves the decision to isConfirmationEnabled, and without that each folder passes.
    return folders.filter(
      ({ data, objectId, isStreamingFolder }) =>
        (!folderAttributeMask.includes('contentAdditionPermitted') || data.canAddContent) &&
        (!folderAttributeMask.includes('subFolderAdditionPermitted') || data.allowSubFolders) &&
        !(
          folderAttributeMask.includes('smartPlaylistAdditionForbiddenIfStreamingType') && isStreamingFolder
        ) &&
        (isConfirmationEnabled?.(objectId) ?? true),
    )
  }
}

function entryOf(choice: PlaylistFolderChild, s: S): IdentifierMenuItemPair {
  // The root goes under the text for all playlists; another folder needs the localized strings to
  // tell its name.
  const title =
    choice instanceof Playlist ? choice.name : choice.isRootFolder ? s.allPlaylists : choice.getName(s)
  return {
    identifier: choice.objectId,
    automationId: 'drawer_choice',
    title,
    item: <BodyText bodyTextType="bodyText2">{title}</BodyText>,
  }
}

const row = (icon: ReactNode, title: string, highlightValue = false) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 12 }}>
    {icon}
    <BodyText bodyTextType="bodyText1" highlightValue={highlightValue}>
      {title}
    </BodyText>
  </View>
)
