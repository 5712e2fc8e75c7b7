import type { Box } from '#platform/object_store/box.ts'
import type { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'

type Folders = Box<PlaylistFolderData>

export class PlaylistFolderNotFound extends Error {
  override name = 'PlaylistFolderNotFound'
}

/** The server's playlist folders, as stored on the phone. */
export const StoredPlaylistFolders = {
  get: (playlistFolderId: string, folders: Folders): PlaylistFolderData | undefined =>
    folders.query({ playlistFolderId }).findFirst(),

  fromPlaylistFolderId(playlistFolderId: string, folders: Folders): PlaylistFolderData {
    const folder = StoredPlaylistFolders.get(playlistFolderId, folders)
    if (!folder) throw new PlaylistFolderNotFound(`Playlist folder with id ${playlistFolderId} not found`)
    return folder
  },

  /** The one that holds all others. */
  root(folders: Folders): PlaylistFolderData {
    const root = folders.query({ name: 'root', parentId: undefined }).findUnique()
    if (!root) throw new PlaylistFolderNotFound("Couldn't find root folder")
    return root
  },

  /** Takes over what the server now says of a folder. */
  updatePlaylistFolder(news: PlaylistFolderData, folders: Folders): void {
    const stored = StoredPlaylistFolders.fromPlaylistFolderId(news.playlistFolderId, folders)
    folders.put(Object.assign(stored, { ...news, id: stored.id }))
  },
}
