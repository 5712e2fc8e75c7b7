/*
 * Checks which badges an object gets, and in which order. Real albums and tracks are stored and
 * read back through the test core, while a bare object stands in for the playlist. The download
 * states are tried on a track and the playlist side by side, because the two differ in what counts
 * as queued.
 */
import { expect, test } from 'vitest'
import { albumMetadata, TestCore, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { type BadgeFacts, badgesOf } from './album_badges.ts'

const core = new TestCore()
/**
 * Stores under the same id at each call, then reads the object back, so the fields given here take
 * effect through the store.
 */
const album = async (fields: object = {}) => {
  await core.objects.storeObject('album', albumMetadata('album', fields))
  return (await core.objects.readObject('album', 'album'))!
}

/**
 * Has no service flags, so badgesOf finds them undefined and adds no service badge.
 */
const playlist = { objectType: 'playlist', fromItunes: true } as Playlist

// A paused smart download shows as queued on a track but not on a playlist; "conversionEnqueued"
// is the other way round.
test.each<[facts: BadgeFacts, ofTrack: string[], ofPlaylist: string[]]>([
  [{ downloadStatus: 'completed' }, ['DownloadCompleteAlbumBadge'], ['DownloadCompleteAlbumBadge']],
  [
    { downloadStatus: 'completed', isSmartDownload: true },
    ['SmartDownloadCompleteAlbumBadge'],
    ['SmartDownloadCompleteAlbumBadge'],
  ],
  [{ downloadStatus: 'paused' }, ['DownloadQueuedAlbumBadge'], ['DownloadQueuedAlbumBadge']],
  [{ downloadStatus: 'paused', isSmartDownload: true }, ['DownloadQueuedAlbumBadge'], []],
  [{ downloadStatus: 'conversionEnqueued' }, [], ['DownloadQueuedAlbumBadge']],
  [{ downloadStatus: 'failed' }, [], []],
])('of a download that is %j', async (facts, ofTrack, ofPlaylist) => {
  await core.objects.storeObject('track', trackMetadata())
  expect(badgesOf((await core.objects.readObject('track', 'track'))!, facts)).toEqual(ofTrack)
  expect(badgesOf(playlist, facts)).toEqual([...ofPlaylist, 'iTunesAlbumBadge'])
})

test('an album shows its marks, and the services that it can be had from', async () => {
  const marked = await album({ containsExplicitContent: true, contentSource: 'TIDAL' })
  marked.markAsFavorite()
  marked.addToLibrary()
  const marks = ['ExplicitAlbumBadge', 'FavoriteAlbumBadge', 'LibraryAlbumBadge']
  expect(badgesOf(marked)).toEqual([...marks, 'TIDALAlbumBadge'])
  // TIDAL comes from the album itself and the other two from the sources. The order is that of
  // albumBadgeTypes, not of the list passed in.
  expect(badgesOf(marked, { sources: ['Qobuz', 'Nugs'] })).toEqual([
    ...marks,
    ...['QobuzAlbumBadge', 'TIDALAlbumBadge', 'NugsBadge'],
  ])
  // In a list of the library only those count through which it is there.
  const inLibrary = { sources: ['Tidal', 'Qobuz'], librarySources: ['Qobuz'], filteringByLibrary: true }
  expect(badgesOf(marked, inLibrary)).toEqual([...marks, 'QobuzAlbumBadge'])
  // Without both lists the filter has no effect, and the album's own service shows.
  expect(badgesOf(marked, { filteringByLibrary: true })).toEqual([...marks, 'TIDALAlbumBadge'])
})
