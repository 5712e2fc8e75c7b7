import { lastValueFrom } from 'rxjs'
import {
  type ContinueListeningState,
  playedBesideContinue,
} from '#src/continue_listening/continue_listening_cubit.ts'
import { type FoundThing, findThings, type ThingRef } from '#src/library/kinds/find_things.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import type { CarLibraryCore } from './car_library_core.ts'

type OpenedKind = 'album' | 'artist' | 'playlist'

/** What can't be opened in a car is left out. */
function refOf({ album, artist, playlist }: Recent): ThingRef<OpenedKind> | undefined {
  if (album) return { kind: 'album', id: album.albumId }
  if (artist) return { kind: 'artist', id: artist.artistId }
  return playlist && { kind: 'playlist', id: playlist.playlistId }
}

/** The albums, artists and playlists that were played last, without those that the offer to listen on is about. */
export async function recentlyPlayed(
  core: CarLibraryCore,
  count: number,
  offer: ContinueListeningState = { type: 'none' },
): Promise<readonly FoundThing<OpenedKind>[]> {
  // Some are of other kinds, or gone.
  const list = core.recentManager.getRecentlyPlayed({ n: 2 * count })
  const recents = playedBesideContinue(await lastValueFrom(list, { defaultValue: [] }), offer)
  return (
    await findThings(
      core,
      recents.map(refOf).filter(ref => ref !== undefined),
    )
  ).slice(0, count)
}
