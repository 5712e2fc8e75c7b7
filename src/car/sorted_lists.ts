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
  /** Names the order, for who wants the same again. */
  readonly sortKey: string
  readonly sortName: PlainMessage
  readonly isAlphabetical: boolean
}

interface ListOfKind {
  readonly preference: keyof typeof carLibrarySortNames
  /** The alphabetical order. */
  readonly byName: string
  /** `sort` is one of the preference. */
  read(
    core: CarLibraryCore,
    surface: CarLibrarySurface,
    sort: never,
  ): CarLibraryList | Promise<CarLibraryList>
}

const lists: Readonly<Record<SortedKind, ListOfKind>> = {
  album: {
    preference: 'albumSort',
    byName: 'alphabetical',
    read: (core, surface, sort) => CarLibraryClient.forCore(core).albums(surface, sort),
  },
  artist: {
    preference: 'artistSort',
    byName: 'name',
    read: (core, surface, sort) => CarLibraryClient.forCore(core).artists(surface, sort),
  },
  playlist: { preference: 'playlistSort', byName: 'name', read: playlistsOf },
}

/** `sortKey` is for an order that may not be the user's choice any more. */
export async function sortedListOf(
  core: CarLibraryCore,
  surface: CarLibrarySurface,
  kind: SortedKind,
  sortKey?: string,
): Promise<SortedList> {
  const { preference, byName, read } = lists[kind]
  const names: Readonly<Record<string, PlainMessage>> = carLibrarySortNames[preference]
  const sort =
    sortKey !== undefined && Object.hasOwn(names, sortKey)
      ? sortKey
      : di.get(PreferencesManager).carLibraryPreferences[preference]
  const list = await read(core, surface, sort as never)
  return { ...list, sortKey: sort, sortName: names[sort]!, isAlphabetical: sort === byName }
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
  // Each name is looked up among the edits, which takes a fraction of the time together.
  const cut = () => chunkCarLibrary(totalCount, cap, place => SortKey.get(playlists[place]!.name))
  const chunks = sort === 'name' ? core.store.runInTransaction('read', cut) : undefined
  return {
    result: chunks ? { totalCount, chunks } : { totalCount, ids: ids.slice(0, cap) },
    section: async (offset, count) => ids.slice(offset, offset + count),
  }
}

/** What is in a part of a list: smaller parts, or things. The list may have changed since the car was shown the part. */
export async function contentOfPart(
  { result, section }: SortedList,
  surface: CarLibrarySurface,
  range: Pick<CarChunk, 'offset' | 'count'>,
): Promise<{ readonly ids: readonly string[] } | { readonly chunks: readonly CarChunk[] }> {
  if ('ids' in result) return result
  const chunk = chunkAt(result.chunks, range)
  if (chunk?.children) return { chunks: chunk.children }
  if (!chunk && range.count > carSurfaces[surface].cap) return result
  return { ids: await section(range.offset, range.count) }
}

/** The part with just this range, at whatever depth. */
function chunkAt(
  chunks: readonly CarChunk[],
  range: Pick<CarChunk, 'offset' | 'count'>,
): CarChunk | undefined {
  const { offset, count } = range
  const around = chunks.find(chunk => offset >= chunk.offset && offset < chunk.offset + chunk.count)
  return !around || (around.offset === offset && around.count === count)
    ? around
    : chunkAt(around.children ?? [], range)
}
