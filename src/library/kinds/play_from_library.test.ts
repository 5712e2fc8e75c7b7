import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { type PlayWish, playFromLibrary } from './play_from_library.ts'

const app = givenTestApp()
beforeEach(() => {
  di.registerSingleton(PreferencesManager, new PreferencesManager(app.preferences))
})

const trackIds = ['t0', 't1', 't2', 't1']

/** An album, a playlist and a mix with the same tracks, where one stands twice, and an artist. */
async function givenLibrary() {
  const core = new LibraryTestCore()
  core.connectivity.status = 'available'
  const { objects, playlistManager } = core
  for (const id of new Set(trackIds)) await objects.storeObject('track', trackMetadata(id))
  await objects.storeObject('track', trackMetadata('gone', { isAvailableForPlayback: false }))
  await objects.storeObject('album', albumMetadata('album'))
  await objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'artist', name: 'Joni' }))
  const answer = async () => ({ data: trackIds.map(id => objects.cached('track', id)!) })
  Object.assign(core.api, { getAlbumTracks: answer, getMixTracks: answer, getPlaylistTracks: answer })
  const playlistId = playlistManager.createPlaylist('Mine')
  playlistManager.getPlaylist(playlistId)!.addItems(trackIds)
  /** The commands that play something, with the tracks. */
  const played = () =>
    core.played
      .filter(([command]) => command !== 'clear')
      .map(([command, ...request]) => {
        const tracks = request.find(Array.isArray) as TrackWithSourcePlaylistItemId[] | undefined
        const words = request.filter(word => typeof word === 'string' && word !== playlistId)
        return [command, ...words, ...(tracks ?? []).map(({ track }) => track.id)].join(' ')
      })
  return { core, playlistId, played }
}

const ofAlbum = { kind: 'album', id: 'album' } as const

test.each<[PlayWish, outcome: string, ...played: string[]]>([
  [ofAlbum, 'started', 'playTracks album playNow album t0 t1 t2 t1'],
  [{ ...ofAlbum, start: { id: 't1' } }, 'started', 'playTracks album playNow album t1 t2 t1'],
  [{ ...ofAlbum, start: { id: 't1', index: 3 } }, 'started', 'playTracks album playNow album t1'],
  [{ ...ofAlbum, start: { id: 'old' } }, 'started', 'playTracks album playNow album t0 t1 t2 t1'],
  [{ ...ofAlbum, start: { id: 'old', isRequired: true } }, 'trackGone'],
  [
    { ...ofAlbum, start: { id: 't1' }, action: 'shuffle' },
    'started',
    'playTracks album shuffle album t0 t1 t2 t1',
  ],
  [{ ...ofAlbum, trackIds: ['t2'], action: 'queue' }, 'started', 'playTracks album queue album t2'],
  [{ ...ofAlbum, action: 'startRadio' }, 'started', 'playAlbumRadio me album'],
  [{ ...ofAlbum, id: 'unknown' }, 'notFound'],
  [{ kind: 'track', id: 'gone' }, 'nothingToPlay'],
  [{ kind: 'artist', id: 'artist' }, 'started', 'playArtist me artist Joni'],
  [{ kind: 'artist', id: 'artist', action: 'startRadio' }, 'started', 'playArtistRadio user me artist'],
  [{ kind: 'artist', id: 'artist', action: 'queue' }, 'nothingToPlay'],
  [{ kind: 'artist', id: 'artist', trackIds: ['t0'] }, 'started', 'playTracks artist playNow artist t0'],
  [{ kind: 'genre', id: 'Jazz' }, 'started', 'playGenreRadio user me Jazz'],
  [{ kind: 'mix', id: 'm' }, 'started', 'playTracks m playNow playableMix t0 t1 t2 t1'],
  [{ kind: 'tarnPlaylist', id: 'p' }, 'started', 'playTracks p playNow playlist t0 t1 t2 t1'],
  [{ kind: 'playlist', id: 'mine' }, 'started', 'playTracks playNow playlist t0 t1 t2 t1'],
  [{ kind: 'playlist', id: 'mine', start: { id: 't2' } }, 'started', 'playTracks playNow playlist t2 t1'],
  [{ kind: 'playlist', id: 'mine', action: 'startRadio' }, 'nothingToPlay'],
])('%j: %s', async (wish, outcome, ...expected) => {
  const { core, playlistId, played } = await givenLibrary()
  await using _ = core
  const id = wish.id === 'mine' ? playlistId : wish.id
  // The playlist of the last test may still be on its way into the queue.
  await expect.poll(() => playFromLibrary(core, { ...wish, id })).toBe(outcome)
  expect(played()).toEqual(expected)
})
