/*
 * Turns library things of any shown kind into the one flat shape that the car's rows are made
 * from. The kind's general description gives id, title and subtitle, and a table here adds or
 * replaces what a kind says differently. References are looked up first and then take the same
 * path.
 */
import type { Core } from '#src/core/core.ts'
import { S } from '#src/l10n/s.ts'
import { mixFeaturing } from '#src/library/display/mix_texts.ts'
import { type FoundThing, findThings, type ThingRef } from '#src/library/kinds/find_things.ts'
import { type LibraryThings, libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { MediaItem } from '../facades.ts'

type ShownKind = MediaItem['kind']
type Facts = Partial<Omit<MediaItem, 'kind' | 'id'>>

const trackCountOf = ({ data }: Playlist): Facts => ({ subtitle: S.current.xTracks(data.itemCount) })

/** What rows say of some kinds besides what all know of them. */
const facts: { readonly [Kind in ShownKind]?: (thing: LibraryThings[Kind]) => Facts } = {
  // An album or track can be unavailable or explicit, so these replace the defaults of playable
  // and not explicit.
  album: ({ isAvailableForPlayback, state }) => ({
    isPlayable: isAvailableForPlayback,
    isExplicit: state.containsExplicitContent,
  }),
  track: ({ isAvailableForPlayback, state }) => ({
    albumId: state.album.albumId,
    isPlayable: isAvailableForPlayback,
    isExplicit: state.containsExplicitContent,
  }),
  /** As the phone's own lists have it. */
  artist: ({ state }) => ({ title: state.name }),
  playlist: trackCountOf,
  // Without a curator the subtitle falls back to the number of tracks, as for the user's
  // playlists.
  tarnPlaylist: playlist => {
    const { curatedBy } = playlist.data
    return curatedBy ? { subtitle: S.current.playlistBy(curatedBy) } : trackCountOf(playlist)
  },
  mix: mix => ({
    title: S.current.mixMixTitle(libraryKinds.mix.title(mix)),
    subtitle: mixFeaturing(mix, S.current),
  }),
}

export function mediaItemOf<Kind extends ShownKind>(
  core: Core,
  { kind, thing }: FoundThing<Kind>,
): MediaItem {
  const { id: idOf, title, subtitle } = libraryKinds[kind]
  const id = idOf(thing)
  // The order matters: the kind's own facts come last and win over the defaults above them. For a
  // kind without an entry the spread adds nothing.
  return {
    kind,
    id,
    title: title(thing),
    subtitle: subtitle?.(thing),
    isPlayable: true,
    isDownloaded: core.downloadManager.isDownloaded(id),
    isExplicit: false,
    ...facts[kind]?.(thing),
  }
}

/**
 * The cast is needed because the compiler can't tie a generic kind to its thing; the parameters
 * already make the two match.
 */
export const mediaItemsOf = <Kind extends ShownKind>(
  core: Core,
  kind: Kind,
  things: readonly LibraryThings[Kind][],
): readonly MediaItem[] => things.map(thing => mediaItemOf(core, { kind, thing } as FoundThing<Kind>))

/** Of those things that there are. */
export const findMediaItems = async (
  core: Core,
  refs: readonly ThingRef<ShownKind>[],
): Promise<readonly MediaItem[]> => (await findThings(core, refs)).map(found => mediaItemOf(core, found))
