import { di } from '#common/service_locator.ts'
import { SortKey } from '#common/sort_key.ts'
import { CarLibraryClient } from '#src/car_library/car_library_client.ts'
import type { CarLibraryCore } from '#src/car_library/car_library_core.ts'
import {
  type CarChunk,
  type CarLibraryList,
  type CarLibrarySurface,
  type CarPlaylistSort,
  carSurfaces,
  playlistSpecOf,
} from '#src/car_library/car_lists.ts'
import { chunkCarLibrary } from '#src/car_library/name_chunker.ts'
import type { PlainMessage } from '#src/l10n/s.ts'
import { carLibrarySortNames } from '#src/preferences/car_library_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'

export type SortedKind = 'album' | 'artist' | 'playlist'

/** Everything of a kind in the library, in the order that the user has chosen for cars. */
export interface SortedList extends CarLibraryList {
  readonly sortName: PlainMessage
  readonly isAlphabetical: boolean
}

export async function sortedListOf(
  core: CarLibraryCore,
  surface: CarLibrarySurface,
  kind: SortedKind,
): Promise<SortedList> {
  const { albumSort, artistSort, playlistSort } = di.get(PreferencesManager).carLibraryPreferences
  const client = CarLibraryClient.forCore(core)
  switch (kind) {
    case 'album':
      return {
        ...(await client.albums(surface, albumSort)),
        sortName: carLibrarySortNames.albumSort[albumSort],
        isAlphabetical: albumSort === 'alphabetical',
      }
    case 'artist':
      return {
        ...(await client.artists(surface, artistSort)),
        sortName: carLibrarySortNames.artistSort[artistSort],
        isAlphabetical: artistSort === 'name',
      }
    case 'playlist':
      return {
        ...playlistsOf(core, surface, playlistSort),
        sortName: carLibrarySortNames.playlistSort[playlistSort],
        isAlphabetical: playlistSort === 'name',
      }
  }
}

/** The phone has them all, so it cuts the list itself. */
function playlistsOf(
  core: CarLibraryCore,
  surface: CarLibrarySurface,
  sort: CarPlaylistSort,
): CarLibraryList {
  const playlists = core.playlistManager.browsePlaylists(playlistSpecOf(sort))
  const ids = playlists.map(({ objectId }) => objectId)
  const { cap } = carSurfaces[surface]
  const totalCount = ids.length
  const chunks =
    sort === 'name'
      ? chunkCarLibrary(totalCount, cap, place => SortKey.get(playlists[place]!.name))
      : undefined
  return {
    result: chunks ? { totalCount, chunks } : { totalCount, ids: ids.slice(0, cap) },
    section: async (offset, count) => ids.slice(offset, offset + count),
  }
}

/** The part with just this range, at whatever depth. */
export function chunkAt(
  chunks: readonly CarChunk[],
  range: Pick<CarChunk, 'offset' | 'count'>,
): CarChunk | undefined {
  const { offset, count } = range
  const around = chunks.find(chunk => offset >= chunk.offset && offset < chunk.offset + chunk.count)
  return !around || (around.offset === offset && around.count === count)
    ? around
    : chunkAt(around.children ?? [], range)
}
