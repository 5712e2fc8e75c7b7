import type { Recent } from '#src/server_answers/recent.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { TextTile } from './carousel_tile.tsx'
import { isKnown, namedBy, withNamed } from './named_objects.tsx'
import { tileOf } from './object_kinds.tsx'

/** Without playlists and tags that are deleted, for which there are no tiles. */
export function useKnownRecents(recents: readonly Recent[]): readonly Recent[] {
  const core = useCore()
  useListenable(core.playlistManager)
  useListenable(core.tagManager)
  return recents.filter(recent => {
    const named = namedBy(recent)
    return !named || isKnown(core, named)
  })
}

export type RecentTileContext = 'played' | 'added'

export interface RecentTileProps {
  recent: Recent
  size: number
  /** What the list is of. */
  tileContext: RecentTileContext
  /** Shows the album of a track. */
  prefersAlbum?: boolean
}

/** Something that was played or added of late, as the tile of whatever it is. */
export function RecentTile({ recent, size, tileContext, prefersAlbum }: RecentTileProps) {
  const core = useCore()
  const named = namedBy(recent, { prefersAlbum })
  if (!named) return <TextTile text="unknown" size={150} />
  const options = { size, showDateAdded: tileContext === 'added' }
  return withNamed(core, named, thing => tileOf(named.objectType, thing, options), { fetchOnDemand: true })
}
