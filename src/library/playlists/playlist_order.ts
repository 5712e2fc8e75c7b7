import { SortKey } from '#common/sort_key.ts'
import { missingTime, sortedBy } from '#common/sorted_by.ts'
import type { Playlist } from './playlist.ts'

const playlistOrderings = ['name', 'trackCount', 'length', 'dateModified'] as const
export type PlaylistOrdering = (typeof playlistOrderings)[number]

export interface PlaylistOrder {
  /** By name unless it says otherwise. */
  readonly ordering?: PlaylistOrdering
  readonly isAscending?: boolean
}

/** Under which playlists and folders are sorted: what begins with a letter comes after everything else. */
export function playlistNameKey(name: string): string {
  const key = SortKey.get(name)
  return `${/^\p{L}/u.test(key) ? 1 : 0}${key}`
}

export function sortedPlaylists(
  playlists: readonly Playlist[],
  { ordering = 'name', isAscending = true }: PlaylistOrder,
): Playlist[] {
  const keys: Record<PlaylistOrdering, (playlist: Playlist) => string | number> = {
    name: ({ name }) => playlistNameKey(name),
    trackCount: ({ data }) => data.itemCount,
    length: ({ data }) => data.lengthSeconds,
    dateModified: ({ data }) => data.modificationTime ?? missingTime(isAscending),
  }
  return sortedBy(playlists, keys[ordering], isAscending)
}
