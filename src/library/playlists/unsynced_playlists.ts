/*
 * Turns a pending creation into the record that a playlist or folder would have, so that it can be
 * used before the server knows of it. The id given on the phone becomes the record's id, and the
 * time of the creation its modification time.
 */
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'

/** What was made on the phone, as the server will describe it. Later edits are laid over it like over any other. */

export function playlistOfCreation(creation: PendingMutation): PlaylistData {
  const { objectId, name = '', newProfileId, profileId, timestamp, parentId, focusFilterBlob } = creation
  // A creation without entries gives an empty list, so the count is 0 rather than unknown.
  const items = (creation.items ?? []) as PlaylistItem[]
  return new PlaylistData({
    playlistId: objectId,
    name,
    items,
    itemCount: items.length,
    profileId: newProfileId ?? profileId,
    canEdit: true,
    canDelete: true,
    modificationTime: timestamp,
    parentId,
    focusFilterBlob,
  })
}

export function folderOfCreation({
  objectId,
  name = '',
  timestamp,
  parentId,
}: PendingMutation): PlaylistFolderData {
  return new PlaylistFolderData({
    playlistFolderId: objectId,
    name,
    parentId,
    canEdit: true,
    canDelete: true,
    allowSubFolders: true,
    canAddContent: true,
    modificationTime: timestamp,
  })
}
