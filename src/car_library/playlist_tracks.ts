import { tracksById } from '#src/library/kinds/find_things.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { CarPlayRepository } from './car_play_repository.ts'

export interface ListedTrack {
  readonly track: Track
  /** In the playlist, with the tracks that nobody knows. */
  readonly place: number
  /** Of its line in the playlist, where the same track may stand again. */
  readonly lineId?: string
}

/** What stands in a playlist, or its first tracks. Those that nobody knows are left out. */
export async function playlistTracks(
  core: CarLibraryCore,
  playlist: Playlist,
  limit = Number.POSITIVE_INFINITY,
): Promise<readonly ListedTrack[]> {
  const { items } = playlist
  if (items.length === 0) {
    const isEditorial = playlist.data.type === 'tarnEditorial'
    const tracks = await (isEditorial
      ? new CarPlayRepository(core).getEditorialPlaylistTracks(playlist)
      : playlist.getTracks())
    return tracks.slice(0, limit).map((track, place) => ({ track, place }))
  }
  const listed: ListedTrack[] = []
  for (let start = 0; start < items.length && listed.length < limit; start += limit) {
    const lines = items.slice(start, start + limit)
    const found = await tracksById(
      core,
      lines.map(({ trackId }) => trackId),
    )
    for (const [index, { trackId, playlistItemId: lineId }] of lines.entries()) {
      const track = found.get(trackId)
      if (track) listed.push({ track, place: start + index, lineId })
    }
  }
  return listed.slice(0, limit)
}
