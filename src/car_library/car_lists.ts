import type { PlaylistBrowseSpec } from '#src/library/playlists/playlist_lookup.ts'
import type { CarLibraryPreferences } from '#src/preferences/car_library_preferences.ts'

/** The cars that ask, by what the server calls them, and how many rows a list may have there. */
export const carSurfaces = {
  androidAuto: { wireName: 'android_auto', cap: 150 },
  carPlay: { wireName: 'carplay', cap: 499 },
} as const
export type CarLibrarySurface = keyof typeof carSurfaces

/** The user's choices. */
export type CarAlbumSort = CarLibraryPreferences['albumSort']
export type CarArtistSort = CarLibraryPreferences['artistSort']
export type CarPlaylistSort = CarLibraryPreferences['playlistSort']

/** What `PlaylistManager` is to list: names from A on, whatever else from the most or the latest down. */
export const playlistSpecOf = (sort: CarPlaylistSort): PlaylistBrowseSpec => ({
  ordering: sort,
  isAscending: sort === 'name',
})

/** A part of a list that is too long to be shown at once. */
export interface CarChunk {
  /** The place of its first item in the whole list. */
  readonly offset: number
  readonly count: number
  /** "A", "Ab–Ad", "Quartz Echo (2)". */
  readonly label: string
  /** Smaller parts, where it is too long itself. */
  readonly children?: readonly CarChunk[] | undefined
}

/** The length of the whole list, with its items or, where those are too many, with its parts. */
export type CarLibraryResult =
  | { readonly totalCount: number; readonly ids: readonly string[] }
  | { readonly totalCount: number; readonly chunks: readonly CarChunk[] }

export interface CarLibraryList {
  readonly result: CarLibraryResult
  /** The ids of a part, for when the user opens it. */
  section(offset: number, count: number): Promise<readonly string[]>
}
