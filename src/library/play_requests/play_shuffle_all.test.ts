/*
 * Runs whole collections through `PlayShuffleAllHelper` and checks what reaches the transport, in
 * which order, and what ends a run early. `givenAlbums` fills a core with 80 tracks and returns a
 * `playAll` that reports a run as outcome, actions and track ids. Other requests are slipped in
 * through `onPlaybackAccepted`, which is called when the first list has been handed over and the
 * rest is still to come. The helper keeps its current run in a module variable, so runs of
 * different tests mustn't overlap.
 */
import { expect, test, vi } from 'vitest'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { PlayableMix } from '#src/library/objects/playable_mix.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { latestWish } from './latest_wish.ts'
import { type PlayAllRequest, PlayShuffleAllHelper } from './play_shuffle_all_helper.ts'

const asked = { itemType: 'track', itemCount: 1, playAllBrowser: 'tracks', shuffle: false }

/** A core whose albums "a" and "b" have two discs with 20 tracks each, of which all "a" are one performance. */
async function givenAlbums() {
  const core = new LibraryTestCore()
  // Index 25 becomes disc 2, track 6: floor(25 / 20) + 1 and 25 % 20 + 1.
  const tracks = ['a', 'b'].flatMap(albumId =>
    Array.from({ length: 40 }, (_, index) =>
      trackMetadata(`${albumId}${index}`, {
        mediaNumber: Math.floor(index / 20) + 1,
        trackNumber: (index % 20) + 1,
        performanceId: albumId === 'a' ? 'p' : undefined,
        album: { albumId, title: albumId, albumArtist: '' },
      }),
    ),
  )
  // Stored back to front, so an album that comes out as a0 to a39 can't owe that to the order of
  // storage.
  core.store.box(CoreObjectState).putMany(
    tracks.toReversed().map(
      metadata =>
        new CoreObjectState({
          objectId: metadata.trackId,
          trackAlbumId: metadata.album.albumId,
          metadata,
        }),
    ),
  )
  for (const track of tracks) await core.objects.storeObject('track', track)
  return {
    core,
    trackIds: tracks.map(({ trackId }) => trackId),
    /** What the transport was asked for, each time: the action and the ids of the tracks. */
    async playAll(request: Partial<PlayAllRequest>) {
      const outcome = await PlayShuffleAllHelper.playAll(core, { ...asked, ...request })
      // Emptying the record lets the next call start afresh. As this happens after the run, what
      // others had played meanwhile is counted too.
      const requests = core.played.splice(0).filter(([command]) => command === 'playTracks')
      const lists = requests.map(([, , action, , offered]) => ({
        action,
        ids: (offered as TrackWithSourcePlaylistItemId[]).map(({ track }) => track.id),
      }))
      return { outcome, actions: lists.map(({ action }) => action), ids: lists.flatMap(({ ids }) => ids) }
    },
  }
}

test('the first tracks play at once, and the others follow in their order', async () => {
  const { core, trackIds, playAll } = await givenAlbums()
  await using _ = core
  const other = () => PlayShuffleAllHelper.playAll(core, { ...asked, albumIds: ['b'] })
  const others: unknown[] = []
  // Both are refused while the rest is on its way. `latestWish` raises the wish count, but a run
  // that already plays has given up its wish and heeds only the start count, so it isn't
  // superseded.
  const askForAnother = async () => others.push(await other(), await latestWish(other, 'accepted'))
  const ofTracks = playAll({ trackIds, onPlaybackAccepted: askForAnother })
  expect(await ofTracks).toEqual({
    outcome: 'accepted',
    actions: ['playNow', ...Array(7).fill('queue')],
    ids: trackIds,
  })
  // Nor does a menu, a car or a voice get another one played meanwhile.
  expect(others).toEqual(['busy', 'busy'])
  core.banManager.pendingBanItem('me', 'b')
  // What comes next is collected and handed over once, so 40 tracks make one action, and the
  // banned album adds nothing though it is named first.
  expect(await playAll({ albumIds: ['b', 'a'], playAction: 'addNext' })).toEqual({
    outcome: 'accepted',
    actions: ['addNext'],
    ids: trackIds.slice(0, 40),
  })
  expect(await playAll({ trackIds: [] })).toMatchObject({ outcome: 'noPlayableTracks' })
})

test('shuffling leaves nothing out, and leaves a performance as it is', async () => {
  const { core, trackIds, playAll } = await givenAlbums()
  await using _ = core
  const { ids } = await playAll({ trackIds, shuffle: true })
  expect([ids, ids.toSorted()]).toEqual([expect.not.arrayContaining([undefined]), trackIds.toSorted()])
  expect(ids).not.toEqual(trackIds)
  const start = ids.indexOf('a0')
  // The 40 tracks of the performance stand together in their order, wherever `a0` has landed.
  expect(ids.slice(start, start + 40)).toEqual(trackIds.slice(0, 40))
  const ofAlbums = await playAll({ albumIds: ['a', 'b'], shuffle: true })
  expect([ofAlbums.actions, ofAlbums.ids.toSorted()]).toEqual([
    ['playNow', ...Array(7).fill('queue')],
    trackIds.toSorted(),
  ])
})

test('music begins with the first tracks that can be played', async () => {
  const { core, trackIds, playAll } = await givenAlbums()
  await using _ = core
  for (const id of trackIds.slice(0, 20)) core.banManager.pendingBanItem('me', id)
  const accepted = vi.fn()
  // Lists emptied by the bans don't count as the first, so a20 to a29 still go out as `playNow`
  // and not as `queue`.
  expect(await playAll({ trackIds: trackIds.slice(0, 30), onPlaybackAccepted: accepted })).toEqual({
    outcome: 'accepted',
    actions: ['playNow'],
    ids: trackIds.slice(20, 30),
  })
  expect(accepted).toHaveBeenCalledTimes(1)
  // What can't be had costs nobody what is to come.
  expect(await PlayShuffleAllHelper.playAll(core, { ...asked, trackIds: trackIds.slice(0, 20) })).toBe(
    'noPlayableTracks',
  )
  expect(core.played).toEqual([])
  core.objects.readObject = () => Promise.reject(new Error('no store'))
  await expect(playAll({ trackIds })).rejects.toThrow('no store')
  // The run that failed was cleared in `finally`; otherwise this one would be `busy`.
  expect(await playAll({ trackIds: [] })).toMatchObject({ outcome: 'noPlayableTracks' })
})

test('what is chosen while a collection is gathered has nothing of that behind it', async () => {
  const { core, trackIds, playAll } = await givenAlbums()
  await using _ = core
  const track = await core.objects.readObject('track', 'b1')
  for (const chosen of [track!, new PlayableMix(core, { mixId: 'm', descriptionType: 'ArtistMix' })]) {
    // The run notes the start count before it calls back, so a `playNow` from here raises the
    // count past it and the loop stops. Of the two actions the first is the run's own and the
    // second the chosen one.
    const gathering = playAll({ trackIds, onPlaybackAccepted: () => chosen.play('playNow', [track!]) })
    expect(await gathering).toMatchObject({ outcome: 'accepted', actions: ['playNow', 'playNow'] })
  }
  // What is only to come later changes nothing.
  const appending = playAll({ trackIds, onPlaybackAccepted: () => track!.play('queue', [track!]) })
  expect((await appending).ids).toHaveLength(trackIds.length + 1)
})

test('a queue that is cleared while a collection is gathered stays empty', async () => {
  const { core, trackIds, playAll } = await givenAlbums()
  await using _ = core
  for (const playAction of ['playNow', 'queue'] as const) {
    // `stop` works on the module's variable and not on `this`, so it can be passed as it is. It
    // also ends a `queue` run, which the counts alone never would.
    const gathering = playAll({ trackIds, playAction, onPlaybackAccepted: PlayShuffleAllHelper.stop })
    expect(await gathering).toEqual({
      outcome: 'accepted',
      actions: [playAction],
      ids: trackIds.slice(0, 10),
    })
  }
})

test('a playlist plays with its entries', async () => {
  const { core } = await givenAlbums()
  await using _ = core
  const { playlistManager } = core
  const playlist = playlistManager.getPlaylist(playlistManager.createPlaylist('Mine'))!
  playlist.addItems(['a1', 'b1'])
  expect(await playlist.playAll('playNow', ['a1', 'b1'], playlist.items)).toBe('accepted')
  // With `playNow` the upcoming tracks are cleared first, so the `playTracks` request is the
  // second.
  const [, [, sourceId, , type, tracks]] = core.played as [unknown, unknown[]]
  expect([sourceId, type]).toEqual([playlist.objectId, 'playlist'])
  expect(
    (tracks as TrackWithSourcePlaylistItemId[]).map(({ sourcePlaylistItemId }) => sourcePlaylistItemId),
  ).toEqual(playlist.items.map(({ playlistItemId }) => playlistItemId))
})
