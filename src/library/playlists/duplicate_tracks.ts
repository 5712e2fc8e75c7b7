import type { Playlist } from './playlist.ts'

/** What is to be said before tracks go into a playlist a second time. */
export type DuplicatePlaylistDialogCase =
  'none' | 'partial' | 'singleDuplicate' | 'allDuplicates' | 'selfDuplicates'

/** Tracks that are to be added, compared with those that a playlist has. */
export interface DuplicateTrackAnalysis {
  readonly caseType: DuplicatePlaylistDialogCase
  readonly trackIdsToAdd: readonly string[]
  /** Those that the playlist has. */
  readonly duplicateTrackIds: readonly string[]
  /** The others, each once. */
  readonly newTrackIds: readonly string[]
  readonly playlistName: string
}

export function analyseDuplicateTracks(
  { name: playlistName, items }: Pick<Playlist, 'name' | 'items'>,
  trackIdsToAdd: readonly string[],
): DuplicateTrackAnalysis {
  const there = new Set(items.map(({ trackId }) => trackId))
  const duplicateTrackIds = trackIdsToAdd.filter(id => there.has(id))
  const newTrackIds = [...new Set(trackIdsToAdd)].filter(id => !there.has(id))
  const caseType = () => {
    if (new Set(trackIdsToAdd).size < trackIdsToAdd.length) return 'selfDuplicates'
    if (duplicateTrackIds.length === 0) return 'none'
    if (trackIdsToAdd.length === 1) return 'singleDuplicate'
    return newTrackIds.length > 0 ? 'partial' : 'allDuplicates'
  }
  return { caseType: caseType(), trackIdsToAdd, duplicateTrackIds, newTrackIds, playlistName }
}
