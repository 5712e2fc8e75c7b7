import { lastValueFrom } from 'rxjs'
import {
  type ContinueListeningState,
  playedBesideContinue,
} from '#src/continue_listening/continue_listening_cubit.ts'
import { type FoundThing, findThings, type ThingRef } from '#src/library/kinds/find_things.ts'
import { Playlist } from '#src/library/playlists/playlist.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import type { CarLibraryCore } from './car_library_core.ts'

type FoundKind = 'album' | 'artist' | 'playlist'
type Opened = FoundThing<FoundKind | 'tarnPlaylist'>

/** What can't be opened in a car is left out. */
function refOf({ album, artist, playlist }: Recent): ThingRef<FoundKind> | undefined {
  if (album) return { kind: 'album', id: album.albumId }
  if (artist) return { kind: 'artist', id: artist.artistId }
  return playlist && { kind: 'playlist', id: playlist.playlistId }
}

interface Options {
  /** To listen on: what it is about is left out. */
  readonly offer?: ContinueListeningState | undefined
  /** Also playlists that the library doesn't have, such as those of a streaming service. */
  readonly anyPlaylist?: boolean
  readonly count?: number
}

/** So many may be gone. */
const spare = 6

/** Of whatever kind; fifty unless it says otherwise. */
export const lastPlayed = (core: CarLibraryCore, n?: number): Promise<readonly Recent[]> =>
  lastValueFrom(core.recentManager.getRecentlyPlayed({ n }), { defaultValue: [] })

/** The albums, artists and playlists among them. */
export async function openedOf(
  core: CarLibraryCore,
  played: readonly Recent[],
  { offer = { type: 'none' }, anyPlaylist = false, count = played.length }: Options = {},
): Promise<readonly Opened[]> {
  const recents = playedBesideContinue(played, offer)
    .filter(refOf)
    .slice(0, count + spare)
  const things = await findThings(
    core,
    recents.flatMap(recent => refOf(recent) ?? []),
  )
  const known = new Map(things.map(one => [`${one.kind} ${one.thing.objectId}`, one]))
  const openedBy = (recent: Recent): Opened | undefined => {
    const { kind, id } = refOf(recent) ?? {}
    const found = known.get(`${kind} ${id}`)
    if (found || kind !== 'playlist' || !anyPlaylist) return found
    // One that was deleted doesn't come back on the phone.
    const playlist = new Playlist(core, recent.playlist!)
    const thing = playlist.isStreamingPlaylist
      ? core.playlistManager.getOrCreatePlaylist(playlist.data)
      : playlist
    return { kind: playlist.type === 'tarnEditorial' ? 'tarnPlaylist' : kind, thing }
  }
  return recents.flatMap(recent => openedBy(recent) ?? []).slice(0, count)
}
