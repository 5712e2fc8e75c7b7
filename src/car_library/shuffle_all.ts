import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import {
  type PlayAllOutcome,
  PlayShuffleAllHelper,
} from '#src/library/play_requests/play_shuffle_all_helper.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { CarPlayRepository } from './car_play_repository.ts'

interface Options {
  /** Nothing plays once it is aborted. */
  readonly signal?: AbortSignal | undefined
  /** The most albums and playlists to choose from. */
  readonly count?: number
  /** For analytics. */
  readonly askedIn?: string
  /** What the library is called there. */
  readonly itemType?: string
}

/**
 * Plays what there is in the library, in any order. Resolves when music is about to play, be it something else that was asked
 * for meanwhile.
 */
export function shuffleLibrary(
  core: CarLibraryCore,
  { signal, count, askedIn = 'albums', itemType }: Options = {},
): Promise<PlayAllOutcome> {
  const find = async () => ({
    albumIds: await new CarPlayRepository(core).getLibraryAlbumIds({ count }),
    playlistIds: [],
    itemType,
  })
  return shuffle(core, askedIn, find, signal)
}

/** The same with the albums and playlists that are on the phone. */
export function shuffleDownloads(
  core: CarLibraryCore,
  { signal, count, askedIn = 'downloads' }: Options = {},
): Promise<PlayAllOutcome> {
  const find = async () => {
    const downloads = await new CarPlayRepository(core).getDownloads(count)
    const idsOf = (type: 'album' | 'playlist') =>
      downloads.filter(({ objectType }) => objectType === type).map(({ objectId }) => objectId)
    return { albumIds: idsOf('album'), playlistIds: idsOf('playlist') }
  }
  return shuffle(core, askedIn, find, signal)
}

interface Found {
  readonly albumIds: readonly string[]
  readonly playlistIds: readonly string[]
  readonly itemType?: string | undefined
}

function typeOf({ albumIds, playlistIds }: Found): string {
  if (playlistIds.length === 0) return 'album'
  return albumIds.length === 0 ? 'playlist' : 'download'
}

const shuffle = (
  core: CarLibraryCore,
  playAllBrowser: string,
  find: () => Promise<Found>,
  signal: AbortSignal | undefined,
): Promise<PlayAllOutcome> =>
  latestWish<PlayAllOutcome>(
    async isWanted => {
      const found = await find()
      const { albumIds, playlistIds, itemType = typeOf(found) } = found
      const itemCount = albumIds.length + playlistIds.length
      // What plays goes on.
      if (itemCount === 0 || !isWanted()) return 'noPlayableTracks'
      const request = { albumIds, playlistIds, itemType, itemCount, playAllBrowser, shuffle: true }
      return PlayShuffleAllHelper.startAll(core, request)
    },
    'accepted',
    signal,
  )
