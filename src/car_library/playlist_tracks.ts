import { findThings, refsOf } from '#src/library/kinds/find_things.ts'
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

/** What stands in a playlist, or in its first lines. Tracks that nobody knows are left out. */
export async function playlistTracks(
  core: CarLibraryCore,
  playlist: Playlist,
  limit?: number,
): Promise<readonly ListedTrack[]> {
  if (playlist.items.length === 0) {
    const isEditorial = playlist.data.type === 'tarnEditorial'
    const tracks = await (isEditorial
      ? new CarPlayRepository(core).getEditorialPlaylistTracks(playlist)
      : playlist.getTracks())
    return tracks.slice(0, limit).map((track, place) => ({ track, place }))
  }
  const lines = playlist.items.slice(0, limit)
  const trackIds = new Set(lines.map(({ trackId }) => trackId))
  const found = await findThings(core, refsOf('track', [...trackIds]))
  const byId = new Map(found.map(({ thing }) => [thing.id, thing]))
  return lines.flatMap(({ trackId, playlistItemId: lineId }, place) => {
    const track = byId.get(trackId)
    return track ? { track, place, lineId } : []
  })
}
