/*
 * Shows what one playlist folder holds, as rows of playlists and tiles of folders.
 * PlaylistBrowserPage makes the state, and PlaylistBrowser beneath it reads the state and gathers
 * title, menu, context menu and placeholder into one object that the tablet view and the narrow
 * body both take. The menu section writes the wish for downloads back to the state. Beside the
 * layout a component that draws nothing closes the page once its folder is deleted.
 */
import { unawaited } from '#common/failures.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { contentSourceLabels } from '#src/records/content_source.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { PlaylistBrowserState } from '#src/ui/lists/playlist_browser_state.ts'
import { CommonPlaylistManagementBehaviors } from '#src/ui/object_menus/playlist_management.tsx'
import { PlaylistManagementMenu } from '#src/ui/object_menus/playlist_management_menu.tsx'
import { albumBadgeSetConfigKey } from '#src/ui/objects/album_badge_set.tsx'
import { PlaylistFolderIcon } from '#src/ui/objects/folders/playlist_folder_icon.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { PlaylistTile } from '#src/ui/objects/playlists/playlist_tile.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { useClosingPage } from '#src/ui/pages/closing_page.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { BrowserFilterButtons, BrowserHeadingMenuSection } from './browser_menu_section.tsx'
import { BaseBrowserPage, BrowserBody, BrowserRows, useBrowserPlaceholder } from './browser_page.tsx'
import { FolderGrid } from './folder_grid.tsx'
import { PlaylistFolderTile } from './playlist_folder_views.tsx'
import { useSyncedSortMenu } from './synced_browser_sort_menu.ts'
import { TabletPlaylistBrowserView } from './tablet/tablet_playlist_browser_view.tsx'

/** The playlists and folders in one playlist folder; in the root unless told otherwise. */
export const PlaylistBrowserPage = ({ folderId }: { folderId?: string | undefined }) => (
  <BaseBrowserPage
    pageLabel="Playlist browser"
    automationIdPrefix="playlistbrowser"
    createPageState={core => new PlaylistBrowserState(core, folderId)}
  >
    <PlaylistBrowser />
  </BaseBrowserPage>
)

/** The badges of services would tell what the folder says already. */
const badges = {
  excludedBadgeTypes: new Set([
    'QobuzAlbumBadge',
    'TIDALAlbumBadge',
    'KKBOXAlbumBadge',
    'iTunesAlbumBadge',
  ] as const),
}

/**
 * A folder that was asked for by id but isn't there yet gets an empty title rather than a wrong
 * one; without an id it can only be the root. The check for a missing parent comes before that for
 * a service, so a folder without a parent has the general title in any case.
 */
function titleOf({ currentFolder: folder, folderId }: PlaylistBrowserState, s: S): string {
  if (!folder) return folderId === undefined ? s.playlists : ''
  if (folder.parentId === undefined) return s.playlists
  return folder.service ? s.servicePlaylists(contentSourceLabels[folder.service]) : folder.getName(s)
}

/**
 * A component of its own because hooks can't be called under a condition, and there may be no
 * folder yet. Listening to the manager is what makes it read `isDeleted` again.
 */
function FolderWatch({ folder }: { folder: PlaylistFolder }) {
  useListenable(useCore().playlistManager)
  useClosingPage(useViewContext(), folder.isDeleted)
  return null
}

function PlaylistBrowser() {
  const s = useS()
  const core = useCore()
  const context = useViewContext()
  // The `!` holds only beneath a BaseBrowserPage that was given a PlaylistBrowserState.
  const state = usePageState(PlaylistBrowserState)!
  const { isWideScreen } = useAppUiConfiguration()
  const { playlists, folders, currentFolder: folder, textFilter } = state
  // False also while there is no folder. So wherever this is true the folder exists, and `create`
  // relies on that with its `folder!`.
  const canEdit = folder?.data.canEdit === true
  // Folders count here but not for `isFilterable`: a folder with nothing but folders in it isn't
  // empty, yet has no filter field and no sort menu.
  const hasAny = playlists.length > 0 || folders.length > 0
  // A filter that leaves nothing can still be changed.
  const isFilterable = playlists.length > 0 || textFilter !== undefined
  // Only the placeholder's action leads here, and it is offered just where `canEdit` is true.
  const create = () => {
    const creation = CommonPlaylistManagementBehaviors.createNewPlaylistWithModal(
      context,
      core,
      folder!.objectId,
    )
    unawaited(creation, 'a new playlist')
  }
  // Both layouts spread this, so a change here reaches wide and narrow screens alike. When a text
  // filter matches nothing, `isNotEmpty` stays true while `hasFilterMatches` is false, which keeps
  // the placeholder from saying that no playlists were ever created.
  const page = {
    title: titleOf(state, s),
    menuSection: <MenuSection state={state} isSortable={isFilterable} />,
    onContextMenuPressed: canEdit
      ? () =>
          PlaylistManagementMenu.show(context, folder, { showGeneralItems: folder.parentId === undefined })
      : undefined,
    placeholder: useBrowserPlaceholder({
      isNotEmpty: hasAny || textFilter !== undefined,
      hasFilterMatches: hasAny,
      noContent: {
        icon: 'playlist',
        description: s.youHaventCreatedAnyPlaylistsYet,
        ...(canEdit && { actionLabel: s.createNewPlaylist, action: create }),
      },
    }),
  }
  // Gives undefined for an index past the end, so a row that is asked for after the list has
  // shrunk draws nothing instead of failing.
  const renderRow = (index: number) => {
    const playlist = playlists[index]
    return (
      playlist && (
        <PlaylistRow
          key={playlist.objectId}
          playlist={playlist}
          automationId="playlist_row"
          showDownloadIcon={false}
          showParentFolderTypeIndicator={textFilter !== undefined}
        />
      )
    )
  }
  // The badge settings enclose both layouts, so rows and tiles inherit the same ones. They are a
  // constant of the module, and so the value stays the same object from one render to the next.
  return (
    <Inherited of={albumBadgeSetConfigKey} value={badges}>
      {folder && <FolderWatch folder={folder} />}
      {isWideScreen ? (
        <TabletPlaylistBrowserView
          {...page}
          folders={folders}
          itemCount={playlists.length}
          renderRow={renderRow}
          renderTile={(index, size) => (
            <PlaylistTile key={playlists[index]!.objectId} playlist={playlists[index]!} size={size} />
          )}
        />
      ) : (
        <BrowserBody
          {...page}
          hasFilterField={isFilterable}
          titleLeading={folder?.isStreamingFolder && <ServiceIcon folder={folder} />}
        >
          {folders.length > 0 && (
            <FolderGrid
              count={folders.length}
              ratio={0.6}
              render={index => <PlaylistFolderTile key={folders[index]!.objectId} folder={folders[index]!} />}
            />
          )}
          <BrowserRows itemCount={playlists.length} renderRow={renderRow} />
        </BrowserBody>
      )}
    </Inherited>
  )
}

/**
 * Used only on narrow screens, and there only before the title of a streaming folder.
 */
const ServiceIcon = ({ folder }: { folder: PlaylistFolder }) => (
  <PlaylistFolderIcon folder={folder} size={32} colorId={colorIds.dimmedIcon} />
)

/**
 * The sort menu's hook runs even where there is nothing to sort, since hooks must be called in
 * every render; its result is then left out. A folder without downloads keeps the filter button
 * but has it disabled, while a state that doesn't permit the filter has no button at all.
 */
function MenuSection({ state, isSortable }: { state: PlaylistBrowserState; isSortable: boolean }) {
  const sort = useSyncedSortMenu(state)
  return (
    <BrowserHeadingMenuSection
      isLeadingExpanded
      sort={isSortable ? sort : undefined}
      leading={
        state.shouldPermitDownloadedFilterUsage && (
          <BrowserFilterButtons
            downloads={{
              isActive: state.requireIsDownloaded,
              isEnabled: state.folderHasDownloads,
              // The button keeps no value of its own: it writes to the state, and `isActive` is
              // read from there in the next render.
              onChanged: isActive => {
                state.requireIsDownloaded = isActive
              },
            }}
          />
        )
      }
    />
  )
}
