/*
 * Looks up and overwrites playlist records in the box it is handed, keeping no state of its own. A
 * plain lookup gives undefined for an unknown id, while the throwing one also guards the update,
 * which therefore never adds a playlist.
 */
import type { Box } from '#platform/object_store/box.ts'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { Loggers } from '#src/logging/logging_category.ts'

type Playlists = Box<PlaylistData>

export class PlaylistNotFound extends Error {
  override name = 'PlaylistNotFound'

  constructor(playlistId: string) {
    super(`Playlist with id ${playlistId} not found`)
  }
}

/** The server's playlists, as stored on the phone. */
export const StoredPlaylists = {
  get: (playlistId: string, playlists: Playlists): PlaylistData | undefined =>
    playlists.query({ playlistId }).findFirst(),

  fromPlaylistId(playlistId: string, playlists: Playlists): PlaylistData {
    const playlist = StoredPlaylists.get(playlistId, playlists)
    if (!playlist) throw new PlaylistNotFound(playlistId)
    return playlist
  },

  /** Takes over what the server now says of a playlist, except who curates it. */
  updatePlaylist(news: PlaylistData, playlists: Playlists): void {
    const stored = StoredPlaylists.fromPlaylistId(news.playlistId, playlists)
    Loggers.dbOperation.fine(`Update playlist ${news.playlistId}`)
    // Keeping the stored id makes the put replace this record. Fields that the news holds as
    // undefined overwrite stored values too.
    playlists.put(Object.assign(stored, { ...news, id: stored.id, curatedBy: stored.curatedBy }))
  },
}
