/*
 * Builds the menu rows for playlists and for tracks that are to go into one. Whether a row appears
 * and whether it is enabled is settled when the menu is built; asynchronous work starts on the tap
 * and is handed to unawaited, so the handler itself doesn't wait. The rows that need track ids
 * fetch them through one shared helper, and go no further when it gives undefined. Folder
 * browsing, copying and moving are left to CommonPlaylistManagementBehaviors, while removing an
 * item and saving a mix go straight to the playlist and its manager.
 */
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import { mixTitle } from '#src/library/display/mix_texts.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { actionRow, isPageStillOpen, leadingRow } from '#src/ui/menus/common_list_menu_items.tsx'
import type { ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { deleteFromLibraryWithPrompt, renameWithPrompt } from '#src/ui/prompts/rename_and_delete.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { CommonPlaylistManagementBehaviors } from './playlist_management.tsx'

// What can be done with playlists, and with tracks that are to go into one.

/** Asked when the ids are needed. None, or a failure, when the server can't be asked. */
export type TrackIdFetcher = () => readonly string[] | Promise<readonly string[]>

export const idsOf = (tracks: readonly Track[]): string[] => tracks.map(({ id }) => id)

/** Tells the user when there are none. */
async function trackIdsFrom(
  context: ViewContext,
  fetchTrackIds: TrackIdFetcher,
): Promise<readonly string[] | undefined> {
  // Promise.try brings a plain array, a promise and a synchronous throw into one form, so a single
  // catch covers both kinds of failure. A failure becomes an empty list and is then treated like
  // an answer without tracks.
  const trackIds = await Promise.try(fetchTrackIds).catch(() => [])
  // The page may have closed during the fetch. The caller then gets undefined as well, but no
  // toast is shown.
  if (!isPageStillOpen(context)) return undefined
  if (trackIds.length > 0) return trackIds
  ToastBar.showInfoToast(context, S.of(context).unableToReachYourTarnServerTryAgainLater)
  return undefined
}

export const addToPlaylistItem = (
  context: ViewContext,
  core: ObjectCore,
  source: ContentSource,
  fetchTrackIds: TrackIdFetcher,
): ListMenuItem =>
  leadingRow(context, 'addToPlaylist', () => {
    // An undefined result has already been dealt with by trackIdsFrom, so the folder browser opens
    // only with at least one id.
    const add = async () => {
      const trackIds = await trackIdsFrom(context, fetchTrackIds)
      if (trackIds)
        await CommonPlaylistManagementBehaviors.addToPlaylistWithFolderBrowser(
          source,
          context,
          core,
          trackIds,
        )
    }
    unawaited(add(), 'adding to a playlist')
  })

/** Not of the maker's own playlists, which are no part of the library. */
export function removeFromPlaylistItem(
  context: ViewContext,
  within: Playlist | undefined,
  item: PlaylistItem | undefined,
): ListMenuItem | undefined {
  // The id of the entry, not of the track: the same track can be in a playlist twice, and only
  // this tells the two apart.
  const itemId = item?.playlistItemId
  // Looked up afresh by id, so a playlist that its manager doesn't know gets no row. Neither does
  // a smart playlist, or an entry without an id.
  const playlist = within?.core.playlistManager.getPlaylist(within.objectId)
  if (!itemId || !playlist || playlist.type === 'smart') return undefined
  return actionRow(context, 'removeFromPlaylist', () => {
    playlist.removeItem(itemId)
    ToastBar.showInfoToast(context, S.of(context).trackRemovedFromPlaylist)
  })
}

/** What the user may do with the playlist itself. Some of it needs the server, and says so. */
export function playlistManagementItems(context: ViewContext, playlist: Playlist): ListMenuItem[] {
  const { core, objectId, type } = playlist
  const { canEdit, canDelete } = playlist.data
  const s = S.of(context)
  const { connectivity } = context.read(coreKey)!
  // The enabled state is read once, while the rows are built. The handler reads connectivity
  // again, so no toast asks the user to go online if the connection has come back since.
  const online = {
    itemEnabled: connectivity.isOnline,
    onDisabledSelected: () => {
      if (!connectivity.isOnline) CommonToasts.goOnlineToEditPlaylistOfType(context, playlist)
      return false
    },
  }
  const { movePlaylistWithFolderBrowser, copyPlaylistWithFolderBrowser } = CommonPlaylistManagementBehaviors
  const move = () => {
    const moved = movePlaylistWithFolderBrowser(context, core, playlist.parentId, objectId)
    unawaited(moved, 'moving a playlist')
  }
  const copy = () => unawaited(copyPlaylistWithFolderBrowser(context, core, objectId), 'copying a playlist')
  const changeName = () =>
    unawaited(
      renameWithPrompt(context, playlist, s.renamePlaylist, s.newPlaylistNameHint),
      'renaming a playlist',
    )
  const remove = () =>
    unawaited(deleteFromLibraryWithPrompt(context, playlist, s.deletePlaylist), 'deleting a playlist')
  // A smart playlist can be moved even when canEdit is false, though it then gets no rename row. A
  // streaming playlist is not movable, whatever canEdit says.
  const isMovable = (canEdit || type === 'smart') && !playlist.isStreamingPlaylist
  // Copying is offered in every case and without the online condition; the other three rows share
  // it.
  return [
    ...(isMovable ? [leadingRow(context, 'movePlaylist', move, online)] : []),
    leadingRow(context, 'copyPlaylist', copy),
    ...(canEdit ? [leadingRow(context, 'renamePlaylist', changeName, online)] : []),
    ...(canDelete ? [leadingRow(context, 'deletePlaylist', remove, online)] : []),
  ]
}

export const saveDailyMixAsPlaylistItem = (
  context: ViewContext,
  core: ObjectCore,
  mix: Mix,
  fetchTrackIds: TrackIdFetcher,
): ListMenuItem =>
  leadingRow(context, 'saveDailyMixAsAPlaylist', () =>
    unawaited(saveMixAsPlaylist(context, core, mix, fetchTrackIds), 'saving a mix'),
  )

/** Under a name that the user confirms. */
async function saveMixAsPlaylist(
  context: ViewContext,
  core: ObjectCore,
  mix: Mix,
  fetchTrackIds: TrackIdFetcher,
): Promise<void> {
  // The ids come before the name, so nobody is asked to name a playlist that would have no tracks.
  const trackIds = await trackIdsFrom(context, fetchTrackIds)
  if (!trackIds) return
  const s = S.of(context)
  const suggestion = `${s.dailyMix}: ${mixTitle(mix) ?? ''}`
  const name = await new StringInputModal(s.saveAsAPlaylist, {
    confirmationString: s.save,
    hintText: suggestion,
    initialText: suggestion,
  }).show(context)
  // A dismissed or empty prompt ends here. The profile is checked after the prompt because it may
  // have gone while the prompt was open.
  if (!name || !core.profileManager.selectedProfile) return
  // One entry per id, in the order fetched and with repeats kept: ids a, b, a give three entries.
  // None has an entry id yet.
  const items = trackIds.map(trackId => ({ trackId, playlistItemId: undefined }))
  const playlist = core.playlistManager.getPlaylist(core.playlistManager.createPlaylist(name, { items }))
  // The playlist has been created by now even if the page has closed; only the toast depends on
  // the page.
  if (playlist && isPageStillOpen(context))
    CommonToasts.createdPlaylist(context, playlist, { savedPlaylistFromDailyMix: true })
}
