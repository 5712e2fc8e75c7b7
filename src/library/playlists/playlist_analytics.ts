/*
 * Turns changes to playlists and folders into analytics events. The two exported report functions
 * map their arguments to named properties and send them through one shared helper, which adds the
 * prefix to the event's name. Folder names for these properties come from the stored folders,
 * looked up by id.
 */
import type { Store } from '#platform/object_store/store.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { StoredPlaylistFolders } from './stored_playlist_folders.ts'

type PlaylistEvent =
  | 'playlist_created'
  | 'playlist_copied'
  | 'playlist_deleted'
  | 'playlist_renamed'
  | 'playlist_moved'
  | 'playlist_tracks_added'
  | 'playlist_tracks_removed'
  | 'playlist_tracks_reordered'

/**
 * So small that a stored record fits, and also a plain object for a playlist that has just been
 * made and has no record yet.
 */
export interface ReportedPlaylist {
  readonly playlistId: string
  readonly name: string
  readonly type: string
}

const report = (event: string, properties: AnalyticsProperties) =>
  Analytics.report(new AnalyticsEvent(`tarnmobile.${event}`, { properties }))

export function reportPlaylistEvent(
  event: PlaylistEvent,
  { playlistId, name, type }: ReportedPlaylist,
  itemCount: number,
  details: AnalyticsProperties = {},
): void {
  // `details` comes last, so a property of the same name there replaces the one above it.
  report(event, {
    playlist_id: playlistId,
    playlist_name: name,
    playlist_type: type,
    playlist_item_count_after: itemCount,
    ...details,
  })
}

export function reportFolderEvent(
  event: 'playlist_folder_created' | 'playlist_folder_deleted',
  folder: { readonly playlistFolderId: string; readonly name: string },
  parentName: string,
  details: AnalyticsProperties = {},
): void {
  report(event, {
    playlist_folder_id: folder.playlistFolderId,
    playlist_folder_name: folder.name,
    playlist_folder_parent: parentName,
    ...details,
  })
}

/** A folder that only the phone knows goes by the root's name. */
export const reportedFolderName = (folderId: string | undefined, store: Store): string =>
  (folderId !== undefined && StoredPlaylistFolders.get(folderId, store.box(PlaylistFolderData))?.name) ||
  'root'
