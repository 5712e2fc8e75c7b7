import {
  type PlayAllOutcome,
  PlayShuffleAllHelper,
} from '#src/library/play_requests/play_shuffle_all_helper.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { CarPlayRepository } from './car_play_repository.ts'

/** Plays what there is in the library, in any order. Resolves when music is about to play. */
export async function shuffleLibrary(core: CarLibraryCore): Promise<PlayAllOutcome> {
  return shuffle(core, 'albums', await new CarPlayRepository(core).getLibraryAlbumIds(), [])
}

/** The same with the albums and playlists that are on the phone. */
export async function shuffleDownloads(core: CarLibraryCore): Promise<PlayAllOutcome> {
  const downloads = await core.downloadManager.completedDownloads()
  const idsOf = (type: 'album' | 'playlist') =>
    downloads.filter(({ objectType }) => objectType === type).map(({ objectId }) => objectId)
  return shuffle(core, 'downloads', idsOf('album'), idsOf('playlist'))
}

async function shuffle(
  core: CarLibraryCore,
  playAllBrowser: 'albums' | 'downloads',
  albumIds: readonly string[],
  playlistIds: readonly string[],
): Promise<PlayAllOutcome> {
  const itemCount = albumIds.length + playlistIds.length
  // What plays goes on.
  if (itemCount === 0) return 'noPlayableTracks'
  const itemType = playlistIds.length === 0 ? 'album' : albumIds.length === 0 ? 'playlist' : 'download'
  const request = { albumIds, playlistIds, itemType, itemCount, playAllBrowser, shuffle: true }
  return PlayShuffleAllHelper.startAll(core, request)
}
