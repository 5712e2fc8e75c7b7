import type { ReactNode } from 'react'
import { SortKey } from '#common/sort_key.ts'
import type { Core } from '#src/core/core.ts'
import { Track } from '#src/library/objects/track.ts'
import { Playlist } from '#src/library/playlists/playlist.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { searched } from '#src/ui/object_pages/view_all_search.ts'
import { findNamed, isDeleted, namedBy } from '#src/ui/objects/named_objects.tsx'
import { type ListedThing, rowOf, searchedTextsOf } from '#src/ui/objects/object_kinds.tsx'

/** Something that was played or added of late, with what the library knows of it. */
export interface RecentEntry {
  readonly recent: Recent
  readonly thing: ListedThing
  readonly texts: () => readonly string[]
  readonly row: (showDateAdded: boolean) => ReactNode
}

/** Without those who play a track, or have put a playlist together: nobody looks for them here. */
function textsOf(type: ListedObjectType, thing: ListedThing): readonly string[] {
  if (thing instanceof Playlist) return [thing.name]
  if (!(thing instanceof Track)) return searchedTextsOf(type, thing as never)
  const { title, album } = thing.state
  return [title, album.title, album.albumArtist]
}

async function inflateRecent(core: Core, recent: Recent): Promise<RecentEntry | undefined> {
  const named = namedBy(recent, { prefersAlbum: true })
  const thing = named && (await findNamed(core, named))
  if (!thing) return undefined
  const { objectType } = named
  // A work is known by who has composed it.
  const showType = objectType !== 'composition'
  return {
    recent,
    thing,
    texts: () => textsOf(objectType, thing),
    row: showDateAdded => rowOf(objectType, thing, { showType, showDateAdded }),
  }
}

/** What can't be found any more isn't there. */
export async function inflateRecents(core: Core, recents: readonly Recent[]): Promise<RecentEntry[]> {
  const entries = await Promise.all(recents.map(recent => inflateRecent(core, recent)))
  return entries.filter(entry => entry !== undefined)
}

/** By their names, and by these as they are sorted: "hour the" finds "The Hour" as well. */
export const filteredRecents = (entries: readonly RecentEntry[], text: string): readonly RecentEntry[] =>
  searched(
    entries.filter(({ thing }) => !isDeleted(thing)),
    text,
    ({ texts }) => texts().flatMap(name => [name, SortKey.get(name)]),
  )
